// Raid and battle tower: one great boss, many players, and a clock. The event server says how it ends.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/StageTime.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/RaidTeam.h"
#include "game/modes/raid/RaidControls.h"
#include "game/multiplayer/players/RaidPlayers.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class RaidGenerator : public ForestGenerator_Base {
public:
    explicit RaidGenerator(ForestGenerator& driver) : ForestGenerator_Base(driver) {
        ControllerScreen_BossRaid::ends.reset();
        monsterNeedTokill = 1;
    }

    int Companions() const override { return 0; }

    void Run() override {
        if (driver.enableEscape) driver.InputExitForest();
        if (driver.entranceComplete) {
            driver.UpdatePetUseSkill();
            driver.UpdateHPMP();
            driver.UpdatePotionSlot();
            driver.UpdateAutoPotion();
            UpdateEndTime();
        }
        if (!driver.timeOut && clockRuns()) TimeCheck();
        if (!std::exchange(bossRaidIsLose, false)) return;
        driver.timeOut = true;
        if (ShowRanking("GameOver")) driver.isPause = true;
    }

    void UpdateEndTime() override {
        ForestGenerator_Base::UpdateEndTime();
        if (std::exchange(bossIsDie, false)) monsterNeedTokill = 0, driver.timeOut = true;
    }

    void SlowMotionWhenDying() override {
        driver.isLastMonster = true;
        StageTime::Slow(StageTime::LastKill, .13f);
        driver.StartTask(Cor_LastMonster());
    }

    // Who falls leaves, unless all is over.
    void GameOver() override {
        CoroutineHandler::Instance()->RunCoroutine(PlayerDieRoomOut());
        ForestGenerator_Base::GameOver();
    }

    Task MonsterDying(float, Ref<Node>) override { co_return; }  // the event server counts

protected:
    virtual bool clockRuns() const { return true; }
    virtual bool EndsWithRanking() const { return true; }
    DateTime EndDate;

private:
    void TimeCheck() {
        TimeSpan left = ControllerScreen_BossRaid::ends.value_or(EndDate) - DateTime::Now();
        bool hours = left.Hours() >= 1;
        if (driver.timeAttack)
            driver.timeAttack->text = ToText(hours ? left.Hours() : left.Minutes(), "00") + " : " +
                                      ToText(hours ? left.Minutes() : left.Seconds(), "00");
        if (left.Hours() < 1 && left.Minutes() < 1 && left.Seconds() < 1) monsterNeedTokill = 0, driver.timeOut = true;
    }

    static bool ShowRanking(const char* how) {
        auto screens = UIScreenManager::Instance();
        screens->Show("BossRaidRankingPanel");
        if (!screens->IsVisible("BossRaidRankingPanel")) return false;
        screens->ForceHide("GameOverPanel");
        screens->Tell("BossRaidRankingPanel", how);
        return true;
    }

    // Its cry is as slow as all else.
    static void TuneCry() {
        if (auto cry = MemoryPool_Sound::Instance()->FindItem("Dying")) cry->pitch = Time::scale;
    }

    Task Cor_LastMonster() {
        constexpr int frames = 101;
        for (int i = 0; i < frames; i++) {
            TuneCry();
            co_await NextFrame();
        }
        driver.EndLastKill();
        TuneCry();
        co_await Seconds(3);
        if (!EndsWithRanking()) co_return;
        UGUIjoystick::Disable();
        ShowRanking("GameClear");
    }

    static Task PlayerDieRoomOut() {
        co_await Seconds(2);
        if (UIScreenManager::Instance()->IsVisible("BossRaidRankingPanel")) co_return;
        ControllerScreen_BossRaid::OutBossRaid();
        ControllerScreen_BossRaid::LeaveRoom();
    }
};

class ForestGenerator_BossRaid : public RaidGenerator {
public:
    using RaidGenerator::RaidGenerator;
    void Init() override {
        if (EndsWithRanking())
            EndDate = DateTime::Now().AddSeconds(3600);
        else if (driver.timeAttack)
            driver.timeAttack->node->Parent()->SetActive(false);
    }

protected:
    bool clockRuns() const override { return driver.entranceComplete && EndsWithRanking(); }
    bool EndsWithRanking() const override { return bossRaidPVPType == pvpType::Impossible; }  // not among rivals
};

class ForestGenerator_BattleTower : public RaidGenerator {
public:
    using RaidGenerator::RaidGenerator;
    void Init() override { EndDate = bossRaidEndTime; }
};

static int OwnSide() { return SideAmongRivals(RoomClient::Game().Local().actor, GuildID); }

// On open ground: among rivals at one of its ends, else side by side.
static Vec3 Start() {
    static constexpr Vec2 ends[] = {{-25, 0},     {0, 0},     {25, 0},  {-30, -11.5f},
                                    {30, -11.5f}, {-25, -22}, {0, -22}, {25, -22}};
    bool rivals = bossRaidPVPType != pvpType::Impossible;
    Vec2 at = rivals ? ends[Random(0, int(std::size(ends)) - 1)] : Vec2{-12, float(Random(-5, 4))};
    return {at.x, at.y, at.y};  // who is lower stands before the others
}

static const bool here[] = {Mode::Add({.type = ForestType::BOSSRAID,
                                       .core = Mode::New<ForestGenerator_BossRaid>,
                                       .spawner = "EnemySpawn_BossRaid",
                                       .character = "BossRaid",
                                       .side = OwnSide,
                                       .start = Start,
                                       .camera = PlayerController_Camera::New<WideCamera>,
                                       .twoAxes = true,
                                       .band = .5f,
                                       .readyOnTheWay = false,
                                       .speedButtons = false,
                                       .repeats = true}),
                            Mode::Add({.type = ForestType::BATTLETOWER,
                                       .core = Mode::New<ForestGenerator_BattleTower>,
                                       .spawner = "EnemySpawn_BossRaid",
                                       .character = "BattleTower",
                                       .side = OwnSide,
                                       .start = Start,
                                       .camera = PlayerController_Camera::New<WideCamera>,
                                       .twoAxes = true,
                                       .band = .5f,
                                       .readyOnTheWay = false,
                                       .speedButtons = false,
                                       .repeats = true})};
