#include "game/battle/spawn/EnemyInfo.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/MonsterKind.h"
#include "game/core/records/RoomRecords.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"

using namespace GameInformation;

FIELDS(EnemyInfo, Component, EnemyLevel, tempHP, foregroundHp, BossHPList)

// --- Set-up

void EnemyInfo::OnCreated() {
    monster = node->Get<EnemyControlEvent>();
    Ref<Node> root = node->Parent();
    auto view = root ? root->Get<NetworkView>() : Ref<NetworkView>();
    OriginalName = node->name;
    if (view && !view->data.empty()) Init(view->data);
    if (m_strBossName.empty()) m_strBossName = node->name;
    LoadSounds();
    constexpr bool isBarShown = false;
    ChangeForegroundHp(1, isBarShown);
}

// --- Its stats, as the room's master sends them

// Indexes of the values that follow the `MonsterKind` in the data of a temple's monster: its area, its place there, and
// what its skills do. A monster that was kept over a lost connection has its health as the last value.
enum AreaDataIndex : std::size_t {
    Area = MonsterKind::numbers,
    Place,
    HealthShares,
    StunSeconds = HealthShares + 3,
    AreaEnd = StunSeconds + 3
};

void EnemyInfo::Init(const Values& data) {
    MonsterKind kind = MonsterKind::Of(data);
    EnemyLevel = kind.level;
    tempHP = origEnemyHp = tempEnemyHp = prevHP = kind.health;
    InitBaseEnemyAttack = tempBaseEnemyAttack = kind.attackMin;
    InitMaxEnemyAttack = tempMaxEnemyAttack = kind.attackMax;
    tempEnemyDEF = kind.defence;
    tempCritRate = kind.criticalRate;
    tempCritDamage = kind.criticalDamage;
    monster->enemyMoveSpeed = kind.speed;
    monster->enemyMoveSpeedTimescale = kind.walkTimescale;
    monster->enemyAttackSpeedTimescale = kind.attackTimescale;
    m_nSiegeType = kind.isInLastWave;
    EventPoints = kind.points;
    ExperienceBonus = kind.experience;
    if (Mode::Now().hasMonsterAreas && data.size() >= AreaEnd) ReadAreaData(data);
    bool hasKeptHealth = data.size() == Area + 1 || data.size() == AreaEnd + 1;
    if (hasKeptHealth) tempEnemyHp = prevHP = ConvertExactly<double>(data.back());
}

// Returns the monster's present stats, not those of its kind: a boss that has come back to life is stronger.
Values EnemyInfo::Data() const {
    MonsterKind kind{.level = EnemyLevel,
                     .health = tempHP,
                     .attackMin = InitBaseEnemyAttack,
                     .attackMax = InitMaxEnemyAttack,
                     .defence = tempEnemyDEF,
                     .criticalRate = tempCritRate,
                     .criticalDamage = tempCritDamage,
                     .speed = monster->enemyMoveSpeed,
                     .walkTimescale = monster->enemyMoveSpeedTimescale,
                     .attackTimescale = monster->enemyAttackSpeedTimescale,
                     .isInLastWave = m_nSiegeType,
                     .points = EventPoints,
                     .experience = ExperienceBonus};
    Values data = spawnData ? AddAreaData(kind.Data(), *spawnData, posToPlayer, skillDamage) : kind.Data();
    data.push_back(tempEnemyHp);
    return data;
}

Values EnemyInfo::AddAreaData(Values data, CooperativeDungeonSpawnPoint& area, int placeInArea,
                              const std::array<SkillDamage, 3>& skillDamages) {
    data.insert(data.end(), {GeneratorParent::forestGenerator->spawnPoints.IndexOf(&area), placeInArea});
    for (auto& skill : skillDamages) data.push_back(skill.healthShare);
    for (auto& skill : skillDamages) data.push_back(skill.stun);
    return data;
}

void EnemyInfo::ReadAreaData(const Values& data) {
    spawnData = CooperativeDungeonSpawnPoint::At(ConvertExactly<int>(data[Area]));
    posToPlayer = ConvertExactly<int>(data[Place]);
    if (posToPlayer >= 0 && posToPlayer < CooperativeDungeonSpawnPoint::places)
        spawnPos = CooperativeDungeonSpawnPoint::Place(posToPlayer);
    for (std::size_t skill = 0; skill < skillDamage.size(); skill++)
        skillDamage[skill] = {ConvertExactly<float>(data[HealthShares + skill]),
                              ConvertExactly<float>(data[StunSeconds + skill])};
}

void EnemyInfo::LoadSounds() {
    if (!GameManager::isInstance()) return;
    // eight numbers: the delays of three attacks, how much of each sound is skipped, and both for the skill
    JSONNode soundTimes = GameManager::Instance()->GetMonsterDetail()["MonsterSound"][m_strBossName];
    if (soundTimes.IsMissing()) return;
    auto time = [&](int index) { return float(soundTimes[index].AsDouble()); };
    for (int i = 0; i < 3; i++) attackSounds[std::size_t(i)] = {time(i), time(3 + i)};
    skillSounds[0] = {time(6), time(7)};
}

void EnemyInfo::EnemyHitPoints() {
    bool beginsHurt = prevHP > 0 && prevHP < origEnemyHp;
    tempEnemyHp = beginsHurt ? prevHP : origEnemyHp;
    prevHP = 0;
    wasDead = fellHere = false;
    poisonDurationCounter = 0;
    if (auto body = node->Get<Shape>()) body->SetEnabled(true);
    if (foregroundHp) foregroundHp->SetFillAmount(float(tempEnemyHp / std::max(origEnemyHp, 1.)));
}

void EnemyInfo::OnFrame() {
    Poison();
    if (hpBarCount > 0) {
        constexpr bool isBarShown = false;
        hpBarCount -= Time::delta;
        if (hpBarCount <= 0) ChangeForegroundHp(foregroundHp->FillAmount(), isBarShown);
    }
}

Numbers EnemyInfo::CombatStats() const {
    Numbers numbers;
    numbers.attackMin = tempBaseEnemyAttack;
    numbers.attackMax = tempMaxEnemyAttack;
    numbers.defence = tempEnemyDEF;
    numbers.level = EnemyLevel;
    return numbers;
}

// While the monster walks or waits the last attack's values stay, as its shots may still fly.
void EnemyInfo::SelectSkillDamage(std::string_view motion) {
    victimsOfCurrentSkill.clear();
    bool skill = motion.starts_with("Skill");
    if (!skill && !motion.starts_with("Attack")) return;
    SkillDamage harm;
    if (motion == "Skill")
        harm = skillDamage[0];
    else if (motion == "Skill2")
        harm = skillDamage[1];
    else if (skill)
        harm = skillDamage[2];
    curSkillDamagePerPlayerHp = harm.healthShare;
    curSkillUseStun = harm.stun;
}

float EnemyInfo::UseHealthShareOn(const Component& victim) {
    if (curSkillDamagePerPlayerHp == 0 || victimsOfCurrentSkill.Contains(&victim)) return 0;
    victimsOfCurrentSkill.Add(&victim);
    return curSkillDamagePerPlayerHp;
}

// A weapon and the shot that leaves it, two hit boxes side by side, a shot and its burst: they count as one hit.
bool EnemyInfo::CountNewHit(const Component& victim) {
    // Before an attack the monster leans back for this long, so its next attack counts again.
    constexpr double secondsApart = .5;
    auto [lastHit, isFirst] = lastHitTimes.try_emplace(victim.node->id, Time::now);
    bool isSameHit = !isFirst && Time::now - lastHit->second < secondsApart;
    if (isSameHit) return false;
    lastHit->second = Time::now;
    return true;
}

// --- Damage

void EnemyInfo::SendDamage(double PlayerDamage, int DamageType, int PetSlot) {
    if (Here::IsRoomMaster()) return EnemyTakeDamage(PlayerDamage, DamageType, PetSlot);
    Here::SendCall(*this, "EnemyTakeDamage", {PlayerDamage, DamageType, PetSlot, monster->ViewId()},
                   RoomTarget::Master);
}

void EnemyInfo::EnemyTakeDamage(double PlayerDamage, int DamageType, int PetSlot, int dealer) {
    bool isProtected = IsSkillPlay;
    if (isProtected || !std::isfinite(PlayerDamage) || PlayerDamage <= 0) return;
    if (wasDead) {
        if (shared && dealer) shared->AddLateDamage(dealer, PlayerDamage);
        return;
    }
    double left = std::max(tempEnemyHp, 0.);
    tempEnemyHp -= PlayerDamage;
    if (shared) shared->AddPlayerDamage(dealer, std::min(PlayerDamage, left));
    if (Dead())
        Die(DamageType, PetSlot);
    else
        Alive();
}

void EnemyInfo::AddDrainedHealth(double health) {
    if (!std::isfinite(health) || health <= 0) return;
    if (Here::IsRoomMaster())
        DrainDamage += health;
    else
        Here::SendCall(*this, "EnemyDrains", {health, monster->ViewId()}, RoomTarget::Master);
}

void EnemyInfo::LowerHealthTo(double health) {
    if (!std::isfinite(health) || health >= tempEnemyHp) return;
    tempEnemyHp = prevHP = health;
}

void EnemyInfo::PlayVoice(const char* what) {
    auto sounds = MemoryPool_Sound::Instance();
    if (!monster->useSpineEventSound && sounds->HasFreeSlot()) sounds->NewItem(monster->SoundName(what));
}

void EnemyInfo::OnHit() {
    PlayVoice("Hit");
    if (auto player = PlayerControlEvent::playerControlEvent()) player->OnBattlingPlayer();
}

void EnemyInfo::Alive() {
    constexpr bool isBarShown = true;
    OnHit();
    ChangeForegroundHp(float(tempEnemyHp / origEnemyHp), isBarShown);
    hpBarCount = 2;
}

void EnemyInfo::Die(int DamageType, int PetSlot) {
    wasDead = fellHere = true;
    PlayVoice("Dying");
    CountKill(DamageType, PetSlot);
    constexpr bool isBarShown = true;
    ChangeForegroundHp(0, isBarShown);
    hpBarCount = .01f;  // an empty bar would hang in the air
    monster->EnemyDyingAnim();
    tempEnemyHp = -1;
    if (auto player = PlayerController::playerController()) player->isBattling = false;  // until the next hit
}

// Counts kills for missions: in a row with less than 10% health, in a row with skills, all with skills, and those by
// each companion's skill.
void EnemyInfo::CountKill(int DamageType, int PetSlot) {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage) return;
    constexpr int nearDeathPercent = 10, fewestKillsInARow = 4, fewestCompanionKills = 5;  // what missions ask for
    // `CurHp` and `MaxHp` are the player's, not the monster's
    const bool isPlayerNearDeath = MaxHp <= 0 || RoundToInt(float(CurHp / MaxHp) * 100) < nearDeathPercent;
    stage->countMonsterDiedUnder10HPplayer = isPlayerNearDeath ? stage->countMonsterDiedUnder10HPplayer + 1 : 0;
    const bool isSkillInUse = stage->isDoSkillorNot;
    const bool isKilledBySkill = DamageType == Strike::Skill && isSkillInUse;
    int& skillKillsInARow = stage->monsDiedUsedSkill;
    int& mostSkillKillsInARow = stage->passMonsDiedwithSkills;
    if (isKilledBySkill) {
        skillKillsInARow++;
        if (skillKillsInARow >= fewestKillsInARow)
            mostSkillKillsInARow = std::max(mostSkillKillsInARow, skillKillsInARow);
        stage->skillKills++;  // all of this stage
    } else {
        skillKillsInARow = 0;
    }
    const bool isKilledByCompanionsSkill = DamageType == Strike::CompanionSkill && PetSlot >= 0 && PetSlot < 4;
    if (isKilledByCompanionsSkill) {
        int& kills = stage->companionSkillKills.at(std::size_t(PetSlot));
        kills++;
        if (kills >= fewestCompanionKills) stage->passPetSkillKill = 1;
    }
}

void EnemyInfo::ReturnDamage(double totalDamage) {
    totalDamage = std::max(totalDamage, 1.);
    monster->MonsterTextDelay(totalDamage, "ReturnDamage");
    SendDamage(totalDamage, Strike::Sword);
}

void EnemyInfo::Poison() {
    if (!monster->isPoisonFragment || wasDead) return;
    monster->poisonDuration -= Time::delta;
    int secondsLeft = ToInt(std::ceil(monster->poisonDuration));
    if (Here::IsRoomMaster() && poisonDurationCounter != secondsLeft) {  // once a second
        poisonDurationCounter = secondsLeft;
        double damage = std::max(origEnemyHp * PoisonEffectDamage, 1.);
        monster->MonsterTextDelay(damage, "Poison");
        EnemyTakeDamage(damage, Strike::Sword);
    }
    constexpr int poison = 1;
    if (monster->poisonDuration <= 0) monster->Recover(poison);
}

// --- Damage numbers, the health bar, and the health that is sent to other players' games

void EnemyInfo::InstantiateDamageText(double totDamage, const std::string& colorForText) {
    if (auto& place = monster->spawnPointMonsterText)
        DamageTexts::Show(place->DrawnPosition(), totDamage, colorForText);
}

void EnemyInfo::ChangeForegroundHp(float fillAmount, bool active) {
    if (!foregroundHp) return;
    foregroundHp->SetFillAmount(fillAmount);
    foregroundHp->node->Parent()->SetActive(active);
}

Value EnemyInfo::SerializationData() {
    return GameManager::ObjectToByte(EnemyStat{
        .tempEnemyHp = tempEnemyHp, .tempBossHp = tempBossHp, .DrainDamage = DrainDamage, .ImageCount = ImageCount});
}
bool EnemyInfo::MarshallingData(const Value& data) {
    EnemyStat told;
    if (!GameManager::ByteToObject(data, told)) return false;
    if (shared)
        LowerHealthTo(told.tempEnemyHp);
    else
        tempEnemyHp = told.tempEnemyHp;
    tempBossHp = told.tempBossHp;
    DrainDamage = told.DrainDamage;
    ImageCount = std::clamp(told.ImageCount, 0, BossHPList.Count());
    return true;
}
