// The servers get random and forged requests, run on a full disk, and are killed at any moment.
#include <netinet/in.h>
#include <sqlite3.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <csignal>
#include <filesystem>
#include <random>
#include <thread>

#include "engine/data/Files.h"
#include "engine/net/Http.h"
#include "sandbox/World_test.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/multiplayer/Parties.h"
#include "sandbox/social/Guilds.h"

using namespace engine;
using namespace sandbox;
namespace fs = std::filesystem;

// Names for random form fields: each text that is the first argument of a call in the scripts. All fields that they
// read are among them.
static std::vector<std::string> FieldNames() {
    std::set<std::string> names;
    for (auto& file : fs::recursive_directory_iterator(Files::ContentFolder() + "/../sandbox")) {
        if (file.path().extension() != ".cpp") continue;
        std::string text = Files::Read(file.path().string()).value_or("");
        for (std::size_t at = 0; (at = text.find("(\"", at)) != text.npos;) {
            std::size_t end = text.find('"', at += 2);
            std::string name = text.substr(at, end - at);
            if (!name.empty() && name.size() < 40 && name.find_first_of("/\\%.") == name.npos) names.insert(name);
        }
    }
    return {names.begin(), names.end()};
}

TEST(Scripts, TakeWhateverIsSent) {
    Sandbox world("");
    auto watcher = SetLogWatcher([](bool, std::string_view) { return true; });
    auto fields = FieldNames();
    ASSERT_GT(fields.size(), 100u);
    std::mt19937 random(5);
    auto pick = [&](auto& from) { return from[random() % std::size(from)]; };
    const char* odd[] = {"",      "0",        "-1", "2147483647", "-2147483648", "99999999999999999999",
                         "nan",   "1e308",    "-5", "1,2",        "1:2",         "1@2,3@-4",
                         "'; --", "\xff\xfe", "[]", "{\"a\":1}"};
    auto purse = [&](const Account& account) {
        auto character = *Players::Find(world.store, account, account.place);
        return std::pair(character.gold, character.gems);
    };
    std::optional<Account> known;
    int asked = 0;
    for (auto& path : GameServer::Paths())
        for (int attempt = 0; attempt < 2; attempt++) {
            constexpr int before = 20;  // requests before the next account is created, which is slow
            if (known) known = world.store.Get<Account>(known->id);
            if (!known || asked++ % before == 0 || !Players::Find(world.store, *known, known->place))
                known = SamplePlayers::CreateAccount(world.store, SamplePlayers::DeviceIdOf("rich"));
            Account account = *known;
            WebRequest request{"POST", path, {{"uuid", Players::NewUuid(world.store, account)}}};
            std::string sent;
            for (auto& name : fields) {
                if (name == "uuid") continue;
                std::string value = random() % 3 ? std::to_string(random() % 900) : pick(odd);
                request.fields.emplace_back(name, value);
            }
            SCOPED_TRACE(path);
            try {
                world.game.Answer(request);
            } catch (const std::exception&) {  // the script's changes were undone, and a game would get an error
            }
            if (!world.store.Get<Account>(account.id) || !Players::Find(world.store, account, account.place)) continue;
            auto [gold, gems] = purse(*world.store.Get<Account>(account.id));
            EXPECT_GE(gold, 0);
            EXPECT_GE(gems, 0);
        }
    SetLogWatcher(watcher);
}

namespace {

struct Hostile : OwnFolder, WithAnn {  // a manipulated game that is signed in as Ann
    struct Deaf : WebConnection {
        void Send(std::string) override {}
        void Close() override {}
    };
    std::shared_ptr<WebConnection> link = std::make_shared<Deaf>();

    Hostile() : WithAnn(path) {
        world.events.Open(link);
        Say("MY_NAME", {{"name", "Ann"}, {"uuid", account.uuid}});
    }
    void Say(const std::string& event, const Form& fields) {
        Json data = Json::Object();
        for (auto& [name, value] : fields) data[name] = value;
        link->onTextReceived("42[\"" + event + "\"," + data.Text() + "]");
    }
    std::set<std::string> Stored() {  // returns every record of the world
        std::set<std::string> all;
        auto keep = [](void* to, int, char** cells, char**) {
            static_cast<std::set<std::string>*>(to)->insert(std::string(cells[0]) + " " + cells[1] + " " + cells[2]);
            return 0;
        };
        sqlite3* file = nullptr;
        EXPECT_EQ(sqlite3_open((path + "/world.db").c_str(), &file), SQLITE_OK);
        EXPECT_EQ(sqlite3_exec(file, "SELECT kind, id, json FROM records", keep, &all, nullptr), SQLITE_OK);
        sqlite3_close(file);
        return all;
    }
};

}  // namespace

TEST_F(Hostile, GetsNothingForNothing) {
    constexpr int wheelCoin = 701;  // some buff has the same number
    std::string sword, spare;       // the sword lacks one upgrade
    With([&](Character& ann, Belongings& own) {
        ann.level = 12;
        ann.gold = 300'000;
        ann.gems = 20'000;
        ann.days = 1;
        Belongings::Add(world.store, own.materials, wheelCoin, 1);
        for (auto* id : {&sword, &spare}) {
            OwnedPiece& piece = own.pieces.emplace_back(Belongings::New<OwnedPiece>(world.store, 1));
            piece.upgrade = id == &sword ? Belongings::MaxUpgrades(piece) - 1 : 0;
            *id = std::to_string(piece.id);
        }
    });
    Guilds::Found(world.store, "Foxes", Ann());
    Parties::Of(world.events).FoundParty({.dungeonType = Party::cooperative}, "Ann");
    struct Request {
        const char* what;  // the path of a script, or the name of an event
        Form fields;
    };
    const Request requests[] = {
        {"LoadPlayerData_SP/Player_Basic/Character_UpgradeStat", {{"grade", "1"}, {"id", "1"}, {"currencyType", "3"}}},
        {"LoadPlayerData_SP/Player_Basic/Character_UpgradeStat", {{"grade", "1"}, {"id", "1"}, {"currencyType", "-1"}}},
        {"LoadPlayerData_SP/Player_Buff/renew_UseBlessedPotion", {{"Item_ID", std::to_string(wheelCoin)}}},
        {"Guild/PublicGold/renew_Donate_Guild_Gold", {{"target_Gold", "300000"}}},
        {"Username/renew_MaleUsername", {{"chargen", "1"}, {"username", "a,b,c+d"}}},
        {"Event/surveyCompleate", {{"data", "1@The fights"}}},
        {"Check/Check_Get_Diamond", {}},
        {"Guild/guildDiaDonation", {{"dia", "100"}}},
        {"ChaosGate/renew_ChaosGateStart", {}},
        {"ItemMall_SP/BuyItem/buyItemMulti", {{"prodIds", "24,61"}, {"counts", "1,29"}}},
        {"Generate_Items/Blacksmith/Generate_Equipment/Upgrade_Equipment_V2/new_Process_UpgradingEquipment",
         {{"inventoryType", "1"}, {"main", sword}, {"mat1", spare}, {"mat2", "999999999"}}},
        {"PARTY_COOPERATIVEMISSION", {{"action", "1"}, {"idx", "1"}, {"value", "Temple/1"}}},
        {"PARTY_COOPERATIVEMISSION_COMPLATE", {}},
        {"PARTY_COOPERATIVEMISSION_CHOICE", {{"id", "1"}}},
    };
    auto paths = GameServer::Paths();
    for (auto& [what, fields] : requests) {
        auto before = Stored();
        bool isScript = std::ranges::count(paths, what);
        EXPECT_TRUE(isScript || EventServer::Handlers().contains(what)) << what;
        if (isScript)
            Ask(what, "", fields);
        else
            Say(what, fields);
        std::vector<std::string> changed;
        std::ranges::set_symmetric_difference(Stored(), before, std::back_inserter(changed));
        EXPECT_EQ(changed, std::vector<std::string>()) << what;
    }
}

// The code of all files in this folder, without tests.
static std::string Sources(const std::string& house) {
    std::string all;
    for (auto& file : fs::recursive_directory_iterator(Files::ContentFolder() + "/../" + house))
        if (file.path().extension() == ".cpp" && !file.path().string().ends_with("_test.cpp"))
            all += Files::Read(file.path().string()).value_or("");
    return all;
}

// A game repeats a request whose answer was lost. The server recognises the repeated request by its number: `Ask` sends
// one, `WWWUtility::Post` does not. So no script that pays or gives something may be called by `Post`.
TEST(Scripts, WhatPaysOrGivesIsNotAskedForByABarePost) {
    std::string scripts = Sources("sandbox"), game = Sources("game");
    std::set<std::string> paying, bare;
    for (std::size_t at = 0; (at = scripts.find("\nSCRIPT(\"", at)) != scripts.npos;) {
        std::size_t end = scripts.find("\n}\n", at += 9);
        std::string body = scripts.substr(at, end - at);
        if (body.find("deal.SaveAndAnswer(") != body.npos || body.find("deal.Save(") != body.npos)
            paying.insert(body.substr(0, body.find('"')));
    }
    constexpr std::string_view post = "WWWUtility::Post(";
    for (std::size_t at = 0; (at = game.find(post, at)) != game.npos;) {
        at = game.find_first_not_of(" \n", at + post.size());
        if (game[at] == '"') bare.insert(game.substr(at + 1, game.find('"', at + 1) - at - 1));
    }
    bare.erase("Tutorial/TutorialGuide");  // the script itself pays for each lesson only once
    EXPECT_GT(paying.size(), 80u);
    EXPECT_GT(bare.size(), 30u);
    for (auto& path : bare) EXPECT_FALSE(paying.contains(path)) << path;
}

static int Connect(const Sandbox& world) {
    std::string address = world.WebAddress();
    sockaddr_in to{};
    to.sin_family = AF_INET;
    to.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    to.sin_port = htons(std::uint16_t(std::stoi(address.substr(address.find(':') + 1))));
    int link = socket(AF_INET, SOCK_STREAM, 0);
    return connect(link, reinterpret_cast<sockaddr*>(&to), sizeof to) == 0 ? link : -1;
}

TEST(Guests, WhoAnnouncesTooMuchIsNotWaitedFor) {
    Sandbox world("");
    int link = Connect(world);
    ASSERT_GE(link, 0);
    std::string_view start = "POST / HTTP/1.1\r\nHost: x\r\nContent-Length: 1000000\r\n\r\n";
    send(link, start.data(), start.size(), MSG_NOSIGNAL);
    char byte;
    ssize_t heard = -1;
    for (int i = 0; i < 500 && heard < 0; i++) {
        world.Poll(2);
        heard = recv(link, &byte, 1, MSG_DONTWAIT);
    }
    EXPECT_EQ(heard, 0) << "the line is closed";
    close(link);
}

TEST(Guests, WhoSendsWithoutEndHoldsUpNobody) {
    Sandbox world("");
    auto watcher = SetLogWatcher([](bool, std::string_view) { return false; });
    int link = Connect(world);
    ASSERT_GE(link, 0);
    auto say = [&](std::string_view bytes) { return send(link, bytes.data(), bytes.size(), MSG_NOSIGNAL); };
    say("GET /socket.io/ HTTP/1.1\r\nHost: x\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
        "Sec-WebSocket-Key: AAAAAAAAAAAAAAAAAAAAAA==\r\nSec-WebSocket-Version: 13\r\n\r\n");
    while (world.events.guests.empty()) world.Poll(1);
    std::atomic<bool> stop = false;
    std::thread guest([&] {
        std::string frames;
        for (int i = 0; i < 1000; i++)
            frames += std::string(
                "\x81\x8D\0\0\0\0"
                "42[\"NOTHING\"]",
                19);
        while (!stop && say(frames) > 0) continue;
    });
    std::thread clock([&] {
        std::this_thread::sleep_for(std::chrono::seconds(2));
        stop = true;
    });
    int turns = 0;
    while (!stop) {
        world.Poll(0);
        turns++;
    }
    EXPECT_EQ(world.events.guests.size(), 1u);  // the game that is still sending
    shutdown(link, SHUT_RDWR);
    clock.join();
    guest.join();
    close(link);
    SetLogWatcher(watcher);
    EXPECT_GT(turns, 10);
}

TEST(FullDisk, EndsNoServer) {
    OwnFolder folder;
    Sandbox world(folder.path);
    int errors = 0;
    auto watcher = SetLogWatcher([&](bool isError, std::string_view) {
        errors += isError;
        return false;
    });
    {
        FullDisk full;
        Parties::Of(world.events).FoundParty({.name = "Foxes"}, "Ann");
        EXPECT_NO_THROW(world.Poll(0));
    }
    SetLogWatcher(watcher);
    EXPECT_EQ(errors, 1);
    EXPECT_TRUE(Parties::Of(world.events).PartyOf("Ann"));
}

TEST(FullDisk, CostsNobodyAndIsForgottenOnceThereIsRoom) {
    constexpr const char* shield = "24";
    constexpr int price = 100;
    OwnFolder folder;
    Sandbox world(folder.path);
    std::string uuid = SignIn(world.store, "Ann");
    auto ann = [&] {
        Account account = *world.store.Get<Account>("Ann");
        return *Players::Find(world.store, account, 0);
    };
    Character rich = ann();
    sandbox::Begin(world.store, rich);
    rich.gems = 10 * price;
    Players::Save(world.store, *world.store.Get<Account>("Ann"), rich);
    int number = 0;
    auto buy = [&] {
        WebRequest request{"POST",
                           "ItemMall_SP/BuyItem/buyItem",
                           {{"uuid", uuid}, {"prodId", shield}, {"count", "1"}, {"request", std::to_string(number)}}};
        return JSONNode::Parse(world.game.Answer(request).body)["BuyNewItem"]["retCode"].AsInt();
    };
    for (int room : {0, 1000, 5000, 9000}) {  // the disk may become full at any point of a write
        {
            FullDisk full(fs::file_size(folder.path + "/world.db-wal") + rlim_t(room));
            for (int time = 0; time < 2; time++) {
                std::string why;
                try {
                    buy();
                } catch (const std::exception& failure) {
                    why = failure.what();
                }
                EXPECT_NE(why.find("disk"), why.npos) << room << ": " << why;
            }
        }
        EXPECT_EQ(buy(), 1) << room;
        EXPECT_EQ(ann().gems, 10 * price - ++number * price);
    }
}

namespace {

struct Fallible {  // the servers as a process of their own, and a game that repeats each request until it is answered
    std::string folder, addresses, web;
    pid_t program = 0;
    std::mt19937 random{7};
    int falls = 0, requests = 0;

    void Begin() {
        fs::remove(addresses);
        pid_t parent = getpid();
        program = fork();
        if (program == 0) {
            Sandbox own(folder);
            Files::Write(addresses, own.WebAddress());
            while (getppid() == parent) own.Poll(2);
            _exit(0);
        }
        for (int i = 0; i < 6000 && !(fs::exists(addresses)); i++) usleep(5000);
        web = Files::Read(addresses).value_or("");
    }
    void End() {
        kill(program, SIGKILL);
        waitpid(program, nullptr, 0);
    }
    JSONNode Ask(const std::string& script, const char* root, FormFields form) {
        form.emplace_back("request", std::to_string(++requests));
        while (true) {
            auto request = Http::Post("http://" + web + "/DatabasePhp_Divevuv/" + script + ".php", form, {5});
            bool falls = random() % 4 == 0;
            for (auto wait = random() % 40; !request->Done(); wait--) {
                if (falls && wait == 0) {
                    End();
                    this->falls++;
                    Begin();
                }
                Http::Poll(0);
                usleep(50);
            }
            if (request->Answer().error.empty()) return JSONNode::Parse(request->Answer().body)[root];
        }
    }
};

}  // namespace

TEST(Falls, LoseNothingThatWasAnsweredAndCountNothingTwice) {
    OwnFolder own;
    std::string folder = own.path;
    constexpr int gems = 1000000, shield = 24, price = 100;
    {
        Store store(folder + "/world/world.db");
        SignIn(store, "Ann");
        Account account = *store.Get<Account>("Ann");
        Character ann = *Players::Find(store, account, 0);
        sandbox::Begin(store, ann);
        ann.gems = gems;
        Players::Save(store, account, ann);
    }
    Fallible servers{folder + "/world", folder + "/addresses"};
    servers.Begin();
    int bought = 0, fights = 0;
    while (servers.falls < 12 && bought < 400) {
        std::string uuid =
            servers.Ask("Login/renew_PlayerLogin", "login", {{"emailid", "Ann"}, {"acctype", "Guest"}})["uuID"]
                .AsText();
        for (int i = 0; i < 3; i++) {
            JSONNode answer = servers.Ask("ItemMall_SP/BuyItem/buyItem", "BuyNewItem",
                                          {{"uuid", uuid}, {"prodId", std::to_string(shield)}, {"count", "1"}});
            ASSERT_EQ(answer["retCode"].AsInt(), 1) << answer.ToString();
            EXPECT_EQ(answer["diamond"].AsInt(), gems - ++bought * price);
        }
        JSONNode paid = servers.Ask("UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina",
                                    "CharacterUseStamina", {{"uuid", uuid}, {"stage", "0"}, {"use", "0"}});
        if (paid["retCode"].AsInt() != 1) continue;  // no stamina is left
        EXPECT_EQ(servers
                      .Ask("Generate_Items/DropSystem/renew_DropZone", "DropZone",
                           {{"uuid", uuid}, {"stage", "1"}})["retCode"]
                      .AsInt(),
                  1);
        fights++;
    }
    servers.End();
    EXPECT_GE(servers.falls, 12);
    EXPECT_GT(fights, 0);
    Store store(folder + "/world/world.db");
    Account account = *store.Get<Account>("Ann");
    EXPECT_EQ(Players::Find(store, account, 0)->gems, gems - bought * price);
}
