#include "game/modes/mine/MineHUDPanel.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/items/areas/Save.h"
#include "game/modes/mine/ProductionBase.h"
#include "game/modes/mine/ProductionManager.h"
#include "game/social/channels/HubChannels.h"
#include "game/ui/DynamicErrorScreen.h"

using namespace GameInformation;

FIELDS(MineHUDPanel, LobbyHUDScreen)
CALLS(MineHUDPanel, StartMine)
FIELDS(ProductionStart, Component, image, label, cost)
CALLS(ProductionStart, ProductionStatButtonClick, ExitMine)

static ProductionManager& Place() { return *ProductionManager::Get(); }

std::string MineHUDPanel::PlaceName() const {
    return ChannelStaticFunction::TranslationChannelName(HubChannels::RoomNameOf(ChannelNumber), true);
}
void MineHUDPanel::StartMine() {
    if (auto own = Place().production) own->OnNoButtonClick();
}

static bool IsMineReady() { return RoomClient::Game().GetRoom() && Device::Online() && Place().production; }
static void SavePotions() { CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Save().SavePotion()); }

// --- Asking the server whether the character may work here

void ProductionStart::OnFirstFrame() { check = StartTask(Check()); }
void ProductionStart::OnFrame() {
    image->sprite = Sprites::Find("itemitembundle", ProductionManager::MiningSpriteName());
    auto own = Place().production;
    label->text = Localization::Localize((own && own->IsRunning()) || Place().WillResumeWork() ? "Stop" : "Work");
    int mana = int(Place().MpConsumption);
    cost->text = mana > 0 ? Format("-{0} MP", mana) : "";
}

Task ProductionStart::Check() {
    constexpr int refused = -10, forest = 3, cave = 4;
    bool jungle = ProductionManager::Jungle();
    Answer answer =
        co_await Ask({.script = "ItemData/renew_GetLevel",
                      .root = "GetLevel",
                      .form = {{"playerlevel", std::to_string(PlayerLevel)}, {"isJungle", std::to_string(int(jungle))}},
                      .failedAttemptCodes = {refused}});
    if (answer.data.IsMissing()) co_return;  // no answer came: a tap on "Work" asks again
    const bool isAllowed = bool(answer);
    CheckLevel = isAllowed;
    Stop = !isAllowed;  // both were false until now
    if (!isAllowed) co_return;
    ProductionManager::SetMp(answer.data);
    Place().MpConsumption = answer.data["MpConsumption"].AsFloat();
    FirebaseAnalyticsManager::SelectContent(jungle ? forest : cave);
}

// --- Begin and end

bool ProductionStart::AcceptTap(bool isStopButton) {
    constexpr double pauseAfterStop = 5, doubleTap = .3;
    if (isStopButton && Time::now - lastStartPressTime < doubleTap)
        return false;  // otherwise a double tap would begin the work, which costs mana, and end it at once
    SoundManager::PlayButtonTapSFX();
    const double sinceStop = Time::now - lastStopPressTime;
    if (sinceStop < pauseAfterStop) {
        DynamicErrorScreen::Say(
            Format(Localization::Localize("try_again_late_few_second_text"), int(pauseAfterStop) - int(sinceStop)));
        return false;
    }
    (isStopButton ? lastStopPressTime : lastStartPressTime) = Time::now;
    return true;
}

void ProductionStart::ProductionStatButtonClick() {
    if (!IsMineReady()) return;
    const bool isWorking = Place().production->IsRunning(), isWaitingForMana = !isWorking && Place().WillResumeWork();
    const bool isStopButton = isWorking || isWaitingForMana;
    if (!AcceptTap(isStopButton)) return;
    const bool hasServerRefused = Stop, hasServerAllowed = CheckLevel;
    if (hasServerRefused) return void(DynamicErrorScreen::Say(ProductionManager::levelTooLowText));
    if (!hasServerAllowed) {
        if (!check.Running()) check = StartTask(Check());
        DynamicErrorScreen::Say("로딩중입니다. 잠시만 기다려주세요!");
        return void(StartTask(WarnIfLevelTooLow()));
    }
    if (drinkTask.Running()) return;  // the work begins by itself after the potion
    Place().mining = false;           // ends the waiting for mana
    if (isWaitingForMana) return;
    if (!isWorking && CurMp < Place().MpConsumption)
        drinkTask = StartTask(DrinkManaThenStart());
    else
        BeginOrEndWork();
}

void ProductionStart::BeginOrEndWork() {
    if (Place().production) Place().production->OnNoButtonClick();
    SavePotions();
}
Task ProductionStart::WarnIfLevelTooLow() {
    co_await Until([this] { return CheckLevel || Stop; });
    if (Stop) DynamicErrorScreen::Say(ProductionManager::levelTooLowText);
}
Task ProductionStart::DrinkManaThenStart() {
    co_await Check();  // also loads the mana, which a new day may have filled
    const bool isTired = CurMp < Place().MpConsumption;
    if (isTired)
        for (int taps = 0; taps < 2; taps++) {  // the first one may only fetch a potion from the bag
            Place().OnPotionClick(ProductionManager::manaSlot);
            co_await Seconds(1);
            co_await Until([] { return !Place().IsDrinkingManaPotion(); });
        }
    Place().mining = Place().MpPotions() > 0;  // if the mana is still too low, the work waits for the next potion
    BeginOrEndWork();
}

// --- Leaving

static const bool mineResetRegistered = ResetOnPlaceChange([] {
    if (Scenes::Active() != "Mine") return;
    ProductionManager::ResetMining();
    CurMp = MaxMp;
    SavePotions();
    // From here on the player hears the village's chat channel, not the mine's.
    for (std::string mineChannel : {"JungleChannel", "MineChannel"})
        if (auto at = currentChannel.find(mineChannel); at != currentChannel.npos)
            currentChannel.replace(at, mineChannel.size(), "Channel");
});

void ProductionStart::ExitMine() {
    if (!Device::Online()) return;
    SoundManager::PlaySFXDontDestroy("ButtonTap");
    Character_Location = "Lobby";
    Ways::To("Lobby");
}
