// The fight of raid and battle tower: one great boss, many players, and a clock. The event server says how it ends.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/StageTime.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/modes/raid/RaidControls.h"
#include "game/modes/raid/RaidPlayers.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static int OwnSide() { return PvpSide(RoomClient::Game().Local().actor, GuildID); }
static bool HasRivals() {
    auto others = RoomClient::Game().Others();
    return std::ranges::any_of(others, [](const RoomPlayer& player) {
        return PvpSide(player.actor, GetPropAs<int>(player.props, "GuildID")) != OwnSide();
    });
}

class RaidGenerator : public ForestGenerator_Base {
public:
    explicit RaidGenerator(ForestGenerator& driver) : ForestGenerator_Base(driver) {
        ControllerScreen_BossRaid::ends.reset();
        monsterNeedTokill = 1;
        bossIsDie = bossRaidIsLose = hasRaidReward = false;  // may be left from an earlier raid
        DamageGraphData.clear();
        GuildDamageGraphData.clear();
    }

    int Companions() const override { return 0; }
    std::string Title() const override {
        auto boss = SharedBoss::Boss();
        return boss ? Localization::Localize(boss->node->name) : "";
    }

    Task Begin() override {
        // The event server may have reported his death before this player came.
        if (SharedBoss::IsDeadInRoomProperties()) bossIsDie = true;
        return {};
    }

    void Run() override {
        if (UpdatePlayerState()) UpdateEndTime();
        if (IsClockRunning()) ShowClock();
        if (driver.entranceComplete && bossRaidIsLose) {
            bossRaidIsLose = false;  // it ends only once
            driver.End(false);
        }
        if (driver.entranceComplete && bossIsDie) BeginEnd(Fall::Missed);
    }
    void SlowMotionWhenDying() override { BeginEnd(Fall::Seen); }

    void OnFightEnded(bool won) override {
        driver.timeOut = true;
        monsterNeedTokill = 0;
        if (won) driver.StartTask(ReportDeath());
        UGUIjoystick::Disable();
        auto screens = UIScreenManager::Instance();
        screens->Show("BossRaidRankingPanel");
        screens->ForceHide("GameOverPanel");
        screens->CallScreen("BossRaidRankingPanel", won ? "GameClear" : "GameOver");
    }

    // A fallen player leaves the raid, unless it is already over.
    void GameOver() override {
        CoroutineHandler::Instance()->RunCoroutine(PlayerDieRoomOut(GeneratorParent::forestGenerator));
        ForestGenerator_Base::GameOver();
    }

    Task MonsterDying(float, Ref<Node>) override { co_return; }  // the event server says when the fight ends

    static void Left() {
        SharedBoss::Leave();
        ControllerScreen_BossRaid::ReportLeaving();
        bossRaidOtherPlayerEquipmentData.clear();
        DamageGraphData.clear();
        GuildDamageGraphData.clear();
        joinBossRoom.clear();
        RoomClient::Game().SetPool({});
    }

protected:
    virtual bool IsClockRunning() const { return !driver.timeOut; }
    virtual bool EndsWithRanking() const { return true; }

private:
    bool hasEndBegun = false;

    void ShowClock() {
        const TimeSpan left = ControllerScreen_BossRaid::ends.value_or(bossRaidEndTime) - ServerNow();
        const bool isTimeUp = left.TotalSeconds() < 0, showsHours = left.Hours() >= 1;
        if (!driver.timeAttack || isTimeUp) return;
        driver.timeAttack->text = showsHours ? ToText(left.Hours(), "00") + " : " + ToText(left.Minutes(), "00")
                                             : ToText(left.Minutes(), "00") + " : " + ToText(left.Seconds(), "00");
    }

    // The boss's cry is slowed down like everything else.
    static void SlowDyingSound() {
        if (auto cry = MemoryPool_Sound::Instance()->FindItem("Dying")) cry->pitch = Time::scale;
    }

    static Task ReportDeath() {
        while (true) {
            SharedBoss::ReportBossDeath();
            co_await NextFrame();
        }
    }

    // --- The end of a won raid
    enum class Fall { Seen, Missed };  // who came in late, or whose line was interrupted, has not seen the boss fall
    void BeginEnd(Fall fall) {
        if (hasEndBegun) return;
        hasEndBegun = true;
        driver.StartTask(EndRaid(fall));
    }
    Task EndRaid(Fall fall) {
        if (fall == Fall::Seen) co_await ShowFall();
        if (!EndsWithRanking()) {  // players who fight each other go on
            if (hasRaidReward)
                ControllerScreen_BossRaid::TellWhereRewardIs();
            else
                TellThatBossIsBeaten();
            co_await LeaveOnceAlone();
            co_return;
        }
        if (fall == Fall::Missed) {
            TellThatBossIsBeaten();
            co_await Seconds(2);
            TopNotificationManager::Hide();  // it would lie over the ranking
        }
        driver.End(true);
    }

    Task ShowFall() {
        driver.isLastMonster = true;
        StageTime::Slow(StageTime::LastKill, .13f);
        const double ends = Time::RealSecondsSinceStart() + 1.7;
        while (Time::RealSecondsSinceStart() < ends) {
            SlowDyingSound();
            co_await NextFrame();
        }
        driver.EndSlowMotion();
        SlowDyingSound();
        co_await Seconds(3);
        co_await Until([this] { return driver.entranceComplete; });  // otherwise the loading bar would stay
    }

    static void TellThatBossIsBeaten() {
        auto* room = RoomClient::Game().GetRoom();
        if (!room) return;
        std::string boss = GetPropAs<std::string>(room->props, "Boss");
        TopNotificationManager::ShowText(Localization::Localize(boss) + ": " + Localization::Localize("Beaten"));
    }

    static Task LeaveOnceAlone() {
        do co_await Seconds(5);
        while (Here::Waiting() || HasRivals() || CurHp < 1);
        LeaveStage::Now();  // nobody is left to fight against
    }

    static Task PlayerDieRoomOut(Ref<ForestGenerator> stage) {
        constexpr int secondsUntilHome = 2;
        const bool isPvpRaid = bossRaidPVPType != pvpType::Impossible;
        auto isRankingAboutToOpen = [isPvpRaid] {
            auto boss = SharedBoss::Boss();
            return !isPvpRaid && boss && boss->Dead();
        };
        for (int left = secondsUntilHome; left > 0; left--) {
            if (!isRankingAboutToOpen()) TopNotificationManager::ShowText(LeaveStage::CountdownText(left), float(left));
            co_await Seconds(1);
        }
        const bool isFightOver = !stage || stage->isIncreaseExp;
        if (isFightOver || isRankingAboutToOpen()) co_return;
        LeaveStage::Now();
        if (isPvpRaid) co_return;  // there the boss is not what matters
        co_await Until([] { return SceneName == "Lobby" && Scenes::Active() == "Lobby"; });
        if (!bossIsDie) co_await AskToComeBack();
    }

    // The message closes by itself if the other players beat the boss meanwhile.
    static Task AskToComeBack() {
        auto message = DynamicErrorScreen::Say("You fell, but the boss is still wounded. Go and finish it off!");
        if (!message) co_return;
        const std::string words = message->messageLabel->text;
        auto isOpen = [&] { return message && message->node->Active() && message->messageLabel->text == words; };
        co_await Until([&] { return bossIsDie || !isOpen(); });
        if (isOpen()) message->OnBack();
    }
};

class ForestGenerator_BossRaid : public RaidGenerator {
public:
    using RaidGenerator::RaidGenerator;
    void Init() override {
        if (!EndsWithRanking() && driver.timeAttack) driver.timeAttack->node->Parent()->SetActive(false);
    }

protected:
    bool IsClockRunning() const override { return EndsWithRanking() && RaidGenerator::IsClockRunning(); }
    // Where players fight each other no ranking follows.
    bool EndsWithRanking() const override { return bossRaidPVPType == pvpType::Impossible; }
};

class ForestGenerator_BattleTower : public RaidGenerator {
public:
    using RaidGenerator::RaidGenerator;
};

// Where a character comes in: at one of eight places where players fight each other, else side by side.
static Vec3 Start() {
    static constexpr Vec2 pvpPlaces[] = {{-25, 0},     {0, 0},     {25, 0},  {-30, -11.5f},
                                         {30, -11.5f}, {-25, -18}, {0, -18}, {25, -18}};
    const bool isPvpRaid = bossRaidPVPType != pvpType::Impossible;
    Vec2 at = isPvpRaid ? pvpPlaces[Random(0, int(std::size(pvpPlaces)) - 1)] : Vec2{-12, float(Random(-5, 4))};
    return {at.x, at.y, at.y};  // a character lower on the screen is drawn in front
}

static Mode BaseMode(ForestType type) {  // what raid and tower have in common
    return {.type = type,
            .spawnerClass = "EnemySpawn_BossRaid",
            .side = OwnSide,
            .start = Start,
            .camera = PlayerController_Camera::New<TwoAxesCamera>,
            .walksOnTwoAxes = true,
            .heightTolerance = .5f,
            .allowsSpeedChoice = false,
            .left = RaidGenerator::Left,
            .land = [] { return std::string("Temple"); },
            .characterResistsKnockback = true,
            .stamina = false};  // its frame would cover the clock
}
static const bool modesRegistered = [] {
    Mode raid = BaseMode(ForestType::BOSSRAID), tower = BaseMode(ForestType::BATTLETOWER);
    raid.core = Mode::New<ForestGenerator_BossRaid>;
    raid.character = "BossRaid";
    raid.rivals = raid.shotDepthFollowsHeight = true;
    raid.allowsDodging = raid.tilesCarryMonsters = false;
    raid.stunned = 3;
    raid.criticalHitClip = "BR_CriticalHitSlideToRight";
    raid.leaveQuestionText = [] {
        return Localization::Localize(
            "Would you like to leave the Bossraid?\\n (You can participate again at any time.)");
    };
    tower.core = Mode::New<ForestGenerator_BattleTower>;
    tower.character = "BattleTower";
    tower.leaveQuestionText = [] {
        return Localization::Localize(
            "Would you like to leave the Battle Tower?\\n (You can participate again at any time.)");
    };
    return Mode::Add(raid) && Mode::Add(tower);
}();
