// A shot of a monster, boss or companion. It flies to the end of its reach, or appears at its target. After a hit, or
// when its flight or its animation is over, it is switched off and can be used again (see `Pool`).
#pragma once
#include "game/core/Game.h"

class SpriteSheetAnimation;

class EnemyBullet : public Component {
public:
    // --- Set by the shot's .ui template
    bool isAttack1DirectToPlayer = false, isAttack2DirectToPlayer = false, isSkillDirectToPlayer = false;
    float directToPlayerAddHeight = 0;
    float bulletSpeed = .25f;      // units per fixed step
    bool isStayAnimation = false;  // it ends only when its animation is over
    int colliderIndex = 0;         // index of the first picture of its animation that can hurt
    int continuousCount = 0;       // it hurts again after so many pictures; 0: it hurts once
    std::string disableAnimName;   // the animation that it plays when it ends; empty: none

    // --- Set by the attacker
    Ref<Node> enemy, characterEnemy;  // the attacker's body; the target's root node
    std::string attackName, PetDamageName;
    bool isFromPet = false, hasSkill1 = false, hasSkill2 = false;
    bool canMove = false;
    float origPosition = 0, distance = 0;  // x at which it starts; how far it flies, below 0 to the left
    bool hasTarget = false;                // it flies to `targetPosition` and ignores `distance`
    Vec3 targetPosition;
    float baseOnDurationValue = 0;  // above 0: it stays for so many seconds, even if it hits
    bool isBulletSkillFollowPosition = false, isSkillBaseOnDistance = false;
    float baseOnDistanceValue = 0;

    bool AppearsAtTarget() const;      // true if this attack's shots appear at their target at once
    virtual void CheckDirectAttack();  // if the shot appears at its target, moves it there
    virtual void DisableAnim();        // ends it when its flight or its pictures are over
    void EndAt(const Node& fighter);   // ends it at the picture of the fighter that it has hit
    virtual void DestroyObject();      // ends it after a hit
    void CompleteAnimation();          // ends it when its motion is over
    virtual void PetSummon(const std::string& petSummonName);
    // set by companions/Summoning.cpp
    static inline void (*summon)(EnemyBullet& shot, const std::string& name) = nullptr;

    bool IsAttack(std::string_view part) const { return attackName.find(part) != std::string::npos; }
    bool By(std::string_view part) const { return enemy && enemy->name.find(part) != std::string::npos; }

    void OnEnabled() override { isDestroying = false; }
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override;

protected:
    bool IsPaused();  // during a companion's cut scene, or while its owner is frozen
    virtual Vec3 Goal() const;
    bool HasArrived(Vec3 at) const;
    virtual void OnTargetReached();
    virtual void OnFlightEnded();           // called in each step once it has stopped
    virtual float HeightReduction() const;  // how much lower this owner's shots appear at their target
    virtual bool HasDuration() const { return baseOnDurationValue > 0; }
    virtual Task DelayDestroyObject();
    Task CompleteAnimationDelay();
    Task EndCompanionShot();
    void Detach();  // from the target that it is attached to

    bool isDestroying = false;

private:
    void DrawBeside(const Node& fighter, float part = 1);
    Ref<Node> FindTarget() const;
    bool IsSecondShot() const { return !hasSkill1 && hasSkill2; }  // of a skill: it appears behind the target
    void AppearBelow(const Node& target);
    void AppearAsBlow(Vec3 place);
    void AppearAsCompanionSkill(Vec3 place);
    void Drop(Vec3 place, bool behind = false);
    Ref<SkeletonAnimation> OwnerFigure();
    Task Explode();
    Ref<Node> ownerOfFigure;  // `enemy`, when `OwnerFigure` was called last
    Ref<SkeletonAnimation> ownerFigure;
};

// Shots of newer monsters: some fly diagonally, some burst at their end.
class EnemyBulletNewMonster : public EnemyBullet {
public:
    void DisableAnim() override;
    void OnFirstFrame() override {}

protected:
    bool HasDuration() const override { return !isFromPet && EnemyBullet::HasDuration(); }
    Vec3 Goal() const override;
    void OnTargetReached() override;
    void OnFlightEnded() override {}  // it stays until its animation ends
    float HeightReduction() const override;
    Task DelayDestroyObject() override;

private:
    void Burst();
    void PlayEndMotion();
};
