#include "game/modes/raid/RaidControls.h"

#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ControllerScreen_BossRaid, ControllerScreen, dealGraphText, damageGraphButton)
CALLS(ControllerScreen_BossRaid, OnGraphButtonClick)
FIELDS(ControllerScreen_BattleTower, ControllerScreen_BossRaid)

void ControllerScreen_BossRaid::OnFirstFrame() {
    ControllerScreen::OnFirstFrame();
    if (dealGraphText) dealGraphText->text = Localization::Localize(dealGraphText->text);
}

void ControllerScreen_BossRaid::OnFrame() {
    ControllerScreen::OnFrame();
    bool ranked = bossRaidRankType != 0;  // known once the room is joined
    if (damageGraphButton && damageGraphButton->IsActiveIgnoringParents() != ranked)
        damageGraphButton->SetActive(ranked);
}

void ControllerScreen_BossRaid::Press(int button) {
    if (forestType == ForestType::BOSSRAID) ControllerScreen::Press(button);
}
void ControllerScreen_BattleTower::Press(int button) {
    if (forestType == ForestType::BATTLETOWER) ControllerScreen::Press(button);
}

void ControllerScreen_BossRaid::OnGraphButtonClick() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->Show("DamageGraphPanel");
}

// --- The event server's messages

void ControllerScreen_BossRaid::ReportLeaving() {
    JsonValue message;
    message["photonName"] = joinBossRoom;
    EventClient::Game().Emit("BOSSRAID_USEROUT", message.Text());
}
void ControllerScreen_BossRaid::OnQuit() { ReportLeaving(); }

void ControllerScreen_BossRaid::ListenForRaidEvents() {
    if (FirstBossSocketOn) return;
    FirstBossSocketOn = true;
    EventClient::Game().On("BOSSRAID_END", BossRaidEnd);
    EventClient::Game().On("PlayerSetEquipment", PlayerSetEquipmentSocket);
}

void ControllerScreen_BossRaid::TellWhereRewardIs() {
    TopNotificationManager::ShowText(
        Localization::Localize("The boss is down! Today's first reward is in your bag or your mail."));
}

// Shows a player who has left the raid, usually because he fell, what he gets for his part in it.
static Task ShowRewardInVillage(bool isWon) {
    co_await Until([] { return Scenes::Active() == "Lobby" || SceneName != "Lobby"; });
    if (SceneName != "Lobby") co_return;
    if (isWon) ControllerScreen_BossRaid::TellWhereRewardIs();
    co_await LobbyBadges::CheckMailAlarm();
    constexpr bool openLoading = false;  // the player goes on in the village meanwhile
    co_await InventoryDataHandler::Instance().LoadInventoryData(InventoryDataHandler::everything, openLoading);
}

void ControllerScreen_BossRaid::BossRaidEnd(const JSONNode& message) {
    constexpr int won = 1, lost = -1;
    const int code = message["retCode"].AsInt();
    if (code != won && code != lost) return;
    // The server has already given the reward, also to players who have left the raid.
    InventoryDataHandler::Instance().MarkBagsStale(InventoryDataHandler::everything);
    // A player who has left hears only of the raid that he was in.
    bool isThisRaid =
        joinBossRoom.empty() || !message.HasKey("photonName") || message["photonName"].AsText() == joinBossRoom;
    if (isThisRaid && code == won) bossIsDie = true;
    if (isThisRaid && code == lost) bossRaidIsLose = true;
    hasRaidReward = message["hasReward"].AsInt() == 1;
    if (SceneName == "Lobby" && hasRaidReward)
        CoroutineHandler::Instance()->RunCoroutine(ShowRewardInVillage(code == won));
}

// Each entry of the list dresses another player's character. Characters that appear later are dressed from the kept
// list.
void ControllerScreen_BossRaid::PlayerSetEquipmentSocket(const JSONNode& message) {
    constexpr int pieces = 15, most = 100;
    JSONNode list = message["List"];
    if (list.kind() != JSONNode::Kind::Array) return;
    auto* room = RoomClient::Game().GetRoom();
    int players = room && room->limit > 0 ? room->limit : most;
    bossRaidOtherPlayerEquipmentData.clear();
    for (int i = 0; i < std::min(list.Count(), players); i++) {
        BossRaidPlayerEquipmentData outfit{list[i]["equipment"].AsText(), list[i]["gender"].AsInt() ? 1 : 0,
                                           list[i]["viewID"].AsInt()};
        if (Split(outfit.equipmentStr, ',').Count() == pieces) bossRaidOtherPlayerEquipmentData.Add(outfit);
    }
    for (auto& outfit : bossRaidOtherPlayerEquipmentData)
        if (auto view = RoomClient::Game().FindView(outfit.viewID); view && view->owner && applyEquipment)
            applyEquipment(outfit);
}

// --- Numbers and pictures of the ranking

static std::string Digits(double value, int withoutLast = 0) {
    std::string digits = Format("{0:F0}", Round(value));
    return digits.substr(0, digits.size() - std::size_t(withoutLast));
}

std::string ControllerScreen_BossRaid::DetailWindowDamageViewType(double value, bool colour) {
    static constexpr const char* letters[] = {"K",  "M",  "G",  "T",  "AA", "AB", "AC", "AD", "AE", "AF",
                                              "AG", "AH", "AI", "AJ", "AK", "AL", "AM", "AN", "AO", "AP",
                                              "AQ", "AR", "AS", "AT", "AU", "AV", "BA", "BB", "BC"};
    if (!(value >= 1e6)) return Digits(value);
    int step = 0;  // `letters[step]` replaces the last 3 * step + 3 digits; at least four digits stay before it
    while (step + 1 < int(std::size(letters)) && value >= std::pow(10., 3 * step + 9)) step++;
    const int zeros = 3 * step + 3;
    const bool isExact = step < 3;  // small numbers are cut, larger ones rounded
    std::string number = isExact ? Digits(value, zeros) : Digits(value / std::pow(10., zeros));
    if (!colour) return number + letters[step];
    return number + "<color=#FAAA4BFF>" + letters[step] + "</color>";
}

std::string ControllerScreen_BattleTower::DetailWindowDamageViewType(double value, bool) {
    if (!(value >= 1e15)) return ControllerScreen_BossRaid::DetailWindowDamageViewType(value);
    constexpr char letters[] = "TABCD";
    int step = 0;
    while (step < 4 && value >= std::pow(10., 3 * step + 18)) step++;
    return Digits(value / std::pow(10., 3 * step + 12)) + "<color=YELLOW>" + letters[step] + "</color>";
}

Sprite ControllerScreen_BossRaid::GetSpriteByRewardTypeAndName(int type, const std::string& name) {
    struct Source {
        int type;
        const char *bundle, *name;  // null: the reward's own name
    };
    static constexpr Source sources[] = {
        {1, "weaponbundle", nullptr},   {3, "peticonbundle", nullptr},  {4, "itemitembundle", nullptr},
        {5, "materialbundle", nullptr}, {6, "itemitembundle", nullptr}, {7, "iconbundle", "EXP Icon"},
        {8, "event", nullptr},          {9, "iconbundle", "Gold"},      {10, "iconbundle", "StaminaIcon"},
        {11, "materialbundle", nullptr}};
    if (type == 2) return Sprites::Find(CharacterPlayer ? "femalearmoritembundle" : "malearmoritembundle", name);
    for (auto& source : sources)
        if (source.type == type) return Sprites::Find(source.bundle, source.name ? source.name : name);
    return {};
}
Sprite ControllerScreen_BossRaid::GetSpriteByRenewUIBundle(int type, const std::string& name) {
    if (type == 0) return Sprites::Find("renewuiresource", name);
    return type == 5 ? Sprites::Find("materialbundle", name) : Sprite();
}
