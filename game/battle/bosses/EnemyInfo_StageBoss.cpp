#include "game/battle/bosses/EnemyInfo_StageBoss.h"

#include "engine/net/rooms/RoomWire.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"
#include "game/battle/rules/Here.h"
#include "game/core/records/MonsterKind.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/text/Localization.h"

FIELDS(EnemyInfo_StageBoss, EnemyInfo)

constexpr int partsOfBar = 5;
constexpr double shareOfPart = .2;

// Seconds from the motion's start to its sound.
struct SoundDelays {
    std::string_view name;
    float attacks[3], skills[3];
};
constexpr SoundDelays delays[] = {{"popoco", {1}, {1.2f}},
                                  {"Titan", {.8f, .9f, 1.2f}, {}},
                                  {"Depraved titan", {.8f, .9f, 1.2f}, {}},
                                  {"Reaper", {.8f, .8f}, {}},
                                  {"King Flamberg", {1}, {2.5f, .8f, 1.5f}},
                                  {"Hell hound", {}, {0, .5f}},
                                  {"Desto", {.8f, 1}, {.7f, 1}},
                                  {"Salvathor", {1.5f}, {3}},
                                  {"Kutum", {}, {.8f}},
                                  {"Tren", {1, 1.2f}, {}}};

void EnemyInfo_StageBoss::OnCreated() {
    EnemyInfo::OnCreated();
    if (auto label = node->Parent()->FindInTree("Name"))  // the label is made after the scene's texts were translated
        label->Get<Text>()->text = Localization::Localize(node->name);
    if (node->name.starts_with("Snow queen"))
        for (auto& skill : skillDamage) skill.healthShare = .1f;
    for (auto& own : delays)
        if (node->name == own.name)
            for (std::size_t i = 0; i < 3; i++) {
                attackSounds[i].delay = own.attacks[i];
                skillSounds[i].delay = own.skills[i];
            }
}

template <class T>
static void AddAll(List<T>& list, const Value& values) {
    const bool isEmpty = values.index() == 0;
    if (isEmpty) return;
    for (auto& value : ConvertExactly<std::vector<T>>(values)) list.Add(value);
}

// The data of a raid's boss have more values than those of other monsters. From this index on they hold the factors of
// its skills' damage, its buffs, and its full health.
constexpr std::size_t firstRaidValueIndex = MonsterKind::numbers;
void EnemyInfo_StageBoss::ReadRaidData(const std::vector<Value>& data) {
    constexpr std::size_t ratios = firstRaidValueIndex;
    aoeRatio = ConvertExactly<float>(data.at(ratios));
    skill1Ratio = ConvertExactly<float>(data.at(ratios + 1));
    skill2Ratio = ConvertExactly<float>(data.at(ratios + 2));
    // only in raids where players fight each other
    const bool hasFourthRatio = std::holds_alternative<float>(data.at(ratios + 3));
    if (hasFourthRatio) skill3Ratio = ConvertExactly<float>(data[ratios + 3]);

    const std::size_t buffTypes = ratios + (hasFourthRatio ? 4 : 3);
    const std::size_t buffTexts = buffTypes + 1, health = buffTypes + 2;
    AddAll(buffType, data.at(buffTypes));
    AddAll(buffStr, data.at(buffTexts));
    buffCount = std::min(buffType.Count(), buffStr.Count());
    if (health < data.size()) origEnemyHp = tempEnemyHp = prevHP = ConvertExactly<double>(data[health]);
    GameInformation::bossRaidHP = origEnemyHp;
}

// Reads the values in the order in which `Summoner::Call` writes them. Other games send other kinds of numbers.
void EnemyInfo_StageBoss::ReadSummonedData(const std::vector<Value>& data) {
    EnemyLevel = ConvertExactly<int>(data[0]);
    tempHP = origEnemyHp = tempEnemyHp = prevHP = Convert<double>(data[1]);
    InitBaseEnemyAttack = tempBaseEnemyAttack = Convert<double>(data[2]);
    InitMaxEnemyAttack = tempMaxEnemyAttack = Convert<double>(data[3]);
    tempEnemyDEF = Convert<double>(data[4]);
    tempCritRate = ConvertExactly<int>(data[5]);
    tempCritDamage = ConvertExactly<int>(data[6]);
    monster->enemyMoveSpeed = .08f;  // summoned monsters run
}

void EnemyInfo_StageBoss::Init(const std::vector<Value>& data) {
    constexpr std::size_t valuesOfSummoned = 7;
    if (data.size() == valuesOfSummoned) {
        ReadSummonedData(data);
    } else {
        EnemyInfo::Init(data);
        const bool isOfRaid =
            data.size() > firstRaidValueIndex && std::holds_alternative<float>(data[firstRaidValueIndex]);
        if (isOfRaid) ReadRaidData(data);
    }
    tempBossHp = shareOfPart * origEnemyHp;
}

// --- The health bar

void EnemyInfo_StageBoss::OnFrame() {
    EnemyInfo::OnFrame();
    const bool hasBar = BossHPList.Count() == partsOfBar;
    if (!hasBar) return;
    UpdateHealthBarDirection();
    ShowOrHideHealthBar();
    // other players' games receive the values of the master's game
    if (!IsSkillPlay && Here::IsRoomMaster()) LerpHp();
}

// Each part fills from the side to which the boss looks. The parts keep their places.
void EnemyInfo_StageBoss::UpdateHealthBarDirection() {
    for (auto& image : BossHPList) image->fillOrigin = monster->enemy->flipX;
}

// While a boss is behind the buttons and not drawn, his bar would hang over nobody. In the daily dungeon, the bar of a
// fallen monster would cover that of the next one.
void EnemyInfo_StageBoss::ShowOrHideHealthBar() {
    bool fallen = Dead() && monster->m_eMonsterType == EnemyControlEvent::EMonsterType::NORMAL;
    BossHPList[0]->node->Parent()->Parent()->SetActive(!fallen && monster->enemy->drawnAlpha > 0);
}

void EnemyInfo_StageBoss::UpdateHealthBarPart() {
    if (ImageCount < partsOfBar)
        BossHPList[ImageCount]->SetFillAmount(float(Clamp(tempBossHp / (shareOfPart * origEnemyHp), 0., 1.)));
}

void EnemyInfo_StageBoss::RefillHealthBar() {
    ImageCount = 0;
    tempBossHp = shareOfPart * origEnemyHp;
    for (auto& image : BossHPList) {
        image->node->SetActive(true);
        image->SetFillAmount(1);
    }
}

// Moves the bar towards the boss's health: fast while they are more than one part apart, then slowly. `ImageCount` is
// the index of the part that empties now, `tempBossHp` the health that this part still shows.
void EnemyInfo_StageBoss::LerpHp() {
    constexpr double fast = .4, slow = .01;  // of a part, in each frame
    const double healthOfPart = shareOfPart * origEnemyHp;
    const int fullParts = partsOfBar - 1 - ImageCount;
    const double shown = healthOfPart * fullParts + tempBossHp;
    const double change = std::max(tempEnemyHp, 0.) - shown;
    if (change == 0) return;
    const double step = healthOfPart * (std::abs(change) >= healthOfPart ? fast : slow);
    tempBossHp += Clamp(change, -step, step);
    if (tempBossHp <= 0 && ImageCount < partsOfBar) {
        BossHPList[ImageCount]->node->SetActive(false);
        ImageCount++;
        tempBossHp += healthOfPart;
    } else if (tempBossHp > healthOfPart && ImageCount > 0) {
        ImageCount--;
        BossHPList[ImageCount]->node->SetActive(true);
        tempBossHp -= healthOfPart;
    }
    UpdateHealthBarPart();
}

// --- Hits and death

void EnemyInfo_StageBoss::Alive() {
    EnemyInfo::Alive();
    if (!foregroundHp) hpBarCount = 0;  // it counts down to hiding the small bar, which some bosses don't have
}

void EnemyInfo_StageBoss::Die(int DamageType, int PetSlot) {
    auto boss = node->Get<EnemyControlEvent_StageBoss>();
    if (boss && boss->CannotDieYet()) {
        tempEnemyHp = 1;
        return;
    }
    EnemyInfo::Die(DamageType, PetSlot);
    if (!foregroundHp) hpBarCount = 0;  // as in `Alive`
}
