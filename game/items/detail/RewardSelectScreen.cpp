#include "game/items/detail/RewardSelectScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/Numbers.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/rewards/Reward.h"
#include "game/net/Ask.h"
#include "game/ui/UIScreenManager.h"

FIELDS(RewardSelectScreen, BenchScreen, rewardSlots, choiceMarks, stoneNames, claimButton)
CALLS(RewardSelectScreen, OnClaimButtonClick)

constexpr int amount = 10;
constexpr struct {
    int id;
    const char* name;
} stones[] = {{269, "Fighter Evolution Stone"},  {314, "Mage Evolution Stone"},    {342, "Archer Evolution Stone"},
              {341, "Assassin Evolution Stone"}, {316, "Support Evolution Stone"}, {315, "Tank Evolution Stone"}};

void RewardSelectScreen::OnCreated() {
    for (int i = 0; i < rewardSlots.Count(); i++)
        rewardSlots[i]->SetClickEvent([this, i] {
            SoundManager::PlayButtonTapSFX();
            if (!busy) {
                currentSlotIndex = i;
                needsRedraw = true;
            }
        });
}

void RewardSelectScreen::Redraw() {
    constexpr int anyGender = 0, lowestGrade = 1;
    for (int i = 0; i < rewardSlots.Count(); i++) {
        rewardSlots[i]->SetItemImage(ItemSlot::Material, stones[i].name, anyGender, lowestGrade);
        rewardSlots[i]->SetItemCount(amount);
        stoneNames[i]->text = Localization::LocalizeItemName(stones[i].name);
        choiceMarks[i]->SetActive(i == currentSlotIndex);
    }
    claimButton->SetActive(currentSlotIndex >= 0);
}

void RewardSelectScreen::OnMessageClosed() { UIScreenManager::Instance()->ForceHide(ScreenName()); }

void RewardSelectScreen::OnClaimButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!busy) StartTask(Work(Claim()));
}
Task RewardSelectScreen::Claim() {
    Answer answer = co_await Ask(
        {.script = "Achievement/Version3/renew_Character_Claim_SelectFragReward",
         .root = "OpenSelectFragReward",
         .form = Numbers({{"matinventid", box}, {"selstoneid", stones[currentSlotIndex].id}, {"selstoncount", amount}}),
         .bags = renewInventory::Materials});
    if (!answer) co_return;
    for (const char* panel : {"ItemDetailWindowPanel", "RewardSelectPanel"})
        UIScreenManager::Instance()->ForceHide(panel);
    SoundManager::PlaySFX("GoldPickup");
    ShowRewards({{.kind = ItemSlot::Material,
                  .name = answer.data["Frag"].AsText(),
                  .count = answer.data["FragCount"].AsLong()}});
}
