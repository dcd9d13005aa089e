// Runs a stage from its loading screen to the way out. What differs between modes is in its core.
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

class ForestGenerator_Base {  // a core: the ordinary steps of a fight, some of which modes change
public:
    explicit ForestGenerator_Base(ForestGenerator& driver) : driver(driver) {}
    virtual ~ForestGenerator_Base() = default;

    virtual void Init() {}                                   // once, in the first frame
    virtual Task Begin() { return {}; }                      // after loading: waits for other players, counts down
    virtual bool IsWaitingToStart() const { return false; }  // before the fight begins, when nobody may act
    virtual void SyncClocks(Exchange& with) {}               // sends or reads the times that the party's leader decides
    virtual int Companions() const;                          // how many companions come along
    virtual std::string Title() const;                       // the title that fades in at the start
    virtual void Run();                                      // every frame
    virtual void UpdateEndTime();                            // advances `clearTime`
    virtual void GameOver();                                 // the own character has died
    virtual void OnFightEnded(bool won) {}  // reports and shows the result; its tasks run on the `driver`
    virtual void SlowMotionWhenDying() {}   // when the last monster dies
    virtual void AddEventPoint(int nPoint) {}
    virtual void SpawnWave();
    virtual Task MonsterDying(float timeAnim, Ref<Node> monster);

protected:
    // For so long one sees the last monster fall, before the results of the temple or the daily dungeon cover it.
    static constexpr float lastFallSeconds = 1.2f;
    bool UpdatePlayerState();  // each frame: back key, skills, bars, potions, combo. False until the stage has begun
    void StartLastKillSlowMotion(float factor);
    ForestGenerator& driver;
};

// For dungeons: each game counts dead monsters for itself, and monsters are worth points.
class ForestGenerator_Dungeon : public ForestGenerator_Base {
public:
    using ForestGenerator_Base::ForestGenerator_Base;
    void Run() override;
    void SlowMotionWhenDying() override;
    Task MonsterDying(float timeAnim, Ref<Node> monster) override;

protected:
    // Shows the panel with this name and hides the battle bars. If there is no such panel, returns null and leaves for
    // the village.
    static Ref<ActiveScreen> ShowResult(const char* panel);
};

// For fields between two walls, where the same monsters keep coming: daily dungeon, armoury, tower, territory.
class ForestGenerator_Bounded : public ForestGenerator_Dungeon {
public:
    using ForestGenerator_Dungeon::ForestGenerator_Dungeon;
    void Run() override;
    void GameOver() override;
    void OnFightEnded(bool won) override;
    static Mode BaseMode(GameInformation::ForestType type);  // what these modes have in common

protected:
    virtual Task LoadAndShowResult() = 0;  // after a victory: asks the server for the reward, then shows it

private:
    static void PlaceAtStart(Ref<Node> player);
    bool isPlayerCharacterSetting = false;
};

class ForestGenerator : public GeneratorParent {
public:
    static inline int Layout = 3;  // drawing order for the next figure of another player; it counts down
    static inline bool isStartLoading = false;

    std::unique_ptr<ForestGenerator_Base> m_pCore;
    bool IsWaitingToStart() const { return m_pCore && m_pCore->IsWaitingToStart(); }
    bool IsTimeStopped() const;    // whether "Pause" stops time: only for a player alone, never in the arena
    List<Ref<Node>> AllEnemyPool;  // roots of the monsters on the field
    List<Ref<Node>> Summon;        // roots of the fighters that bosses have summoned; they do not count as monsters
    List<int> DieMonsterViewId;    // view ids of the monsters that died in this game
    struct ReconnectState {        // the field when the connection was lost
        Vec3 place;
        List<PetStoreData> companions;
        List<EnemyStoreData> monsters;
    };
    std::optional<ReconnectState> kept;                   // set after a lost connection until the character is back
    List<Ref<CooperativeDungeonSpawnPoint>> spawnPoints;  // the areas of the temple
    List<Ref<Node>> limitedAreas;

    // Whether all members of the party and its monsters have come into the fight, and the games of all others in the
    // room have told where their characters stand.
    static inline std::function<bool()> areOthersPlaced = [] { return true; };

    Ref<Node> objLoadingScreen, Controllerjoystick, bossRaidHP, bossBuffIcon;
    Ref<Text> timeAttack, BossRaidListText;
    Ref<ForestStageClear> m_pForestStageClear;
    bool isLastMonster = false, enableEscape = false, StoryPlay = false;
    bool isDelayReviveDone = true;  // false while the player is dead, and a second longer: monsters leave him alone

    // --- Entering (Loading.cpp)
    Task LoadingScreen();
    void ShowField();
    void EntranceComplete();  // the fight begins, with the first wave
    void PlaySound();         // starts the map's music

    // --- Waves and deaths (Waves.cpp)
    void MonsterSpawnWave();
    bool HasNoMonstersOnField();
    void StartWave();              // makes the next wave, if this game is the room's master and the field is empty
    Task MonsterSpawnIndicator();  // makes the next wave, once the field is empty
    void UpdatewavePositionCount() { m_wavePositionCount++; }
    void MonsterDying(float timeAnim, Ref<Node> monster);  // `monster`: its body. Counts the death, then removes it
    void SlowMotionWhenDying();
    void AddEventPoint(int nPoint);
    Task Cor_LastMonster();
    void EndSlowMotion();
    void StopFightTasks();  // once the stage is won
    void IsClearForest();
    void StopMonsters();  // monsters that are left stand still

    // --- The end (StageEnd.cpp)
    bool IsFightDecided() const;  // the fight has ended, or only dying monsters are left
    void End(bool won);           // ends the fight; later calls do nothing
    void Reward();                // keeps the result and asks the server for its reward; later calls do nothing
    void ShowResult();
    void GameOver();
    static void HidePhotonViewObj();  // hides all fighters and shots behind the results
    void Revive();                    // with full health, where the player died; in the temple where he started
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
    void InputExitForest();       // handles the back key
    void ShowBattleHud(bool on);  // shows or hides buttons and stick
    void SetPaused(bool on);      // call it when "Pause" or the question whether to leave opens or closes

    // --- Potions (hud/Potions.cpp)
    void UpdatePotionSlot();
    void UpdateAutoPotion();
    void HpPotionChecker(int PotEquipSlot, PotionSlotData& slot, double hp);
    void MpPotionChecker(int PotEquipSlot, PotionSlotData& slot, float mp);

    // --- Combo and critical hits (hud/Combo.cpp)
    void CountComboHit();  // one more hit: keeps the combo going and shows it
    void TotalAttackCombo();
    void UpdateAttackCombo();
    void CriticalAnimation();

    // --- Companions (companions/Summoning.cpp)
    void InitPetSkillSlot();
    // Makes a companion beside `fighter`; if that is null, beside the own character.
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

    // Whether a story that the player has not seen follows the victory; the story's end opens the clear panel.
    static inline std::function<bool()> hasStoryAfterClear;

private:
    Task ReviveLater();
    Task FinishRevival();
    friend class ForestGenerator_Base;
    bool isDoCoroutine = false;  // the next wave is on its way
    int falling = 0;             // dying monsters whose deaths are not counted yet
    bool hasGivenReward = false;
};
