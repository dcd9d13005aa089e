// What monsters, bosses and companions shoot. A shot flies to the end of its reach, or falls on its target at once; it
// is free for the next one (see `Pool`) when it has hit, when its way is over or when its picture has ended.
#pragma once
#include "game/core/Game.h"

class SpriteSheetAnimation;

class EnemyBullet : public Component {
public:
    // --- What a template sets
    bool isAttack1DirectToPlayer = false, isAttack2DirectToPlayer = false, isSkillDirectToPlayer = false;
    float directToPlayerAddHeight = 0;
    float bulletSpeed = .25f;      // a fixed step
    bool isStayAnimation = false;  // nothing but its own picture ends it
    int colliderIndex = 0;         // the picture from which on it hurts
    int continuousCount = 0;       // then it hurts again each so many pictures
    std::string disableAnimName;   // the motion with which it ends

    // --- What who shoots sets
    Ref<Node> enemy, characterEnemy;  // the body that has shot; the root of whom it is meant for
    std::string attackName, PetDamageName;
    bool isFromPet = false, hasSkill1 = false, hasSkill2 = false;
    bool canMove = false;
    float origPosition = 0, distance = 0;  // where its way begins, and how far it goes: less than 0 to the left
    bool hasTarget = false;                // it flies to a place instead
    Vec3 targetPosition;
    float baseOnDurationValue = 0;  // stays for so many seconds
    bool isBulletSkillFollowPosition = false, isSkillBaseOnDistance = false;
    float baseOnDistanceValue = 0;

    bool AppearsAtTarget() const;      // falls on its target
    virtual void CheckDirectAttack();  // then puts it there
    virtual void DisableAnim();        // its way or its picture is over
    virtual void DestroyObject();      // it has hit
    void CompleteAnimation();          // ends it with its motion
    virtual void PetSummon(const std::string& petSummonName);
    static inline void (*summon)(EnemyBullet& shot, const std::string& name) = nullptr;  // of the companions' room

    bool IsAttack(std::string_view part) const { return attackName.find(part) != std::string::npos; }
    bool By(std::string_view part) const { return enemy && enemy->name.find(part) != std::string::npos; }

    void OnEnabled() override { isDestroying = false; }
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override;

protected:
    bool IsPaused();  // a companion's picture fills the screen, or its owner is frozen
    virtual Vec3 Goal() const;
    virtual void OnTargetReached();
    virtual void OnFlightEnded();           // its way is over
    virtual float HeightReduction() const;  // of its owner's direct shots
    virtual bool HasDuration() const { return baseOnDurationValue > 0; }
    virtual Task DelayDestroyObject();
    Task CompleteAnimationDelay();
    Task EndCompanionShot();
    void Detach() { node->SetParent({}); }

    bool isDestroying = false;

private:
    void Drop(Vec3 place, bool behind);
    Task Explode();
    Ref<Node> cachedOwner;
    Ref<SkeletonAnimation> owner;
};

// The newer monsters': some fly aslant, some burst where they end.
class EnemyBulletNewMonster : public EnemyBullet {
public:
    void DisableAnim() override;
    void OnFirstFrame() override {}

protected:
    bool HasDuration() const override { return !isFromPet && EnemyBullet::HasDuration(); }
    Vec3 Goal() const override;
    void OnTargetReached() override;
    void OnFlightEnded() override {}  // its picture ends it
    float HeightReduction() const override;
    Task DelayDestroyObject() override;

private:
    void Burst();
    void PlayEndMotion();
};
