#include "game/social/achievements/AchievementsRenewScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Records.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/Landmarks.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(AchievementsRenewScreen, ListScreen, header, rewardPopup, rewardPopUpText, popupRewardSlots)
CALLS(AchievementsRenewScreen, OnCheckPopup)

using Data = AchievementsRenewScreen::AchievementData;
static const bool achievementsResetRegistered = ResetOnCharacterChange(AchievementsRenewScreen::AchievementDatas);

static void Read(const JSONNode& answer) {
    if (answer.HasKey("achieve")) GameInformation::existCompleteAchievement = answer["achieve"].AsInt() == 1;
    const JSONNode list = answer["list"];
    if (list.kind() != JSONNode::Kind::Array) return;
    auto& all = AchievementsRenewScreen::AchievementDatas;
    all.clear();
    for (int i = 0; i < list.Count(); i++) {
        const JSONNode row = list[i], items = row["itemList"];
        Data achievement{.name = row["comment"].AsText(),
                         .id = row["achievementId"].AsInt(),
                         .navigationId = row["navigationId"].AsInt(),
                         .curCount = row["count"].AsInt(),
                         .needCount = row["requiredCount"].AsInt(),
                         .isComplete = row["isCompleate"].AsInt() == 1};
        for (int k = 0; k < items.Count(); k++)
            achievement.rewards.Add(Reward::Of(Reward::InventoryNumbers, items[k]["inventoryType"].AsInt(),
                                               items[k]["equipmentName"].AsText(), items[k]["rewardCount"].AsLong()));
        all.Add(std::move(achievement));
    }
}

TaskOf<bool> AchievementsRenewScreen::Load(int) {
    if (!mustAskServer) co_return true;  // one answer has the achievements of all tabs
    co_return bool(co_await Ask({.script = "Achievement/achievementList", .root = "AchievementList", .take = Read}));
}

static void Draw(const List<Ref<ItemSlot>>& cells, const List<Reward>& rewards) {
    for (int i = 0; i < cells.Count(); i++) {
        cells[i]->SetActive(i < rewards.Count());
        if (i < rewards.Count()) rewards[i].Show(*cells[i]);
    }
}

// Those with rewards come first, claimed ones last.
static List<Data> SortedOfType(int type) {
    List<Data> shown;
    for (auto& achievement : AchievementsRenewScreen::AchievementDatas)
        if (achievement.navigationId == type) shown.Add(achievement);
    std::ranges::stable_sort(shown, {}, [](auto& achievement) {
        if (achievement.isComplete) return 2;
        return achievement.curCount >= achievement.needCount ? 0 : 1;
    });
    return shown;
}

void AchievementsRenewScreen::Redraw() {
    header->text = Localization::Localize(tab == Cooperative ? "Together" : "Stages");
    const int type = tab ? tab : int(Stage);  // 0: none was chosen yet
    rows->Show(SortedOfType(type), [this](ListRow& row, const Data& achievement) { DrawRow(row, achievement); });
}

void AchievementsRenewScreen::DrawRow(ListRow& row, const Data& achievement) {
    const bool isReached = achievement.curCount >= achievement.needCount;
    row.Say("Name", Localization::Localize(achievement.name));
    row.Fill("Progress", achievement.curCount, achievement.needCount);
    List<Ref<ItemSlot>> cells;
    for (const char* cell : {"Reward1", "Reward2", "Reward3"}) cells.Add(row.Widget(cell)->Get<ItemSlot>());
    Draw(cells, achievement.rewards);
    row.Show("Claimed", achievement.isComplete);
    row.Show("Claim", isReached && !achievement.isComplete);
    row.Show("Go", !isReached);
    row.OnTap("Go", [this, type = achievement.navigationId] { Go(type); });
    row.OnTap("Claim", [this, achievement] { AskToClaim(achievement); });
}

void AchievementsRenewScreen::AskToClaim(const Data& achievement) {
    curAchievementId = achievement.id;
    rewardPopUpText->text = Localization::Localize("Achievement reward");
    Draw(popupRewardSlots, achievement.rewards);
    rewardPopup->SetActive(true);
}

void AchievementsRenewScreen::OnCheckPopup() {
    SoundManager::PlayButtonTapSFX();
    if (!busy) StartTask(Work(GetReward()));
}
Task AchievementsRenewScreen::GetReward() {
    co_await Ask({.script = "Achievement/achievementReward",
                  .root = "AchievementReward",
                  .form = {{"achievementId", std::to_string(curAchievementId)}},
                  .bags = renewInventory::Materials,
                  .take = Read});
    rewardPopup->SetActive(false);
}

void AchievementsRenewScreen::Go(int type) {
    if (type != Cooperative && PartyLink::memberCount() > 1)
        return void(DynamicErrorScreen::Say("It's a dungeon that can't be carried out in a party state."));
    if (type == Cooperative)
        GoTo(Landmark::Temple);
    else
        GoTo(type == Raid ? Landmark::Raids : Landmark::WorldMap);
}

void AchievementsRenewScreen::OnBack() {  // closes the reward's pop-up first, if it is open
    if (rewardPopup->IsActiveIgnoringParents() && !busy)
        rewardPopup->SetActive(false);
    else
        ListScreen::OnBack();
}
