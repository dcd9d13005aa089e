#include "game/flow/loading/timerLoadingScreen.h"

#include "engine/core/Time.h"
#include "engine/device/Device.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/flow/loading/CharacterData.h"
#include "game/flow/loading/LoadingFirst.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

using namespace GameInformation;

FIELDS(timerLoadingScreen, Component, loadingPanel, Tips, loadingSlider, loadingText, loadingTextName,
       downloadingDescription, Newloading)

constexpr float runnerWay = 1280, runnerHeight = -250.3f;

void timerLoadingScreen::OnCreated() {
    instance = this;
    Device::NeverSleep(true);
    Newloading->SetAnchoredPosition({-runnerWay / 2, runnerHeight});
    Tips->sprite = Sprites::Find("loadingbundle", "tip" + std::to_string(Random(1, 3)));
    loadingTextName->node->SetActive(false);
}

void timerLoadingScreen::OnFirstFrame() {
    SoundManager::StopBGM();
    PlayerSaveData::Load();
    StartTask(CorLoadingG());
    StartTask(CorChangeChannel());
    m_pLoadingFirst = LoadingFirst::Add(*this);
    m_pLoadingFirst->Init(*this);
    if (g_eAccountLoading == EBitAccountLoading::LOAD) {  // the hub's step has started it already
        g_eAccountLoading = EBitAccountLoading::COMPLETE;
        StartTask(AccountCharacterStatus());
    }
}

void timerLoadingScreen::MoveRunner(float part) {
    Vec2 at = Newloading->AnchoredPosition();
    at.x = MoveTowards(at.x, (std::min(part, 1.f) - .5f) * runnerWay, 2560 * Time::delta);
    Newloading->SetAnchoredPosition(at);
}

Task timerLoadingScreen::CorLoadingG() {
    std::string label = Localization::Localize(loadingTextName->text);
    while (!m_bLoaindgBarComplete) {
        if (loadingG < 1) loadingG += Random(.1f, .5f) * Time::delta;
        MoveRunner(loadingG);
        loadingSlider->SetValue(std::max(loadingSlider->value, loadingG));
        loadingText->text = label + " " + std::to_string(RoundToInt(double(Clamp01(loadingG)) * 100)) + "%";
        m_bLoaindgBarComplete = Newloading->AnchoredPosition().x >= runnerWay / 2;
        co_await NextFrame();
    }
}

// A change of channel comes here without a destination: it goes on once the room service has let go.
Task timerLoadingScreen::CorChangeChannel() {
    auto leads = [] {
        return ToLobby || ToWorldMap || toForest || ToBoss || ToProduction || ToCooperativeForest || ToGuildWar;
    };
    while (leads() || RoomClient::Game().IsConnected() || !m_bLoaindgBarComplete) co_await Seconds(1);
    if (onChangeChannel) onChangeChannel();
}

void timerLoadingScreen::Error(const std::string& reason) {
    Log("the character does not enter play: " + reason);
    if (instance) instance->StopAllTasks();
    ToWorldMap = toForest = isCharSelect = false;
    ChannelNumber = 0;
    setUp_CharacterSelect = true;
    for (auto& forget : CharacterData::onReset) forget();
    for (auto& forget : onError) forget();
    Scenes::Load("CharacterSelect", true);
}
