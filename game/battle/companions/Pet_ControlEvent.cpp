#include "game/battle/companions/Pet_ControlEvent.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/hits/Hits.h"

FIELDS(Pet_ControlEvent, Component, OriginalName, petTypeName, petSkillDamageMultiplier, willIgnoreBounce, skillDebuff,
       thisPetInfo, pet)
FIELDS(PetDamage, Component, parentCompanion)
FIELDS(Pet_Info, Component)

void Pet_ControlEvent::PetTakeDamage(Ref<EnemyControlEvent>, double totalEnemyDamage, const std::string&,
                                     const std::string&) {
    thisPetInfo->tempPetHp -= std::max(totalEnemyDamage, 1.);
    InstantiateDamageText(std::max(totalEnemyDamage, 1.));
}
void Pet_ControlEvent::SetStun(float) {}
void Pet_ControlEvent::CheckDebuff(EnemyControlEvent&) {}
void Pet_ControlEvent::InstantiateDamageText(double totalEnemyDamage) {
    DamageTexts::Show(node->Position() + Vec3{0, 2}, totalEnemyDamage, "TakeDamage");
}

Numbers Pet_Info::AsNumbers() const {
    Numbers numbers;
    numbers.attackMin = petAtkMin, numbers.attackMax = petAtkMax, numbers.defence = petDef + Defence;
    numbers.level = petLevel;
    numbers.critical = CriticalRate, numbers.criticalDamage = float(CriticalDamage + 1.25);
    numbers.hit = HitRate * .01f, numbers.dodge = Dodge * .01f;
    numbers.skillBonus = float(SkillDamage * .01), numbers.reflects = DamageReflection * .01f;
    return numbers;
}
