#include "game/modes/equipment/EquipmentDungeon.h"

#include "engine/data/Format.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/items/buying/Need.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

const EquipmentDungeonData* EquipmentDungeon::Chosen() {
    for (auto& dungeon : GameDictionary::equipmentDungeonDatas)
        if (dungeon.dungeonId == equipmentDungeonId) return &dungeon;
    return nullptr;
}
int EquipmentDungeon::Keys() {
    auto* dungeon = Chosen();
    return dungeon ? InventoryDataHandler::Instance().OwnedMaterialCount(dungeon->needItemId) : 0;
}

void EquipmentDungeon::StartFight() {
    englishMapName = "Equipment Dungeon";
    Ways::To("Forest", ForestType::EQUIPMENT);
}

static Task Pay() {
    constexpr int tooFewKeys = -74;
    auto* dungeon = EquipmentDungeon::Chosen();
    if (!dungeon) co_return;
    Need missing{dungeon->needItemId, dungeon->needItemCount - EquipmentDungeon::Keys()};
    const bool canBuyMissing = missing.count > 0 && missing.ShopProductId();
    if (canBuyMissing) co_return OfferMissingMaterials({missing}, UIScreenManager::Redraw);
    std::string lacks = Format(Localization::Localize("More tickets needed: {0}."), missing.count);
    Answer paid = co_await Ask({.script = "EquipmentDungeon/equipmentDungeonUseItem",
                                .root = "equipmentDungeonUseItem",
                                .form = {{"idx", std::to_string(equipmentDungeonId)}},
                                .bags = renewInventory::Materials,
                                .words = {{tooFewKeys, lacks}}});
    if (paid) EquipmentDungeon::StartFight();
}
Task EquipmentDungeon::Enter() {
    if (!PartyOrders::MayOpenSoloPanel()) co_return;
    auto* dungeon = Chosen();
    const bool isRepeated = IsStage(Scenes::Active());  // he is still where the last fight was
    // The monster has the same level as the piece of equipment that can be won.
    if (dungeon && !isRepeated && !dungeon->rewardList.empty() &&
        !co_await Ways::ConfirmMonsterLevel(dungeon->rewardList[0].equipmentLevel))
        co_return;
    if (PartyOrders::MayEnterSoloMode())
        co_await Ways::RunDetached(Pay());  // the player may have joined a party while the question was open
}

static int BagsForRewards() {  // a sum of their request bits
    auto* dungeon = EquipmentDungeon::Chosen();
    int bags = 0;
    for (auto& bag : InventoryDataHandler::Bags())
        if (dungeon && std::ranges::count(dungeon->rewardList, bag.kind, &ItemDesc::inventoryType))
            bags |= bag.requestBit;
    return bags;
}

class EquipmentDungeonGenerator : public ForestGenerator_Bounded {
public:
    using ForestGenerator_Bounded::ForestGenerator_Bounded;

protected:
    Task LoadAndShowResult() override {
        Answer won = co_await Ask({.script = "EquipmentDungeon/equipmentDungeonReward",
                                   .root = "equipmentDungeonReward",
                                   .form = {{"idx", std::to_string(equipmentDungeonId)}},
                                   .bags = BagsForRewards()});
        auto panel = ShowResult("EquipmentDungeonClearPanel").As<EquipmentDungeonClearScreen>();
        if (!panel) co_return;
        const JSONNode card = won ? won.data["list"][0] : JSONNode();  // its numbers are 0 if nothing was won
        panel->SetReward(card["equipmentId"].AsInt(), card["itemCount"].AsInt(), card["gradeLv"].AsInt());
    }
};

static const bool modeRegistered = [] {
    Mode mode = ForestGenerator_Bounded::BaseMode(ForestType::EQUIPMENT);
    mode.core = Mode::New<EquipmentDungeonGenerator>;
    mode.land = [] { return std::string("8_"); };
    return Mode::Add(mode);
}();
