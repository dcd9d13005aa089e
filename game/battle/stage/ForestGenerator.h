// Drives a stage from its loading screen to the way out. What differs between the ways to fight is in its core.
#pragma once
#include <memory>
#include <optional>

#include "game/battle/spawn/EnemyStoreData.h"
#include "game/battle/stage/GeneratorParent.h"
#include "game/core/state/Scenes.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

class ActiveScreen;
class CooperativeDungeonSpawnPoint;
class Exchange;
class ForestGenerator;
class ForestStageClear;
class PhotonControl;
struct Mode;
struct PotionSlotData;

class ForestGenerator_Base {  // a core: the ordinary steps, which ways to fight change
public:
    explicit ForestGenerator_Base(ForestGenerator& driver) : driver(driver) {}
    virtual ~ForestGenerator_Base() = default;

    virtual void Init() {}                                   // once, in the first frame
    virtual Task Begin() { return {}; }                      // all is ready: waits for others, counts down
    virtual bool IsWaitingToStart() const { return false; }  // it has not begun yet: nobody may act
    virtual void SyncClocks(Exchange& with) {}               // that the party's leader tells the others
    virtual int Companions() const;                          // so many come, with the own character
    virtual std::string Title() const;                       // fades in as it begins
    virtual void Run();                                      // every frame
    virtual void UpdateEndTime();                            // the clock
    virtual void GameOver();                                 // the own character has fallen
    virtual void OnFightEnded(bool won) {}                   // reports, shows the result; its tasks run on the driver
    virtual void SlowMotionWhenDying() {}                    // the last monster falls
    virtual void AddEventPoint(int nPoint) {}
    virtual void SpawnWave();
    virtual Task MonsterDying(float timeAnim, Ref<Node> monster);

protected:
    bool UpdatePlayerState();  // each frame: back key, skills, bars, potions, combo; false while it has not begun
    void SlowLastKill(float factor);
    ForestGenerator& driver;
};

// Where each game counts the dead for itself, and monsters are worth points.
class ForestGenerator_Dungeon : public ForestGenerator_Base {
public:
    using ForestGenerator_Base::ForestGenerator_Base;
    void Run() override;
    void SlowMotionWhenDying() override;
    Task MonsterDying(float timeAnim, Ref<Node> monster) override;

protected:
    static Ref<ActiveScreen> ShowResult(const char* panel);  // in place of the bars; without one it goes to the village
};

// Between two walls, and the same monsters again and again: daily dungeon, armoury, tower, territory.
class ForestGenerator_Bounded : public ForestGenerator_Dungeon {
public:
    using ForestGenerator_Dungeon::ForestGenerator_Dungeon;
    void Run() override;
    void GameOver() override;
    void OnFightEnded(bool won) override;
    static Mode BaseMode(GameInformation::ForestType type);  // what they have in common

protected:
    virtual Task LoadAndShowResult() = 0;  // it is won: asks what that was worth, then shows it

private:
    bool isPlayerCharacterSetting = false;
};

class ForestGenerator : public GeneratorParent {
public:
    static inline int Layout = 3;  // of the next other player's figure
    static inline bool isStartLoading = false;

    std::unique_ptr<ForestGenerator_Base> m_pCore;
    bool IsWaitingToStart() const { return m_pCore && m_pCore->IsWaitingToStart(); }
    bool IsTimeStopped() const;    // by "Pause": only for who is alone in the fight, and never in the arena
    List<Ref<Node>> AllEnemyPool;  // roots of the monsters on the field
    List<Ref<Node>> Summon;        // made by bosses: not counted
    List<int> DieMonsterViewId;    // who has fallen here
    struct ReconnectState {        // of who stood there as the line was lost
        Vec3 place;
        List<PetStoreData> companions;
        List<EnemyStoreData> monsters;
    };
    std::optional<ReconnectState> kept;                   // until the character stands there again
    List<Ref<CooperativeDungeonSpawnPoint>> spawnPoints;  // of the temple
    List<Ref<Node>> limitedAreas;

    Ref<Node> objLoadingScreen, Controllerjoystick, bossRaidHP, bossBuffIcon;
    Ref<Text> timeAttack, BossRaidListText;
    Ref<ForestStageClear> m_pForestStageClear;
    bool isLastMonster = false, enableEscape = false, StoryPlay = false;
    bool isDelayReviveDone = true;  // false while the player lies, and a second longer: monsters leave it alone

    // --- Entering (Loading.cpp)
    Task LoadingScreen();
    void EntranceComplete();  // the first wave comes
    void PlaySound();         // the map's music

    // --- Waves and deaths (Waves.cpp)
    void MonsterSpawnWave();
    bool IsFieldEmpty();           // nobody is left to fight just now
    void StartWave();              // the row that is due, if this game leads and nobody stands there yet
    Task MonsterSpawnIndicator();  // the next wave, once the field is empty
    void UpdatewavePositionCount() { m_wavePositionCount++; }
    void MonsterDying(float timeAnim, Ref<Node> monster);  // its body; counts it, and ends with its motion
    void SlowMotionWhenDying();
    void AddEventPoint(int nPoint);
    Task Cor_LastMonster();
    void EndSlowMotion();
    void StopFightTasks();  // of the fight: it is won
    void IsClearForest();
    void StopMonsters();  // whoever is left stands still

    // --- The end (StageEnd.cpp)
    bool IsFightDecided() const;  // nobody is left to fight, though the last one may still be falling
    void End(bool won);           // once, whoever notices: the last monster, the clock, a castle. No wave follows
    void Reward();                // what was won is kept and asked for, once, before anything shows it
    void ShowResult();
    void GameOver();
    static void HidePhotonViewObj();  // whoever has fought: only the results are to be seen
    void Revive();                    // the player, full of life, where it fell; in the temple where it came in
    static Task StageRestart();
    void OnReplayAction();
    void OnClickReturnVillageAction(int type = 0);
    void OnClickReturnWorldMapAction();
    void OnClickNextStageAction();

    // --- The player's bars and skills (hud/StageBars.cpp)
    void HpSliderChange() override;
    void MpSliderChange() override;
    void UpdateHPMP();
    void InitSkillSlot();
    void UpdatePetUseSkill();
    void InputExitForest();       // the back key
    void ShowBattleHud(bool on);  // buttons and stick
    void SetPaused(bool on);      // "Pause" or its question is open

    // --- Potions (hud/Potions.cpp)
    void UpdatePotionSlot();
    void UpdateAutoPotion();
    void HpPotionChecker(int PotEquipSlot, PotionSlotData& slot, double hp);
    void MpPotionChecker(int PotEquipSlot, PotionSlotData& slot, float mp);

    // --- Combo and critical hits (hud/Combo.cpp)
    void CountComboHit();  // one more: keeps the combo going and shows it
    void TotalAttackCombo();
    void UpdateAttackCombo();
    void CriticalAnimation();

    // --- Companions (companions/Summoning.cpp)
    void InitPetSkillSlot();
    // Beside this fighter; without one beside the own character.
    void PetSummon(Shared<PetItem> petItem, int index, const PetStoreData* stored = nullptr,
                   Ref<PhotonControl> fighter = {});
    void ShowType(const std::string& petItemType, Ref<Node> go) override;
    void ScaleSetting(Ref<Node> go, Ref<Node> badge);
    Task DestroyObj(Ref<SkeletonAnimation> anim, std::string animName, float cutsceneDelay) override;
    Task CompleteHitAnimation(Ref<Node> hitter, Ref<Node> enemy, std::string animName, Ref<Node> hitEffect) override;

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnQuit() override;

    // Whether a story that the player has not seen follows the clear; it opens the clear screen at its end.
    static inline std::function<bool()> hasStoryAfterClear;

private:
    Task ReviveLater();
    Task FinishRevival();
    friend class ForestGenerator_Base;
    bool isDoCoroutine = false;  // the next wave is on its way
    int falling = 0;             // monsters that do not count as dead yet
    bool isRewarded = false;
};
