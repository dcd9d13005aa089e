// What a companion's skill gives its player and the other companions, and takes from monsters. Values up to 1 are
// shares, larger ones are points. When an effect ends, the old stats come back exactly.
#include "engine/net/rooms/RoomClient.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/rules/Here.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/core/state/Stats.h"

using namespace GameInformation;
using S = PetSupport;

static double Points(double whole, float value) { return value <= 1 ? whole * value : value; }

// --- Help for its player

namespace {
struct PlayerBuffFields {
    PetBuff kind;
    float S::*value;
    float S::*seconds;
};
}  // namespace
constexpr PlayerBuffFields playerBuffs[] = {
    {PetBuff::AttackDamage, &S::PetAdditionalAttackDamageToPlayer, &S::PetAdditionalAttackDamageToPlayerDuration},
    {PetBuff::AttackSpeed, &S::PetAdditionalAttackSpeedToPlayer, &S::PetAdditionalAttackSpeedToPlayerDuration},
    {PetBuff::CritDamage, &S::PetAdditionalCritDamageToPlayer, &S::PetAdditionalCritDamageToPlayerDuration},
    {PetBuff::CritRate, &S::PetAdditionalCritRateToPlayer, &S::PetAdditionalCritRateToPlayerDuration},
    {PetBuff::SkillBonusDamage, &S::PetAdditionalSkillBonusDamageToPlayer,
     &S::PetAdditionalSkillBonusDamageToPlayerDuration},
    {PetBuff::HitRate, &S::PetAdditionalHitRateToPlayer, &S::PetAdditionalHitRateToPlayerDuration},
    {PetBuff::Def, &S::PetAdditionalDefToPlayer, &S::PetAdditionalDefToPlayerDuration},
    {PetBuff::DodgeRate, &S::PetAdditionalDodgeRateToPlayer, &S::PetAdditionalDodgeRateToPlayerDuration},
    {PetBuff::ArmorPoints, &S::PetAdditionalArmorPointsToPlayer, &S::PetAdditionalArmorPointsToPlayerDuration},
    {PetBuff::ReturnDamage, &S::PetAdditionalReturnDamageToPlayer, &S::PetAdditionalReturnDamageToPlayerDuration},
    {PetBuff::Poison, &S::PetAdditionalPoisonToPlayer, &S::PetAdditionalPoisonToPlayerDuration},
    {PetBuff::Stun, &S::PetAdditionalStunToPlayer, &S::PetAdditionalStunToPlayerDuration},
    {PetBuff::Freeze, &S::PetAdditionalFreezeToPlayer, &S::PetAdditionalFreezeToPlayerDuration}};

// Only this player's own character gets buffs from companions. Characters that the computer moves get only the shield.
static bool IsOwnCharacter(const Ref<PhotonControl>& player) {
    return player == PlayerControllerParent::GetController();
}

bool Pet_ControlEvent::ShouldBuffPlayer() const {
    // `CurHp`, `MaxHp`, `CurMp` and `MaxMp` are those of this player's own character.
    double hp = CurHp / MaxHp, mp = CurMp / MaxMp;
    if (!IsOwnCharacter(player)) {
        hp = player->Hp() / player->Data().MaxHp;
        mp = 1;
    }
    bool hurt = (PetAdditionalHpToPlayer != 0 && PetHpRequiredToPlayer >= hp) ||
                (PetAdditionalHpRegenToPlayer != 0 && PetHpRegenRequiredToPlayer >= hp);
    bool tired = (PetAdditionalMpToPlayer != 0 && PetMpRequiredToPlayer >= mp) ||
                 (PetAdditionalMpRegenToPlayer != 0 && PetMpRegenRequiredToPlayer >= mp);
    return hurt || tired || PetAdditionalAbsorbDamageToPlayer != 0 ||
           std::ranges::any_of(playerBuffs, [&](auto& buff) { return this->*buff.value != 0; });
}

void Pet_ControlEvent::CheckBuff() {
    if (!player) return;
    if (IsOwnCharacter(player)) BuffPlayer();
    if (PetAdditionalAbsorbDamageToPlayer == 0) return;
    player->absorbDamageCompanion = node;  // the team has one shield; the last companion to use it takes the damage
    player->absorbedDamageShare = PetAdditionalAbsorbDamageToPlayer;
    player->absorbSeconds = PetAdditionalAbsorbDamageToPlayerDuration;
}

void Pet_ControlEvent::BuffPlayer() {
    // `CurHp`, `MaxHp`, `CurMp` and `MaxMp` are the player's, not the companion's.
    auto stage = GeneratorParent::forestGenerator;
    auto buffedPlayer = player;
    auto addBuff = [&](PetBuff kind, float value, float seconds) {
        if (value != 0) buffedPlayer->ApplyBuff(kind, petEquippedIndex, value, seconds);
    };
    // `...Required...`: the share of health or mana below which the skill restores it
    if (PetAdditionalHpToPlayer > 0 && CurHp <= MaxHp * PetHpRequiredToPlayer) {
        buffedPlayer->playerHp = CurHp = std::min(CurHp + Points(MaxHp, PetAdditionalHpToPlayer), MaxHp);
        if (stage) stage->HpSliderChange();
    }
    if (PetAdditionalHpRegenToPlayer > 0 && CurHp <= MaxHp * PetHpRegenRequiredToPlayer)
        addBuff(PetBuff::HpRegen, PetAdditionalHpRegenToPlayer, PetAdditionalHpRegenToPlayerDuration);
    if (PetAdditionalMpToPlayer > 0 && CurMp <= MaxMp * PetMpRequiredToPlayer) {
        CurMp = std::min(CurMp + float(Points(MaxMp, PetAdditionalMpToPlayer)), MaxMp);
        if (stage) stage->MpSliderChange();
    }
    if (PetAdditionalMpRegenToPlayer > 0 && CurMp <= MaxMp * PetMpRegenRequiredToPlayer)
        addBuff(PetBuff::MpRegen, PetAdditionalMpRegenToPlayer, PetAdditionalMpRegenToPlayerDuration);
    for (auto& buff : playerBuffs) addBuff(buff.kind, this->*buff.value, this->*buff.seconds);
}

// --- Help for the other companions

// Gives another companion what this one's skill promises: health at once, and better stats for some seconds.
void Pet_ControlEvent::CheckBuffForCompanion(Pet_ControlEvent& other) {
    Pet_Info& info = *other.thisPetInfo;
    if (info.tempPetHp < 1) return;
    info.tempPetHp = std::min(info.tempPetHp + Points(info.origPetHp, PetAdditionalHpToCompanion), info.origPetHp);
    if (PetAdditionalHpToCompanion != 0) other.ShowHealthBar();
    const float attack = PetAdditionalAttackToCompanion, defence = PetAdditionalDefToCompanion;
    auto isShare = [](float value) { return std::abs(value) <= 1; };
    LendTo(other, isShare(attack) ? AttackShare : AttackPoints, attack, PetAdditionalAttackToCompanionDuration);
    LendTo(other, isShare(defence) ? DefenceShare : DefencePoints, defence, PetAdditionalDefToCompanionDuration);
    LendTo(other, ReflectedDamage, PetAdditionalReturnDamageToCompanion, PetAdditionalReturnDamageToCompanionDuration);
    LendTo(other, MoveSpeedShare, PetAdditionalMovementSpeedToCompanion, PetAdditionalMovementSpeedToCompanionDuration);
    LendTo(other, AttackSpeedShare, PetAdditionalAttackSpeedToCompanion, PetAdditionalAttackSpeedToCompanionDuration);
}

// Changes another companion's stat for some seconds, or with `givesPermanentBuffs` for good.
void Pet_ControlEvent::LendTo(Pet_ControlEvent& other, ModifierKind stat, float value, float seconds) {
    if (value == 0) return;
    const bool multiplies = stat != AttackPoints && stat != DefencePoints && stat != ReflectedDamage;
    const double change = multiplies ? CompoundModifiers::ChangeFromShare(value) : value;
    if (givesPermanentBuffs)
        other.statModifiers.Add(other, stat, petEquippedIndex, change);
    else
        other.statModifiers.Give(other, stat, petEquippedIndex, change, seconds);
}

// Returns a stat with all that other companions have lent to it: shares and points.
double Pet_ControlEvent::WithBuffs(double base, ModifierKind share, ModifierKind points) const {
    return base * CompoundModifiers::FactorFromSum(modifierTotals[share]) + modifierTotals[points];
}

void Pet_ControlEvent::ApplyAttackBuffs() {
    thisPetInfo->petAtkMin = WithBuffs(baseAttackMin, AttackShare, AttackPoints);
    thisPetInfo->petAtkMax = WithBuffs(baseAttackMax, AttackShare, AttackPoints);
    thisPetInfo->m_PVPpetAtkMin = WithBuffs(basePvpAttackMin, AttackShare, AttackPoints);
    thisPetInfo->m_PVPpetAtkMax = WithBuffs(basePvpAttackMax, AttackShare, AttackPoints);
}

// Called when something was added to a stat or has ended. `kind`: a `ModifierKind`; `sum`: all that is lent now.
void Pet_ControlEvent::ApplyStatModifier(int kind, double sum) {
    modifierTotals[std::size_t(kind)] = sum;
    const float factor = float(CompoundModifiers::FactorFromSum(sum));  // only for kinds that multiply
    switch (kind) {
        case AttackShare:
        case AttackPoints:
            return ApplyAttackBuffs();
        case DefenceShare:
        case DefencePoints:
            thisPetInfo->petDef = WithBuffs(baseDefence, DefenceShare, DefencePoints);
            return;
        case ReflectedDamage:
            reflectedDamageShare = float(sum);
            return;
        case MoveSpeedShare:
            petMovementSpeed = withoutBuffs.petMovementSpeed * factor;
            petMovementSpeedTimeScale = withoutBuffs.petMovementSpeedTimeScale * factor;
            return;
        case AttackSpeedShare:
            petAttackSpeedTimeScale = withoutBuffs.petAttackSpeedTimeScale * factor;
    }
}

// --- Weakening monsters

void Pet_ControlEvent::CheckDebuff(EnemyControlEvent& monster) {
    using enum EnemyControlEvent::Weakness;
    struct {
        EnemyControlEvent::Weakness what;
        float value, seconds;
    } cuts[] = {{Attack, PetSubtractAttackToEnemy, PetSubtractAttackToEnemyDuration},
                {Defence, PetSubtractDefToEnemy, PetSubtractDefToEnemyDuration},
                {MoveSpeed, PetSubtractMovementSpeedToEnemy, PetSubtractMovementSpeedToEnemyDuration},
                {AttackSpeed, PetSubtractAttackSpeedToEnemy, PetSubtractAttackSpeedToEnemyDuration}};
    for (auto& cut : cuts) {
        if (cut.value == 0) continue;
        monster.Weaken(cut.what, petEquippedIndex, cut.value, cut.seconds);
        monster.SendWeakness(cut.what, petEquippedIndex, cut.value, cut.seconds);
    }
}

// --- The skill's area touches a fighter: it reaches him once for each use. Some skills (`isSkillAOEOnAndOff`) reach
// him again when he comes back, and companions also when they leave.

static Ref<Pet_ControlEvent> SkillOwner(Shape& area) {
    auto companionsWeapon = area.node->Tag() == "DamagePet" ? PetDamage::Of(area) : Ref<PetDamage>();
    return companionsWeapon ? companionsWeapon->Companion() : Ref<Pet_ControlEvent>();
}

// Returns the companion with whose skill this area came, if the skill helps this companion.
Ref<Pet_ControlEvent> Pet_ControlEvent::HelperWithArea(Shape& area) {
    auto helper = SkillOwner(area);
    if (!helper || !helper->IsAlly(*this)) return {};
    bool isForMe = helper == this ? helper->skillBuffIncludeItself : helper->skillBuffIncludeCompanion;
    return isForMe ? helper : Ref<Pet_ControlEvent>();
}

void Pet_ControlEvent::OnTriggerEnter(Shape& other) {
    if (auto helper = HelperWithArea(other)) {
        bool& isDue = isPetWillBuffCompanion[std::size_t(helper->petEquippedIndex)];
        if (isDue) {
            isDue = false;
            helper->CheckBuffForCompanion(*this);
        }
    }
    if (thisPetInfo) Hits::RivalHitsCompanion(*this, other);
}
void Pet_ControlEvent::OnTriggerExit(Shape& other) {
    auto helper = HelperWithArea(other);
    if (!helper || !helper->isSkillAOEOnAndOff) return;
    isPetWillBuffCompanion[std::size_t(helper->petEquippedIndex)] = true;
    helper->CheckBuffForCompanion(*this);
}

void Pet_ControlEvent::OnCharacterEnters(PhotonControl& who, Shape& area) {
    auto helper = SkillOwner(area);
    if (!helper || helper->player != &who || !Here::IsMine(who) || !helper->isPetWillBuffPlayer) return;
    helper->isPetWillBuffPlayer = false;
    helper->CheckBuff();
}
void Pet_ControlEvent::OnCharacterLeaves(PhotonControl& who, Shape& area) {
    auto helper = SkillOwner(area);
    if (!helper || helper->player != &who || !Here::IsMine(who)) return;
    if (helper->isSkillAOEOnAndOff) helper->isPetWillBuffPlayer = true;
}
