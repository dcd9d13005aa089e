// The monsters of dungeons between two walls: every wave uses the first row of the table of monsters. In a party each
// member's game also adds its player's companions.
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/spawn/Triggers.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

constexpr int firstWave = 0, tile = 1;

class EnemySpawn_DailyDungeon : public EnemySpawn_Base {
    void SpawnMonster(int) override { SpawnWave(firstWave); }
    Vec3 FirstPosition(int posToPlayer) const override { return FollowLayerManager::SpawnPosition(tile, posToPlayer); }
    Ref<Node> InstantiateMonster(const MonsterKind& kind, int posToPlayer) override;
    void Place(Ref<Node> monster, int posToPlayer) override;
};
FIELDS(EnemySpawn_DailyDungeon, EnemySpawn_Base)

static bool StandsAlready(int slot) {
    auto& all = Pet_ControlEvent::AllOnField();
    return std::any_of(all.begin(), all.end(),
                       [&](auto* companion) { return companion->IsInMyTeam() && companion->petEquippedIndex == slot; });
}

static void SpawnCompanions() {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage || PartyLink::partyState == PartyState::NONE) return;
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    for (int slot = 0; slot < team.Count(); slot++) {
        if (team[slot].petEquipmentSlotStatus != PetEquipmentSlotData::SlotStatus::EQUIPPED) continue;
        stage->isPetNoTakenDamage = true;  // none has been hurt yet
        if (!StandsAlready(slot)) stage->PetSummon(team[slot].petItemData, slot);
    }
}

Ref<Node> EnemySpawn_DailyDungeon::InstantiateMonster(const MonsterKind& kind, int posToPlayer) {
    SpawnCompanions();  // a party's companions come in with the monsters
    return EnemySpawn_Base::InstantiateMonster(kind, posToPlayer);
}

void EnemySpawn_DailyDungeon::Place(Ref<Node> monster, int) {
    FollowLayerManager::PlaceMonster(monster, tile, "FirstLayer1_2", 40);
    if (!Here::IsSolo()) return;
    auto walls = monster->GetOrAdd<EnemyMovingLimit>();
    walls->leftLimit = 5;
    walls->rightLimit = 39.5f;
}
