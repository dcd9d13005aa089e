#include "game/items/crafting/CraftingScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CraftingSlot, Component, slotIndex, stone, stoneNameText, materialCount, slider, createButton)
CALLS(CraftingSlot, OnCraftButtonClick)
FIELDS(CraftingScreen, BenchScreen, craftingSlots, fragmentCountInTitle, craftingLifeFragmentContent,
       fragmentImageInTitle, normalTab, uncommonTab)
CALLS(CraftingScreen, OnStoneTypeSelect, ShowFragmentSources)

constexpr const char* classes[] = {"Archer", "Assassin", "Fighter", "Mage", "Support", "Tank"};
constexpr int anyClass = 6;
enum Tabs { Normal, Uncommon };

// --- Loading what the player owns, and the costs

void CraftingScreen::Show() {
    BenchScreen::Show();
    StartTask(Load());
}

Task CraftingScreen::Load() {
    co_await Ask({.script = "LoadPlayerData_SP/Life_Fragment/renew_Data2",
                  .root = "data2",
                  .form = {{"chnum", std::to_string(GameInformation::Gender())}},
                  .failedAttemptCodes = {0},  // the server also sends code 0 with a good answer
                  .take = [self = Ref(this)](const JSONNode& data) {
                      if (self) {
                          self->ReadStones(data);
                          self->needsRedraw = true;
                      }
                  }});
}

void CraftingScreen::ReadStones(const JSONNode& data) {
    fragments = data["CurrentFrag"].AsInt();
    req_lifeFrag_evo = data["normalEvo"].AsInt();
    req_lifeFrag_evo_rand = data["random"].AsInt();
    req_evo_uncommon = data["unCommonEvo"].AsInt();
    constexpr int classCount = int(std::size(classes));
    for (int tab : {Normal, Uncommon})
        for (int i = 0; i < classCount; i++) {
            JSONNode kind = data["EvoStone_Data"][classCount * tab + i];
            std::string countKey = std::string(tab == Uncommon ? "uc_" : "") + classes[i] + "EvoStone_Count";
            stones[std::size_t(tab)][std::size_t(i)] = {kind["Equipment_Name"].AsText(), kind["Equipment_ID"].AsInt(),
                                                        data[countKey].AsInt()};
        }
}

// --- Drawing

int CraftingScreen::NeededMaterialCount(int slot) const {
    return currentStoneType == Uncommon ? req_evo_uncommon
           : slot == anyClass           ? req_lifeFrag_evo_rand
                                        : req_lifeFrag_evo;
}
int CraftingScreen::Owned(int slot) const {
    return currentStoneType == Uncommon && slot < anyClass ? stones[Normal][std::size_t(slot)].count : fragments;
}

void CraftingScreen::Redraw() {
    bool better = currentStoneType == Uncommon;
    MarkChosenButton({normalTab, uncommonTab}, currentStoneType);
    craftingLifeFragmentContent->text = Localization::Localize(
        better ? "You can smelting 'Evolution Stone' to create an intermediate Evolution Stone."
               : "You can create an Evolution Stone by smelting 'A Piece of Life'.\\n※ Fragments of life is can fail "
                 "during peer reinforcement or be acquired as rewards on some stages above 5 stages.");
    fragmentImageInTitle->sprite = better ? Sprites::Find("renewuiresource", "icon_SixNormalEvoStone")
                                          : Sprites::Find("materialbundle", "Life Fragment");
    fragmentCountInTitle->text = better ? "" : std::to_string(fragments);
    fragmentCountInTitle->node->SetActive(!better);
    craftingSlots[anyClass]->node->SetActive(!better);
    for (int i = 0; i < craftingSlots.Count(); i++) {
        Stone stone = i < anyClass ? stones[std::size_t(currentStoneType)][std::size_t(i)] : Stone{"Random stone"};
        craftingSlots[i]->Show(stone.name, stone.count, Owned(i), NeededMaterialCount(i));
        craftingSlots[i]->stoneNameText->text = Localization::Localize(i < anyClass ? classes[i] : "Random");
    }
}

void CraftingSlot::Show(const std::string& name, int stoneCount, int materialsOwned, int materialsNeeded) {
    stone->Show(name.empty() ? Thing() : MaterialForDisplay(name, stoneCount));
    materialCount->text = Format("{0} / {1}", materialsOwned, materialsNeeded);
    bool enough = materialsOwned >= materialsNeeded;
    materialCount->color = enough ? White : CustomColor::red;
    slider->value = materialsNeeded > 0 ? std::min(1.f, float(materialsOwned) / float(materialsNeeded)) : 0;
    createButton->interactable = enough && !name.empty();
}

void CraftingScreen::OnStoneTypeSelect(int stoneType) {
    if (stoneType == currentStoneType) return;
    PlayButtonSFX();
    currentStoneType = stoneType;
    needsRedraw = true;
}

void CraftingScreen::ShowFragmentSources() {
    PlayButtonSFX();
    if (currentStoneType == Normal) ShowMaterialSources("Life Fragment");
}

// --- Making a stone

void CraftingSlot::OnCraftButtonClick() { node->GetInParents<CraftingScreen>()->Choose(slotIndex); }

void CraftingScreen::Choose(int slot) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    chosen = slot;
    std::string name = slot < anyClass ? stones[std::size_t(currentStoneType)][std::size_t(slot)].name : "Random stone";
    DynamicYesNoConfirmationScreen::Ask(
        Format(Localization::Localize("Are you sure you want to create a {0}"), Localization::LocalizeItemName(name)),
        [bench = Ref(this)] {
            if (bench) bench->Crafting();
        });
}

void CraftingScreen::Crafting() {
    if (InventoryDataHandler::Instance().InventoryFullCheck(InventoryDataHandler::InventoryType::MATERIAL)) return;
    if (Owned(chosen) < NeededMaterialCount(chosen))
        return void(DynamicErrorScreen::Say(currentStoneType == Uncommon ? "Insufficient material."
                                                                         : "You don't have enough the life fragments"));
    int id = chosen < anyClass ? stones[std::size_t(currentStoneType)][std::size_t(chosen)].id : 0;
    StartTask(Work(Craft(id)));
}

Task CraftingScreen::Craft(int id) {
    Answer answer = co_await Ask({.script = "LoadPlayerData_SP/Life_Fragment/renew_Craft2",
                                  .root = "craft2",
                                  .form = {{"equipmentId", std::to_string(id)}},
                                  .bags = InventoryDataHandler::Instance().BagForKind(ItemSlot::Material).requestBit});
    if (!answer) co_return;
    co_await Load();
    co_await ShowCraftResults({{answer.data["Result"].AsText()}}, AudioNames::STONE_CRAFT_SUCCESS);
}
