// Measures what the game's work costs, and prints each result with its goal. Run by tools/bench.
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <ctime>
#include <filesystem>
#include <thread>

#include "engine/core/Loop.h"
#include "engine/core/Memory.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "engine/draw/Screen.h"
#include "engine/net/Http.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/template/Templates.h"
#include "engine/ui/SceneView.h"
#include "game/Hands.h"
#include "game/Start.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/Settings.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/GameDictionary.h"
#include "game/flow/Ways.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/rooms/RoomServer.h"

using namespace engine;

namespace {

double CpuMilliseconds(clockid_t clock) {
    timespec t;
    clock_gettime(clock, &t);
    return double(t.tv_sec) * 1e3 + double(t.tv_nsec) / 1e6;
}
double ProcessMilliseconds() { return CpuMilliseconds(CLOCK_PROCESS_CPUTIME_ID); }
double ThreadMilliseconds() { return CpuMilliseconds(CLOCK_THREAD_CPUTIME_ID); }

void PrintOnlyErrors() {
    SetLogWatcher([](bool isError, std::string_view) { return isError; });
}

void OpenHiddenScreen() {
    constexpr bool hidden = true;
    Screen::Open("bench", hidden);
}

template <class Work>
double FastestMilliseconds(int times, Work&& work) {
    double best = 1e9;
    for (; times > 0; times--) {
        double start = ProcessMilliseconds();
        work();
        best = std::min(best, ProcessMilliseconds() - start);
    }
    return best;
}

void Report(const char* name, double value, const char* unit, double goal) {
    std::printf("%-44s %8.3f %s (goal %g)%s\n", name, value, unit, goal, value <= goal ? "" : "  MISSED");
}

struct Sleeper : Component {
    Task Nap(float seconds) {
        while (true) co_await Seconds(seconds);
    }
};

void Tasks10000() {
    auto sleeper = Node::Create("Sleeper")->Add<Sleeper>();
    for (int i = 0; i < 10000; i++)
        sleeper->StartTask(sleeper->Nap(.5f + float(i % 200) / 60));  // about 100 wake a frame
    Loop::Run(300);
    Report("10,000 sleeping tasks, 100 waking", FastestMilliseconds(5, [] { Loop::Run(100); }) / 100, "ms a frame", .2);
    Loop::Reset();
}

void OpenPanel() {
    std::string text = "panel Large canvas=0\n";
    for (int i = 0; i < 50; i++)
        text += "  btn B" + std::to_string(i) + " 100x40 =button\n    img I 30x30 =sword nohit\n    text T \"Ware " +
                std::to_string(i) + "\" fill\n";
    Templates::Read(text, "bench.ui");
    Ref<Node> pattern = Templates::Find("Large");
    Report("opening a panel of 150 widgets",
           FastestMilliseconds(50,
                               [&] {
                                   Ref<Node> panel = pattern->Copy();
                                   Loop::Step();
                                   panel->DestroyNow();
                               }),
           "ms", 3);
    Templates::Clear();
    Loop::Reset();
}

std::string TablesAnswer() {
    std::string items, materials, book, companions;
    for (int i = 1; items.size() + materials.size() < 4800000; i++) {
        items += Format(
            R"({"Equipment_ID":{0},"Equipment_Name":"Iron Sword {0}","Inventory_Type_ID":1,"Sell_Price":{0},"Character_ID":0,"Equipment_Type_ID":1,"Required_Level":20},)",
            i);
        materials += Format(
            R"({"Equipment_Type":1,"Upgrade_type":{0},"Item_Index":661,"Equipment_Name":"Flame Crystal Piece","Item_Need_Count":3,"Item_Star_Color":2,"Item_position":1,"Upgrade_Time":{1}},)",
            i % 4, i);
        if (i > 500) continue;
        book += Format(R"({"Equipment_CompanionID":{0},"StarGrade_ID":3},)", i);
        companions += Format(
            R"({"Companion_ID":{0},"Companion_Grade_ID":3,"Attack_Min_Min":12.5,"Attack_Min_Max":40,"HP_Min":100,"HP_Max":900,"DEF_Min":5,"DEF_Max":30},)",
            i);
    }
    for (auto* rows : {&items, &materials, &book, &companions}) rows->pop_back();
    return R"({"EquipmentItem":[)" + items + R"(],"Equipment_Smelting":[)" + materials +
           R"(],"Companion_Collection":[)" + book + R"(],"Comapnion_Stat":[)" + companions + "]}";
}

void Data() {
    std::string json = "{\"a\":{\"retCode\":1,\"rows\":[";
    while (json.size() < 5000000)
        json += R"({"Item_Id":"1023","Name":"Iron Sword of the Wolf","ATK":12.5,"Price":1200,"Grade":3},)";
    json.back() = ']';
    json += "}}";
    long sum = 0;
    Report("parsing a 5 MB answer and reading its rows",
           FastestMilliseconds(5,
                               [&] {
                                   JSONNode node;
                                   JSON::Parse(json, "a", node);
                                   JSONNode rows = node["rows"];
                                   for (int i = 0; i < rows.Count(); i++) sum += rows[i]["Price"].AsInt();
                               }),
           "ms", 100);
    Report("5 MB of game tables, parsed and read",
           FastestMilliseconds(5, [answer = TablesAnswer()] { GameDictionary::gameData(JSONNode::Parse(answer)); }),
           "ms", 100);
    if (sum == 42) std::puts("");  // uses the sum, so that the compiler does not leave the work out
}

// Measures the calculation of a hit with all its terms, and the text of its damage.
void Damage() {
    constexpr int times = 100000;
    constexpr double toMicroseconds = 1000. / times;
    double sum = 0;
    GameInformation::CriticalDamage = 1.5f;
    auto hit = [&](int i) {
        double attack =
            double(Random(900.f, 1100.f)) * (1 + double(GameInformation::PetAdditionalAttackDamageToPlayer));
        double defence = 100 + i % 50;
        bool isCritical = Random(0.f, 1.f) < .3f;
        double damage = GameFormulas::PlayerTotalDamage(attack, defence, isCritical);
        constexpr float skillFactor = 1.8f;
        constexpr int skillMethod = 1, stars = 3, monsterLevel = 63;
        damage = GameFormulas::SkillDamage(damage, skillFactor, skillMethod);
        damage = GameFormulas::MonsterSkillDamage(damage, "[Battle] Skill2", {});
        return GameFormulas::MissChanceDamagePetToMonster(stars, monsterLevel) ? 0 : damage;
    };
    auto rolls = [&] {
        for (int i = 0; i < times; i++) sum += hit(i);
    };
    Report("a damage roll with all its terms", FastestMilliseconds(5, rolls) * toMicroseconds, "us", 1);
    for (double number : {1234567., 5e90}) {
        auto texts = [&] {
            for (int i = 0; i < times; i++) sum += double(GameFormulas::DamageViewTypeTwo(number + i).size());
        };
        Report(("a big number formatted: " + GameFormulas::DamageViewTypeNotColor(number)).c_str(),
               FastestMilliseconds(5, texts) * toMicroseconds, "us", .5);
    }
    if (sum == 42) std::puts("");  // uses the sum, so that the compiler does not leave the work out
}

// --- A party of five with its monsters and companions, all in one room

// A connection that counts the bytes which it carries, with those that the network adds.
struct ByteCountingTransport : RoomTransport {
    static inline std::size_t carried = 0;
    static constexpr std::size_t messageOverhead = 8, packetOverhead = 40, packet = 520;
    explicit ByteCountingTransport(std::unique_ptr<RoomTransport> link) : link(std::move(link)) {}
    std::unique_ptr<RoomTransport> link;
    static void Count(const std::string& bytes) {
        carried += (bytes.size() + messageOverhead) * (packet + packetOverhead) / packet;
    }
    Link State() override { return link->State(); }
    void Send(const std::string& bytes, bool reliable) override {
        Count(bytes);
        link->Send(bytes, reliable);
    }
    bool Receive(std::string& bytes) override {
        bool hasCome = link->Receive(bytes);
        if (hasCome) Count(bytes);
        return hasCome;
    }
};

struct Fighter : Component, NetworkedComponent {  // sends as much as a stage's monster does
    int hp = 100000, tick = 0;
    bool fights = false;
    void WriteStream(Values& values) override {
        tick++;
        if (tick % 20 == 0) {
            fights = !fights;
            hp -= 250;
        }
        values = {PackRecord(hp, 0, 0, 0, 1), Vec3{float(tick) * .13f, -2.7f, 0}, fights, 1.5f, 2.f, 3.f, 4.f, 5.f};
        values.insert(values.end(), {std::string("Enemy"),
                                     std::string(fights ? "[Battle] Attack1" : "[Battle] Run"),
                                     1.f,
                                     true,
                                     3.f,
                                     false,
                                     std::string("empty"),
                                     false,
                                     0.f,
                                     false,
                                     false,
                                     0.f,
                                     false,
                                     std::string("empty"),
                                     false,
                                     0.f,
                                     std::string("empty"),
                                     false,
                                     1.f,
                                     0,
                                     true,
                                     true,
                                     1.f,
                                     .5f,
                                     float(tick % 20) * .1f,
                                     1});
    }
    void ReadStream(StreamReader& reader) override {
        reader.Next();  // its health
        node->SetPosition(reader.Next<Vec3>());
        while (reader.Next().index() != 0) continue;  // after the last value comes an empty one
    }
};

void PartyRoom() {
    constexpr int players = 5;
    constexpr int monsters = 30;
    constexpr int companions = 4;
    constexpr int seconds = 30;
    sandbox::RoomServerCore core;
    std::vector<std::unique_ptr<RoomClient>> clients;
    for (int i = 0; i < players; i++) {
        auto& client = *clients.emplace_back(std::make_unique<RoomClient>());
        client.SetTransportMaker([&](const std::string& address, int mtu) {
            return std::make_unique<ByteCountingTransport>(sandbox::LocalTransportMaker(core)(address, mtu));
        });
        client.make = [](const std::string& name) {
            Ref<Node> node = Node::Create(name);
            auto fighter = node->Add<Fighter>();
            node->Add<NetworkView>()->observed = {fighter};
            return node;
        };
        client.Connect("0.1");
        client.Poll();
        client.JoinOrCreate("stage", {});
        client.Poll();
        for (int k = 0; k < 1 + companions; k++) client.Instantiate("Friend", {});
    }
    for (int i = 0; i < monsters; i++) clients[0]->InstantiateRoomObject("Monster", {});
    double work = 0;
    auto run = [&](int frames) {
        for (int frame = 0; frame < frames; frame++) {
            double start = ProcessMilliseconds();
            for (auto& client : clients) client->Poll();
            work += ProcessMilliseconds() - start;
            Loop::Step();
        }
    };
    run(120);  // until all have met
    work = 0;
    ByteCountingTransport::carried = 0;
    run(seconds * 60);
    double millisecondsPerSecond = work / players / seconds, percentOfCore = millisecondsPerSecond / 10;
    Report("room of 5 with 50 others, a client", percentOfCore, "% of a core", 2);
    Report("the same, over the network", double(ByteCountingTransport::carried) / players / seconds / 1000, "kB/s", 30);
    clients.clear();
    Loop::Reset();
}

// Uses half a gigabyte for a moment, again and again. A virtual machine gives memory that nobody has used for two
// seconds back to the computer on which it runs, and takes fifty times as long to clear it when it comes again. That is
// not the game's work.
void KeepMemoryFetched(std::stop_token end) {
    constexpr std::size_t size = 512 * 1024 * 1024;
    while (!end.stop_requested()) {
        void* memory = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        madvise(memory, size, MADV_HUGEPAGE);
        madvise(memory, size, MADV_POPULATE_WRITE);
        munmap(memory, size);
        std::this_thread::sleep_for(std::chrono::seconds(1));
    }
}

// Measures the time from the start of this program to the first picture, and the memory that it has taken by then.
void FirstPicture() {
    double start = ProcessMilliseconds();
    OpenHiddenScreen();
    GameStart::Prepare();
    Scenes::Load("TitleScreenVersion2");
    Loop::Run(2);
    Painter painter;
    painter.SetView(Screen::UnitsToPixelsTransform());
    SceneView::Paint(painter);
    Screen::Show(painter);
    rusage about{};
    getrusage(RUSAGE_SELF, &about);
    Report("start to the first picture", (ProcessMilliseconds() - start) / 1000, "s", .3);
    Report("memory then", double(about.ru_maxrss) / 1024, "MB", 200);
}

// Measures a whole start in real time, until the title asks for a tap. The servers run in another process.
void ReachTitle(const std::string& name, double goal, const std::string& data, const std::string& servers) {
    using Clock = std::chrono::steady_clock;
    auto start = Clock::now();
    auto passed = [start] { return std::chrono::duration<double>(Clock::now() - start).count(); };
    PrintOnlyErrors();
    Files::SetDataFolder(data);
    GameStart::Prepare();
    GameStart::UseServers(servers);
    Scenes::Load("TitleScreenVersion2");
    OpenHiddenScreen();
    SceneView::Start();
    Loop::SetClock(passed);
    double last = 0;
    while (!Node::FindActive("tapToFadeIn") && passed() < 60) {
        double now = passed();
        Loop::Advance(now - last);
        last = now;
        std::this_thread::sleep_for(std::chrono::duration<double>(now + 1.0 / 60 - passed()));
    }
    Report(name.c_str(), passed(), "s", goal);
}

void Starts(const std::string& program) {
    char folder[] = "/tmp/startsXXXXXX";
    std::string data = mkdtemp(folder), servers = data + "/servers";
    pid_t world = fork();
    if (world == 0) {
        sandbox::Sandbox own("");
        Files::Write(servers, "web " + own.WebAddress() + "\nrooms " + own.rooms.Address() + "\n");
        while (getppid() != 1) own.Poll(2);
        _exit(0);
    }
    while (!Files::Read(servers) && waitpid(world, nullptr, WNOHANG) == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    for (const char* which : {"first", "next"})
        std::system((program + " " + which + " " + data + "/player " + servers).c_str());
    kill(world, SIGTERM);
    waitpid(world, nullptr, 0);
    std::filesystem::remove_all(data);
}

void EveryTemplate() {
    PrintOnlyErrors();
    double start = ProcessMilliseconds();
    int count = 0;
    for (const char* kind : {"panel", "object", "scene"})
        for (auto& name : Templates::Names(kind)) {
            Ref<Node> pattern = Templates::Find(name);
            pattern->SetActive(false);  // so that its code does not run, because there is no game around it
            pattern->Copy()->DestroyNow();
            count++;
        }
    Loop::Step();
    Report(("opening all " + std::to_string(count) + " templates and scenes once").c_str(),
           (ProcessMilliseconds() - start) / 1000, "s", 3);
    Templates::Clear();
    Loop::Reset();
}

// The game with servers of its own, from the title on. Its clock runs as fast as the work allows.
class GameWithServers {
public:
    // How long the servers have worked on the game's thread, in milliseconds. In play, they run in another process.
    static inline double serversWork = 0;

    GameWithServers() {
        Files::SetDataFolder(mkdtemp(folder.data()));
        GameStart::UseServers(servers.WebAddress(), servers.rooms.Address());
        PrintOnlyErrors();
        GameStart::Prepare();
        Scenes::Load("TitleScreenVersion2");
    }
    ~GameWithServers() {
        LeaveServers();
        Http::SetLocalAnswerer({});
        Loop::Reset();
        std::filesystem::remove_all(folder);
    }
    void PlayAs(const char* name) {  // a sample player, see SamplePlayers.h
        Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf(name));
        Hands::SignInAsGuest();
        Hands::Tap("StartButton");
        Hands::WaitForScene("Lobby");
    }
    // Ends the servers' work, so that it does not count. Each request fails at once from then on.
    void LeaveServers() {
        Loop::Off(poll);
        EventClient::Game().Close();
        Http::SetLocalAnswerer([](const HttpRequest&, HttpAnswer& answer) {
            answer.error = "nobody is there";
            return true;
        });
    }

private:
    std::string folder = "/tmp/benchXXXXXX";
    sandbox::Sandbox servers{""};
    int poll = Loop::On(Loop::Phase::Receive, [&] {
        double start = ThreadMilliseconds();
        servers.Poll();
        serversWork += ThreadMilliseconds() - start;
    });
};

void EnterStage() {
    Hands::Tap("Adventure");
    Hands::Tap("Stage0");
    Hands::WaitToSee("startObject");
    Hands::Tap("startObject");
}

// Measures the game's own work between a start button and play, without the time that the loading bar takes.
void MeasureStartOfPlay() {
    GameWithServers world;
    Hands::SignInAsGuest();
    Hands::MakeCharacter("Marigold");
    constexpr double goal = .25;
    double start = ProcessMilliseconds();
    Hands::WaitForScene("Lobby");
    Report("start button to the village, beside the bar", (ProcessMilliseconds() - start) / 1000, "s", goal);

    Hands::WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    EnterStage();
    start = ProcessMilliseconds();
    Hands::WaitForWave();
    Report("a stage's start button to the first wave, the same", (ProcessMilliseconds() - start) / 1000, "s", goal);
}

// Measures how long the game's thread works for each frame, with its drawing. The graphics card's work does not count,
// as the processor does it on a machine without one.
class Frames {
public:
    Frames() {
        OpenHiddenScreen();
        // Code that works for a limited time in a frame must see the time pass.
        Loop::SetClock([this] {
            std::chrono::duration<double> inFrame = std::chrono::steady_clock::now() - shown;
            return double(drawn) / Time::frameRate + inFrame.count();
        });
    }
    ~Frames() {
        Loop::Off(drawing);
        Loop::SetClock({});
    }
    void Begin() { all.clear(); }
    void Tell(const char* name, double goal, std::string_view scene = "") {
        std::erase_if(all, [&](auto& frame) { return !frame.where.starts_with(scene); });
        if (all.empty()) Fail(std::string("no frame was drawn: ") + name);
        std::sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.took > b.took; });
        Report(name, all[0].took, "ms", goal);
        for (std::size_t i = 0; i < 5 && std::getenv("DETAILS"); i++)
            std::printf("  %6.1f ms in %s\n", all[i].took, all[i].where.c_str());
    }

private:
    static double Own() { return ThreadMilliseconds() - GameWithServers::serversWork; }
    struct Frame {
        double took;
        std::string where;
    };
    std::vector<Frame> all;
    double begun = Own();
    std::chrono::steady_clock::time_point shown = std::chrono::steady_clock::now();
    long drawn = 0;
    int drawing = Loop::On(Loop::Phase::Draw, [this] {
        SceneView::ShowFrame();
        drawn++;
        all.push_back(
            {Own() - begun, Scenes::Active() + ", second " + std::to_string(int(Time::RealSecondsSinceStart()))});
        Screen::WaitUntilDrawn();
        begun = Own();
        shown = std::chrono::steady_clock::now();
    });
};

// Measures the first minute from its second frame on: title, characters, loading, village.
void FirstMinute() {
    Frames frames;
    GameWithServers world;
    Loop::Step();
    frames.Begin();
    Hands::SignInAsGuest();
    Hands::MakeCharacter("Marigold");
    Hands::WaitForScene("Lobby");
    while (Time::RealSecondsSinceStart() < 60) Loop::Step();
    frames.Tell("longest frame of the first minute", 22);
}

// Measures the first stage on auto play, until its rewards are shown.
void FirstStage() {
    // This is made before the title, so that what the graphics card does only once does not count for the stage.
    Frames frames;
    GameWithServers world;
    Hands::patience = 600;
    world.PlayAs("newcomer");
    Hands::WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    Loop::Run(10);
    frames.Tell("the village's first picture", 16, "Lobby");
    frames.Begin();
    EnterStage();
    Hands::WaitForWave();
    frames.Tell("the frame in which a stage is built", 16, "LoadingScreen");
    frames.Begin();
    Hands::Tap("autoPlayOnButton");
    Hands::WaitToSee("buttonContainer");
    frames.Tell("longest frame from the first wave to the reward", 16);
}

// Fills the stage with so many fighters, made as in play, and lets nobody fall.
void GatherFighters(ForestGenerator& stage, int monsters, int companions) {
    for (int wave = 0; stage.AllEnemyPool.Count() < monsters; wave++)
        stage.StartTask(EnemySpawn::enemySpawn()->CheckMaxSpawnCount(wave % 4));
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    while (Pet_ControlEvent::AllOnField().Count() < companions)
        for (int slot = 0; slot < team.Count(); slot++)
            if (team[slot].petItemData->itemID) stage.PetSummon(team[slot].petItemData, slot);
    Loop::Step();
    constexpr double forever = 1e15;
    GameInformation::CurHp = GameInformation::MaxHp = forever;
    for (auto& one : stage.AllEnemyPool) {
        auto info = one->GetInChildren<EnemyInfo>();
        info->tempEnemyHp = info->origEnemyHp = forever;
    }
    for (auto* one : Pet_ControlEvent::AllOnField())
        one->thisPetInfo->tempPetHp = one->thisPetInfo->origPetHp = forever;
}

// Measures the heaviest fight: thirty monsters of a late stage and twenty companions, `scale` times as many of both.
void Fight(int scale, const char* yardstick, double goal) {
    OpenHiddenScreen();  // only with an open screen does a stage prepare its pictures
    GameWithServers world;
    world.PlayAs("rich");
    Hands::WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    GameInformation::StageAvailable = GameInformation::MaxStageAvailable() - 1;
    WorldMapStartScreen::WorldMapStartFunction();
    Hands::WaitForWave();
    GameInformation::SetisAutoPlay(true);
    GameInformation::BuffValue = [](std::string_view) { return 1.; };  // as if the triple speed had been bought
    GameInformation::SetForestSpeedMultiplier(SpeedType::X3);

    auto stage = GeneratorParent::forestGenerator;
    GatherFighters(*stage, 30 * scale, 20 * scale);
    Loop::Run(60);  // until all requests are answered
    world.LeaveServers();
    Painter painter;
    std::vector<double> times;
    for (int i = 0; i < 3000 / scale; i++) {
        if (i % 60 == 0) {
            // Otherwise the failed requests would stop the fight, or cover it with "Connecting...".
            constexpr int connecting = 2;
            WWWUtility::AbandonOpenRequests();
            UIScreenManager::Instance()->BackLoadingScreen(connecting);
        }
        double start = ProcessMilliseconds();
        Loop::Step();
        painter.Clear();
        painter.SetView(Screen::UnitsToPixelsTransform());
        SceneView::Paint(painter);
        times.push_back(ProcessMilliseconds() - start);
    }
    constexpr int warmingUp = 120;
    times.erase(times.begin(), times.begin() + warmingUp);
    std::sort(times.begin(), times.end());
    double median = times[times.size() / 2];
    std::string name = "heaviest fight x" + std::to_string(scale);
    Report((name + ", median frame").c_str(), median, "ms", goal);
    Report((name + ", longest frame").c_str(), times.back(), "ms", 33);
    if (const char* plain = std::getenv(yardstick))
        std::printf("%s ratio %.1f (goal 3)\n", name.c_str(), median / std::atof(plain));
    if (std::getenv("DETAILS"))
        std::printf("  %d monsters, %d companions, %zu quads in %zu batches\n", stage->AllEnemyPool.Count(),
                    Pet_ControlEvent::AllOnField().Count(), painter.vertices.size() / 4, painter.batches.size());
}

// Measures how long a bag with 400 weapons takes from the tap to the painted picture, without the graphics card.
void Bag() {
    OpenHiddenScreen();
    GameWithServers world;
    world.PlayAs("rich");
    Loop::Run(120);
    auto screens = UIScreenManager::Instance();
    auto& bags = InventoryDataHandler::Instance();
    GameInformation::Weapon_UnlockInventory_Count = 400;
    auto kept = bags.weaponInventorySlot[0];
    bags.InitializeWeaponTab();
    for (int i = 0; i < bags.weaponInventorySlot.Count(); i++) {
        auto& weapon = bags.weaponInventorySlot[i] = kept.Clone();
        weapon->itemID = 1000000 + i;
        weapon->slotIndex = i;
    }
    auto frame = [] {
        Loop::Step();
        Painter painter;
        painter.SetView(Screen::UnitsToPixelsTransform());
        SceneView::Paint(painter);
    };
    double opening = 1e9, turning = 1e9;
    for (int i = 0; i < 10; i++) {
        opening = std::min(opening, FastestMilliseconds(1, [&] {
                               screens->Show("InventorySystemPanel");
                               frame();
                           }));
        turning = std::min(turning, FastestMilliseconds(1, [&] {
                               screens->CallScreen("InventorySystemPanel", "OnRightArrowButtonClick");
                               frame();
                           }));
        screens->AllBack();
        Loop::Run(10);
    }
    Report("opening the bag with 400 weapons", opening, "ms", 16);
    Report("turning its page", turning, "ms", 4);
}

// Measures whether a night of play fills the memory: returning to the village must not leave more pictures behind.
void MeasureReturnToVillage() {
    OpenHiddenScreen();
    int drawing = Loop::On(Loop::Phase::Draw, SceneView::ShowFrame);
    {
        GameWithServers world;
        Hands::SignInAsGuest();
        Hands::MakeCharacter("Marigold");
        Hands::WaitForScene("Lobby");
        std::ptrdiff_t after[12];
        for (auto& pages : after) {
            Hands::WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
            Loop::Run(120);
            pages = std::count_if(Pages::All().begin(), Pages::All().end(), [](auto& page) { return !page.free; });
            Ways::To("Lobby");
            Hands::WaitForScene("LoadingScreen");
            Hands::WaitForScene("Lobby");
        }
        Report("picture pages that ten more returns to the village add", double(after[11] - after[1]), "", 0);
    }
    Loop::Off(drawing);
}

// Each of these needs a process of its own.
const struct {
    const char* name;
    void (*measure)();
} parts[] = {
    {"start",
     [] {
         FirstPicture();
         EveryTemplate();
     }},
    {"play", MeasureStartOfPlay},
    {"minute", FirstMinute},
    {"stage", FirstStage},
    {"returns", MeasureReturnToVillage},
    {"bag", Bag},
    {"fight", [] { Fight(1, "YARDSTICK1", .45); }},
    {"crowd", [] { Fight(4, "YARDSTICK4", 2.6); }},
};

}  // namespace

int main(int count, char** words) {
    KeepMemoryReady();  // as the game does
    std::string program = words[0], asked = count > 1 ? words[1] : "";
    if (asked == "first" || asked == "next") {  // called by `Starts`
        std::string data = words[2], servers = words[3];
        if (asked == "first")
            ReachTitle("first start, until the title asks for a tap", 5, data, servers);
        else
            ReachTitle("next start", 1, data, servers);
    }
    for (auto& part : parts)
        if (asked == part.name) part.measure();
    if (!asked.empty()) return 0;
    {
        std::jthread fetching(KeepMemoryFetched);
        std::this_thread::sleep_for(std::chrono::seconds(3));  // until it has fetched the memory for the first time
        for (auto& part : parts) std::system((program + " " + part.name).c_str());
    }
    Starts(program);
    Tasks10000();
    OpenPanel();
    Data();
    Damage();
    PartyRoom();
}
