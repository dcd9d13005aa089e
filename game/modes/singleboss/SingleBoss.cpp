#include "game/modes/singleboss/SingleBoss.h"

#include "engine/data/Format.h"
#include "game/battle/bosses/BossClearScreen.h"
#include "game/battle/bosses/BossNumbers.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/StartAnimationScreen.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/modes/Ways.h"
#include "game/modes/raid/RaidControls.h"
#include "game/net/OlderRequest.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

constexpr const char* spiritReaver = "Spirit Reaver";
static std::map<std::string, Values> monsters;  // as the server has told them

// --- The way in

void SingleBoss::Go(const std::string& members) {
    currentRoom = currentBossRoom = members;
    BossMatchedCode = Format("{0}:{1}", UserIDRandNumber, DateTime::UtcNow().milliseconds);  // one for each fight
    Ways::Into([] {
        ToBoss = true;
        forestType = ForestType::NONE;
        englishMapName = spiritReaver;
    });
}

Task SingleBoss::Prepare() {
    ControllerScreen_BossRaid::Listen();  // who wears what
    Here::room = currentBossRoom.find('+') == std::string::npos ? "" : currentBossRoom;
    std::string answer;
    co_await WWWUtility::Post("BossRaid/BossRaidMonsters", {{"uuid", userUniqueID}, {"room", currentBossRoom}},
                              [&](const std::string& text) { answer = text; });
    JSONNode list = WWWUtility::Open(answer, "monsterlist")["list"];
    monsters.clear(), MonsterNameSpawn.clear();
    for (int i = 0; i < list.Count(); i++) {
        std::string name = list[i]["Monster_Name"].AsText();
        monsters[name] = BossNumbers(list[i]);
        MonsterNameSpawn.Add(name + "Boss");
    }
    if (!monsters.count(spiritReaver)) Fail("nobody told of Spirit Reaver");
}

// --- Who comes

class EnemySpawn_SingleBoss : public EnemySpawn_Base {
public:
    void SpawnMonster(int wave) override {
        static const std::vector<std::vector<const char*>> waves{{"Flamberg", "Flamberg", "Gasha", "Aegrus"},
                                                                 {spiritReaver}};
        if (wave < int(waves.size()))
            for (auto& name : waves[std::size_t(wave)]) Come(name);
    }
    void Help() { Come("Flamberg"), Come("Gasha"); }  // he calls for it

protected:
    std::string Pattern(const std::string& monsterName) const override { return monsterName + "Boss"; }
    void Place(Ref<Node> monster, int place) override {
        static constexpr Vec2 places[] = {{14, -3}, {18, -6}, {18, 0}, {22, -3}};
        Vec2 at = places[place % 4];
        monster->SetPosition({at.x, at.y, at.y});
    }

private:
    void Come(const std::string& name) {
        if (auto known = monsters.find(name); known != monsters.end()) Make(Pattern(name), known->second, next++);
    }
    int next = 0;
};
FIELDS(EnemySpawn_SingleBoss, EnemySpawn_Base)

// --- The fight: all of the first wave, then he himself. Who falls lies there until the end

class ForestGenerator_SingleBoss : public ForestGenerator_Base {
public:
    explicit ForestGenerator_SingleBoss(ForestGenerator& driver) : ForestGenerator_Base(driver) {
        constexpr int firstWave = 4;
        monsterNeedTokill = firstWave + 1;
        DamageGraphData.clear(), roomTotalDamage = 0;
        StartAnimationScreen::bIsBossSpawn = false;
    }

    std::string Title() const override { return Localization::Localize(spiritReaver); }

    void Run() override {
        if (driver.enableEscape) driver.InputExitForest();
        if (!driver.entranceComplete) return;
        driver.UpdatePetUseSkill();
        driver.UpdateHPMP();
        driver.UpdatePotionSlot();
        driver.UpdateAutoPotion();
        if (!BattleField::SomePlayerAlive()) return driver.End(false);
        auto boss = SharedBoss::Boss();
        if (!boss) return;
        monsterNeedTokill = 1;  // whom he calls does not count
        if (!std::exchange(hasCome, true)) {
            StartAnimationScreen::bIsBossSpawn = true;
            UIScreenManager::Instance()->Show("StartAnimationPanel");  // warns of him
        }
        if (boss->Dead()) return driver.End(true);
        if (Here::Leads()) CallHelp(*boss);
    }

    void GameOver() override {}

    void Ended(bool won) override {
        driver.Quieten();
        driver.ShowBattleHud(false);
        driver.StartTask(Report(won));
    }

    static void Left() {
        DamageGraphData.clear();
        currentRoom.clear();
        StartAnimationScreen::bIsBossSpawn = false;
    }

private:
    void CallHelp(const EnemyInfo& boss) {
        static constexpr double at[] = {.75, .6, .25, .2};
        double left = boss.tempEnemyHp / std::max(boss.origEnemyHp, 1.);
        int due = int(std::count_if(std::begin(at), std::end(at), [&](double part) { return left < part; }));
        if (due <= calls) return;
        calls = due;
        auto spawn = EnemySpawn::enemySpawn();
        if (auto row = spawn ? spawn->m_pEnemySpawn.As<EnemySpawn_SingleBoss>() : nullptr) row->Help();
    }

    static void TellShares() {
        BossClearScreen::damageDealt.clear();
        for (auto& name : Split(currentBossRoom, '+')) {
            double dealt = 0;
            for (auto& row : DamageGraphData)
                if (row.name == name) dealt = row.totaldamage;
            BossClearScreen::damageDealt.Add(std::round(dealt));
        }
        BossClearScreen::TotalMonsterBossHP = int(std::min(roomTotalDamage, 2e9));
    }

    // Once the room is left, nobody's going ends anything here any more.
    Task Report(bool won) {
        co_await Seconds(2.5f);
        TellShares();
        BossGetGold = 0;
        co_await OlderRequest::Post("BossRaid/BossRaidEndBattle",
                                    {{"uniqueValue", BossMatchedCode}, {"battleStatus", won ? "0" : "1"}},
                                    [](const std::string& answer) {
                                        List<std::string> told = Split(answer, ',');
                                        if (told.Count() == 2) BossGetGold = std::atoi(told[1].c_str());
                                    });
        UIScreenManager::Instance()->Show(won ? "BossClearPanel" : "BossFailedPanel");
    }

    bool hasCome = false;
    int calls = 0;
};

static const bool here = Mode::Add({.scene = "ForestBoss",
                                    .core = Mode::New<ForestGenerator_SingleBoss>,
                                    .spawner = "EnemySpawn_SingleBoss",
                                    .character = "ForestBoss",
                                    .companion = "PetBoss",
                                    .start =
                                        [] {
                                            return Vec3{-6, float(Random(-5, -1)), -3};
                                        },
                                    .camera = PlayerController_Camera::New<WideCamera>,
                                    .twoAxes = true,
                                    .band = 1,
                                    .speedButtons = false,
                                    .countsDown = true,
                                    .left = ForestGenerator_SingleBoss::Left});
