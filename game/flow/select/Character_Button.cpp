#include "game/flow/select/Character_Button.h"

#include "engine/core/Time.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/GameDictionary.h"
#include "game/flow/Ways.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/select/Character_Generator.h"
#include "game/flow/signin/AccountFiles.h"
#include "game/net/ErrorCodes.h"
#include "game/net/WWWUtility.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(Character_Button, Component, userNamePanel)
CALLS(Character_Button, StartPlay, CloseUserNamePanel)

static void ReportCharacterToEventServer(const CharacterLook& look) {
    EventClient::Game().Connect();
    JsonValue change;
    change["new"] = FinalUsername;
    change["gen"] = std::to_string(CharacterPlayer);
    change["level"] = std::to_string(look.level);
    EventClient::Game().Emit("character_Change", change.Text());
}

// The chosen figure answers the player with one of its motions.
static void PlayAnswer(bool isFemale) {
    const std::string motion = "[Character Select] Selected" + std::to_string(Random(1, isFemale ? 2 : 3));
    constexpr int track = 0;
    constexpr bool loops = false;
    Character_Generator::CharGen->swordsmen[isFemale]->State()->Set(track, motion, loops);
}

void Character_Button::StartPlay() {
    if (isDelete) return;
    constexpr bool isOffline = false;
    RoomClient::Game().SetOffline(isOffline);
    CharacterLook& look = CharacterLook::Of(CharacterPlayer);
    CharacterSetStart = !look.name.empty();
    if (!CharacterSetStart) return userNamePanel->SetActive(true);
    FinalUsername = look.name;
    PlayerLevel = look.level;  // his party's members read it before his data are loaded
    look.ApplyToPlayer();
    RoomClient::Game().SetLocalName(FinalUsername, userUniqueID);  // his party's rooms open only to its members' names
    Character_Generator::CharGen->BlockAllButton();
    PlayAnswer(look.female);
    ReportCharacterToEventServer(look);
    IsGiftCard = LevelEventExit = false;  // the village may show its banners and offers again
    shouldShowIntro = false;
    Skip::SaveLastCharGen();
    StartTask(Enter());
}

Task Character_Button::ReportChosenCharacter() {
    co_await NewChangeCharacter();  // first; otherwise the next request would report the other character as online
    co_await WWWUtility::Post("UpdatePlayerStatus/renew_UpdatePlayerStatusOnline",
                              {{"uuid", userUniqueID}, {"charname", FinalUsername}, {"charloc", "Lobby"}});
}

Task Character_Button::Enter() {
    const double answerEnds = Time::RealSecondsSinceStart() + 1.6;  // that of the figure
    TaskHandle choice = CoroutineHandler::Instance()->RunCoroutine(ReportChosenCharacter());
    for (auto& ask : tasksBeforePlay) co_await Connecting::CoverIfSlow(ask());
    SoundManager::PlaySFX("StartButton");
    Skip::SkipScene();  // loads whether the player has skipped the intro before
    try {
        co_await Connecting::CoverIfSlow(GameDictionary::LoadAllData());
        co_await Until([answerEnds] { return Time::RealSecondsSinceStart() > answerEnds; });
        co_await WaitUntilChosen(choice);
    } catch (const Failure& failure) {
        co_return StayInSelection(failure.what());
    }
    Ways::To(shouldShowIntro ? "Intro" : "Lobby");
    g_eAccountLoading = EBitAccountLoading::LOAD;  // the loading scene loads this character
}

// If the server has not accepted the choice, it goes on with the other character, and that one's gold would be spent.
Task Character_Button::WaitUntilChosen(TaskHandle choice) {
    Connecting covers;
    co_await choice;
    if (!isChoiceAccepted) Fail("the server has not taken the choice");
}

void Character_Button::StayInSelection(const std::string& reason) {
    Log("no start of play: " + reason);
    Character_Generator::CharGen->UnblockButtons();
    // Otherwise a message from the server is open already.
    if (!UIScreenManager::Instance()->IsVisible("DynamicErrorPanel"))
        DynamicErrorScreen::Say("Couldn't load your character. Please try again.");
}

Task Character_Button::NewChangeCharacter() {
    if (Player_PlayTime > 0)  // play time of the last character, which the server does not know yet
        co_await Character_Generator::Update_Plyer_Playtime(CharacterPlayer, Player_PlayTime);
    isChoiceAccepted = false;
    auto read = [](const std::string& text) {
        JSONNode answer;
        int code = JSON::Parse(text, "changecharacter", answer);
        isChoiceAccepted = code >= 0 && answer.HasKey("chNo");
        if (!isChoiceAccepted) Log("Error NewChangeCharacter, data : " + text);
        if (code == int(eError::LoginFailure)) ErrorCodes::ErrorString(code);  // tells the player why
        if (answer.HasKey("Intro")) {
            DoIntro = answer["Intro"].AsInt();
            shouldShowIntro = DoIntro == 0;
        }
        if (answer.HasKey("chNo")) CharacterPlayer = answer["chNo"].AsInt();
    };
    co_await WWWUtility::PostQueued("InsertNewData/renew_ChangeCharacter",
                                    {{"uuid", userUniqueID}, {"ch_no", std::to_string(CharacterPlayer)}}, read);
}

void Character_Button::OnFrame() {
    if (!RoomClient::Game().GetRoom()) return;
    Log("a room was still open at the character selection");
    RoomClient::Game().Leave();
    RoomClient::Game().Disconnect();
}
