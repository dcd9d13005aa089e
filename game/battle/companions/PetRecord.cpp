#include "game/battle/companions/PetRecord.h"

#include <cctype>

#include "engine/net/rooms/RoomClient.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/rules/Mode.h"

namespace PetRecord {

using S = PetSupport;
using N = PetNumbers;
using Support = std::variant<float S::*, bool S::*>;
using Number = std::variant<double N::*, float N::*, int N::*>;

// Values 7 to 87 of the record.
constexpr Support supportFields[] = {
    &S::petMovementDistance, &S::petAttack1Distance, &S::petAttack2Distance, &S::petSkillDistance, &S::petMovementSpeed,
    &S::petMovementSpeedTimeScale, &S::petAttackSpeedTimeScale, &S::premiumCompanion, &S::petDistanceToPlayer,
    &S::PetHpRequiredToPlayer, &S::PetHpRegenRequiredToPlayer, &S::PetMpRequiredToPlayer,
    &S::PetMpRegenRequiredToPlayer,
    // from 20: what its skill gives its player
    &S::PetAdditionalHpToPlayer, &S::PetAdditionalHpRegenToPlayer, &S::PetAdditionalMpToPlayer,
    &S::PetAdditionalMpRegenToPlayer, &S::PetAdditionalAttackDamageToPlayer, &S::PetAdditionalAttackSpeedToPlayer,
    &S::PetAdditionalCritDamageToPlayer, &S::PetAdditionalCritRateToPlayer, &S::PetAdditionalSkillBonusDamageToPlayer,
    &S::PetAdditionalHitRateToPlayer, &S::PetAdditionalDefToPlayer, &S::PetAdditionalDodgeRateToPlayer,
    &S::PetAdditionalArmorPointsToPlayer, &S::PetAdditionalReturnDamageToPlayer, &S::PetAdditionalPoisonToPlayer,
    &S::PetAdditionalStunToPlayer, &S::PetAdditionalFreezeToPlayer, &S::PetAdditionalAbsorbDamageToPlayer,
    // from 38: what its skill gives other companions, and takes from monsters
    &S::PetAdditionalHpToCompanion, &S::PetAdditionalDefToCompanion, &S::PetAdditionalCritRateToCompanion,
    &S::PetAdditionalCritDamageToCompanion, &S::PetAdditionalMovementSpeedToCompanion,
    &S::PetAdditionalAttackSpeedToCompanion, &S::petSkillDamageMultiplier, &S::PetSubtractDefToEnemy,
    &S::PetSubtractCritRateToEnemy, &S::PetSubtractCritDamageToEnemy, &S::PetSubtractMovementSpeedToEnemy,
    &S::PetSubtractAttackSpeedToEnemy,
    // from 50: for how many seconds
    &S::PetAdditionalHpRegenToPlayerDuration, &S::PetAdditionalMpRegenToPlayerDuration,
    &S::PetAdditionalAttackDamageToPlayerDuration, &S::PetAdditionalAttackSpeedToPlayerDuration,
    &S::PetAdditionalCritDamageToPlayerDuration, &S::PetAdditionalCritRateToPlayerDuration,
    &S::PetAdditionalSkillBonusDamageToPlayerDuration, &S::PetAdditionalHitRateToPlayerDuration,
    &S::PetAdditionalDefToPlayerDuration, &S::PetAdditionalDodgeRateToPlayerDuration,
    &S::PetAdditionalArmorPointsToPlayerDuration, &S::PetAdditionalReturnDamageToPlayerDuration,
    &S::PetAdditionalPoisonToPlayerDuration, &S::PetAdditionalStunToPlayerDuration,
    &S::PetAdditionalFreezeToPlayerDuration, &S::PetAdditionalAbsorbDamageToPlayerDuration,
    &S::PetAdditionalDefToCompanionDuration, &S::PetAdditionalCritRateToCompanionDuration,
    &S::PetAdditionalCritDamageToCompanionDuration, &S::PetAdditionalMovementSpeedToCompanionDuration,
    &S::PetAdditionalAttackSpeedToCompanionDuration, &S::PetSubtractDefToEnemyDuration,
    &S::PetSubtractCritRateToEnemyDuration, &S::PetSubtractCritDamageToEnemyDuration,
    &S::PetSubtractMovementSpeedToEnemyDuration, &S::PetSubtractAttackSpeedToEnemyDuration,
    // from 76: whom the skill reaches
    &S::skillBuffIncludeItself, &S::skillBuffIncludeCompanion, &S::skillBuffIncludePlayer, &S::skillDebuff,
    &S::isBulletSkillFollowPosition, &S::isSkillAOEOnAndOff,
    // from 82: values that were added later
    &S::PetAdditionalAttackToCompanion, &S::PetAdditionalReturnDamageToCompanion, &S::PetSubtractAttackToEnemy,
    &S::PetAdditionalAttackToCompanionDuration, &S::PetAdditionalReturnDamageToCompanionDuration,
    &S::PetSubtractAttackToEnemyDuration};

// Values 88 to 102 of the record.
constexpr Number numbers[] = {&N::origPetHp,      &N::petAtkMin,    &N::petAtkMax,       &N::m_PVPpetAtkMin,
                              &N::m_PVPpetAtkMax, &N::petDef,       &N::petLevel,        &N::petStar,
                              &N::Defence,        &N::CriticalRate, &N::CriticalDamage,  &N::SkillDamage,
                              &N::HitRate,        &N::Dodge,        &N::DamageReflection};

constexpr std::size_t size = 108, firstSupportIndex = 7, firstNumberIndex = 88;
// Of a summoned companion. Other games for the same servers leave out the last two values: its attack against players.
constexpr std::size_t summonedSize = 23, shortSummonedSize = 21;
static_assert(firstSupportIndex + std::size(supportFields) == firstNumberIndex &&
              firstNumberIndex + std::size(numbers) == 103);

std::string RemoveDigitsAndSpaces(const std::string& name) {
    std::string plain = name;
    std::erase_if(plain,
                  [](unsigned char letter) { return std::isdigit(letter) || std::isspace(letter) || letter == '-'; });
    return plain;
}

constexpr int teamMember = 0, summonedCompanion = 1;  // the record's first value

Values Of(const PetItem& pet, int slot, Vec3 place, const PetStoreData* stored, bool withOwnBuffs) {
    Values record{teamMember,  pet.petName,         RemoveDigitsAndSpaces(pet.petName), pet.petSkillTime, slot,
                  pet.petType, pet.petPositionIndex};
    for (auto& support : supportFields) std::visit([&](auto member) { record.emplace_back(pet.*member); }, support);
    PetNumbers now = PetNumbers::Of(pet, withOwnBuffs);
    for (auto& number : numbers) std::visit([&](auto member) { record.emplace_back(now.*member); }, number);
    PetStoreData was = stored ? *stored : PetStoreData();
    for (Value last : Values{place, pet.itemID, Vec3(was.x, was.y, was.z), was.layerName, was.tempPetHp})
        record.push_back(std::move(last));
    return record;
}

// The companion has its summoner's numbers, multiplied by what the summoner's skill gives.
Values SummonedCompanionValues(const std::string& name, const Pet_ControlEvent& summoner) {
    const Pet_Info& numbers = *summoner.thisPetInfo;
    double fullHp = numbers.origPetHp * summoner.PetAdditionalHpToCompanion, presentHp = fullHp;
    double attackFactor = summoner.PetAdditionalAttackToCompanion;
    constexpr int attackSpeedFactor = 1;
    float secondsUntilItLeaves = summoner.PetAdditionalDefToCompanionDuration;
    return {summonedCompanion,
            name,
            summoner.petEquippedIndex,
            summoner.petTypeName,
            summoner.petPositionIndex,
            summoner.petMovementDistance,
            summoner.petAttack1Distance,
            summoner.petAttack2Distance,
            summoner.petSkillDistance,
            summoner.petMovementSpeed,
            summoner.petMovementSpeedTimeScale,
            attackSpeedFactor,
            summoner.petDistanceToPlayer,
            fullHp,
            presentHp,
            numbers.petDef * summoner.PetAdditionalDefToCompanion,
            numbers.petLevel,
            numbers.petStar,
            numbers.petAtkMin * attackFactor,
            numbers.petAtkMax * attackFactor,
            secondsUntilItLeaves,
            numbers.m_PVPpetAtkMin * attackFactor,
            numbers.m_PVPpetAtkMax * attackFactor};
}

// --- Reading

namespace {
struct Content {  // the record's values, all read before the companion changes: a wrong record changes nothing
    std::string name, kind;
    int slot = 0, id = 0;
    float cooldown = 0, secondsUntilItLeaves = 0;
    PetSupport support;
    PetNumbers numbers;
    double presentHp = 0;
    Vec3 place, placeBeforeDisconnect;
    std::string layer;
};
}  // namespace

// Fills the fields, in their order, from the record's values that begin at `first`.
template <class Target, class Field, std::size_t count>
static void ReadInOrder(Target& target, const Field (&fields)[count], const Values& record, std::size_t first) {
    for (std::size_t i = 0; i < count; i++) {
        const Value& value = record[first + i];
        std::visit([&]<class T>(T Target::*field) { target.*field = ConvertExactly<T>(value); }, fields[i]);
    }
}

// In the order of `Of`.
static Content ReadTeamMember(const Values& record) {
    Content read;
    read.name = ConvertExactly<std::string>(record[1]);  // the next value is the same name without digits
    read.cooldown = ConvertExactly<float>(record[3]);
    read.slot = ConvertExactly<int>(record[4]);
    read.kind = ConvertExactly<std::string>(record[5]);
    read.support.petPositionIndex = ConvertExactly<int>(record[6]);
    ReadInOrder(read.support, supportFields, record, firstSupportIndex);
    ReadInOrder(read.numbers, numbers, record, firstNumberIndex);
    read.place = ConvertExactly<Vec3>(record[103]);
    read.id = ConvertExactly<int>(record[104]);
    // after a lost connection, the companion comes back as it was
    read.placeBeforeDisconnect = ConvertExactly<Vec3>(record[105]);
    read.layer = ConvertExactly<std::string>(record[106]);
    const double keptHp = ConvertExactly<double>(record[107]), fullHp = read.numbers.origPetHp;
    const bool comesBack = keptHp > 0;
    read.presentHp = comesBack ? std::min(keptHp, fullHp) : fullHp;
    return read;
}

// In the order of `SummonedCompanionValues`.
static Content ReadSummonedCompanion(const Values& record) {
    Content read;
    read.name = ConvertExactly<std::string>(record[1]);
    read.slot = ConvertExactly<int>(record[2]);
    read.kind = ConvertExactly<std::string>(record[3]);
    PetSupport& support = read.support;
    support.petPositionIndex = ConvertExactly<int>(record[4]);
    support.petMovementDistance = ConvertExactly<float>(record[5]);
    support.petAttack1Distance = ConvertExactly<float>(record[6]);
    support.petAttack2Distance = ConvertExactly<float>(record[7]);
    support.petSkillDistance = ConvertExactly<float>(record[8]);
    support.petMovementSpeed = ConvertExactly<float>(record[9]);
    support.petMovementSpeedTimeScale = ConvertExactly<float>(record[10]);
    support.petAttackSpeedTimeScale = float(ConvertExactly<int>(record[11]));
    support.petDistanceToPlayer = ConvertExactly<float>(record[12]);
    PetNumbers& own = read.numbers;
    own.origPetHp = ConvertExactly<double>(record[13]);
    read.presentHp = ConvertExactly<double>(record[14]);
    own.petDef = ConvertExactly<double>(record[15]);
    own.petLevel = ConvertExactly<int>(record[16]);
    own.petStar = ConvertExactly<int>(record[17]);
    own.petAtkMin = ConvertExactly<double>(record[18]);
    own.petAtkMax = ConvertExactly<double>(record[19]);
    read.secondsUntilItLeaves = ConvertExactly<float>(record[20]);
    const bool isShort = record.size() == shortSummonedSize;
    own.m_PVPpetAtkMin = isShort ? own.petAtkMin : ConvertExactly<double>(record[21]);
    own.m_PVPpetAtkMax = isShort ? own.petAtkMax : ConvertExactly<double>(record[22]);
    return read;
}

static void Apply(const Content& content, Pet_ControlEvent& companion) {
    static_cast<PetSupport&>(companion) = content.support;
    companion.petName = content.name;
    companion.OriginalName = RemoveDigitsAndSpaces(content.name);
    companion.petTypeName = content.kind;
    companion.petEquippedIndex = content.slot;
    companion.origSkillCooldown = content.cooldown;
    companion.summonTime = content.secondsUntilItLeaves;
    companion.LayerName = content.layer;
    Pet_Info& info = *companion.thisPetInfo;
    static_cast<PetNumbers&>(info) = content.numbers;
    info.tempPetHp = content.presentHp;
    info.id_ = content.id;
    companion.node->name = "Gd" + content.name + "(Clone)";
}

void ReadTemplateName(Pet_ControlEvent& companion) {
    Content read;
    read.name = companion.node->name.substr(0, companion.node->name.rfind(Mode::Now().companion));
    read.numbers.origPetHp = read.presentHp = 100;  // its owner's game tells only what share of its health is left
    Apply(read, companion);
}

void Read(const Values& record, Pet_ControlEvent& companion) {
    const bool isSummoned = ConvertExactly<int>(record.at(0)) == summonedCompanion;
    const bool isWhole =
        isSummoned ? record.size() == summonedSize || record.size() == shortSummonedSize : record.size() == size;
    if (!isWhole) Fail("a companion's record has another size");
    const Content read = isSummoned ? ReadSummonedCompanion(record) : ReadTeamMember(record);
    if (read.slot < 0 || read.slot >= PetPVEEquipmentDataHandler::teamSize) Fail("no team has such a slot");
    Apply(read, companion);
    companion.isSummon = companion.thisPetInfo->isSummon = isSummoned;
    if (isSummoned) return;                                       // its summoner's game has placed it
    const bool comesBack = read.placeBeforeDisconnect != Vec3();  // after a lost connection
    companion.node->SetPosition(comesBack ? read.placeBeforeDisconnect : read.place);
}

}  // namespace PetRecord
