#include "game/flow/loading/timerLoadingScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/Ways.h"
#include "game/flow/loading/LoadingFirst.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(timerLoadingScreen, Component, loadingPanel, Tips, loadingSlider, loadingText, loadingTextName,
       downloadingDescription, Newloading)

constexpr float runnerWay = 1280, runnerHeight = -250.3f;

void timerLoadingScreen::OnCreated() {
    const bool isInFightScene = !loadingTextName;
    if (isInFightScene) {  // there it only goes on showing the last picture and the bar
        Tips->sprite = Sprites::Find("loadingbundle", tip);
        ShowWhoLeads();
        if (isBlack) ShowBlack();
        ShowProgress(partBeforeFight);
        return SetEnabled(false);
    }
    instance = this;
    isBlack = false;
    Device::KeepScreenOn(true);
    tip = "tip" + std::to_string(Random(1, 3));
    Tips->sprite = Sprites::Find("loadingbundle", tip);
    loadingTextName->node->SetActive(false);
    ShowProgress(0);
}

void timerLoadingScreen::ShowBlack() {
    isBlack = true;
    loadingPanel->color = loadingPanel->node->Child(0)->Get<Image>()->color = Black;
}

// A member of a party can be called away from an open panel. Then he reads who has called him.
void timerLoadingScreen::ShowWhoLeads() {
    if (PartyLink::partyState != PartyState::MEMBER) return;
    const bool isLed = SceneName == "WorldMap" || (SceneName != "Lobby" && PartyManager::Instance().IsInPartyFight());
    if (isLed)
        downloadingDescription->text =
            Format(Localization::Localize("{0} leads the way."), EscapeTags(partyMasterName));
}

void timerLoadingScreen::OnFirstFrame() {
    Ways::ApplyDestination();
    ShowWhoLeads();
    SoundManager::StopBGM();
    PlayerSaveData::Load();
    m_pLoadingFirst = LoadingFirst::Add(*this);
    StartTask(CorLoadingG());
    m_pLoadingFirst->Init(*this);
    if (g_eAccountLoading == EBitAccountLoading::LOAD) {  // PrepareHub has not loaded the character yet
        g_eAccountLoading = EBitAccountLoading::COMPLETE;
        StartTask(AccountCharacterStatus());
    }
}

void timerLoadingScreen::MoveProgressRunner(float progress) {
    Vec2 at = Newloading->AnchoredPosition();
    at.x = MoveTowards(at.x, (std::min(progress, 1.f) - .5f) * runnerWay, 2560 * Time::delta);
    Newloading->SetAnchoredPosition(at);
}

Task timerLoadingScreen::CorLoadingG() {
    const float end = m_pLoadingFirst->LeadsToFight() ? .75f : 1;  // a fight's scene fills the rest
    partBeforeFight = end;
    while (!m_bLoaindgBarComplete) {
        if (loadingG < 1) loadingG += Random(.1f, .5f) * Time::delta;
        ShowProgress(Clamp01(loadingG) * end);
        m_bLoaindgBarComplete = loadingG >= 1;
        co_await NextFrame();
    }
    // The next scene mostly opens within a second. Later, a player who waits for a server's answer reads so.
    co_await RealSeconds(1);
    co_await Until([] { return WWWUtility::CoroutineCount > 0; });
    downloadingDescription->text = Localization::Localize("Connecting...");
}

void timerLoadingScreen::ShowProgress(float progress) {
    progress = std::max(loadingSlider->value, progress);
    loadingSlider->SetValue(progress);
    Newloading->SetAnchoredPosition({(progress - .5f) * runnerWay, runnerHeight});
    loadingText->text = Localization::Localize("Loading") + " " + std::to_string(RoundToInt(progress * 100)) + "%";
}

// --- When loading fails

void timerLoadingScreen::StopLoading() {
    for (auto& part : node->GetAll<Component>()) part->StopAllTasks();
}

void timerLoadingScreen::Error(const std::string& reason) {
    if (!instance || instance->hasFailed) return;
    instance->hasFailed = true;
    Log("the character does not enter play: " + reason);
    // Otherwise a message that says why is open already.
    if (!UIScreenManager::Instance()->IsVisible("DynamicErrorPanel"))
        DynamicErrorScreen::Say("Couldn't load your character. Please try again.");
    instance->StopLoading();
    LeavePlay::KeepMessageForNextScene();
    LeavePlay::GoWithoutSaving(LeavePlay::To::Characters);
}

static const bool badAnswerHandlerRegistered = [] {
    WWWUtility::onAnswerHandlingFailed = [](const std::string& why) {
        auto& loading = timerLoadingScreen::instance;
        if (Scenes::Active() == "LoadingScreen" && loading && !loading->toleratesBadAnswers)
            timerLoadingScreen::Error(why);
    };
    return true;
}();
