#include "game/modes/worldmap/StartSlots.h"

#include "engine/ui/Graphics.h"
#include "game/core/records/ItemRecords.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/slots/ItemSlot.h"
#include "game/modes/worldmap/WorldMapInventoryScreen.h"

void StartSlots::ShowCompanions(Node& companionContainer) {
    constexpr const char* names[] = {"Front 1", "Front 2", "Back 1", "Back 2"};
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    for (int i = 0; i < companionContainer.ChildCount() && i < team.Count(); i++) {
        Ref<Node> place = companionContainer.Child(i);
        bool taken = team[i].petEquipmentSlotStatus == PetEquipmentSlotData::SlotStatus::EQUIPPED;
        auto cell = place->GetInChildren<ItemSlot>();
        cell->Show(taken ? Thing::Of(team[i].petItemData) : Thing());
        cell->SetClickEvent([] { WorldMapInventoryScreen::Choose(WorldMapInventoryScreen::Companions); });
        Ref<Node> position = place->Find("Position");
        position->SetActive(taken);
        if (!taken) continue;
        int index = std::clamp(team[i].petItemData->petPositionIndex, 1, 4);
        position->GetInChildren<Text>()->text = Localization::Localize(names[index - 1]);
    }
}

void StartSlots::ShowPotions(Node& potionContainer) {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    const PotionSlotData* slots[] = {&worn.potionSlotOne, &worn.potionSlotTwo};
    for (int i = 0; i < 2; i++) {
        auto cell = potionContainer.Child(i)->GetInChildren<ItemSlot>();
        cell->Show(slots[i]->HasPotions() ? Thing::Of(slots[i]->itemData) : Thing());
        cell->SetClickEvent([] { WorldMapInventoryScreen::Choose(WorldMapInventoryScreen::Potions); });
    }
}
