// Drinking potions.
#include "engine/ui/Controls.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ChatLink.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

using namespace GameInformation;

namespace {
struct Potion {
    std::string_view name;
    double points, share;  // of the whole
};
constexpr Potion forHealth[] = {{"Small HP Potion", 1000, 0},       {"Medium HP Potion", 1e12, 0},
                                {"Large HP Potion", 1e21, 0},       {"Legend small HP Potion", 0, .5},
                                {"Legend big HP Potion", 0, 1},     {"Artisans Potion(HP)", 0, .2},
                                {"Superlative Potion(HP)", 0, .2}};
constexpr Potion forMana[] = {{"Small MP Potion", 50, 0},       {"Medium MP Potion", 250, 0},
                              {"Large MP Potion", 500, 0},      {"Legend small MP Potion", 0, .5},
                              {"Legend big MP Potion", 0, 1},   {"Artisans Potion(MP)", 0, .2},
                              {"Superlative Potion(MP)", 0, .2}};

double Gives(std::span<const Potion> potions, const std::string& name, double whole) {
    for (auto& potion : potions)
        if (potion.name == name) return potion.points + potion.share * whole;
    return 0;
}

void ShowSlot(const PotionSlotData& slot, Ref<Image> picture, Ref<Text> count) {
    if (!picture || !count) return;
    bool some = slot.itemData && slot.itemData->itemCount > 0 && !slot.itemData->itemName.empty();
    picture->node->SetActive(some);
    count->text = some ? std::to_string(slot.itemData->itemCount) : "";
    if (some) picture->sprite = Sprites::Find("itemitembundle", slot.itemData->itemName);
}
}  // namespace

void ControllerScreen::StartPotions() {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    ShowSlot(worn.potionSlotOne, potionImage1, potion1Value);
    ShowSlot(worn.potionSlotTwo, potionImage2, potion2Value);
}

static Ref<ForestGenerator> Free() {  // to drink now
    auto stage = GeneratorParent::forestGenerator;
    bool counting = forestType == ForestType::TEMPLE && cooperativeDungeonCountTime > 0;
    return stage && stage->entranceComplete && ChatLink::isShow && !counting ? stage : nullptr;
}

void ControllerScreen::OnPotionSlot1Click() {
    auto& slot = EquipmentDataHandlerVer2::Instance().potionSlotOne;
    double points = Gives(forHealth, slot.itemData->itemName, MaxHp);
    if (auto stage = Free(); stage && points > 0) stage->HpPotionChecker(1, slot, points);
    StartPotions();
}
void ControllerScreen::OnPotionSlot2Click() {
    auto& slot = EquipmentDataHandlerVer2::Instance().potionSlotTwo;
    double points = Gives(forMana, slot.itemData->itemName, MaxMp);
    if (auto stage = Free(); stage && points > 0) stage->MpPotionChecker(2, slot, float(points));
    StartPotions();
}

void ControllerScreen::ShowHPPotion() {
    if (HPpotionList) HPpotionList->SetActive(!HPpotionList->ActiveSelf());
}
void ControllerScreen::ShowMPPotion() {
    if (MPpotionList) MPpotionList->SetActive(!MPpotionList->ActiveSelf());
}
void ControllerScreen::ResetHPPotion() {
    if (HPpotionList) HPpotionList->SetActive(false);
}
void ControllerScreen::ResetMPPotion() {
    if (MPpotionList) MPpotionList->SetActive(false);
}
