// The running stage: what everybody on the field, the battle buttons and the panels read and write of it. Each battle
// scene holds one driver built on this; it goes with the scene.
#pragma once
#include <array>

#include "game/core/Game.h"

class ForestGenerator;

class GeneratorParent : public Component {
public:
    static inline Ref<ForestGenerator> forestGenerator;  // of all scenes but the arena's and the single boss's

    // --- How it goes
    std::string stageName;
    int MapNumber = 0;                                                      // its music's
    bool entranceComplete = false, isPause = false, isIncreaseExp = false;  // entered; paused; cleared
    bool isLoadingOn = false, timeOut = false;
    float clearTime = 0;  // advances twice a frame: targets are measured on it
    int m_wavePositionCount = 0, totalMonsterSpawn = 0;
    int tempGold = 0;  // picked up so far
    List<std::string> enemyDiedList;

    // --- What missions and the clear screen count
    bool isNoTakenDamage = true, isPetNoTakenDamage = false;
    bool doesAttack = false, doesUseSkill = false;
    int AttackCombo = 0, maxCombo = 0, combo20Counter = 0;
    float AttackComboTimer = 0;
    int CritX5Count = 0, isCritX5Counter = 0, MissX5Count = 0, isMissX5Counter = 0;  // in a row; rows of five
    bool isDoSkillorNot = false;                                                     // a skill of the player goes on
    std::string currentSkill;
    int monsDiedUsedSkill = 0, passMonsDiedwithSkills = 0, countMonsterDiedUnder10HPplayer = 0;
    int skillKills = 0;                        // monsters that fell by the player's skills
    std::array<int, 4> companionSkillKills{};  // by the area skill of the companion in each slot, during this one
    int passPetSkillKill = 0;                  // 1 once one of them has killed five
    bool isNewSkill = false;                   // a level has opened one

    // --- The player's bars, potions and companions
    float hpAddTimer = 1, mpAddTimer = 1, hpBuffAddTimer = 1, mpBuffAddTimer = 1;
    int Pot1_ID = 0, Pot2_ID = 0, Hp_UsedCount = 0, Mp_UsedCount = 0;
    bool petUseSkill = false, isPetDoingSkill = false;  // one companion at a time
    float petUseSkillTimer = 0;

    // --- Of the scene. The panel's first child holds all its buttons: hide that, never the panel, or its tasks end.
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
    static Ref<GeneratorParent> GetClass();  // whichever runs the scene
};
