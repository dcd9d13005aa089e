// Fills the tables of gemstones, fragments and prices, from the server's first answer and the game's static data.
#include "engine/data/Format.h"
#include "game/assets/StartupDataHandlers.h"
#include "game/items/inventory/InventoryDataHandler.h"

using Bags = InventoryDataHandler;
using Texts = List<std::string> Bags::*;

static void ReadGemstones(const JSONNode& answer) {
    static constexpr std::pair<const char*, Texts> fields[] = {
        {"Equipment_Name", &Bags::availableGemStones},
        {"Gemstone_Equiment_ID", &Bags::availableGemStonesID},
        {"Gemstone_Description", &Bags::availableGemstoneDesc},
        {"Navigation_ID", &Bags::availableGemstoneNavigationTypes},
        {"EquipmentSlot_ID", &Bags::availableGemStoneTypes},
        {"Upgrade_ValueAdditional", &Bags::availableGemStoneUpgradeIncrement},
        {"InitStat_Value", &Bags::availableGemStoneStatValue}};
    JSONNode stones = answer["Material_Gemstone"];
    for (auto& [key, field] : fields) {
        auto& list = Bags::Instance().*field;
        list.clear();
        for (int i = 0; i < stones.Count(); i++) list.Add(stones[i][key].AsText());
    }
}

struct PlaceInText {
    // "+" divides the text into parts, "#" a part into sections, "/" a section into groups.
    int part, section, group;
};
constexpr std::pair<PlaceInText, Texts> places[] = {{{3, 0, 2}, &Bags::availableFragmentDesc},
                                                    {{3, 1, 0}, &Bags::availableGemStoneFragments},
                                                    {{3, 1, 1}, &Bags::availableGemStoneFragmentsID},
                                                    {{3, 1, 3}, &Bags::availableFragmentNavigationTypes},
                                                    {{3, 1, 4}, &Bags::availableFragmentStageDrops},
                                                    {{3, 2, 0}, &Bags::availableEnhancementMaterials},
                                                    {{3, 2, 1}, &Bags::availableEnhancementMaterialsID},
                                                    {{3, 2, 2}, &Bags::availableEnhancementMaterialDesc},
                                                    {{3, 2, 3}, &Bags::availableEnhancementNavigationTypes},
                                                    {{3, 2, 4}, &Bags::availableEnhancementStageDrops},
                                                    {{4, 0, 0}, &Bags::unlockGemstoneStarGrade},
                                                    {{4, 0, 2}, &Bags::unlockGemstoneMoonstoneRequired},
                                                    {{4, 0, 3}, &Bags::unlockGemstoneSunstoneRequired},
                                                    {{4, 0, 4}, &Bags::unlockGemstoneGoldRequired},
                                                    {{5, 0, 0}, &Bags::createAndinsertGemstoneRequiredLevel},
                                                    {{5, 0, 1}, &Bags::createAndinsertGemstoneFragRequired}};
constexpr PlaceInText equipmentSlots{4, 0, 1};

static void ReadPrices(const std::string& staticGame) {
    auto parts = Split(staticGame, '+');
    auto textsAt = [&parts](const PlaceInText& place) {
        std::string section = Split(parts[place.part], '#')[place.section];
        return Split(Split(section, '/')[place.group], '-');
    };
    auto& bags = Bags::Instance();
    for (auto& [place, list] : places) bags.*list = textsAt(place);
    bags.unlockGemstoneEquipmentSlot.clear();
    for (auto& slot : textsAt(equipmentSlots)) bags.unlockGemstoneEquipmentSlot.Add(ParseInt(slot));
}

static const bool gemstoneTablesRegistered = [] {
    StartupDataHandlers::onInitialDataLoaded.push_back(ReadGemstones);
    StartupDataHandlers::onStaticGameDataLoaded.push_back(ReadPrices);
    return true;
}();
