// Leaving play from the settings: to the characters, to the title, or out of the game; and deleting the account.
#include "engine/data/Settings.h"
#include "engine/device/Device.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/assets/MemoryManager.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/loading/CharacterData.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/select/Character_Generator.h"
#include "game/flow/settings/SettingsScreen.h"
#include "game/flow/signin/AccountFiles.h"
#include "game/net/ErrorCodes.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"

using namespace GameInformation;

FIELDS(Account_Delete, Component, confirmPanel, m_inputField, phrase)
CALLS(Account_Delete, OnDeleteButtonClick, OnCancelClick, OnOkClick)

static void Say(const char* message) { DynamicErrorScreen::Say(message); }

void SettingsScreen::OnGoogleButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (loginType == LoginType::Google) return Say("The Google account is already linked.");
    if (loginType != LoginType::Guest) return Say("Only guest accounts can be associated.");
    if (!PhoneService::Games().Call("sign in")) Say("Google Play connection failed.");
}

void SettingsScreen::Leave() {
    for (auto& button : node->GetAllInChildren<Button>(true)) button->interactable = false;
    ToWorldMap = toForest = hasConnectedToAChannel = false;
    ChannelNumber = 0;
    for (auto& forget : WWWUtility::onReturnToCharacterScreen) Guard("leaving play", forget);
    CoroutineHandler::Instance()->RunCoroutine(UpdatePlayerStatusOffline());
}

void SettingsScreen::OnReturnToCharSelectButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (PartyLink::partyState != PartyState::NONE) return Say("You can't proceed with the party status.");
    characterChange = setUp_CharacterSelect = isCharSelect = true;
    isDoneIntro = false;
    CharacterLook::TakeFromPlay();
    Leave();
}

static void ForgetAccount() {
    alreadyLogin = false;
    Skip::SaveAccountStat();
    isLogout = true;
    Settings::SetInt("LoginType", 0);
}

void SettingsScreen::OnLogOutButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (PartyLink::partyState != PartyState::NONE) return Say("You can't proceed with the party status.");
    activeServerDictionary.clear();
    CharacterLook::TakeFromPlay();
    ForgetAccount();
    Leave();
}

void SettingsScreen::OnExitButtonClick(int afterDeletion) {
    SoundManager::PlayButtonTapSFX();
    if (afterDeletion) ForgetAccount();
    isExitSelect = true;
    Leave();
}

Task SettingsScreen::UpdatePlayerStatusOffline() {
    for (auto& save : beforeLeaving) co_await save();
    co_await WWWUtility::Post("UpdatePlayerStatus/renew_UpdatePlayerStatusOffline",
                              {{"uuid", userUniqueID}, {"chargen", std::to_string(CharacterPlayer)}});
    UpdateCharacter_Playtime(true);
    co_await Character_Generator::Update_Plyer_Playtime(CharacterPlayer, Player_PlayTime);
    RoomClient::Game().Disconnect();
    EventClient::Game().Close();
    if (isExitSelect) {
        MemoryManager::Out();
        co_return;
    }
    SoundManager::StopBGM();
    for (auto& forget : CharacterData::onReset) forget();
    isCharSelect = false;
    Scenes::Load(isLogout ? "TitleScreenVersion2" : "CharacterSelect");
}

// --- Deleting the account

void Account_Delete::OnDeleteButtonClick() {
    SoundManager::PlayButtonTapSFX();
    phrase->text = Localization::Localize("Delete Account");
    m_inputField->SetText("");
    confirmPanel->SetActive(true);
}

void Account_Delete::OnOkClick() {
    SoundManager::PlayButtonTapSFX();
    if (m_inputField->text != phrase->text) return Say("The text does not match.");
    confirmPanel->SetActive(false);
    CoroutineHandler::Instance()->RunCoroutine(Delete_Account(node->GetInParents<SettingsScreen>()));
}

Task Account_Delete::Delete_Account(Ref<SettingsScreen> settings) {
    auto deleted = std::make_shared<bool>(false);
    co_await WWWUtility::Post("Login/DeleteAccount", {{"uuid", userUniqueID}}, [deleted](const std::string& text) {
        WWWUtility::Open(text, "DeleteServer");
        *deleted = true;
    });
    if (*deleted && settings) settings->OnExitButtonClick(1);
}
