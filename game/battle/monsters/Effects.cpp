// What a hit shows on a monster: sparks, numbers, and dust where it lands.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/companions/Pet_HitEffects.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/monsters/Moment.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"

void EnemyControlEvent::ShowLanding() {
    constexpr float ground = .1f;
    const bool isOnGround = root->LocalPosition().y <= ground && node->LocalPosition().y <= ground;
    const bool hasJustLanded = isOnGround && !hasBounceSmoke;
    hasBounceSmoke = isOnGround;
    if (!hasJustLanded || Mode::Now().walksOnTwoAxes) return;
    const bool isFirstOfThrow = smokeAnimCount == 0 && isSkillBouncePlaying;
    if (isFirstOfThrow) smokeAnimCount = 1;
    const Vec3 at = node->DrawnPosition();
    const float behind = enemy->flipX ? -.6f : .6f;
    HitEffectsTimer::Show("BounceSmoke", isFirstOfThrow ? "Medium" : "Normal",
                          {at.x + behind, root->Position().y, at.z - .1f});
}

void EnemyControlEvent::HitEffects1(float number) {
    if (!hitEffect) return;
    const std::string motion = "Hit Effect " + std::to_string(ToInt(number));
    hitEffect->node->SetActive(true);
    hitEffect->SetAnimationName("");  // so that the same motion begins anew
    hitEffect->loop = false;
    hitEffect->SetAnimationName(motion);
    hitEffect->node->GetOrAdd<HitEffectsTimer>()->BounceSmokeAnim(motion);
    if (!Mode::Now().walks) StartTask(ShowSecondHitSpark());
}

// In modes where the character stays at its place, a larger spark follows the first one.
Task EnemyControlEvent::ShowSecondHitSpark() {
    constexpr float sooner = .42f;
    co_await Seconds(hitEffect->Duration(hitEffect->AnimationName()) - sooner);
    auto shown =
        HitEffectsTimer::Show("HitEffects2", "Hit Effects 1", hitEffect->node->DrawnPosition() + Vec3{0, -.8f, -.1f});
    shown->flipX = enemy->flipX;
}

static void EndFreezeAndStun(EnemyControlEvent& monster) {
    if (monster.isFreezeFragment) monster.freezeDuration = 0;
    if (monster.isStunFragment) monster.stunDuration = 0;
}

// Returns "" if the skill has none.
static std::string HitEffectOf(const std::string& skill) {
    static const std::map<std::string, std::string> effects{{"Bash", "BashHit"},
                                                            {"Sword Impact", "SwordImpactHit"},
                                                            {"Charge", "ChargeHit"},
                                                            {"Sword Cannon", "SwordCannonHit"},
                                                            {"Raging Force", "RagingForceHit"},
                                                            {"Tornado Slash", "ShockwaveHit"},
                                                            {"Blade Rain", "EnergyBurstHit"},
                                                            {"Unlimited Blades", "UnlimitedBladesHit"},
                                                            {"Fatal Slash", "FatalSlashHit"},
                                                            {"Madness", "MadnessHit"}};
    auto found = effects.find(skill);
    return found == effects.end() ? "" : found->second;
}

// In the middle of the monster, as high as its sparks and a little in front of them.
static Vec3 PlaceOfSkillEffect(const EnemyControlEvent& monster) {
    const Vec3 body = monster.node->Position();
    const Vec3 spark = monster.hitEffect ? monster.hitEffect->node->Position() : body;
    return {body.x, spark.y, spark.z - .11f};
}

void EnemyControlEvent::InstantiateSkillHitEffect(const std::string& skillNameUsed, bool isFlipX, Ref<Node>) {
    EndFreezeAndStun(*this);  // each skill's hit does this
    const std::string effect = HitEffectOf(skillNameUsed);
    if (effect.empty()) return;
    auto shown = HitEffectsTimer::Show(effect, "Hit Effect 1", PlaceOfSkillEffect(*this));
    if (!shown) return;
    shown->flipX = isFlipX;
    const bool staysWhereItStruck = skillNameUsed == "Charge";
    if (staysWhereItStruck)  // the monster may be drawn beside its real place, and so must the effect
        shown->node->SetPosition(shown->node->Position() + node->DrawnPosition() - node->Position());
    else
        shown->node->SetParent(node);  // it moves with the monster
}

void EnemyControlEvent::InstantiatePetHitEffect(const std::string& colName, float colPosition, Ref<Node> striker) {
    constexpr std::string_view ofSkills = "Skill";
    std::string companion = colName;
    if (auto at = companion.find(ofSkills); at != companion.npos) companion.erase(at, ofSkills.size());
    Vec3 at = hitEffect ? hitEffect->node->DrawnPosition() : node->DrawnPosition();
    auto shown = HitEffectsTimer::Show(companion + "HitEffect", companion + " hit", at);
    if (!shown) return;
    shown->flipX = colPosition > root->Position().x;
    Pet_HitEffects::Light(*this, *shown, companion, striker);
}

// --- Damage numbers

void EnemyControlEvent::MonsterTextDelay(double totDamage, const std::string& style) {
    m_pEnemyInfo->InstantiateDamageText(totDamage, style);
    Here::SendCall(*this, "InstantiateDamageText", {totDamage, style, ViewId()});
}

void EnemyControlEvent::EnemyDodgeDamage() {
    if (spawnPointMonsterText) DamageTexts::Show(spawnPointMonsterText->DrawnPosition(), "Miss", White, 30);
}
