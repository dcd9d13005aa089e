// The temple: each wave waits in an area of its own, at places that the table names by number.
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/modes/temple/CooperativeDungeonSpawnPoint.h"

class EnemySpawn_Temple : public EnemySpawn_Base {
public:
    void SpawnMonster(int nWaveCnt) override {
        spawnIndex = nWaveCnt;
        SpawnRow(nWaveCnt);
    }
    Ref<Node> InstantiateMonster(const std::string& monsterName, int posToPlayer) override {
        return Here::Leads() ? EnemySpawn_Base::InstantiateMonster(monsterName, posToPlayer) : Ref<Node>();
    }

protected:
    void Place(Ref<Node> monster, int posToPlayer) override;

private:
    int spawnIndex = 0;
};
FIELDS(EnemySpawn_Temple, EnemySpawn_Base)

static Vec3 PlaceNumber(int number) {  // rows of five, from the back to the front
    constexpr int inRow = 5;
    return {4 + 2.f * float(number % inRow), -.9f - .3f * float(number / inRow), 1};
}

void EnemySpawn_Temple::Place(Ref<Node> monster, int posToPlayer) {
    auto point = CooperativeDungeonSpawnPoint::At(spawnIndex);
    if (!point) return;
    auto body = monster->Child(0)->Get<EnemyControlEvent>();
    Vec3 place = PlaceNumber(posToPlayer);
    auto view = monster->Get<NetworkView>();
    point->AddMonster(view ? view->id : 0, *body, place);
    body->m_pEnemyInfo->spawnData = point, body->m_pEnemyInfo->spawnPos = place;
    body->m_pEnemyInfo->spawnIndex = point->areaIndex, body->m_pEnemyInfo->posToPlayer = posToPlayer;
    monster->SetParent(point->node);
    monster->SetLocalPosition(place);
    Vec3 at = monster->Position();
    monster->SetPosition({at.x, at.y, at.y * .1f});  // the lower, the nearer
    monster->SetLocalScale({.5f, .5f, .5f});
}
