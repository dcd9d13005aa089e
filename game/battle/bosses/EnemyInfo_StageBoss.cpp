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

constexpr int parts = 5;
constexpr double part = .2;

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

// The data of a raid's boss have more values than those of other monsters. From this index on they hold the factors of
// its skills' damage, its buffs, and its full health.
constexpr std::size_t firstRaidValueIndex = MonsterKind::numbers;
void EnemyInfo_StageBoss::ReadRaidData(const std::vector<Value>& data) {
    std::size_t next = firstRaidValueIndex;
    for (float* ratio : {&aoeRatio, &skill1Ratio, &skill2Ratio}) *ratio = ConvertExactly<float>(data.at(next++));
    if (std::holds_alternative<float>(data.at(next)))
        skill3Ratio = ConvertExactly<float>(data[next++]);  // only in raids where players fight each other
    auto fill = [](auto& list, const Value& told) {
        using T = std::decay_t<decltype(list[0])>;
        for (auto& each : ConvertExactly<std::vector<T>>(told)) list.Add(each);
    };
    if (data.at(next).index()) fill(buffType, data[next]);
    next++;
    if (data.at(next).index()) fill(buffStr, data[next]);
    next++;
    buffCount = std::min(buffType.Count(), buffStr.Count());
    if (next < data.size()) origEnemyHp = tempEnemyHp = prevHP = ConvertExactly<double>(data[next]);
    GameInformation::bossRaidHP = origEnemyHp;
}

// The data of a monster that a boss has summoned have only seven values: see `Summoner::Call`.
void EnemyInfo_StageBoss::Init(const std::vector<Value>& data) {
    if (data.size() != 7) {
        EnemyInfo::Init(data);
        if (data.size() > firstRaidValueIndex && std::holds_alternative<float>(data[firstRaidValueIndex]))
            ReadRaidData(data);
    } else {
        EnemyLevel = ConvertExactly<int>(data[0]);
        tempHP = origEnemyHp = tempEnemyHp = prevHP = ConvertExactly<double>(data[1]);
        InitBaseEnemyAttack = tempBaseEnemyAttack = ConvertExactly<int>(data[2]);
        InitMaxEnemyAttack = tempMaxEnemyAttack = ConvertExactly<int>(data[3]);
        tempEnemyDEF = ConvertExactly<int>(data[4]);
        tempCritRate = ConvertExactly<int>(data[5]);
        tempCritDamage = ConvertExactly<int>(data[6]);
        monster->enemyMoveSpeed = .08f;  // summoned monsters run
    }
    tempBossHp = part * origEnemyHp;
}

// --- The health bar

void EnemyInfo_StageBoss::OnFrame() {
    EnemyInfo::OnFrame();
    if (BossHPList.Count() == parts) {
        UpdateHealthBarDirection();
        ShowOrHideHealthBar();
    }
    // other players' games receive the values of the master's game
    if (!IsSkillPlay && BossHPList.Count() == parts && Here::IsRoomMaster()) LerpHp();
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
    if (ImageCount < parts)
        BossHPList[ImageCount]->SetFillAmount(float(Clamp(tempBossHp / (part * origEnemyHp), 0., 1.)));
}

void EnemyInfo_StageBoss::RefillHealthBar() {
    ImageCount = 0;
    tempBossHp = part * origEnemyHp;
    for (auto& image : BossHPList) {
        image->node->SetActive(true);
        image->SetFillAmount(1);
    }
}

// Moves the bar towards the boss's health: fast while they are more than one part apart, then slowly.
void EnemyInfo_StageBoss::LerpHp() {
    double whole = part * origEnemyHp, shown = whole * (parts - 1 - ImageCount) + tempBossHp;
    double way = std::max(tempEnemyHp, 0.) - shown, step = whole * (std::abs(way) >= whole ? .4 : .01);
    if (way == 0) return;
    tempBossHp += Clamp(way, -step, step);
    if (tempBossHp <= 0 && ImageCount < parts) {
        BossHPList[ImageCount++]->node->SetActive(false);
        tempBossHp += whole;
    } else if (tempBossHp > whole && ImageCount > 0) {
        BossHPList[--ImageCount]->node->SetActive(true);
        tempBossHp -= whole;
    }
    UpdateHealthBarPart();
}

// --- Hits and death

void EnemyInfo_StageBoss::Alive() {
    EnemyInfo::Alive();
    if (!foregroundHp) hpBarCount = 0;
}

void EnemyInfo_StageBoss::Die(int DamageType, int PetSlot) {
    auto boss = node->Get<EnemyControlEvent_StageBoss>();
    if (boss && boss->CannotDieYet()) {
        tempEnemyHp = 1;
        return;
    }
    EnemyInfo::Die(DamageType, PetSlot);
    if (!foregroundHp) hpBarCount = 0;
}
