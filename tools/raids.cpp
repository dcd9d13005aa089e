// Plays stories with two or three real games, each in a process of its own:
//   raids PICTURES raid    three players fight Demon; the room's master stands still for a while, and is closed later;
//                          then all are closed, come back to the same boss, beat him and see the same ranking
//   raids PICTURES visits  two players with their own stats fight Golem until he falls, then Demon: ten visits each
//                          should be enough
//   raids PICTURES rivals  two players fight Dark knight and each other, until one falls; two of a guild beat Dragon
//   raids PICTURES team    one player founds a team and invites the other, who opens his quests: both beat Spirit
//                          Reaver, though the room's master leaves
//   raids PICTURES heirs   the founder of a team leaves it, and its new leader starts the fight
//   raids PICTURES hang    the room's master stands still until the room removes him, in a raid and at Spirit Reaver
//   raids PICTURES mine    two players dig side by side, one game hangs for a while, both go home; then they leave
//                          their party to gather in the jungle
//   raids PICTURES territory  one player wins a stage while the other has the map open, who then meets the winner's
//                          likeness there; then the other way round
//   raids PICTURES arena   three players fight in teams of three; the servers fail during the fight, then at its end,
//                          then for too long
//   raids PICTURES war     two players of one side meet on the field of the guild war
//   raids PICTURES guild   one player applies to a guild, another is invited; the servers hang while its master attends
//                          and pays; he hands the guild over and leaves; the new master expels a member
// Prints what each player has seen, to be compared by eye; ends with 1 if one of them could not go on.
#include <fstream>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/Hands.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/older/guildwar/GuildWarfare.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/social/Guilds.h"
#include "tools/GuildOfThree.h"

static std::string DescribeDamage() {
    std::string all =
        "health " + std::to_string(std::llround(SharedBoss::Boss() ? SharedBoss::Boss()->tempEnemyHp : -1));
    std::map<std::string, double> rows;
    for (auto& row : DamageGraphData) rows[row.name] = row.totaldamage;
    for (auto& [name, damage] : rows) all += Format(", {0} {1}", name, std::to_string(std::llround(damage)));
    return all;
}
static double Health() { return SharedBoss::Boss() ? SharedBoss::Boss()->tempEnemyHp : -1; }

static void MakeInvincible() { CurHp = MaxHp = 1e9; }
static void WinWithNextBlow() { AttackMin = AttackMax = 1e12; }

static void EnterGate(int gate) {
    Tap("Gate" + std::to_string(gate) + "/button");
    Loop::Run(30);
    if (Node::FindActive("YesButton")) Tap("YesButton");  // a weak character is asked first
    WaitForScene("BossRaid");
}

static void EnterRaid(int gate) {
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitToSee("BossRaidRoomListPanel");
    Loop::Run(60);
    SavePicture("gates");
    EnterGate(gate);
    WaitFor("the boss", [] { return GeneratorParent::forestGenerator->entranceComplete && SharedBoss::Boss(); });
    MakeInvincible();
    SetisAutoPlay(true);
}

constexpr int golemsGate = 2, demonsGate = 5;

// Ends with all games closed, in the middle of the fight.
static void RaidUntilClosed() {
    EnterRaid(demonsGate);
    WaitForPlayersAt("in", 3);
    Loop::Run(600);
    Tap("damageGraphButton");
    Loop::Run(120);
    SavePicture("fight");
    Say(DescribeDamage());
    WaitForPlayersAt("fought", 3);
    double before = Health();
    bool led = Here::IsRoomMaster();
    if (led) {
        Say("leads, and stands still");
        FreezeProcess(5);
        Say("is back");
    }
    Loop::Run(led ? 180 : 480);
    Say(Format("{0} lost meanwhile; leads: {1}; ", std::to_string(std::llround(before - Health())),
               Here::IsRoomMaster()) +
        DescribeDamage());
    WaitForPlayersAt("awake", 3);
    if (Here::IsRoomMaster()) {
        Say("is closed");
        _exit(0);
    }
    Loop::Run(480);
    Say("without him: " + DescribeDamage());
    WaitForPlayersAt("last", 2);
    Say("closed: " + DescribeDamage());
    _exit(0);
}

static void RaidAgain() {
    EnterRaid(demonsGate);
    Say("finds " + DescribeDamage());
    WaitForPlayersAt("again", 3);
    Loop::Run(300);
    Say(DescribeDamage());
    WaitForPlayersAt("ready", 3);
    WinWithNextBlow();
    WaitFor("the ranking", [] {
        auto panel = Node::FindActive("BossRaidRankingPanel");
        return panel && panel->Find("uiPanel")->IsActiveIgnoringParents();
    });
    Loop::Run(60);
    SavePicture("ranking");
    Tap("BossRaidRankingPanel/CloseButton");
    WaitInVillage();
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitToSee("BossRaidRoomListPanel");
    Loop::Run(90);
    SavePicture("gates-after");
}

static void RaidUntilBossDies(int gate) {
    patience = 600;
    for (int visit = 1;; visit++) {
        Tap("showHUDToggle");
        Tap("Boss raid");
        WaitToSee("BossRaidRoomListPanel");
        Loop::Run(60);
        EnterGate(gate);
        WaitFor("the boss", [] { return GeneratorParent::forestGenerator->entranceComplete && SharedBoss::Boss(); });
        if (visit == 1) WaitForPlayersAt("gate" + std::to_string(gate), 2);
        SetisAutoPlay(true);
        double begun = Time::now;
        WaitFor("an end", [] { return CurHp < 1 || Health() < 1; });
        Say(Format("visit {0}: {1:0} s, {2:0} % are left", visit, Time::now - begun,
                   std::max(Health(), 0.) / bossRaidHP * 100));
        bool hasBossFallen = Health() < 1;
        if (hasBossFallen) return;
        Tap("OkayButton");
        WaitInVillage();
    }
}

// --- Raids: against a rival, and with a guild

static void Rivals() {
    constexpr int darkKnight = 6;
    EnterRaid(darkKnight);
    bool shallFall = own.number == 1;
    CurHp = MaxHp = shallFall ? 3e5 : 1e9;
    WaitForPlayersAt("rivals", 2);
    Loop::Run(300);
    SavePicture("rivals");
    Say(Format("health {0:0} %, ", CurHp / MaxHp * 100) + DescribeDamage());
    if (!shallFall) {
        WaitFor("the other's fall", [] { return RoomClient::Game().Players().size() == 1; });
        Say("stands alone");
        Loop::Run(60);
        SavePicture("alone");
        Tap("Pause");
        Loop::Run(60);
        SavePicture("pause");
        LeaveStage::ReturnToVillage();
        WaitInVillage();
        return;
    }
    WaitFor("the fall", [] { return CurHp < 1; });
    Say("has fallen");
    WaitInVillage();
}

static void Guild() {
    constexpr int dragon = 4;
    EnterRaid(dragon);
    WaitForPlayersAt("guild", 2);
    Loop::Run(600);
    Tap("damageGraphButton");
    Loop::Run(100);
    SavePicture("guild");
    WaitForPlayersAt("guildfought", 2);
    if (own.number == 0) WinWithNextBlow();
    WaitToSee("guildRankingScroll");
    Loop::Run(60);
    SavePicture("guildranking");
    Tap("BossRaidRankingPanel/CloseButton");
    WaitInVillage();
}

// --- Spirit Reaver

static void FoundTeam() {
    Tap("showHUDToggle");
    Tap("Boss raid");
    Tap("BossRaidRoomListPanel/Team");
    WaitToSee("BossRaidInfoPanel");
    Loop::Run(60);
    SavePicture("info");
    Tap("createButton");
    Tap("BossRaidCreateTeam/Create");
    WaitToSee("BossRaidMatchingPanel");
    Tap("BossRaidMatchingPanel/inviteButton");
    Loop::Run(30);
    SavePicture("invite");
    Tap("BossInvitePanel/Row0/Invite");
    WaitFor("the other one", [] { return teamMembers.Count() == own.players; });
    Loop::Run(60);
    SavePicture("team");
}

// The founder writes a message, and the other player looks at his equipment. Then the founder leaves, and the other
// player leads the team.
static void TakeOverTeam() {
    constexpr const char* words = "Shall we go?";
    if (own.number == 0) {
        Tap("BossRaidMatchingPanel/chatField");
        Input::Type(words);
        Tap("BossRaidMatchingPanel/sendButton");
        WaitForPlayersAt("talked", 2);
        WaitForPlayersAt("seen", 2);
        Loop::Quit();
        return Loop::Run(5);
    }
    WaitForPlayersAt("talked", 2);
    Loop::Run(60);
    SavePicture("talk");
    Tap("BossRaidMatchingPanel/Row1/Info");
    Loop::Run(120);
    SavePicture("gear");
    Tap("CompanionPVEEquipPanel/backButton");
    Loop::Run(30);
    WaitForPlayersAt("seen", 2);
    WaitFor("the lead", [] { return BossteamState == TeamState::TeamMaster && teamMembers.Count() == 1; });
    Say("leads now");
    Loop::Run(30);
    SavePicture("leads");
}

// Act 0: both stay until the end. Act 1: the room's master leaves during the fight. Act 2 is the story "heirs".
static void Team(int act) {
    bool founds = own.number == 0, isAboutHeirs = act == 2;
    WaitForPlayersAt("village" + std::to_string(act), own.players);
    if (founds)
        FoundTeam();
    else {
        Tap("DynamicYesNoConfirmationPanel/YesButton");
        WaitToSee("BossRaidMatchingPanel");
        Loop::Run(60);
        SavePicture("team");
        if (act == 0) {  // another panel is open when the fight starts
            UIScreenManager::Instance()->AllBack();
            UIScreenManager::Instance()->Show("QuestScreenPanel");
        }
    }
    if (isAboutHeirs) {
        TakeOverTeam();
        if (founds) return;  // he has left
    }
    if (BossteamState == TeamState::TeamMaster) Tap("BossRaidMatchingPanel/startButton");
    WaitForScene("ForestBoss");
    if (isAboutHeirs) return Say("is on the way");
    WaitFor("the other in the room", [] { return RoomClient::Game().Players().size() == std::size_t(own.players); });
    WaitForWave();
    SetisAutoPlay(true);
    double begun = Time::RealSecondsSinceStart();
    for (int i = 0; i < 4; i++) {
        Loop::Run(180);
        SavePicture("wave" + std::to_string(i));
    }
    WaitFor("him", [] { return bool(SharedBoss::Boss()) || CurHp < 1; });
    Say(Format("he came after {0:0} s, health {1:0} %", Time::RealSecondsSinceStart() - begun, CurHp / MaxHp * 100));
    Loop::Run(120);
    SavePicture("appears");
    Loop::Run(500);
    SavePicture("boss");
    if (act == 1 && Here::IsRoomMaster()) {
        Say("leaves " + DescribeDamage());
        _exit(0);
    }
    patience = 300;
    WaitFor("the end", [] { return Node::FindActive("BossClearPanel") || Node::FindActive("BossFailedPanel"); });
    Loop::Run(300);
    SavePicture("end");
    Say(Format("{0} after {1:0} s, gold {2}, health {3:0} %; ", Node::FindActive("BossClearPanel") ? "won" : "lost",
               Time::RealSecondsSinceStart() - begun, BossGetGold, CurHp / MaxHp * 100) +
        DescribeDamage());
    WaitInVillage();
}

// --- The room's master hangs until the room removes him, in a raid and against Spirit Reaver

static void Hang(int act) {
    constexpr int untilRemoved = 13;  // seconds
    bool isRaid = act == 0;
    if (isRaid)
        EnterRaid(demonsGate);
    else {
        WaitForPlayersAt("queue", 2);
        Tap("showHUDToggle");
        Tap("Boss raid");
        Tap("BossRaidRoomListPanel/Queue");
        Tap("readyButton");
        WaitToSee("startButton");
        Loop::Run(30);
        SavePicture("matched");
        Tap("startButton");
        WaitForScene("ForestBoss");
        WaitFor("the boss", [] { return bool(SharedBoss::Boss()); });
        MakeInvincible();
        SetisAutoPlay(true);
    }
    std::string fight = "fight" + std::to_string(act);
    WaitForPlayersAt(fight, 2);
    WaitFor("both", [] { return RoomClient::Game().Players().size() == 2; });
    Loop::Run(240);
    bool led = Here::IsRoomMaster();
    Say(DescribeDamage());
    if (led) {
        Say("leads, and hangs");
        FreezeProcess(untilRemoved);
        Say("is back");
    }
    Loop::Run(led ? 60 : 60 * untilRemoved);
    WaitFor("both again",
            [] { return !Here::Waiting() && RoomClient::Game().Players().size() == 2 && SharedBoss::Boss(); });
    Loop::Run(300);
    SavePicture(fight);
    Say(Format("leads {0}, ", Here::IsRoomMaster()) + DescribeDamage());
    WaitForPlayersAt("over" + fight, 2);
    LeaveStage::Now();
    WaitInVillage();
}

// --- In the mine

// Players appear at different places, so the second one walks to the first.
static void Approach() {
    auto gap = [] {
        float mine = Node::FindTagged("Player")->Position().x, far = 0;
        for (auto& one : Node::FindComponents<PhotonNetworkMovement>())
            if (float x = one->node->Position().x - mine; std::fabs(x) > std::fabs(far)) far = x;
        return far;
    };
    while (std::fabs(gap()) > 4) Input::Press(gap() > 0 ? "Right" : "Left", 6);
}

static void FormParty() {
    auto& party = PartyManager::Instance();
    bool leads = own.number == 0;
    if (!leads) {
        WaitFor("an invitation", [&] { return !party.inviteDatas.empty(); });
        party.EmitInviteOk();
        WaitFor("the party", PartyManager::IsInParty);
    } else {
        party.EmitCreate("Foxes", 0, 0, "", 2);
        WaitFor("the party", PartyManager::IsLeader);
        party.EmitInvite("Nuthatch");
        WaitFor("the other member", [&] { return party.myParty->members.Count() == 2; });
    }
    UIScreenManager::Instance()->AllBack();
    WaitForPlayersAt("party", 2);
}

static void Work(int act) {
    bool isInJungle = act == 1, leads = own.number == 0;
    std::string place = isInJungle ? "Jungle" : "Mine";
    WaitForPlayersAt("home" + place, 2);
    if (isInJungle) {
        FormParty();
        if (!leads) WaitFor("the other's way", [] { return RoomClient::Game().Players().size() == 1; });
    }
    bool isAskedToLeaveParty = PartyLink::memberCount() > 1;
    Tap("showHUDToggle");
    Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Mine");
    if (isAskedToLeaveParty) Tap("YesButton");
    Tap("PortalPanel/" + place);
    WaitForScene("Mine");
    Say("in a party: " + std::to_string(PartyManager::IsInParty()));
    WaitFor("the other one", [] { return Node::FindComponents<PhotonNetworkMovement>().size() == 2; });
    if (!leads) Approach();
    WaitForPlayersAt("there" + place, 2);
    Tap("Work/Start");
    for (int i = 0; i < 4; i++) {
        Loop::Run(130);
        SavePicture(place + std::to_string(i));
    }
    if (leads) FreezeProcess(12);
    WaitForPlayersAt("tired" + place, 2);
    SavePicture(place + "-end");
    Tap("Work/Village");
    WaitInVillage();
    WaitForPlayersAt("back" + place, 2);
    Loop::Run(60);
    SavePicture("home");
    Say(Format("{0} with {1}", RoomClient::Game().GetRoom()->name, RoomClient::Game().Players().size()));
}

// --- The territory

static void Conquer(int act) {
    auto n = std::to_string(act);
    bool winsFirst = own.number == act;
    Tap("showHUDToggle");
    Tap("Territory");
    WaitToSee("OccupationPanel/OccStage(Clone)");
    WaitForPlayersAt("map" + n, 2);
    if (!winsFirst)
        WaitFor("the other's flag", [] {
            auto holder = Node::FindActive("OccupationPanel/GuildName");
            return holder && holder->Get<Text>()->text.find(FinalUsername) == std::string::npos;
        });
    Loop::Run(60);
    SavePicture("map" + n);
    Tap("OccupationPanel/OccStage(Clone)");
    Tap("stageEnterBtn");
    WaitForScene("Forest");
    WaitForWave();
    MakeInvincible();
    Loop::Run(60);
    SavePicture("defender" + n);
    if (winsFirst) {
        SetisAutoPlay(true);
        WinWithNextBlow();
        WaitToSee("DespairTowerClearPanel");
        SavePicture("won" + n);
        Tap("DespairTowerClearPanel/confirmButton");
    } else {
        Loop::Run(300);
        SavePicture("fight" + n);
        LeaveStage::ReturnToVillage();
    }
    WaitInVillage();
}

// --- The arena

static void Compete(int act) {
    auto record = [] {
        return Format("points {0}, won {1}, lost {2}, tickets {3}", ArenaStaticData::ArenaRating3,
                      ArenaStaticData::Arena3Win, ArenaStaticData::Arena3Defeate,
                      ArenaStaticData::ArenaFreeTicketCount);
    };
    auto n = std::to_string(act);
    Tap("showHUDToggle");
    Tap("Arena");
    WaitForScene("ArenaLobby");
    Tap("redBanner");
    WaitToSee("ArenaLobbyPanel");
    WaitFor("the own record", [] { return ArenaStaticData::ArenaFreeTicketCount > 0; });
    Say(record());
    PlayerLevel = 112;  // only players of similar levels meet
    WaitForPlayersAt("lobby" + n, 3);
    // This weak player enters the queue last, because the opponents are as strong as the first player in it.
    if (own.number == 2) Loop::Run(45);
    Tap("Match");
    WaitForScene("ArenaField");
    WaitFor("the start", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    double begun = Time::RealSecondsSinceStart();
    Say(Format("fights with {0} players, leads: {1}", int(RoomClient::Game().Players().size()), Here::IsRoomMaster()));
    SetisAutoPlay(true);
    constexpr int secondsBefore[] = {4, 18, 4}, secondsAway[] = {4, 8, 20};
    Loop::Run(60 * secondsBefore[act]);
    if (own.number == 0) {
        Files::Write(own.folder + "/fall", std::to_string(secondsAway[act]));
        Say("the servers fall");
    }
    Loop::Run(180);
    SavePicture("away" + n);
    WaitFor("the end", [] { return Node::FindActive("ArenaClearScreen") || Node::FindActive("messageLabel"); });
    bool hasEnded = !Node::FindActive("messageLabel");  // a message says that the servers were away for too long
    Loop::Run(300);
    SavePicture("end" + n);
    WaitFor("its result", [] { return !Node::FindActive("LoadingWindowPanel2"); });
    std::string result = "out";
    if (hasEnded) result = ArenaHandler::judg ? "won" : "lost";
    Say(Format("{0} after {1:0} s: ", result, Time::RealSecondsSinceStart() - begun) + record());
    if (hasEnded) {
        Tap("ArenaClearScreen/Exit");
        WaitForScene("ArenaLobby");
        Loop::Run(240);
        Say("in the lobby: " + record());
        ArenaHandler::ToLobby();
    } else
        Tap("OkayButton");
    WaitInVillage();
}

// --- The guild war

static void March(int side) {
    auto way = Node::Create("way")->Add<GuildWarfare>();
    way->obj = Node::Create("sides");
    way->OnStartGuildWarfare(side);
    WaitForScene(TestStaticData::GuildWar_SceneName);
    WaitFor("both", [] { return RoomClient::Game().Players().size() == 2; });
    for (int i = 0; i < 3; i++) {
        Loop::Run(200);
        SavePicture("war" + std::to_string(side) + std::to_string(i));
    }
    if (CurHp < MaxHp) Fail("Somebody has struck his own side.");
    WaitForPlayersAt("war" + std::to_string(side), 2);
    LeaveStage::ReturnToVillage();
    WaitInVillage();
}

static void PlayAsResident(const std::string& story, int act) {
    bool isFirstAct = act == 0;
    if (story == "raid") return isFirstAct ? RaidUntilClosed() : RaidAgain();
    if (story == "visits") return RaidUntilBossDies(isFirstAct ? golemsGate : demonsGate);
    if (story == "hang") return Hang(act);
    if (story == "mine") return Work(act);
    if (story == "territory") return Conquer(act);
    if (story == "arena") return Compete(act);
    if (story == "war") return March(act);
    if (story == "guild") return isFirstAct ? JoinGuild() : LeadGuild();
    if (story == "rivals") return isFirstAct ? Rivals() : Guild();
    Team(act);  // for "team" and "heirs"
}

static int Play(const std::string& story, int act, const std::string& web, const std::string& rooms) {
    const char* residents[] = {"rich", "second", "newcomer"};
    // "rich" and "second" are in one guild, so they could not fight each other.
    if (story == "rivals" && act == 0) residents[1] = "newcomer";
    if (story == "guild") {
        residents[1] = "newcomer";
        residents[2] = "Bramble";
    }
    picture = own.pictures + "/" + residents[own.number] + "-stuck.png";
    std::string data = own.folder + "/" + residents[own.number];
    std::filesystem::create_directories(data);
    bool isStranger = residents[own.number] == std::string("Bramble");
    if (!isStranger) Files::Write(data + "/device.id", sandbox::SamplePlayers::DeviceIdOf(residents[own.number]));
    const std::string& trouble = GameProcess::Begin(data, web, rooms);
    bool good = Guard(residents[own.number], [&] {
        RestartGame();
        SignInAsGuest();
        if (isStranger && act == 0)
            MakeCharacter(residents[own.number]);
        else
            Tap("StartButton");
        WaitInVillage();
        PlayAsResident(story, act);
    });
    if (!good) std::cout << FinalUsername << ": " << trouble << std::endl;
    return good ? 0 : 1;
}

// Runs the servers until the story's own process has ended.
[[noreturn]] static void RunServers(const std::string& folder, const std::string& story, pid_t parent) {
    const std::string data = folder + "/world", fall = folder + "/fall";
    auto world = std::make_unique<sandbox::Sandbox>(data);
    if (story == "territory") {  // players cannot attack a stage of their own guild
        auto account =
            sandbox::SamplePlayers::CreateAccount(world->store, sandbox::SamplePlayers::DeviceIdOf("second"));
        auto who = *sandbox::Players::Find(world->store, *account, account->place);
        sandbox::Guilds::Leave(world->store, who);
        sandbox::Guilds::Found(world->store, "Badgers", who);
    }
    std::string address = world->rooms.Address();
    int web = world->web.Port(), room = std::stoi(address.substr(address.find(':') + 1));
    Files::Write(folder + "/servers", world->WebAddress() + " " + address);
    while (getppid() == parent) {
        // If a game has written the file `fall`, the servers fail for as many seconds as it says. Then they start again
        // with the same data and ports.
        if (auto seconds = Files::Read(fall)) {
            world.reset();
            std::filesystem::remove(fall);
            sleep(unsigned(std::stoi(*seconds)));
            world = std::make_unique<sandbox::Sandbox>(data, web, room);
        }
        world->Poll(1);
    }
    _exit(0);
}

struct Story {
    std::string name, pictures, folder, web, rooms;  // `folder` also has the files by which the players wait for others
    int players;
};

// Plays one act of a story, with a process for each player. Returns whether all could go on.
static bool PlayAct(const Story& story, int act, const char* program) {
    std::vector<pid_t> playing;
    for (int player = 0; player < story.players; player++) {
        pid_t game = fork();
        if (game == 0) {
            std::string number = std::to_string(player), all = std::to_string(story.players), now = std::to_string(act);
            execl(program, program, story.pictures.c_str(), story.name.c_str(), number.c_str(), all.c_str(),
                  story.folder.c_str(), now.c_str(), story.web.c_str(), story.rooms.c_str(), nullptr);
            _exit(2);
        }
        playing.push_back(game);
    }
    bool good = true;
    for (pid_t game : playing) {
        int status = 0;
        waitpid(game, &status, 0);
        good &= status == 0;
    }
    return good;
}

int main(int count, char** words) {
    if (count == 9) {  // called by `PlayAct`, as the game of one player
        own = {.number = std::atoi(words[3]), .players = std::atoi(words[4]), .folder = words[5], .pictures = words[1]};
        return Play(words[2], std::atoi(words[6]), words[7], words[8]);
    }
    static constexpr struct {
        const char* name;
        int players, firstAct, lastAct;
    } stories[] = {{"raid", 3, 0, 1},  {"visits", 2, 0, 1}, {"rivals", 2, 0, 1}, {"team", 2, 0, 1},
                   {"heirs", 2, 2, 2}, {"hang", 2, 0, 1},   {"mine", 2, 0, 1},   {"territory", 2, 0, 1},
                   {"arena", 3, 0, 2}, {"war", 2, 0, 1},    {"guild", 3, 0, 1}};
    std::string name = count == 3 ? words[2] : "";
    auto told = std::ranges::find(stories, name, [](auto& one) { return std::string_view(one.name); });
    if (told == std::end(stories)) {
        std::cout << "raids PICTURES raid|visits|rivals|team|heirs|hang|mine|territory|arena|war|guild\n";
        return 2;
    }
    char folder[] = "/tmp/raidsXXXXXX";
    Story story{.name = name, .pictures = words[1], .folder = mkdtemp(folder), .players = told->players};
    std::filesystem::create_directories(story.pictures);
    pid_t parent = getpid(), servers = fork();
    if (servers == 0) RunServers(story.folder, name, parent);
    Files::Write(story.folder + "/program", std::to_string(servers));
    while (!std::filesystem::exists(story.folder + "/servers")) usleep(5000);
    usleep(50000);  // until the file is written
    std::ifstream(story.folder + "/servers") >> story.web >> story.rooms;
    bool failed = false;
    for (int act = told->firstAct; act <= told->lastAct; act++) {
        failed |= !PlayAct(story, act, words[0]);
        std::cout << "--- " << (failed ? "failed" : "good") << std::endl;
    }
    kill(servers, SIGKILL);
    waitpid(servers, nullptr, 0);
    std::filesystem::remove_all(story.folder);
    return failed;
}
