#include "game/ui/DynamicErrorScreen.h"

#include "engine/core/Loop.h"
#include "engine/device/Device.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/assets/MemoryManager.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(DynamicErrorScreen, ActiveScreen, messageLabel, Game_Out)
CALLS(DynamicErrorScreen, OnOkayButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static bool IsInStage() { return SceneName == "Forest" || SceneName == "CooperativeForest"; }

Ref<DynamicErrorScreen> DynamicErrorScreen::ShowDynamicErrorScreen() {
    auto shown = Manager().Show("DynamicErrorPanel").As<DynamicErrorScreen>();
    return shown ? shown : Manager().Open<DynamicErrorScreen>("DynamicErrorPanel");
}

bool DynamicErrorScreen::RequirePanel(const std::string& panel) {
    if (Templates::Find(panel)) return true;
    Manager().Show(panel);  // cannot open the missing panel, and logs that
    Say("Coming Soon!");
    return false;
}
Ref<DynamicErrorScreen> DynamicErrorScreen::Say(std::string_view message, std::function<void()> onOkay) {
    auto popup = ShowDynamicErrorScreen();
    if (!popup) {
        LogError("A message could not be shown: " + std::string(message));
        return {};
    }
    popup->InitializeMessage(message);
    if (onOkay) popup->onOkayButtonClick.push_back(std::move(onOkay));
    return popup;
}

void DynamicErrorScreen::OpenWebPage(const std::string& url, std::function<void()> then) {
    if (!url.empty() && !Device::OpenUrl(url))
        Say(url, std::move(then));
    else if (then)
        then();
}

void DynamicErrorScreen::Show() {
    OnShowWhileOpen();
    ActiveScreen::Show();
    bool isStranded = CurHp < 1 || PartyLink::notReachable;
    if (IsInStage() && PartyLink::partyState == PartyState::MASTER && isStranded) StartTask(ReturnToLobby());
}

void DynamicErrorScreen::OnShowWhileOpen() {
    constexpr int minLayer = 10;
    Manager().RaisePopup(*this, minLayer);
}

Ref<DynamicErrorScreen> DynamicErrorScreen::InitializeMessage(std::string_view message) {
    messageLabel->text = Localization::Localize(message);
    return this;
}
void DynamicErrorScreen::InitializeRichMessage(std::string_view message) {
    messageLabel->rich = true;
    InitializeMessage(message);
}
void DynamicErrorScreen::InitializeTradeMessage(std::string_view playerName, std::string_view message) {
    messageLabel->text = message.empty() ? "" : std::string(playerName) + " " + Localization::Localize(message);
}
void DynamicErrorScreen::InitializeTradeRichMessage(std::string_view playerName, std::string_view message) {
    messageLabel->rich = true;
    InitializeTradeMessage(playerName, message);
}

Task DynamicErrorScreen::GameOutTime(float seconds) {
    Ref<DynamicErrorScreen> self = this;  // the task belongs to its caller, and may outlive the popup
    co_await Seconds(seconds);
    if (self) self->OnOkayButtonClick();
}

// --- OK

void DynamicErrorScreen::OnOkayButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    if (Game_Out) return MemoryManager::Out();
    if (isDuplicateAccount) return Loop::Quit();
    auto actions = std::exchange(onOkayButtonClick, {});
    OnBack();
    for (auto& screen : List(Manager().GetActiveScreenList()))
        if (screen) Guard(screen->ScreenName(), [&] { screen->OnMessageClosed(); });
    bool isDressing = Manager().IsVisible("CompanionPVEEquipPanel") || Manager().IsVisible("EquipmentPanel");
    // The player may have read here that his party's stage is over for him, unless it was about gear that he changes.
    if (IsInStage() && !isDressing && RoomClient::Game().IsConnected()) PartyGoToCheck();
    Guard("stone offer", [&] { OfferMissingStone(); });
    for (auto& action : actions) Guard("message", action);
}

void DynamicErrorScreen::OfferMissingStone() {
    struct {
        bool& lacks;
        int kind;  // its place on the panel that sells these stones
    } stones[] = {
        {IsLackAdditionalStone, 0}, {IsLackAlterationStone, 2}, {IsLackGrowingStone, 3}, {IsLackRestructureStone, 1}};
    for (auto& [lacks, kind] : stones) {
        if (!lacks) continue;
        if (!Templates::Find("OptionStoneAdPopUpPanel")) return void(lacks = false);
        if (Manager().Show("OptionStoneAdPopUpPanel")) {
            lacks = false;
            Manager().CallScreen("OptionStoneAdPopUpPanel", "OnClickPickStoneOption", {kind});
        }
        return;
    }
}

// --- A party's stage that cannot go on

Task DynamicErrorScreen::ReturnToLobby() {
    constexpr float secondsToRead = 8;
    co_await Seconds(secondsToRead);
    PartyGoToCheck();
}

void DynamicErrorScreen::PartyGoToCheck() {
    if (PartyLink::partyState == PartyState::NONE) return;
    if (forestType == ForestType::TEMPLE) return;  // the temple revives fallen players by itself
    bool hasMissedTheEnd = CurHp < 1 && monsterNeedTokill < 1;
    if (!hasMissedTheEnd && !PartyLink::notReachableStageClear) return;
    if (PartyLink::partyState == PartyState::MEMBER)
        return PartyOrders::ConfirmReturnToVillage([] {  // whoever leaves by choice needs no explanation later
            PartyLink::PartyGoToLobby();
            PartyLink::isDiePartyMember = PartyLink::notReachable = PartyLink::notReachableStageClear = false;
        });
    bool isDaily = forestType == ForestType::DAILYDUNGEON;
    PartyOrders::Send(isDaily ? PartyOrders::HomeFromDaily : PartyOrders::HomeFromStage);
    if (!isDaily) PartyLink::notReachableStageClear = false;
}
