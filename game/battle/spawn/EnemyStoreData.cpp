#include "game/battle/spawn/EnemyStoreData.h"

#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/stage/ForestGenerator.h"

void EnemyStoreData::RestoreAll(const List<EnemyStoreData>& savedMonsters) {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage || !Here::IsRoomMaster()) return;
    stage->DieMonsterViewId.clear();  // the new room numbers its views anew
    for (auto& area : stage->spawnPoints) area->monstersClear();
    for (auto& monster : savedMonsters) monster.Restore();
}

EnemyStoreData EnemyStoreData::Of(Ref<Node> root) {
    auto monster = root->Child(0)->Get<EnemyControlEvent>();
    monster->setDefaultAfterDying();  // ends weakenings by companions, so that they are not saved
    const EnemyInfo& info = *monster->m_pEnemyInfo;
    return {info.OriginalName, monster->LayerName, root->LocalPosition(), info.Data(), info.OneSkill};
}

Ref<Node> EnemyStoreData::Restore() const {
    constexpr bool ownedByRoom = true;
    Ref<Node> monster;
    Guard("the saved monster " + originalName, [&] { monster = Here::Make(originalName, data, ownedByRoom); });
    if (!monster) return {};
    auto info = monster->Child(0)->Get<EnemyInfo>();
    info->OneSkill = hasRevived;
    bool fallen = info->Dead();
    EnemySpawn_Base::Enter(monster);
    EnemySpawn_Base::TellName(monster);
    if (!info->spawnData) FollowLayerManager::Run(monster, 0, layerName);
    monster->SetLocalPosition(at);
    if (fallen) {  // it stays hidden until its area's monsters come back
        info->tempEnemyHp = 0;
        monster->SetActive(false);
    }
    return monster;
}
