#include "game/modes/singleboss/SingleBoss.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/battle/bosses/BossClearScreen.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/modes/raid/RaidControls.h"
#include "game/net/OlderRequest.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

constexpr const char* spiritReaver = "Spirit Reaver";

// Finds a monster by its usual name. In this fight the monsters' names end in "Boss".
static const MonsterKind* Find(const std::string& name) {
    for (auto& kind : monsterKinds)
        if (kind.name == name + "Boss") return &kind;
    return nullptr;
}

// --- The way in

static int leaderLevel = 0;

List<std::string> SingleBoss::Members(const std::string& room) {
    List<std::string> names;
    for (auto& member : Split(room, '+'))
        names.Add(member.substr(0, member.find(':')));  // servers may add something, as in "Ann:35+Ben:40"
    return names;
}

bool SingleBoss::IsAloneIn(const std::string& room) { return Members(room) == List<std::string>{FinalUsername}; }

std::string SingleBoss::OwnEntry() {
    return Format("{0}:{1}:{2}:{3}:{4}:{5}+", playerViewID, FinalUsername, PlayerLevel, CharacterPlayer,
                  RoomClient::Game().Local().actor, UserIDRandNumber);
}

void SingleBoss::Go(const std::string& members, int levelOfLeader) {
    currentRoom = currentBossRoom = members;
    BossMatchedCode = OwnEntry();
    leaderLevel = levelOfLeader;
    englishMapName = spiritReaver;
    Ways::To("ForestBoss", ForestType::NONE, IsAloneIn(members) ? "" : members);
}

// --- How strong the monsters are

List<std::string> SingleBoss::ReadRecommended(const std::string& answer) {
    const List<std::string> parts = Split(answer, '@');
    if (parts.Count() < 2 || parts[0] != "0") return {};
    const List<std::string> boss = Split(parts[1], '+');
    if (boss.Count() < 3 || boss[0] != spiritReaver) return {};
    return {boss[1], boss[2]};
}

namespace {
struct Fighter {
    const char* name;
    double hits;  // so many hits of a player fell him
    double harm;  // the share of a player's health that his own hit takes
    int criticalRate, points;
};
struct Measure {  // the players whom the monsters suit: this attack and armour, at the team leader's level
    double attack, armor;
};
}  // namespace

static MonsterKind MakeKind(const Fighter& fighter, const Measure& players) {
    constexpr double usualHit = 1.2;                     // compared with a sword's weakest
    constexpr double weakestHit = .8, hardestHit = 1.2;  // a monster's, compared with its usual one
    constexpr double vitalityPerLevel = 1.04;            // times as much as at the level before
    // Of the leader, only the level is known. His vitality and strength follow from it.
    const double vitality = BaseVitality * std::pow(vitalityPerLevel, leaderLevel - PlayerLevel);
    const double strength = leaderLevel, hit = strength + usualHit * players.attack;
    const double defence = GameFormulas::PlayerTotalDefense(0, players.armor);
    const double harm = fighter.harm * GameFormulas::PlayerHP(leaderLevel, RoundToInt(vitality));
    return {.name = fighter.name + std::string("Boss"),
            .level = leaderLevel,
            .health = Round(fighter.hits * hit),
            .attackMin = Round(defence + weakestHit * harm),
            .attackMax = Round(defence + hardestHit * harm),
            .defence = Round(hit / 10),
            .criticalRate = fighter.criticalRate,
            .criticalDamage = 2,
            .speed = .075f,  // faster than usual, as the field is wider than a stage
            .walkTimescale = .5f,
            .attackTimescale = .9f,
            .points = fighter.points};
}

Task SingleBoss::Prepare() {
    ControllerScreen_BossRaid::ListenForRaidEvents();  // from now on the other players' outfits are received
    auto answer = std::make_shared<std::string>();     // shared, as the answer may come after this task has ended
    co_await OlderRequest::Post("BossRaid/BossRaidBestInfo", {{"room", currentBossRoom}},
                                [answer](const std::string& text) { *answer = text; });
    Measure players{AttackMin, ArmorPoints};  // this player's, if the server recommends nothing
    if (auto recommended = ReadRecommended(*answer); !recommended.empty())
        players = {ToDoubleOr0(recommended[0]), ToDoubleOr0(recommended[1])};
    constexpr double hitsForOne = 160, hitsPerFurtherPlayer = 64;
    const int furtherPlayers = Members().Count() - 1;
    const Fighter fighters[] = {{"Flamberg", 24, .05, 3, 1},
                                {"Gasha", 24, .05, 3, 1},
                                {"Aegrus", 36, .05, 3, 1},
                                {spiritReaver, hitsForOne + hitsPerFurtherPlayer * furtherPlayers, .03, 10, 5}};
    monsterKinds.clear();
    for (auto& fighter : fighters) monsterKinds.Add(MakeKind(fighter, players));
}

// --- The monsters

class EnemySpawn_SingleBoss : public EnemySpawn_Base {
public:
    // First four monsters come, then the boss.
    void SpawnMonster(int) override {
        // Each player's game keeps a list of the fallen, as it may become the room's master between the waves.
        const bool isFirstWaveOver = !GeneratorParent::forestGenerator->DieMonsterViewId.empty();
        if (!isFirstWaveOver) return MakeMonsters({"Flamberg", "Flamberg", "Gasha", "Aegrus"}, firstFrontPlace);
        if (auto* boss = Find(spiritReaver)) InstantiateMonster(*boss, bossPlace);
    }
    void MakeHelpersOfBoss() { MakeMonsters({"Flamberg", "Gasha"}, firstSidePlace); }

protected:
    void Place(Ref<Node> monster, int place) override {
        static constexpr Vec2 places[] = {{17, -1}, {16, -4.5f}, {22, -3}, {26, -2}, {31, -4}, {-7, -3}, {27, -4}};
        Vec2 at = places[place];
        monster->SetPosition({at.x, at.y, at.y});
    }

private:
    static constexpr int bossPlace = 0, firstFrontPlace = 1, firstSidePlace = 5;  // indices into `places`
    void MakeMonsters(std::initializer_list<const char*> names, int firstPlace) {
        int place = firstPlace;
        for (auto* name : names)
            if (auto* kind = Find(name)) {
                InstantiateMonster(*kind, place);
                place++;
            }
    }
};
FIELDS(EnemySpawn_SingleBoss, EnemySpawn_Base)

static std::ptrdiff_t CountOtherChasers(EnemyControlEvent& monster, const Combatant& target) {
    return std::ranges::count_if(BattleField::Of(Combatant::Monster), [&](const Combatant& other) {
        return other.root != monster.Root() && other.body->Get<EnemyControlEvent>()->targetObj == target.root;
    });
}

// How many monsters may chase the same player or companion.
static std::ptrdiff_t ShareOfMonsters() {
    constexpr std::ptrdiff_t minShare = 2, minTargets = 1;
    const auto monsters = std::ssize(BattleField::Of(Combatant::Monster));
    const auto companions = std::ssize(BattleField::Of(Combatant::Companion));
    const auto players = std::ssize(BattleField::Of(Combatant::Character));
    const auto targets = std::max(companions + players, minTargets);
    return std::max(minShare, (monsters + targets - 1) / targets);  // rounded up
}

// Chooses whom a monster chases. Players can't walk away in this fight, so the monsters are spread: first comes a
// player whom no other monster chases, then the nearest player or companion who does not have his share of monsters.
static const Combatant* Target(EnemyControlEvent& monster) {
    constexpr float anyDistance = 1000;  // more than the field is wide
    const auto share = ShareOfMonsters();
    const Combatant* best = nullptr;
    float bestDistance = 0;
    for (auto kind : {Combatant::Companion, Combatant::Character})
        for (auto& target : BattleField::Of(kind)) {
            const auto chasers = target.hp >= 1 ? CountOtherChasers(monster, target) : share;  // nobody chases the dead
            if (chasers >= share) continue;
            const bool isUnchasedPlayer = kind == Combatant::Character && chasers == 0;
            float distance = Distance(target.at, monster.Root()->Position());
            if (isUnchasedPlayer) distance -= anyDistance;  // so he comes before all others
            if (best && distance >= bestDistance) continue;
            best = &target;
            bestDistance = distance;
        }
    return best;
}

// --- The fight: first a wave of monsters, then the boss. Fallen players stay down until the end

class ForestGenerator_SingleBoss : public ForestGenerator_Base {
public:
    explicit ForestGenerator_SingleBoss(ForestGenerator& driver) : ForestGenerator_Base(driver) {
        constexpr int firstWave = 4, boss = 1;
        monsterNeedTokill = firstWave + boss;
        DamageGraphData.clear();
        roomTotalDamage = 0;
    }

    std::string Title() const override { return Localization::Localize(spiritReaver); }

    void Run() override {
        if (!UpdatePlayerState()) return;
        auto boss = SharedBoss::Boss();
        if (boss && boss->Dead()) return driver.End(true);  // also if the last player has fallen with him
        if (AllPlayersFallen()) return driver.End(false);
        if (!boss) {
            // The boss died while this game stood still.
            if (hasBossAppeared && SharedBoss::IsDeadInRoomProperties()) driver.End(true);
            return;
        }
        monsterNeedTokill = 1;  // the monsters that the boss calls do not count
        if (!hasBossAppeared) {
            hasBossAppeared = true;
            ShowBossBar(true);
            UIScreenManager::Instance()->Show("StartAnimationPanel");  // warns of the boss
        }
        ShowBossHealth(*boss);
        CallForHelp(*boss);
    }

    void Init() override { ShowBossBar(false); }
    // Tells a fallen player what he waits for, and makes his buttons pale, while the others fight on.
    void GameOver() override {
        const bool isFightOver = driver.isIncreaseExp || !BattleField::SomePlayerAlive();
        if (isFightOver) return;
        ShowFallen(true);
        auto buttons = driver.panelController->Child(0)->GetOrAdd<CanvasGroup>();
        buttons->interactable = false;
        buttons->alpha = .35f;
    }

    void OnFightEnded(bool won) override {
        monsterNeedTokill = 0;  // a player who loses his connection now does not reconnect
        driver.StopMonsters();
        if (won)  // also those that are just falling: the tasks that remove them have ended with the fight
            for (auto& monster : Node::FindComponents<EnemyControlEvent>()) driver.StartTask(Fall(monster));
        driver.ShowBattleHud(false);
        ShowBossBar(false);
        ShowFallen(false);
        if (auto team = Node::FindActive("teamInfo")) team->SetActive(false);
        driver.StartTask(Report(won));
    }

    static void Left() {
        DamageGraphData.clear();
        currentRoom.clear();
    }

private:
    // A player whose connection was lost for a moment may be back soon, alive: so this waits 3 seconds.
    bool AllPlayersFallen() {
        constexpr float patience = 3;
        if (BattleField::SomePlayerAlive()) {
            secondsWithoutPlayers = 0;
            return false;
        }
        secondsWithoutPlayers += Time::delta;
        return Here::IsSolo() || secondsWithoutPlayers > patience;
    }

    void ShowBossBar(bool on) {
        if (driver.bossRaidHP) driver.bossRaidHP->Parent()->SetActive(on);
    }

    void ShowFallen(bool on) {
        if (driver.bossRaidHP) driver.bossRaidHP->Parent()->Parent()->Find("Fallen")->SetActive(on);
    }

    void ShowBossHealth(const EnemyInfo& boss) {
        const double health = std::max(boss.tempEnemyHp, 0.);
        auto label = driver.bossRaidHP ? driver.bossRaidHP->Parent()->Find("Health") : Ref<Node>();
        if (!label || shownHealth == health) return;
        shownHealth = health;
        driver.bossRaidHP->Get<Image>()->SetFillAmount(float(health / std::max(boss.origEnemyHp, 1.)));
        label->Get<Text>()->text = GameFormulas::DamageViewTypeNotColor(health) + " / " +
                                   GameFormulas::DamageViewTypeNotColor(boss.origEnemyHp);
    }

    // Every player's game counts the boss's calls for help, so that a new room's master does not repeat one.
    void CallForHelp(const EnemyInfo& boss) {
        static constexpr double callsBelow[] = {.75, .6, .25, .2};  // shares of his health
        const double health = boss.tempEnemyHp / std::max(boss.origEnemyHp, 1.);
        const int dueCalls = int(std::ranges::count_if(callsBelow, [&](double share) { return health < share; }));
        if (dueCalls <= countedCalls) return;
        countedCalls = dueCalls;
        if (!Here::IsRoomMaster()) return;
        auto spawn = EnemySpawn::enemySpawn();
        auto spawner = spawn ? spawn->m_pEnemySpawn.As<EnemySpawn_SingleBoss>() : nullptr;
        if (spawner) spawner->MakeHelpersOfBoss();
    }

    static void FillDamageDealt() {
        BossClearScreen::damageDealt.clear();
        for (auto& name : SingleBoss::Members()) {
            double dealt = 0;
            for (auto& row : DamageGraphData)
                if (row.name == name) dealt = row.totaldamage;
            BossClearScreen::damageDealt.Add(std::round(dealt));
        }
        BossClearScreen::TotalMonsterBossHP = roomTotalDamage;
    }

    static Task Fall(Ref<EnemyControlEvent> monster) {  // for the boss, and the monsters that he has called
        if (!monster->enemy->IsPlaying("Dying")) monster->EnemyAnim(false, "Dying", 1);
        co_await Seconds(monster->enemy->Duration("Dying"));
        if (monster) monster->Root()->SetActive(false);
    }

    // Each player's game reports its own result, and at once: the player may close the game while the boss falls.
    Task Report(bool won) {
        BossGetGold = 0;
        TaskHandle report = CoroutineHandler::Instance()->RunCoroutine(OlderRequest::Post(
            "BossRaid/BossRaidEndBattle", {{"uniqueValue", BossMatchedCode}, {"battleStatus", won ? "0" : "1"}},
            [](const std::string& answer) {
                constexpr int gold = 1, valueCount = 2;  // the answer has two values, of which the second is the gold
                const List<std::string> values = Split(answer, ',');
                if (values.Count() != valueCount) return;
                BossGetGold = std::atoll(values[gold].c_str());
                SetPlayerGold(PlayerGold() + BossGetGold);
            }));
        co_await Seconds(2.5f);
        FillDamageDealt();
        Connecting covers;
        co_await Until([report] { return !report.Running(); });
        UIScreenManager::Instance()->Show(won ? "BossClearPanel" : "BossFailedPanel");
    }

    bool hasBossAppeared = false;
    float secondsWithoutPlayers = 0;  // for how long no player has been alive
    int countedCalls = 0;
    double shownHealth = -1;  // the boss's health as the bar shows it; -1: not drawn yet
};

// --- The players' places, and a camera that stands still

class FixedCamera : public PlayerController_Camera {
public:
    void Init(PlayerController&) override { Take(middle); }
    void Run(PlayerController&) override { EaseTo(middle); }  // back to the middle, if a companion's skill has moved it

private:
    static constexpr float middle = 10;
};

static Vec3 OwnStartPosition() {
    static constexpr Vec2 places[] = {{5.5f, -3}, {4.5f, -2.1f}, {4.5f, -3.9f}, {3.5f, -3}, {3.7f, -1.3f}};
    int own = std::max(0, SingleBoss::Members().IndexOf(FinalUsername));
    Vec2 at = places[std::size_t(own) % std::size(places)];
    return {at.x, at.y, at.y};
}

static const bool modeRegistered =
    Mode::Add({.scene = "ForestBoss",
               .core = Mode::New<ForestGenerator_SingleBoss>,
               .spawnerClass = "EnemySpawn_SingleBoss",
               .character = "ForestBoss",
               .companion = "PetBoss",
               .start = OwnStartPosition,
               .camera = PlayerController_Camera::New<FixedCamera>,
               .walksOnTwoAxes = true,
               .heightTolerance = 1,
               .walks = false,
               .throws = false,  // players can't walk after a monster that they have thrown
               .allowsSpeedChoice = false,
               .autoUseSkipsPercentPotions = true,
               .startsWithCountdown = true,
               .target = Target,
               .left = ForestGenerator_SingleBoss::Left,
               .land = [] { return std::string("BossMap1 Graveyard "); },
               .hasSingleTile = true,
               .allowsCutScenes = false,
               .showsCooldownMessage = false});
