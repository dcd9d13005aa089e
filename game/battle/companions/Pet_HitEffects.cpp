#include "game/battle/companions/Pet_HitEffects.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"

FIELDS(Pet_HitEffects, Component)

void Pet_HitEffects::Light(EnemyControlEvent& monster, SkeletonAnimation& spark, const std::string& companionName,
                           const Ref<Node>& striker) {
    auto flame = spark.node->Get<Pet_HitEffects>();
    if (!flame || monster.m_pEnemyInfo->shared) return;  // a boss that many players fight does not burn
    auto flamesOnMonster = monster.node->GetAllInChildren<Pet_HitEffects>();
    int caller = RoomClient::Game().ActorOfRunningCall();
    // Another player's game sends only the companion's name. Then it is the first of that player's companions with this
    // name that has no flame on the monster yet.
    auto canBeStriker = [&](const Pet_ControlEvent& one) {
        bool strikes = striker ? one.node == striker : one.OriginalName == companionName && one.OwnerNumber() == caller;
        return strikes && std::none_of(flamesOnMonster.begin(), flamesOnMonster.end(),
                                       [&](auto& other) { return other->by == one.thisPetInfo; });
    };
    auto& companions = Pet_ControlEvent::AllOnField();
    auto found = std::find_if(companions.begin(), companions.end(), [&](auto* one) { return canBeStriker(*one); });
    if (found == companions.end()) return;

    if (auto timer = spark.node->Get<HitEffectsTimer>()) timer->StopAllTasks();
    spark.node->SetParent(monster.node);
    // `spark` was shown where the monster is drawn, and is now drawn aside with it
    spark.node->SetPosition(spark.node->Position() + monster.node->Position() - monster.node->DrawnPosition());
    spark.loop = true;
    flame->burning = monster.m_pEnemyInfo;
    flame->by = (*found)->thisPetInfo;
    flame->burns = true;
    flame->share = (*found)->petSkillDamageMultiplier;
    flame->doesDamage = bool(striker);
    flame->secondsUntilNextBurn = 0;
}

void Pet_HitEffects::OnFrame() {
    if (!burns) return;
    secondsUntilNextBurn -= Time::delta;
    if (secondsUntilNextBurn > 0) return;
    secondsUntilNextBurn = 1;
    if (!burning || burning->Dead() || !by || by->tempPetHp < 1) {
        burning = {};
        by = {};
        burns = false;
        return node->SetActive(false);
    }
    if (doesDamage) burning->ReturnDamage(burning->origEnemyHp * share);
}
