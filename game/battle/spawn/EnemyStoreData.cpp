#include "game/battle/spawn/EnemyStoreData.h"

#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/spawn/FollowLayer.h"

EnemyStoreData EnemyStoreData::Of(Ref<Node> root) {
    auto monster = root->Child(0)->Get<EnemyControlEvent>();
    const EnemyInfo& info = *monster->m_pEnemyInfo;
    return {info.OriginalName,
            monster->LayerName,
            root->LocalPosition(),
            {info.EnemyLevel, info.tempHP, info.InitBaseEnemyAttack, info.InitMaxEnemyAttack, info.tempEnemyDEF,
             info.tempCritRate, info.tempCritDamage, monster->enemyMoveSpeed, monster->enemyMoveSpeedTimescale,
             monster->enemyAttackSpeedTimescale, info.m_nSiegeType, info.EventPoints, info.ExperienceBonus,
             info.tempEnemyHp}};
}

Ref<Node> EnemyStoreData::Restore() const {
    auto spawn = EnemySpawn::m_enemySpawn;
    Ref<Node> monster;
    if (spawn && spawn->m_pEnemySpawn)
        Guard("the saved monster " + originalName, [&] { monster = Here::Make(originalName, data, true); });
    if (!monster) return {};
    spawn->m_pEnemySpawn->Enter(monster);
    FollowLayerManager::Run(monster, 0, layerName);
    monster->SetLocalPosition(at);
    return monster;
}
