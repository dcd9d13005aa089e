// A monster as all games in the room know it, on its root beside the view. Who leads runs the monster and tells its
// state; the copies go where that says, and calls bring what happens once. They act on the object they come through,
// whatever number stands at their end.
#pragma once
#include "game/battle/rules/Exchange.h"

class EnemyControlEvent;
class EnemyInfo;

class PhotonNetworkEnemyController : public Component, public Told {
public:
    Ref<SkeletonAnimation> enemy;
    Ref<EnemyInfo> m_enemyInfo;
    Ref<EnemyControlEvent> m_enemyControlEvent;
    bool IsUseBeforeScale = true;  // keeps its template's size in the late stages, too
    int MapID = 0;                 // the area of the map it is in

    void State(Exchange& with) override;

    // --- To who leads, from whoever has struck it
    void EnemyTakeDamage(double PlayerDamage, int DamageType, int PetSlot, int id);
    void EnemyDrains(double health, int id);  // a player's or companion's whom it has frozen
    void EnemyTakeDamageNormal(double PlayerDamage, int DamageType, int PetSlot, int id, std::string info);
    void EnemyEffect(int effect, int id);  // 0 freeze, 1 poison, 2 stun

    // --- What companions take from it, by their slots: shares, then for how many seconds. Each game counts them down.
    using Slots = std::vector<float>;
    void TempPetSubtractAttackToEnemy(Slots value) { weaknessShares[0] = value; }
    void TempPetSubtractDefToEnemy(Slots value) { weaknessShares[1] = value; }
    void TempPetSubtractMovementSpeedToEnemy(Slots value) { weaknessShares[2] = value; }
    void TempPetSubtractAttackSpeedToEnemy(Slots value) { weaknessShares[3] = value; }
    void TempPetSubtractAttackToEnemyDuration(Slots value) { Weaken(0, value); }
    void TempPetSubtractDefToEnemyDuration(Slots value) { Weaken(1, value); }
    void TempPetSubtractMovementSpeedToEnemyDuration(Slots value) { Weaken(2, value); }
    void TempPetSubtractAttackSpeedToEnemyDuration(Slots value) { Weaken(3, value); }

    // --- What a hit shows in the other games
    void EnemyBounce(std::string Name, bool isLowerPosition, int monsterId, int type, std::string colName,
                     int playerViewID, bool isLeft);
    void EnemyHitAnim(std::string monsterName, std::string colTagOfObject, float colPosition, std::string colName,
                      int rand1, int rand2, std::string playerComboAttack, int Id);
    void DodgeDamage(int Id);
    void InstantiateDamageText(double totDamage, std::string colorForText, int Id);
    void HitEffects1(float randHitEffect, int Id);
    void InstantiateSkillHitEffect(std::string skillNameUsed, bool isFlipX, int playerId, int Id);
    void InstantiatePetHitEffect(std::string colName, float colPosition, int Id);

    // --- From who leads
    void UpdateMonsterDying(int Id, float timescale);
    void InstantiateBullet(std::string attackAnim, int destinationId, int Id, int counter1);
    void SummonActiveMonster(int Count, int Id, bool active);
    void MonsterRegen(int id, Vec3 spawnPos);
    void EnemyPlaySFX(std::string audioName, int type, bool loop, float delay);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFixedStep() override;

private:
    void SetUpRemoteCopy();
    void EnterStage();
    Task HideIfFallen();
    void Stand(Exchange& with);                  // health, place, facing
    void ExchangeBehaviour(Exchange& with);      // what another needs who leads next; its motion
    void ExchangeStatusEffects(Exchange& with);  // freeze, poison, stun
    void ExchangeHealthBar(Exchange& with);
    void Boss(Exchange& with);
    void ShowDeath();
    bool WasJustHit() const;  // who leads may not have heard of it yet
    void Weaken(std::size_t weakness, const Slots& seconds);

    Way way;
    std::string tempLayerName;  // the tile that its way is on
    std::array<Slots, 4> weaknessShares;
    double deathTime = 0;
};
