#include "game/flow/select/Character_OkButton.h"

#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Controls.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/select/Character_Button.h"
#include "game/flow/select/Character_Generator.h"
#include "game/flow/select/CustomizingScreen.h"
#include "game/net/ErrorCodes.h"
#include "game/net/WWWUtility.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(Character_OkButton, Component, nameField)
CALLS(Character_OkButton, CheckUserName)

static constexpr const char *notAllowed = "Special characters are not allowed.",
                            *cannotBeMade = "This ID can not be created.";

// Letters with accents and some signs, which a name may not have.
static bool IsRefusedLetter(char32_t c) {
    return c == 0x17D || c == 0x17E || c == 0x178 || (c >= 0xA1 && c <= 0xAA) || (c >= 0xC0 && c <= 0xD6) ||
           (c >= 0xD9 && c <= 0xF6) || (c >= 0xF9 && c <= 0xFF);
}

static bool HasMarketOwnLanguage() {
    using enum BuildData::LocateType;
    return std::ranges::count(std::initializer_list{Korea, Thailand, Vietnam, Vietnam2, Taiwan}, buildType()) > 0;
}

static List<char32_t> LettersOf(const std::string& text) {
    List<char32_t> letters;
    for (std::size_t at = 0; at < text.size();) letters.Add(NextLetter(text, at));
    return letters;
}

static bool HasSpecialCharacter(const std::string& name) {
    return name.find_first_of("`~!@#$%^&*()-_=+[]{};:'\\|\",.<>/? ") != name.npos;
}

std::string Character_OkButton::WhyNameRefused(const std::string& name) {
    for (auto& word : WordFilter)
        if (!word.empty() && name.find(word) != name.npos) return cannotBeMade;
    if (name.empty())
        return buildType() == BuildData::LocateType::Korea ? "Please enter your game ID with at least four characters."
                                                           : "No name entered.";
    const List<char32_t> letters = LettersOf(name);
    int length = 0;
    for (char32_t letter : letters) length += letter > 0xFFFF ? 2 : 1;  // as the server counts
    if (length < 4 || length > 9) return "You can create from more than 4 characters to less than 9 characters.";
    if (HasSpecialCharacter(name) || name.find("System") != name.npos) return notAllowed;
    const bool isEnglish = Localization::currentLanguage == "English" && !HasMarketOwnLanguage();
    if (isEnglish && length < 5) return "Minimum acceptable number of letters is 5.";
    return std::ranges::any_of(letters, IsRefusedLetter) ? notAllowed : "";
}

void Character_OkButton::ShowError(std::string_view message) { DynamicErrorScreen::Say(message); }

void Character_OkButton::CheckUserName() {
    std::string name = ToCleanSingleLine(nameField->text), refusal = WhyNameRefused(name);
    if (!refusal.empty()) return ShowError(refusal);
    StartTask(UserName(name));
}

Task Character_OkButton::UserName(std::string name) {
    if (isCheckingUsernameDatabase) co_return;
    struct Checking {
        Ref<Character_OkButton> button;
        Checking(Character_OkButton* button) : button(button) { button->isCheckingUsernameDatabase = true; }
        ~Checking() {
            if (button) button->isCheckingUsernameDatabase = false;
        }
    } checking(this);
    const bool isAccepted = co_await RegisterName(name);
    if (!isAccepted) co_return;
    Character_Generator::CharGen->BlockAllButton();  // the character exists: no way back from here
    FirebaseAnalyticsManager::TutorialBegin();
    co_await Connecting::CoverIfSlow(SaveCustomizingData());
    co_await Connecting::CoverIfSlow(Character_Button::NewChangeCharacter());
    EnterPlay(name);
}

// Returns whether the server has accepted the name. A refusal opens a message.
static bool ReadNameAnswer(const std::string& text) {
    constexpr int badWord = -147;
    JSONNode answer;
    const int code = JSON::Parse(text, "maleUserName", answer);
    if (code == badWord)
        DynamicErrorScreen::Say(cannotBeMade);
    else if (code < 1)
        ErrorCodes::ErrorString(code);  // tells the player why
    return code >= 1;
}

TaskOf<bool> Character_OkButton::RegisterName(std::string name) {
    auto screens = UIScreenManager::Instance();
    screens->Show("LoadingWindowPanel");
    auto isAccepted = std::make_shared<bool>(false);
    co_await WWWUtility::Post(
        "Username/renew_MaleUsername",
        {{"uuid", userUniqueID}, {"chargen", std::to_string(CharacterPlayer)}, {"username", name}},
        [isAccepted](const std::string& text) { *isAccepted = ReadNameAnswer(text); });
    screens->ForceHide("LoadingWindowPanel");
    const bool hasAnswered = *isAccepted || screens->IsVisible("DynamicErrorPanel");
    if (!hasAnswered) ShowError("Connection failed.");
    co_return *isAccepted;
}

void Character_OkButton::EnterPlay(const std::string& name) {
    CharacterLook& look = CharacterLook::Of(CharacterPlayer);
    FinalUsername = look.name = name;
    look.level = 1;
    look.sword = "Training Sword";
    Character_Generator::CharGen->Dress(CharacterPlayer);
    Character_Generator::CharGen->ShowStats(CharacterPlayer);
    Character_Button::charButton->StartPlay();
    Character_Button::charButton->CloseUserNamePanel();
}

Task Character_OkButton::SaveCustomizingData() {
    CharacterLook& look = CharacterLook::Of(CharacterPlayer);
    co_await WWWUtility::Post("InsertNewData/Insert_New_Player_Character/renew_Add_New_Character_Shape",
                              {{"uuid", userUniqueID},
                               {"chargen", std::to_string(CharacterPlayer)},
                               {"hair", std::to_string(look.hair)},
                               {"face", std::to_string(look.face)}},
                              [](const std::string& text) {
                                  JSONNode answer;
                                  if (int code = JSON::Parse(text, "addNewCharacterShape", answer); code < 0)
                                      Fail("the look was refused: " + ErrorCodes::ErrorString(code));
                                  if (auto panel = CustomizingScreen::Get()) panel->HideCustomScreen();
                              });
}
