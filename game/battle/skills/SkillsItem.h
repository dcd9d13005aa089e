// A skill of the character: what it is, how far it is learnt, and what it does now and one level higher.
#pragma once
#include "engine/core/Shared.h"
#include "engine/draw/Sprite.h"
#include "game/core/Game.h"

struct SkillsItem {
    enum class SkillStatus {
        EMPTY,      // in a free battle slot
        LOCKED,     // cannot be learnt yet
        AVAILABLE,  // can be learnt now
        UNLOCKED,
        PASSIVE,  // learnt, and acts all the time
        UNEQUIPPED,
        EQUIPPED,
        SIZE
    };
    enum class SkillEffectType {
        EMPTY,
        KNOCKBACK,
        KNOCKDOWN,
        STUN,
        ATK_Up,
        HP_REGEN,
        MAX_HP,
        DMG_BOOST,
        Defense_Up,
        SIZE
    };

    static constexpr int firstProductionSkillId = 101;
    int skillID = 0;        // battle skills from 1, production skills from `firstProductionSkillId`
    std::string skillName;  // also the name of its picture
    std::string skillDescription, skillRequiredName;
    int skillType = 1;  // 1 active, 2 passive, 3 production
    int skillPlayerRequiredLevel = 0, skillMaxLevel = 0;
    int skillAttackMethod = 0;  // 1: adds to the character's damage, 2: replaces it; else no damage
    int skillAttackCount = 0;
    bool isProductionSkill = false;
    Sprite skillSprite;

    int skillLevel = 0, nextSkillLevel = 0;
    SkillStatus skillStatus = SkillStatus::LOCKED;
    int skillRequiredSP = 0, skillTotalSP = 0;
    int skillEquipSlotIndex = -1;
    bool isAcquired = false;
    bool isTouched = false;  // its values are up to date, so a tap does not ask the server

    // Only active skills. Times are in seconds, costs in points of mana, multipliers in shares: .5 is 50 %.
    float currentSkillCooldown = 0, nextSkillCooldown = 0;
    int currentSkillMPCost = 0, nextSkillMPCost = 0;
    float currentSkillDamageMultiplier = 0, nextSkillDamageMultiplier = 0;
    float currentSkillLastHitDamageMultiplier = 0, nextSkillLastHitDamageMultiplier = 0;
    float activeSkillEffect_Chance = 0, nextactiveSkillEffect_Chance = 0;
    float currentSkillBuff = 0;

    // Only passive skills
    SkillEffectType firstSkillEffectType = SkillEffectType::EMPTY, secondSkillEffectType = SkillEffectType::EMPTY;
    float firstSkillEffectRate = 0, secondSkillEffectRate = 0;  // percent, now and one level higher
    float passiveEffectRate = 0;                                // what it adds now, as a share: .05 is 5 %
    int passiveSkillEffect_TimeInterval = 0, nextpassiveSkillEffect_TimeInterval = 0;

    // Only production skills
    float currentProductionSkillValue = 0, nextProductionSkillValue = 0, nowProductionSkillCount = 0;

    // During a fight
    float skillCountdownTimer = 0, markSkillCountdownTimer = 0;  // seconds until it can be used again
    bool isSkillCountdownTimerIn = false;
    int countdownTimerIndex = -1;

    void Forget();                 // as if it had never been learnt
    void Strengthen(float share);  // sets what a passive skill adds to the character
};

const char* StatusName(SkillsItem::SkillStatus status);  // the name that the server uses for this status

// A slot of the skills screen. Copies of a slot share its skill.
struct SkillsSlotData {
    enum class SlotState { EMPTY, FULL, SIZE };
    SlotState skillSlotState = SlotState::EMPTY;
    int slotIndex = -1;
    Shared<SkillsItem> skillItemData;

    static SkillsSlotData Empty(int slot);  // a free battle slot
};
