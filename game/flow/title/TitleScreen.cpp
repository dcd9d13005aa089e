#include "game/flow/title/TitleScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/data/Settings.h"
#include "engine/device/Device.h"
#include "engine/net/events/EventClient.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/Settings.h"
#include "game/core/records/BuildData.h"
#include "game/core/records/LobbyNotificationData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/PlayTime.h"
#include "game/debug/TestConsoleField.h"
#include "game/flow/select/Character_Generator.h"
#include "game/flow/signin/AccountFiles.h"
#include "game/flow/signin/AccountLogin.h"
#include "game/flow/title/AssetManager.h"

FIELDS(TitleScreen_Brantovo, SingletonParent, agreement, statusBar, tapToFadeIn, versionText)
FIELDS(TitleScreenGenerator, Component, anchorTitle1, anchorTitle2, companySprite)
FIELDS(TitleScreen_DontDestroy, Component, printTestConsole)
CALLS(TitleScreen_Brantovo, OnClick)

void TitleScreen_DontDestroy::OnCreated() {
    if (kept) {  // back at the title: all but the music is there already
        SoundManager::StartPlayBGM();
        return node->Destroy();
    }
    kept = this;
    node->KeepAcrossScenes();
    bool thai = BuildData::Instance().locate == BuildData::LocateType::Thailand;
    EventClient::Game().SetAddress(GameSettings::Get(thai ? "server.events.thailand" : "server.events"));
    SoundManager::StartPlayBGM();
    if (printTestConsole) TestConsoleField::Instance();
}

static void RestoreSwitches() {  // they are only set here, never cleared
    using namespace GameInformation;
    auto isOn = [](const char* key) { return Settings::GetFloat(key, 1) == 1; };
    AutoHPPotionIsOn |= isOn("GameInformation.AutoHPPotionIsOn");
    AutoMPPotionIsOn |= isOn("GameInformation.AutoMPPotionIsOn");
    Partyinvite |= isOn("GameInformation.Partyinvite");
    Bossinvite |= isOn("GameInformation.Bossinvite");
}
static void RestorePotions() {
    using namespace GameInformation;
    AutoHPPotionValue = Settings::GetFloat("GameInformation.AutoHPPotionValue", .5f);
    AutoMPPotionValue = Settings::GetFloat("GameInformation.AutoMPPotionValue", .5f);
    EquipPotHp = Settings::GetInt("GameInformation.potHp");
    EquipPotMp = Settings::GetInt("GameInformation.potMp");
}
static void RestoreNews() {
    auto& news = LobbyNotificationData::Instance();
    news.HasNewCraft = Settings::GetInt("HasNewCraft") == 1;
    news.HasNewSkill = Settings::GetInt("HasNewSkill") == 1;
    news.HasNewItemInInventory = Settings::GetInt("HasNewItemInInventory") == 1;
    news.HasNewItemInItemMall = Settings::GetInt("HasNewItemInItemMall") == 1;
}

void TitleScreen_Brantovo::OnCreated() {
    instance = this;
    Device::KeepScreenOn(true);
    GameInformation::InitializeGameState();
    SoundManager::UpdateVolume();
    RestoreSwitches();
    RestorePotions();
    RestoreNews();
}

void TitleScreen_Brantovo::OnFirstFrame() {
    Skip::SkipAgre();  // loads whether the player has accepted the terms
    Skip::GetPlayTime();
    const BuildData& build = BuildData::Instance();
    std::string country(EnumName(build.locate).substr(0, 2));
    if (country.empty()) country = "EN";  // the build is for no single country
    for (char& c : country) c = char(std::toupper(static_cast<unsigned char>(c)));
    versionText->text = Format("{0}-LV-SH-{1}", country, build.appVersion);
}

void TitleScreenGenerator::OnFirstFrame() {
    if (BuildData::Instance().locate == BuildData::LocateType::Vietnam)
        companySprite->sprite = Sprites::Find("logo_partner");
    // The company's logo. After signing out, the player has seen it already.
    anchorTitle2->SetActive(!GameInformation::isLogout);
    StartTask(ShowTitle());
}
Task TitleScreenGenerator::ShowTitle() {
    if (!GameInformation::isLogout) co_await Seconds(2.5f);
    anchorTitle2->SetActive(false);
    anchorTitle1->SetActive(true);
}

void TitleScreen_Brantovo::ChecNewLogIn() {
    if (GameInformation::IsAgreementDone || !agreement) return;
    agreement->SetActive(true);
    LobbyNotificationData::Instance().IsNewLogin = true;
}
static void SignIn() {
    if (AssetManager::IsEditorTesting) return RandIdGenStat::GetId->UserID();
    AccountLogin::Get()->InitializeLogin();
}
void TitleScreen_Brantovo::EnableSignIn() {
    if (GameInformation::devideServer) return SignIn();
    statusBar->SetActive(true);
    tapToFadeIn->SetActive(true);
}
void TitleScreen_Brantovo::OnClick() {
    SoundManager::PlaySFX("StartButton");
    tapToFadeIn->SetActive(false);  // a second tap must not sign in again
    SignIn();
}

void TitleScreen_Brantovo::ProceedToCharSelect() {
    Character_FadeOut::charFadeOut->OpenCharSelect();
    StartTask(Leave());
}
Task TitleScreen_Brantovo::Leave() {
    Ref<Node> root = node->Root();
    auto group = root->GetOrAdd<CanvasGroup>();
    constexpr float seconds = .5f;
    for (float passed = 0; passed < seconds; passed += Time::delta) {
        group->alpha = 1 - passed / seconds;
        co_await NextFrame();
    }
    root->Destroy();
}
