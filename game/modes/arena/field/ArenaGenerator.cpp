// The arena's fight: waits for all players, counts down, checks each second whether a side has fallen, and decides who
// has won.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Graphics.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/hud/ForestHUDScreen.h"
#include "game/battle/player/AutoPlay.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/results/GameOverScreen.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/core/records/ArenaStaticData.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/arena/field/AIControlEvent_Arena.h"
#include "game/modes/arena/field/AIPlayerData.h"
#include "game/modes/arena/field/ArenaField.h"
#include "game/modes/arena/field/PhotonNetworkMovement_Arena.h"
#include "game/net/LineWords.h"
#include "game/net/ServerFunction.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using Data = ArenaStaticData;

// --- The field

constexpr float left = -16.59f, right = 14.79f, bottom = -12.205f, top = -3.065f;

static int OwnSide() { return int(Data::m_eTeam); }
static int OtherSide() { return int(Data::m_eTeam == eTeam::Red ? eTeam::Blue : eTeam::Red); }

float ArenaField::StartX(int side) { return eTeam(side) == eTeam::Blue ? -15.36f : 13.8f; }
Vec2 ArenaField::Size() { return {right - left, top - bottom}; }
Vec3 ArenaField::Inside(Vec3 position, float margin) {
    float y = std::clamp(position.y, bottom + margin, top - margin);
    return {std::clamp(position.x, left + margin, right - margin), y, y};
}

Color ArenaField::ColourOf(int side) { return Color::Hex(side == OwnSide() ? 0x8CC8FF : 0xFF8A80); }

std::string ArenaField::SkillVoiceSound(const std::string& skill, int gender) {
    if (gender && skill == "Sword Impact") return Random(0, 1) ? "Bash" : "Raging Force";
    return !gender && skill == "Tornado Slash" ? "Sword Cannon" : skill;
}

static int FirstAllyIndex() {  // lower indices belong to players in the room
    constexpr int team = 3;
    return team - int(ArenaHandler::aliasAiData.size());
}
Shared<AIPlayerData> ArenaField::AiDataAt(int side, int index) {
    bool own = side == OwnSide();
    auto& all = own ? ArenaHandler::aliasAiData : ArenaHandler::enemyAiData;
    std::size_t i = std::size_t(own ? index - FirstAllyIndex() : index);
    return i < all.size() ? all[i] : Shared<AIPlayerData>();
}

static Vec3 Start() {
    auto& stage = GeneratorParent::forestGenerator;
    if (stage && stage->kept) return stage->kept->place;  // where the character was when the connection was lost
    constexpr float middle = -6.5f, apart = 3;
    float y = middle + (Data::posIndex == 1 ? apart : Data::posIndex == 2 ? -apart : 0);
    return {ArenaField::StartX(OwnSide()), y, y};
}

class ArenaCamera : public PlayerController_Camera {
public:
    void Init(PlayerController& who) override {
        Take(who.parent->Position().x);
        if (auto camera = Camera::Main()) camera->size = 8.5f;
        who.ChangeFlipX(ArenaField::StartX(OwnSide()) < 0);  // the character faces its opponents
    }
    void Run(PlayerController& who) override {
        constexpr float lowest = -9, highest = 6.5f;
        if (who.Hp() < 1) return FollowOthers();
        Vec3 at = who.parent->Position();
        float x = at.x + Lead(who);
        if (at.x + ahead > farthest)
            x = farthest;
        else if (at.x - ahead < -farthest)
            x = -farthest;
        EaseTo(x, std::clamp(at.y, lowest, highest));
    }

private:
    static constexpr float farthest = 10;  // from the field's middle
    void FollowOthers() {                  // a fallen player watches the others' fight
        float sum = 0;
        int alive = 0;
        for (auto& fighter : BattleField::Of(Combatant::Character))
            if (fighter.hp >= 1) {
                sum += fighter.at.x;
                alive++;
            }
        if (alive) EaseTo(std::clamp(sum / float(alive), -farthest, farthest));
    }
};

// Auto play in the arena: the character strikes from beside its target, and uses each skill that is ready, also during
// a blow.
class ArenaAutoPlay : public AutoPlay {
    void Step(PlayerController& who, bool isAttacking) override {
        ControllerScreen& buttons = *who.controllerScreen;
        if (buttons.isUseSkill && buttons.isCanNormalAttackDuringSkill) {
            buttons.ResetActions();
            isAttacking = false;
        }
        who.TargetNearestEnemy();
        Ref<Node> foe = who.closestEnemyToPlayer;
        if (foe && IsInReach(who, foe->Position())) return StrikeOrCast(who, isAttacking);
        if (isAttacking) return;  // the blow ends first
        if (foe)
            RunBeside(who, foe->Position());
        else
            who.PlayIdle();
    }

    static bool IsInReach(const PlayerController& who, Vec3 foe) {
        constexpr float nearest = 1, farthest = 4;
        const Vec3 at = who.parent->Position();
        const float distance = std::abs(foe.x - at.x);
        const bool isSameHeight = std::abs(foe.y - at.y) < Mode::Now().heightTolerance;
        return distance > nearest && distance < farthest && isSameHeight;
    }

    void StrikeOrCast(PlayerController& who, bool isAttacking) {
        who.PlayerFaceToEnemy();
        const bool triesSkill = Chance::RandomInt(1, 10) == 1;
        if (triesSkill && TryCastSkill(who)) return;
        if (!isAttacking && !who.controllerScreen->isUseCombo) Strike(who);
    }

    static void RunBeside(PlayerController& who, Vec3 foe) {
        constexpr float besideTarget = 3, closeEnough = .25f;
        const Vec3 at = who.parent->Position();
        float x = foe.x + (at.x < foe.x ? -besideTarget : besideTarget);
        if (x < left || x > right) x = 2 * foe.x - x;  // no room between target and field's edge: take its other side
        auto direction = [](float distance) { return distance > closeEnough ? 1 : distance < -closeEnough ? -1 : 0; };
        who.PlayRun();
        who.Walk(direction(x - at.x), direction(foe.y - at.y));
    }
};

// --- The fight

class ArenaGenerator : public ForestGenerator_Base {
public:
    explicit ArenaGenerator(ForestGenerator& driver) : ForestGenerator_Base(driver) {
        GameInformation::monsterNeedTokill = 1;  // 0 would mean that the fight is over
        areAllPlayersReady = false;
        // the value may be left from the last fight
        MergeProps(RoomClient::Game().Local().props, {{"ArenaData", Value()}});
        PhotonNetworkMovement_Arena::onAllPlayersReady = [] { areAllPlayersReady = true; };
        // Gets the player up again if `GameOverPanel` asks for it; no button opens that panel here.
        GameOverScreen::reviveForFree = [this] { this->driver.Revive(); };
    }
    ~ArenaGenerator() override {
        GameOverScreen::reviveForFree = {};
        // The server raises it for the fight. Its answer to the result restores it, but after a lost connection there
        // is none.
        if (GameInformation::MaxHp == maxHpInFight) GameInformation::MaxHp = maxHpBeforeFight;
    }

    int Companions() const override { return Data::is1cVS1c ? ForestGenerator_Base::Companions() : 0; }
    void SpawnWave() override {}

    Task Begin() override {
        driver.StartTask(DisconnectionCheck());
        TaskHandle waitNotice = driver.StartTask(ShowWait());
        co_await LoadHealth();
        if (!Here::IsSolo())  // this also tells the other players' games that this one is ready
            RoomClient::Game().SetLocalProps({{"ArenaData", PlayerController::OwnArenaData().Text()}});
        co_await WaitForPlayers();
        if (Here::IsRoomMaster()) MakeAiFighters();
        const double until = Time::RealSecondsSinceStart() + patience;
        while (!Alive(OtherSide()) && Time::RealSecondsSinceStart() < until) co_await NextFrame();
        for (int side : {OwnSide(), OtherSide()}) NoteWhoStands(side);
        waitNotice.Stop();
        if (notice) notice->SetActive(false);
    }

    void Init() override {
        if (driver.miniMap) driver.miniMap->SetActive(false);
        driver.StageNameLabel = {};  // the arena shows no title
        if (!driver.timeAttack) return;
        ShowClock();
        notice = driver.timeAttack->node->Parent()->Parent()->FindInTree("Away");
    }

    void Run() override {
        if (driver.enableEscape) driver.InputExitForest();
        const bool isFightRunning = driver.entranceComplete && !driver.isIncreaseExp;
        if (!isFightRunning) return;
        // otherwise the companions would rest
        if (auto own = PlayerController::playerController()) own->StartBattling();
        driver.UpdatePetUseSkill();
        driver.UpdateHPMP();
        driver.UpdateAttackCombo();
        UpdateEndTime();
    }

    void ShowClock() { driver.timeAttack->text = ToText(std::max(secondsLeft, 0.f), "00.00"); }

    void UpdateEndTime() override {
        constexpr float secondsBetweenChecks = 1;
        const bool wasAway = AdvanceClock();
        if (wasAway) GiveFightersTimeToAppear();
        if (driver.timeAttack) ShowClock();
        if (hasMissedSomething && Winner()) return Close();  // the others have decided the fight meanwhile
        if (secondsLeft < 0) return Close(wasAway);
        secondsUntilDefeatCheck -= Time::delta;
        if (secondsUntilDefeatCheck > 0) return;
        secondsUntilDefeatCheck = secondsBetweenChecks;
        for (int side : {OwnSide(), OtherSide()}) NoteWhoStands(side);
        if (IsDefeated(OtherSide()) || IsDefeated(OwnSide())) return Close();
        if (notice) ShowWhetherSomebodyIsAway();
    }

    void GameOver() override {}  // a fallen player watches, and may leave
    void SlowMotionWhenDying() override {
        if (auto hud = UIScreenManager::Instance()->GetLoadedScreens("ForestHUDPanel")) hud->node->SetActive(true);
    }

    void OnFightEnded(bool won) override {
        SoundManager::StopBGM();
        if (driver.timeAttack) driver.timeAttack->node->Parent()->SetActive(false);
        if (driver.criticalHitCanvas) driver.criticalHitCanvas->SetActive(false);  // it would cover the result
        if (hasMissedTooMuchOfFight) return DiconnectingUser();
        ArenaHandler::judg = won;
        UIScreenManager::Instance()->Show(Data::Arena_Clear_Screen);
    }

private:
    // The clock goes on while this player has no connection, as the other players fight on. Returns whether he has just
    // come back.
    bool AdvanceClock() {
        constexpr double longGap = 2;
        const double now = Time::RealSecondsSinceStart(), lastTime = lastUpdateTime;
        const bool isFirstFrame = lastTime == 0;
        lastUpdateTime = now;
        if (Here::IsSolo() || isFirstFrame) {
            secondsLeft -= Time::delta;
            return false;
        }
        secondsLeft -= float(now - lastTime);
        return now - lastTime > longGap;
    }
    void ShowWhetherSomebodyIsAway() {
        notice->Get<Text>()->text = LineWords(Localization::Localize("A player has disconnected"));
        const bool isSilent = !Here::IsSolo() && RoomClient::Game().IsSilent();
        notice->SetActive(isSilent || !Alive(OtherSide()) || !Alive(OwnSide()));
    }

    // The server raises the player's health for the fight. Until then, the usual value isn't shown.
    Task LoadHealth() {
        auto hud = UIScreenManager::Instance()->Open<ForestHUDScreen>("ForestHUDPanel");
        if (hud) hud->hpNumerator->node->Parent()->SetActive(false);
        co_await ServerFunction::Arena().ArenaStart();
        if (hud) hud->hpNumerator->node->Parent()->SetActive(true);
        GameInformation::CurHp = maxHpInFight = GameInformation::MaxHp;
        driver.HpSliderChange();
    }
    static void MakeAiFighters() {
        for (int i = 0; i < int(ArenaHandler::enemyAiData.size()); i++) AIControlEvent_Arena::Make(OtherSide(), i);
        for (int i = FirstAllyIndex(); i < FirstAllyIndex() + int(ArenaHandler::aliasAiData.size()); i++)
            AIControlEvent_Arena::Make(OwnSide(), i);
    }

    // Tells the player what the fight waits for, if it has not begun after a second.
    Task ShowWait() {
        co_await RealSeconds(1);
        if (!notice) co_return;
        notice->SetActive(true);
        while (true) {
            const bool waitsForServer = Here::IsSolo() || Here::Waiting();
            notice->Get<Text>()->text =
                LineWords(Localization::Localize(waitsForServer ? "Connecting..." : "Waiting for selection"));
            co_await NextFrame();
        }
    }
    // The game of the room's master waits until all expected players are ready, for 30 seconds at most. The other
    // players' games wait until it says so.
    static Task WaitForPlayers() {
        constexpr double longest = 30;
        if (Here::IsSolo()) co_return;
        const double until = Time::RealSecondsSinceStart() + longest;
        auto haveAllSentData = [] {
            auto& players = RoomClient::Game().Players();
            return int(std::count_if(players.begin(), players.end(), [](const RoomPlayer& player) {
                       return !GetPropAs<std::string>(player.props, "ArenaData").empty();
                   })) >= ArenaHandler::PlayerCountForWait;
        };
        while (!areAllPlayersReady && Time::RealSecondsSinceStart() < until) {
            if (Here::IsRoomMaster() && haveAllSentData()) break;
            co_await NextFrame();
        }
        if (!Here::IsRoomMaster() || areAllPlayersReady) co_return;
        Here::SendCall(*PlayerController::playerController(), "WaitForPlayerDone", {}, RoomTarget::AllBuffered);
        co_await WaitUntilCallHasArrived();
    }
    // The others begin to count down when that call reaches them. If a line is interrupted just then, this takes some
    // seconds, and whoever began earlier could strike opponents who still count. So this game waits until one of the
    // others has sent a state that is newer than the call's arrival.
    static Task WaitUntilCallHasArrived() {
        constexpr float secondsUnderWay = .3f;
        struct Receiver {
            Ref<PhotonNetworkMovement_Arena> player;
            float arrivalTime;  // on the clock of his game
        };
        std::vector<Receiver> receivers;
        for (auto& player : Node::FindComponents<PhotonNetworkMovement_Arena>())
            if (!player->Mine()) receivers.push_back({player, player->OwnerClock() + secondsUnderWay});
        auto hasReceivedCall = [](const Receiver& receiver) {
            return receiver.player && receiver.player->OwnerClock() > receiver.arrivalTime;
        };
        const double until = Time::RealSecondsSinceStart() + patience;
        while (!receivers.empty() && Time::RealSecondsSinceStart() < until) {
            if (std::ranges::any_of(receivers, hasReceivedCall)) co_return;
            std::erase_if(receivers, [](const Receiver& receiver) { return !receiver.player; });  // who have left
            co_await NextFrame();
        }
    }

    static bool Alive(int side) {
        auto all = BattleField::Of(Combatant::Character);
        return std::any_of(all.begin(), all.end(),
                           [&](auto& fighter) { return fighter.side == side && fighter.hp >= 1; });
    }
    // Identifies a fighter. Players go by their names, because they get a new figure when they reconnect; the name of
    // this player himself is empty here. Fighters that the game controls go by their node.
    using Fighter = std::pair<std::string, const Node*>;
    static Fighter FighterKey(const Ref<Node>& root) {
        auto player = root->Get<PhotonNetworkMovement_Arena>();
        return player ? Fighter{player->playerName, nullptr} : Fighter{"", root.Get()};
    }
    // Keeps in `lastSeenStanding` who is left on that side. A player whose figure is gone still counts for 10 seconds,
    // as he may reconnect.
    void NoteWhoStands(int side) {
        const double now = Time::RealSecondsSinceStart();
        auto& standing = lastSeenStanding[side];
        for (auto& fighter : BattleField::Of(Combatant::Character))
            if (fighter.side == side) {
                if (fighter.hp >= 1)
                    standing[FighterKey(fighter.root)] = now;
                else
                    standing.erase(FighterKey(fighter.root));
            }
        std::erase_if(standing, [now](auto& entry) { return now - entry.second > patience; });
    }
    // After a gap in the player's own line, the other fighters again get 10 seconds to appear in this game.
    void GiveFightersTimeToAppear() {
        for (auto& [side, standing] : lastSeenStanding)
            for (auto& [fighter, time] : standing) time = Time::RealSecondsSinceStart();
    }
    bool IsDefeated(int side) const {  // as of the last call of `NoteWhoStands`
        auto known = lastSeenStanding.find(side);
        return known == lastSeenStanding.end() || known->second.empty();
    }
    // Stops the fight for this player. The result waits half a second for the last hits from other players' games, so
    // that all of them find the same winner.
    void Close(bool hasMissedEnd = false) {
        driver.entranceComplete = false;
        if (notice) notice->SetActive(false);
        driver.StartTask(Judge(hasMissedEnd));
    }
    Task Judge(bool hasMissedEnd) {
        constexpr float forLastHits = .5f;
        if (!Here::IsSolo()) co_await RealSeconds(forLastHits);
        const int winner = Winner();
        if (winner) co_return driver.End(winner == OwnSide());
        const bool hasWon = !hasMissedEnd && IsOwnSideBetter();
        if (hasWon && !Here::IsSolo() && !Here::Waiting()) RoomClient::Game().SetRoomProps({{"Winner", OwnSide()}});
        driver.End(hasWon);
    }
    // Against opponents that the game controls, a player has also won if he falls at the same moment as the last one.
    bool IsOwnSideBetter() {
        NoteWhoStands(OtherSide());
        if (ArenaHandler::HasAiOpponents() && IsDefeated(OtherSide())) return true;
        return HealthLeft(OwnSide()) > HealthLeft(OtherSide());
    }
    // The side that has won, as named by the first game that has counted; 0: none is named yet. The other players'
    // games take over its result, because they could count differently after a lost connection, or a moment later.
    static int Winner() {
        auto* room = Here::IsSolo() || Here::Waiting() ? nullptr : RoomClient::Game().GetRoom();
        return room ? GetPropAs<int>(room->props, "Winner") : 0;
    }
    static double HealthLeft(int side) {  // the sum of its fighters' health, each as a share of full health
        double sum = 0;
        for (auto& fighter : BattleField::Of(Combatant::Character)) {
            if (fighter.side != side) continue;
            auto control = fighter.body->Get<PhotonControl>();
            if (control) sum += std::max(fighter.hp, 0.) / std::max(control->Data().MaxHp, 1.);
        }
        return sum;
    }

    // A game without connection decides nothing. After 10 seconds its player goes home without a result.
    Task DisconnectionCheck() {
        if (Here::IsSolo()) co_return;  // a fight without other players needs no connection
        double lastConnectedTime = Time::RealSecondsSinceStart();
        while (Time::RealSecondsSinceStart() - lastConnectedTime <= patience) {
            if (Here::Waiting())
                hasMissedSomething = true;
            else
                lastConnectedTime = Time::RealSecondsSinceStart();
            co_await NextFrame();
        }
        hasMissedTooMuchOfFight = true;
        driver.End(false);
    }
    static void DiconnectingUser() {
        Here::room.clear();  // so that it does not try to reconnect
        Connecting::Forget();
        DynamicErrorScreen::Say(Localization::Localize("Bad connection") + "\n" +
                                    Localization::Localize("Check your internet and try again later"),
                                ArenaHandler::ToLobby);
    }

    static constexpr double patience = 10;
    const double maxHpBeforeFight = GameInformation::MaxHp;
    double maxHpInFight = 0;
    static inline bool areAllPlayersReady = false;
    float secondsLeft = 20, secondsUntilDefeatCheck = 1;
    std::map<int, std::map<Fighter, double>> lastSeenStanding;  // by side: when each fighter was last seen alive
    double lastUpdateTime = 0;                                  // in seconds of `Time::RealSecondsSinceStart`
    Ref<Node> notice;  // says what the fight waits for, or that a player has lost his connection
    // Whether this player has missed more than 10 seconds of the fight, or any part of it, through a lost connection.
    bool hasMissedTooMuchOfFight = false, hasMissedSomething = false;
};

static void ReportFlight() {  // leaving a running fight counts as a defeat
    constexpr int lost = 0;
    if (auto stage = GeneratorParent::forestGenerator; stage && stage->entranceComplete)
        CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Arena().ArenaClear(lost));
}

static const bool modeRegistered =
    Mode::Add({.scene = "ArenaField",
               .core = Mode::New<ArenaGenerator>,
               .character = "Arena",
               .companion = "Arena",
               .players = 6,
               .side = OwnSide,
               .start = Start,
               .camera = PlayerController_Camera::New<ArenaCamera>,
               .autoPlay = AutoPlay::New<ArenaAutoPlay>,
               .walksOnTwoAxes = true,
               .horizontalSpeedFactor = .3f,
               .charge = 15,
               .heightTolerance = .3f,
               .sameAttackSpeedForAll = true,
               .skillsFreezeOthers = true,
               .cry = ArenaField::SkillVoiceSound,
               .allowsSpeedChoice = false,
               .potions = false,
               .allowsPause = false,
               .startsWithCountdown = true,
               .left = ReportFlight,
               .hasEndlessField = true,
               .allowsCutScenes = false,
               .leaveQuestionText = [] { return Localization::Localize("Leave this fight? It'll count as a loss."); }});
