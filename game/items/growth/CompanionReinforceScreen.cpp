#include "game/items/growth/CompanionReinforceScreen.h"

#include "engine/data/Format.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/text/Localization.h"
#include "game/flow/reinforce/CharacterReinforceSlot.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CompanionReinforceScreen, CompanionBench, values, statUpSlots)
CALLS(CompanionReinforceScreen, OnStatUpButtonClick)
FIELDS(SelectCompanionGrowthPanel, ActiveScreen)
CALLS(SelectCompanionGrowthPanel, OnRuneScreenButtonClick, OnCompanionReinforceButtonClick, OnBackButtonClick)

static const bool growthEntranceRegistered = PanelEntrances::Add(
    {.panels = {"SelectCompanionGrowthPanel"}, .badge = &GameInformation::companionGrowupAlarmCheck, .load = [] {
         return InventoryDataHandler::Instance().LoadInventoryData(renewInventory::Materials |
                                                                   InventoryDataHandler::companions);
     }});

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

// --- Which companion

void CompanionReinforceScreen::OnFirstFrame() {
    CompanionBench::OnFirstFrame();
    if (!Manager().IsVisible("CompanionInventoryPanel")) Manager().Show("CompanionInventoryPanel");
    auto& all = PetInventoryDataHandler::Instance().petInventorySlotArray;
    if (!id && !all.empty() && all[0]->itemID) StartWithThing(Thing::Of(all[0]));
}

void CompanionReinforceScreen::StartWithThing(const Thing& thing) {
    CompanionBench::StartWithThing(thing);
    StartTask(Load());
}

bool CompanionReinforceScreen::Take(const Thing& thing) {
    if (!thing.petItemData) return false;
    // If its stats are not loaded, the answer was lost. Then the tap asks the server again.
    if (thing.Id() == id && IsLoaded()) return true;
    SoundManager::PlayButtonTapSFX();
    StartWithThing(thing);
    return true;
}

Task CompanionReinforceScreen::Load() {
    int asked = id;
    Answer answer = co_await Ask({.script = "LoadPlayerData_SP/Player_Companion/Companion_getUpgradeStat",
                                  .root = nullptr,
                                  .form = {{"companionID", std::to_string(asked)}}});
    if (!answer || asked != id) co_return;
    // The answer begins with its code. Then come six blocks, each with a value for every stat.
    enum { Level, Needed, Material, Owned, Now, Next };
    for (int i = 0; i < stats; i++) {
        auto from = [&](int block) { return answer.data[1 + block * stats + i]; };
        known[std::size_t(i)] = {.level = from(Level).AsInt(),
                                 .needed = from(Needed).AsInt(),
                                 .owned = from(Owned).AsInt(),
                                 .material = from(Material).AsText(),
                                 .now = from(Now).AsDouble(),
                                 .next = from(Next).AsDouble()};
    }
    loadedCompanionId = asked;
    needsRedraw = true;
}

// --- Drawing

void CompanionReinforceScreen::Redraw() {
    // While no companion is chosen, no stat can be raised. Otherwise `Draw` sets the buttons.
    for (auto& slot : statUpSlots) {
        slot->upButton->interactable = false;
        slot->statUpMaterialImage->node->SetActive(false);
    }
    CompanionBench::Redraw();
}

void CompanionReinforceScreen::Draw(const PetItem& pet) {
    constexpr bool isColored = true;
    auto big = [](double value) { return GameFormulas::DetailWindowDamageViewType(value, isColored); };
    bool fights = pet.petType != "SupportBuff";
    for (auto& value : values) value->text = "-";
    values[DefenseStat]->text = big(pet.Defense());
    if (fights) {
        values[AttackStat]->text = big(pet.AttackMin()) + " ~ " + big(pet.AttackMax());
        values[CritDamageStat]->text = Format("{0}%", int(pet.CritDamage() + CompanionFigure::basicCritDamage));
        values[CritRateStat]->text = Format("{0:0.##}%", pet.CritRate());
    }
    for (int i = 0; i < stats; i++) {
        statUpSlots[i]->dimObj->SetActive(!fights && i != DefenseStat);
        DrawSlot(i);
    }
}

void CompanionReinforceScreen::DrawSlot(int index) {
    CharacterReinforceSlot& slot = *statUpSlots[index];
    const Stat& stat = known[std::size_t(index)];
    bool isKnown = IsLoaded();
    bool isFull = isKnown && stat.level < 0, canRise = isKnown && !isFull;
    slot.slotImage->sprite = Sprites::Find("renewuiresource", isFull ? "window_MaxSlot" : "window_GrayEdge");
    slot.statLevelContainer->sprite =
        Sprites::Find("renewuiresource", isFull ? "window_GoldenBar" : "button_BlueGreen");
    slot.ShowLevel(isKnown ? stat.level : 0);
    std::string now = GameFormulas::DamageViewType(isKnown ? stat.now : 0) + "%";
    slot.ShowValues(now, canRise ? GameFormulas::DamageViewType(stat.next) + "%" : "");
    slot.materialLabel->text = canRise ? Localization::Localize(stat.material) : "";
    slot.statUpMaterialImage->node->SetActive(canRise);
    slot.statUpMaterialImage->sprite = Sprites::Find("materialbundle", stat.material);
    slot.statUpPrice->text = canRise ? Format("{0}/{1}", stat.owned, stat.needed) : "";
    slot.statUpPrice->color = stat.owned >= stat.needed ? White : CustomColor::red;
    slot.upButton->node->SetActive(!isFull);
    slot.upButton->interactable = isKnown;
    slot.maxText->SetActive(isFull);
}

// --- Raising a stat

void CompanionReinforceScreen::OnStatUpButtonClick(int statNum) {
    if (busy || !Main() || !IsLoaded()) return;
    const Stat& stat = known[std::size_t(statNum - 1)];
    if (stat.owned < stat.needed) {
        SoundManager::PlayButtonTapSFX();
        return void(DynamicErrorScreen::Say("Insufficient material."));
    }
    StartTask(Work(Upgrade(statNum)));
}

Task CompanionReinforceScreen::Upgrade(int statNum) {
    Answer answer = co_await Ask({.script = "LoadPlayerData_SP/Player_Companion/companionUpgrade",
                                  .root = nullptr,
                                  .form = {{"companionID", std::to_string(id)}, {"statType", std::to_string(statNum)}},
                                  .bags = renewInventory::Materials | InventoryDataHandler::companions});
    if (!answer) co_return;
    constexpr bool isSmall = true;
    statUpSlots[statNum - 1]->StatUpAnimaion(isSmall);
    co_await Load();  // stats can use the same material, so all are loaded again
}

void CompanionReinforceScreen::OnBack() {
    if (busy) return;
    Manager().ForceHide("CompanionInventoryPanel");
    CompanionBench::OnBack();
}

// --- The choice between runes and stats

void SelectCompanionGrowthPanel::OnRuneScreenButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
    Manager().Show("CompanionRuneScreen");
}
void SelectCompanionGrowthPanel::OnCompanionReinforceButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
    Manager().Show("CompanionReinforceScreen");
}
void SelectCompanionGrowthPanel::OnBackButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
}
