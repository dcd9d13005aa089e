// The running stage: what fighters, battle buttons and panels share about it. Each battle scene has one object of a
// class that is built on this.
#pragma once
#include <array>

#include "game/core/Game.h"

class ForestGenerator;

class GeneratorParent : public Component {
public:
    static inline Ref<ForestGenerator> forestGenerator;  // the running stage; null outside battle scenes

    // --- Progress
    std::string stageName;
    int MapNumber = 0;                                                      // number of its music
    bool entranceComplete = false, isPause = false, isIncreaseExp = false;  // the fight has begun; is paused; is over
    bool IsFightOver() const { return isIncreaseExp; }
    bool isLoadingOn = false, timeOut = false;
    float clearTime = 0;  // seconds, on a clock that runs twice as fast: goals are measured on it
    int m_wavePositionCount = 0, totalMonsterSpawn = 0;
    int tempGold = 0;  // gold that was picked up so far
    List<std::string> enemyDiedList;

    // --- What missions and the clear screen count
    bool isNoTakenDamage = true, isPetNoTakenDamage = false;
    bool doesAttack = false, doesUseSkill = false;
    int AttackCombo = 0, maxCombo = 0, combo20Counter = 0;
    float AttackComboTimer = 0;
    // Critical hits, and dodged attacks, in a row; and how often there were five in a row.
    int CritX5Count = 0, isCritX5Counter = 0, MissX5Count = 0, isMissX5Counter = 0;
    bool isDoSkillorNot = false;  // the player is using a skill
    std::string currentSkill;
    int monsDiedUsedSkill = 0, passMonsDiedwithSkills = 0, countMonsterDiedUnder10HPplayer = 0;
    int skillKills = 0;                        // monsters that the player's skills have killed
    std::array<int, 4> companionSkillKills{};  // kills by the companion in each slot, during its present area skill
    int passPetSkillKill = 0;                  // 1 once one such skill has killed five monsters
    bool isNewSkill = false;                   // a new level has opened a skill

    // --- The player's bars, potions and companions
    float hpAddTimer = 1, mpAddTimer = 1, hpBuffAddTimer = 1, mpBuffAddTimer = 1;
    int Pot1_ID = 0, Pot2_ID = 0, Hp_UsedCount = 0, Mp_UsedCount = 0;
    bool petUseSkill = false, isPetDoingSkill = false;  // a companion uses its skill; the others wait
    float petUseSkillTimer = 0;

    // --- Objects of the scene. The first child of `panelController` holds all its buttons: hide that child, never the
    // panel, or the panel's tasks end.
    Ref<Node> panelController, miniMap, autoPlayButtonOn, autoPlayButtonOff, DespairTowerFire;
    Ref<Node> criticalHit, criticalHitCanvas, petCutSceneCanvas;
    Ref<Text> StageNameLabel;
    Ref<Button> chatBtn;

    virtual void MpSliderChange() = 0;
    virtual void HpSliderChange() = 0;
    virtual Task DestroyObj(Ref<SkeletonAnimation> anim, std::string animName, float cutsceneDelay) = 0;
    virtual Task CompleteHitAnimation(Ref<Node> hitter, Ref<Node> enemy, std::string animName, Ref<Node> hitEffect) = 0;
    virtual void ShowType(const std::string& petItemType, Ref<Node> go) = 0;

    void OnDestroyed() override;
};

struct TestGeneratorParent {
    static Ref<GeneratorParent> GetClass();  // the running stage; null if there is none
};
