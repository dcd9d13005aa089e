// The fight in the temple: a party clears three areas of monsters before its time is up. Fallen players and monsters
// come back after a while.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/rules/Exchange.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Party.h"
#include "game/core/state/Stage.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/ui/Connecting.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class ForestGenerator_Temple : public ForestGenerator_Base {
public:
    using ForestGenerator_Base::ForestGenerator_Base;

    void Init() override {
        for (int i = 0; i < driver.spawnPoints.Count(); i++) {
            driver.spawnPoints[i]->areaIndex = i;
            driver.StartTask(CountMissedDeaths(i));
        }
        driver.StartTask(CalculateRemainTime());
    }

    void Run() override {
        ForestGenerator_Base::Run();
        if (!driver.entranceComplete) return;
        UpdateEndTime();
        OpenClearedAreas();
    }

    // Fills all areas at once. The room refuses the monsters if another player's game has become its master meanwhile;
    // that game then makes them again.
    void SpawnWave() override {
        auto spawn = EnemySpawn::enemySpawn();
        if (!Here::IsRoomMaster() || !spawn || !driver.HasNoMonstersOnField()) return;
        for (int row = 0; row < monsterCountsByWave.Count(); row++) driver.StartTask(spawn->CheckMaxSpawnCount(row));
        if (auto own = PlayerController::playerController())
            Here::SendCall(*own, "UpdatewavePositionCount", {}, RoomTarget::OthersBuffered);
    }

    void SlowMotionWhenDying() override { StartLastKillSlowMotion(.13f); }

    Task MonsterDying(float timeAnim, Ref<Node> monster) override {
        Ref<Node> root = monster->Parent();
        auto view = root->Get<NetworkView>();
        if (view) driver.DieMonsterViewId.Add(view->id);
        if (view && Here::IsRoomMaster()) CountDeath(view->id);
        co_await Seconds(timeAnim);
        if (!root) co_return;
        const bool hasBeenRevived = !monster->Get<EnemyInfo>()->Dead();  // with all monsters of its area
        if (!hasBeenRevived) root->SetActive(false);
    }

    bool IsWaitingToStart() const override { return secondsUntilStart > 0; }
    // Once the fight has begun, all clocks run equally fast. So a time that is higher than the own one comes from an
    // old message: some arrive late after a gap in the line.
    void SyncClocks(Exchange& sync) override {
        double own = secondsUntilEnd;
        sync(secondsUntilEnd);
        sync(secondsUntilStart);
        if (sync.IsReading() && secondsUntilStart <= 0) secondsUntilEnd = std::min(secondsUntilEnd, own);
    }
    int Companions() const override { return curCooperativeDungeonData.limitCompanionCount; }
    std::string Title() const override { return {}; }

    void OnFightEnded(bool) override { driver.StartTask(GoToRewards()); }

    void GameOver() override {
        constexpr double usual = 10;
        double seconds = curCooperativeDungeonData.playerRespawnTime.TotalSeconds();
        driver.StartTask(CalculateDyingTime(float(seconds > 0 ? seconds : usual)));
        // A fallen character has no shape, so the area would not notice that it leaves.
        auto own = PlayerController::playerController();
        if (auto area = CooperativeDungeonSpawnPoint::At(templeStageIndex); area && own)
            area->RemovePlayerObj(own->parent);
        ForestGenerator_Base::GameOver();
    }

private:
    // Each game opens them by itself, as the room's master may have left before he could tell it to.
    void OpenClearedAreas() {
        const int areasWithWayOut = std::min(driver.spawnPoints.Count(), int(std::size(monstersLeftWhenAreaOpens)));
        for (int i = 0; i < areasWithWayOut; i++)
            if (monsterNeedTokill <= monstersLeftWhenAreaOpens[i]) driver.spawnPoints[i]->ActiveLimitedArea(false);
    }

    Task GoToRewards() {
        co_await Seconds(lastFallSeconds);
        const bool isCutOffFromParty = PartyLink::partyState != PartyState::NONE && PartyLink::notReachable;
        if (isCutOffFromParty) {
            DynamicErrorScreen::Say("The internet connection is lost and cannot be rewarded.");
            PartyLink::notReachableStageClear = true;
        } else {
            driver.StartTask(ReportVictory());
            Connecting::CoverUntil([stage = Ref(&driver)] {
                return !stage || AreCardsVisible() || UIScreenManager::Instance()->IsVisible("DynamicErrorPanel");
            });
        }
        const bool canPartyPlayOn = !PartyLink::isDiePartyMember && !PartyLink::notReachableStageClear;
        if (!canPartyPlayOn && PartyLink::DestroyParty) PartyLink::DestroyParty();
    }

    // Whether this game must report the end of the fight: the party leader's game does, or that of the room's master
    // while the leader is not there.
    static bool MustReportEnd() {
        if (PartyLink::partyState != PartyState::MEMBER) return PartyLink::partyState == PartyState::MASTER;
        auto others = RoomClient::Game().Others();
        return Here::IsRoomMaster() &&
               std::none_of(others.begin(), others.end(), [](auto& player) { return player.name == partyMasterName; });
    }

    // A leader who has just lost his connection still counts as a player in the room for a while. So the others wait
    // until he has left it, or until the reward cards show that somebody has reported the victory.
    static bool AreCardsVisible() { return UIScreenManager::Instance()->IsVisible("DropSystemPanel"); }
    static Task ReportVictory() {
        co_await Until([] { return AreCardsVisible() || MustReportEnd(); });
        if (!AreCardsVisible() && PartyLink::EmitCooperativeMissionComplete)
            PartyLink::EmitCooperativeMissionComplete();
    }

    // --- The clocks: until the fight begins, then until its time is up

    double lastAdvanceTime = Time::RealSecondsSinceStart();
    double secondsUntilStart = 10, secondsUntilEnd = curCooperativeDungeonData.limitedTime.TotalSeconds();

    void AdvanceClocks() {
        const double now = Time::RealSecondsSinceStart();
        const double passed = now - lastAdvanceTime;  // the others fight on while this phone sleeps
        lastAdvanceTime = now;
        const double waited = std::clamp(secondsUntilStart, 0., passed);
        secondsUntilStart -= waited;
        secondsUntilEnd -= passed - waited;
    }
    void ShowCountdown() {
        Text& label = *driver.StageNameLabel;
        label.size = 40;
        label.maxSize = 0;
        label.text = std::to_string(RoundToInt(secondsUntilStart));
        label.color = CustomColor::red;
    }
    void ShowTimeLeft() {
        constexpr double warnsFrom = 60;
        Text& label = *driver.StageNameLabel;
        label.size = 26;
        label.maxSize = 0;
        label.text = TimeSpan::FromSeconds(std::max(secondsUntilEnd, 0.)).ToString("hh\\:mm\\:ss\\:ff");
        label.color = secondsUntilEnd < warnsFrom ? CustomColor::red : White;
    }

    Task CalculateRemainTime() {
        cooperativeDungeonTimeout = false;
        co_await RunClocks();
        co_await Until([] { return cooperativeDungeonTimeout || MustReportEnd(); });
        const bool hasLeaderReportedIt = cooperativeDungeonTimeout;
        if (!hasLeaderReportedIt) co_await EndMission();
    }

    Task RunClocks() {  // until the mission's time is up
        while (secondsUntilStart > 0 || secondsUntilEnd > 0) {
            co_await NextFrame();
            if (!driver.StageNameLabel) continue;
            const bool wasWaiting = IsWaitingToStart();  // so the countdown is also seen at 0
            AdvanceClocks();
            if (wasWaiting)
                ShowCountdown();
            else
                ShowTimeLeft();
        }
    }

    Task EndMission() {  // for the whole party
        constexpr int timeIsUp = 2, noValue = 0;
        constexpr float secondsToRead = 3;
        DynamicErrorScreen::Say("Failed to attack the dungeon. return to lobby.");
        cooperativeDungeonTimeout = true;
        if (PartyLink::EmitCooperativeSelect) PartyLink::EmitCooperativeSelect(timeIsUp, noValue);
        for (auto& area : driver.spawnPoints) area->node->SetActive(false);
        co_await Seconds(secondsToRead);
        if (PartyLink::PartyGoToLobby) PartyLink::PartyGoToLobby();
    }

    // --- Monsters

    // How many monsters are left when the way out of the first area opens, and when that of the second area does.
    static constexpr int monstersLeftWhenAreaOpens[] = {14, 7};

    static void SetMonstersLeft(int left) {
        monsterNeedTokill = left;
        if (!Here::IsSolo()) RoomClient::Game().SetRoomProps({{"NeedToKill", left}});
    }

    void CountDeath(int viewID) {
        for (int i = 0; i < driver.spawnPoints.Count(); i++) {
            auto area = driver.spawnPoints[i];
            if (!area->GetMonster(viewID)) continue;
            const bool hasComeBackToLife = area->alreadyDeath;  // then its monsters have been counted before
            if (!hasComeBackToLife) SetMonstersLeft(monsterNeedTokill - 1);
            const bool wasLastOfArea = std::ranges::count(monstersLeftWhenAreaOpens, monsterNeedTokill) > 0;
            if (wasLastOfArea || area->IsAllDying()) OpenWayAndRegen(i);
            return;
        }
    }
    // Opens the way out of the area. Its monsters come back to life after a while.
    void OpenWayAndRegen(int index) {
        auto area = driver.spawnPoints[index];
        area->regenRemainTime = float(curCooperativeDungeonData.monsterRegenTime.TotalSeconds());
        driver.StartTask(CalculateRegen(area, index));
    }

    // Nobody counts a death that comes while no game is the room's master, as in a gap of his line. Then the way out of
    // the area would stay closed. So an area where all monsters have been dead for a moment counts as cleared.
    Task CountMissedDeaths(int index) {
        constexpr double toBeSure = 1.5;
        const auto area = driver.spawnPoints[index];
        auto countMonstersBehindIt = [index] { return CountMonstersFromWave(index + 1); };  // each area has a wave
        auto isDeadButClosed = [=] {
            return Here::IsRoomMaster() && monsterNeedTokill > countMonstersBehindIt() && !area->monsters.empty() &&
                   area->IsAllDying();
        };
        while (true) {
            co_await Until(isDeadButClosed);
            co_await RealSeconds(toBeSure);
            if (!isDeadButClosed()) continue;
            SetMonstersLeft(countMonstersBehindIt());
            OpenWayAndRegen(index);
        }
    }

    static Task CalculateRegen(Ref<CooperativeDungeonSpawnPoint> area, int index) {
        co_await NextFrame();
        constexpr bool isWallClosed = false;
        area->ActiveLimitedArea(isWallClosed);
        if (auto own = PlayerController::playerController())
            Here::SendCall(*own, "TempleWallActive", {index, isWallClosed}, RoomTarget::OthersBuffered);
        co_await Seconds(area->regenRemainTime);
        area->regenRemainTime = 0;
        Guard("the temple's monsters", [&] { area->RegenAll(); });
    }

    // --- Reviving the player

    Task CalculateDyingTime(float seconds) {
        // The character is looked up in each frame, as it is a new object after a lost connection.
        auto body = PlayerControlEvent::playerControlEvent;
        for (; seconds > 0; seconds -= Time::delta) {
            if (body()) {
                body()->RespawnCooldownActive(true);
                body()->RespawnCooldownText(TimeSpan::FromSeconds(seconds).ToString("mm\\:ss\\:ff"));
            }
            co_await NextFrame();
        }
        if (body()) body()->RespawnCooldownActive(false);
        templeStageIndex = 0;  // he comes back in the first area
        driver.Revive();
    }
};

// Shows the area in which the player fights.
class TempleCamera : public PlayerController_Camera {
public:
    void Init(PlayerController& who) override { Reset(who); }
    void Reset(PlayerController& who) override {
        Take(who.parent->Position().x);
        if (auto camera = Camera::Main()) camera->size = 10;
    }
    void Run(PlayerController& who) override {
        // How far left and right the camera goes in each area: no fighter at the area's end is covered by the stick or
        // the buttons.
        constexpr std::pair<float, float> rooms[] = {{-95, -47}, {-35, 13}, {25, 73}};
        auto [left, right] = rooms[std::clamp(templeStageIndex, 0, 2)];
        Vec3 at = who.parent->Position();
        float y = std::clamp(at.y, -1.7f, -1.5f);
        float x = at.x;
        const bool isInMiddleRow = y == at.y;  // only there the camera looks ahead
        if (at.x < left + ahead)
            x = left;
        else if (at.x > right - ahead)
            x = right;
        else if (isInMiddleRow)
            x += Lead(who);
        EaseTo(x, y);
    }
};

static Vec3 Start() { return {-81.5f - 3 * float(MyPartyIndex), 0, 0}; }  // members stand next to each other

static const bool modeRegistered = Mode::Add({.type = ForestType::TEMPLE,
                                              .core = Mode::New<ForestGenerator_Temple>,
                                              .spawnerClass = "EnemySpawn_Temple",
                                              .start = Start,
                                              .camera = PlayerController_Camera::New<TempleCamera>,
                                              .walksOnTwoAxes = true,
                                              .throws = false,
                                              .allowsStatusEffects = false,
                                              .monstersFlee = false,
                                              .allowsSpeedChoice = false,
                                              .rangedMonsterDistance = 2,
                                              .land = [] { return std::string("Temple"); },
                                              .place = [](int posToPlayer) { return float(posToPlayer) - 103; },
                                              .eye = {0, 4.2f, -10},
                                              .hasMonsterAreas = true,
                                              .restoresMonstersOnReconnect = true,
                                              .allowsCutScenes = false,
                                              .characterIdlesWhenWon = true});
