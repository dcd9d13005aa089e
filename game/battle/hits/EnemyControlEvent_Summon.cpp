#include "game/battle/hits/EnemyControlEvent_Summon.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"

FIELDS(EnemyControlEvent_Summon, Component)

void EnemyControlEvent_Summon::OnTriggerEnter(Shape& other) {
    if (other.node->Tag() != "Player" && other.node->Tag() != "Pet") return;
    auto creature = node->Get<EnemyControlEvent>();
    creature->returnEnemy = true;
    creature->m_SummonCurrentState = EnemyControlEvent::SummonState::Skill;
    constexpr bool loop = false;
    creature->EnemyAnim(loop, "Skill", 1);
    MemoryPool_Sound::Instance()->NewItem("StageBossAntSummonSkill");
    StartTask(CompleteSkillAnim());
}

Task EnemyControlEvent_Summon::CompleteSkillAnim() {
    co_await Seconds(node->Get<SkeletonAnimation>()->Duration("Skill"));
    // Only the game of the room's master removes the ant. If he leaves, the game of the next master does.
    while (!Here::IsRoomMaster()) co_await NextFrame();
    Ref<Node> root = node->Parent();
    if (auto stage = GeneratorParent::forestGenerator) stage->Summon.Remove(root);
    Here::Remove(root);
}
