// Leaving play from the settings: to the characters, to the title, or out of the game; and deleting the account.
#include "engine/data/Format.h"
#include "engine/data/Settings.h"
#include "engine/device/Device.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/flow/settings/SettingsScreen.h"
#include "game/flow/signin/AccountFiles.h"
#include "game/items/areas/Save.h"
#include "game/net/Ask.h"
#include "game/net/OlderRequest.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(Account_Delete, Component, confirmPanel, m_inputField, phrase)
CALLS(Account_Delete, OnDeleteButtonClick, OnCancelClick, OnOkClick)

static void Say(const char* message) { DynamicErrorScreen::Say(message); }
constexpr int accountKept = 0, accountDeleted = 1;  // for OnExitButtonClick

void SettingsScreen::OnGoogleButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (loginType == LoginType::Google) return Say("The Google account is already linked.");
    if (loginType != LoginType::Guest) return Say("Only guest accounts can be associated.");
    if (!PhoneService::Games().Call("sign in")) return Say("Google Play connection failed.");
    auto player = PhoneService::Games().SignedInPlayer();
    StartTask(AccountChangeLogin(player.id, player.name, player.address));
}

void SettingsScreen::OnGameCenterButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (loginType == LoginType::GameCenter) Say("The game center account is already linked.");
}

static void OnAccountLinked(const std::string& uuid, const std::string& linkedId, const std::string& address) {
    SetUserUniqueID(uuid);
    loginType = LoginType::Google;
    emailID = linkedId;
    EmailAdress = address;
    constexpr int google = 1;
    Settings::SetInt("LoginType", google);
    Say("Successfully linked account.");
}

Task SettingsScreen::AccountChangeLogin(std::string emailID, std::string userName, std::string address) {
    constexpr int belongsToOther = -302;
    Answer answer =
        co_await Ask({.script = "Login/ChangeAccount",
                      .root = "ChangeAccount",
                      .form = {{"emailid", emailID}, {"emailusername", userName}, {"emailaddress", address}},
                      .words = {{-303, "Your account is already linked."},
                                {belongsToOther, "This account is already linked."},
                                {-301, "Invalid request."},
                                {-300, "Unusual data."}},
                      .failedAttemptCodes = {0},  // 0 also means that the account is linked
                      .take = [emailID, address](const JSONNode& answer) {
                          OnAccountLinked(answer["uuID"].ToString(), emailID, address);
                      }});
    if (answer.code == belongsToOther) PhoneService::Games().Call("sign out");
}

void SettingsScreen::OnWalletButtonClick() {
    constexpr int noTab = -1;
    OnTab(noTab);
    StartTask(GetReward());
}

Task SettingsScreen::GetReward() {
    Connecting covers;
    co_await OlderRequest::Post(
        "Leaderboard/Version2/Character_PointsAndReward", {}, [self = Ref(this)](const std::string& text) {
            auto amounts = Split(text, '#');
            if (!self || amounts.Count() < 2) return;
            self->pesoValue->text = Format("{0} RP ({1} {2})", amounts[0], amounts[1], Localization::Localize("PHP"));
        });
}

void SettingsScreen::Leave(LeavePlay::To destination) {
    for (auto& button : node->GetAllInChildren<Button>(true)) button->interactable = false;
    LeavePlay::Go(destination);
}

void SettingsScreen::AskToLeave(bool quitsGame) {
    Ref<SettingsScreen> self = this;
    if (quitsGame) {
        SoundManager::PlayButtonTapSFX();
        if (auto question = DynamicYesNoConfirmationScreen::AskToLeave())
            question->OnClickYesButton = [self] { self->OnExitButtonClick(accountKept); };
        return;
    }
    if (PartyLink::memberCount() > 1) return OnReturnToCharSelectButtonClick();  // this asks about his party, too
    SoundManager::PlayButtonTapSFX();
    DynamicYesNoConfirmationScreen::Ask("Choose another character?",
                                        [self] { self->OnReturnToCharSelectButtonClick(); });
}

// If the player is in a party, leaves it (after a question if it has other members), then runs `onConfirmed`. True: the
// caller must stop here.
bool SettingsScreen::AskToLeaveParty(std::function<void()> onConfirmed) {
    if (PartyLink::partyState == PartyState::NONE || !PartyLink::ShowCheckPartyLeave) return false;
    const bool hasJustAgreedToLeave = UIScreenManager::Instance()->IsVisible("DynamicYesNoConfirmationPanel");
    if (hasJustAgreedToLeave) return false;
    PartyLink::ShowCheckPartyLeave(std::move(onConfirmed));
    return true;
}

void SettingsScreen::OnReturnToCharSelectButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (AskToLeaveParty([self = Ref<SettingsScreen>(this)] { self->OnReturnToCharSelectButtonClick(); })) return;
    Leave(LeavePlay::To::Characters);
}

void SettingsScreen::OnLogOutButtonClick() {
    if (AskToLeaveParty([self = Ref<SettingsScreen>(this)] { self->OnLogOutButtonClick(); })) return;
    SoundManager::PlayButtonTapSFX();
    Leave(LeavePlay::To::Title);
}

void SettingsScreen::OnExitButtonClick(int afterDeletion) {
    SoundManager::PlayButtonTapSFX();
    if (afterDeletion) Skip::SignOut();
    Leave(LeavePlay::To::Out);
}

// --- Deleting the account

const char* Account_Delete::AccountDeleteText() {
    return buildType() == BuildData::LocateType::Korea ? "계정을 삭제 합니다" : "Delete Account";
}

void Account_Delete::OnDeleteButtonClick() {
    SoundManager::PlayButtonTapSFX();
    phrase->text = AccountDeleteText();
    m_inputField->SetText("");
    confirmPanel->SetActive(true);
}

void Account_Delete::OnOkClick() {
    SoundManager::PlayButtonTapSFX();
    if (ToCleanSingleLine(m_inputField->text) != AccountDeleteText()) return Say("String is not same");
    DynamicYesNoConfirmationScreen::Ask("Deleted accounts cannot be recovered.",
                                        [settings = node->GetInParents<SettingsScreen>()] {
                                            CoroutineHandler::Instance()->RunCoroutine(Delete_Account(settings));
                                        });
}

Task Account_Delete::Delete_Account(Ref<SettingsScreen> settings) {
    Answer answer = co_await Ask({.script = "Login/DeleteAccount", .root = "DeleteServer"});
    if (answer && settings) settings->OnExitButtonClick(accountDeleted);
}
