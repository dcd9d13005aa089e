// Two games in processes of their own talk in the village, meet in the arena, found a party, win the first stage
// together although their servers fall in the middle of it, win it again, go home, and win the day's dungeon:
//   together [PICTURES]
// Prints what each has seen; ends with 1 if they do not agree.
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <sstream>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/Hands.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/hub/Portal.h"
#include "game/flow/hub/people/SpeechBubble.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/social/channels/HubChannels.h"
#include "game/social/chat/ChatUI.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/Sandbox.h"
#include "tools/GameProcess.h"

using namespace GameInformation;
using namespace Hands;

static constexpr const char* names[] = {"Marigold", "Bramble"};

static std::string pictures;  // the folder for pictures; "" for none
static void SavePicture(const char* moment) {
    if (!pictures.empty()) SceneView::Capture(pictures + "/" + FinalUsername + "-" + moment + ".png");
}

static int CountChatLines(const std::string& words, int tab = ChatUI::Normal) {
    const auto lines = ChatUI::Instance().Lines(tab);
    return int(std::ranges::count(lines, words, &ChatMessage::Message));
}
static void Say(const std::string& words, int tab = ChatUI::Normal) {
    if (!ChatUI::Instance().Say(tab, words)) Fail("The line \"" + words + "\" was not sent.");
}
static bool HasSpeechBubble(const std::string& words) {  // whether somebody has a speech bubble with these words
    for (auto& bubble : Node::FindComponents<SpeechBubble>())
        if (bubble->chatWindow->Active() && bubble->chatLabel->text == words) return true;
    return false;
}
static void SwitchChannel(int channel) {
    Tap("showHUDToggle");
    Tap("Channels");
    Tap("Row" + std::to_string(channel - 1));
    Tap("YesButton");
    WaitFor("the other channel", [&] { return currentChannel.ends_with("Channel" + std::to_string(channel)); });
}

static bool IsAlone() { return RoomClient::Game().GetRoom() && RoomClient::Game().Players().size() == 1; }
static bool IsTogether() { return RoomClient::Game().GetRoom() && RoomClient::Game().Players().size() == 2; }

// The players tell each other by files in `folder` how far they are.
static void WaitForFile(const std::string& what, const std::string& file) {
    WaitFor(what, [&] { return std::filesystem::exists(file); });
}

static void BlockOther(const std::string& own, const std::string& other, const std::string& folder) {
    Tap("ChatButton");
    Tap("More");
    Tap("BlockNameText");
    Input::Type(other);
    Tap("Block");
    Tap("YesButton");
    Tap("OkayButton");
    Files::Write(folder + "/blocked", "");
    WaitForFile("the other's words", folder + "/said");
    Loop::Run(60);
    if (CountChatLines("Can you hear me?") || CountChatLines(other + " is here.")) Fail("Who is blocked is heard.");
    WaitFor("the other's farewell", IsAlone);
    WaitFor("one in each of the first two channels", [] {
        auto all = HubChannels::All();
        return std::ranges::all_of(all, [](auto& one) { return one.players == (one.number <= 2); });
    });
    Files::Write(folder + "/counted", "");
    WaitFor("the other back in the village", IsTogether);
    LeavePlay::Go(LeavePlay::To::Characters);
    WaitForScene("CharacterSelect");
    WaitForCharacterSelect();
    Tap("StartButton");
    GameProcess::WaitForVillage();
    WaitFor("the other once more", IsTogether);
    Files::Write(folder + "/again", "");
    bool seen = false;
    WaitFor("the other's last words", [&] {
        seen |= HasSpeechBubble("And now?");
        return std::filesystem::exists(folder + "/saidAgain");
    });
    Loop::Run(60);
    if (seen || CountChatLines("Can you hear me?") || CountChatLines("And now?"))
        Fail("Who is blocked is heard after signing in.");
    WaitFor("the own line of before", [&] { return CountChatLines(own + " is here.") == 1; });
}

static void SpeakWhileBlocked(const std::string& folder) {
    WaitForFile("the block", folder + "/blocked");
    Say("Can you hear me?");
    WaitFor("the own line", [] { return CountChatLines("Can you hear me?") == 1; });
    Files::Write(folder + "/said", "");
    SwitchChannel(2);
    WaitFor("the empty village", IsAlone);
    WaitForFile("the other's count", folder + "/counted");
    Loop::Run(60);
    SwitchChannel(1);
    WaitForFile("the other, who has signed in again", folder + "/again");
    WaitFor("the other in the village", IsTogether);
    Say("And now?");
    WaitFor("the own bubble", [] { return HasSpeechBubble("And now?"); });
    Loop::Run(60);
    Files::Write(folder + "/saidAgain", "");
}

// Each line must arrive once, with a speech bubble, and a whisper only at its receiver. Players who are blocked, or in
// another channel, must not be heard.
static void Talk(bool first, const std::string& folder) {
    std::string own = FinalUsername, other = names[first ? 1 : 0];
    WaitFor("the other in the village", IsTogether);
    Loop::Run(60);
    Say(own + " is here.");
    WaitFor("the other's bubble", [&] { return HasSpeechBubble(other + " is here."); });
    SavePicture("talk");
    WaitFor("the other's line",
            [&] { return CountChatLines(other + " is here.") == 1 && CountChatLines(own + " is here.") == 1; });
    if (first) Say(other + "#Psst!", ChatUI::Whisper);
    std::string whisper = first ? "@" + other + " Psst!" : "Psst!";
    WaitFor("the whisper", [&] { return CountChatLines(whisper, ChatUI::Whisper) == 1; });
    if (first)
        BlockOther(own, other, folder);
    else
        SpeakWhileBlocked(folder);
}

// A player who searches alone for two seconds gets a computer opponent. So the second player is ready before the first
// one begins to search.
static std::string MeetInTheArena(bool first, const std::string& folder) {
    std::string ready = folder + "/ready", searches = folder + "/searches";
    Tap("showHUDToggle");
    Tap("Arena");
    WaitForScene("ArenaLobby");
    Tap("yellowBanner");
    WaitFor("the own record", [] { return ArenaStaticData::ArenaFreeTicketCount > 0; });
    if (!first) Files::Write(ready, "");
    WaitFor("the other at the arena", [&] { return std::filesystem::exists(first ? ready : searches); });
    Tap("Match");
    if (first) Files::Write(searches, "");
    WaitForScene("ArenaField");
    WaitFor("the other on the field", [] { return RoomClient::Game().Players().size() == 2; });
    WaitFor("the start", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    SetisAutoPlay(true);
    Loop::Run(300);
    SavePicture("arena");
    WaitToSee("ArenaClearScreen");
    SetisAutoPlay(false);
    std::string seen = ArenaStaticData::arenaEnemyName + (ArenaHandler::judg == 1 ? " lost" : " won");
    Tap("Exit");
    WaitForScene("ArenaLobby");
    Tap("BackButton");
    return seen;
}

static void FormParty(bool leads) {
    auto& party = PartyManager::Instance();
    if (!leads) {
        WaitFor("an invitation", [&] { return !party.inviteDatas.empty(); });
        party.EmitInviteOk();
        return WaitFor("the party", [] { return PartyManager::IsInParty(); });
    }
    party.EmitCreate("Foxes", 0, 0, "", 2);
    WaitFor("the party", [] { return PartyManager::IsLeader(); });
    int frames = 0;
    WaitFor("the other member", [&] {
        if (frames % 300 == 0) party.EmitInvite(names[1]);
        frames++;
        return party.myParty->members.Count() == 2;
    });
    UIScreenManager::Instance()->AllBack();
}

static void WinTheStage(bool leads, const std::string& folder) {
    if (leads) Portal::PartyCheckAndGoToWorld();
    WaitForScene("WorldMap");
    Loop::Run(120);
    SavePicture("map");
    if (leads) {
        StageAvailable = 0;
        PlayerRequiredStamina = 1;
        WorldMapStartScreen::WorldMapStartFunction();
    }
    WaitForScene("Forest");
    WaitFor("the other in the room", [] { return !Here::Waiting() && RoomClient::Game().Players().size() == 2; });
    WaitForWave();
    Files::Write(folder + "/fights" + FinalUsername, "");
    SetisAutoPlay(true);
    Loop::Run(200);
    SavePicture("fight");
    patience = 200;
    WaitFor("the stage's end", [] { return CurHp < 1 || GeneratorParent::forestGenerator->isIncreaseExp; });
}

// The leader's game stands still while the result is shown, until the other player is the room's master. Then both
// fight the stage again.
static void RepeatStage(bool leads) {
    constexpr useconds_t untilAnotherLeads = 3'200'000;
    if (leads) {
        WaitToSee("buttonContainer");
        usleep(untilAnotherLeads);
        Tap("DropSystemPanel/Again");
    }
    WaitForScene("LoadingScreen");
    WaitForScene("Forest");
    WaitFor("the other once more", [] { return !Here::Waiting() && RoomClient::Game().Players().size() == 2; });
    WaitForWave();
    Loop::Run(60);
    if (monsterNeedTokill < 1 || GeneratorParent::forestGenerator->isIncreaseExp) Fail("It is won without a fight.");
    WaitFor("the next end", [] { return CurHp < 1 || GeneratorParent::forestGenerator->isIncreaseExp; });
}

// The leader's game pays for both players, and takes the other one into the dungeon and home again.
static void WinTheDungeon(bool leads) {
    if (leads) {
        WaitToSee("buttonContainer");
        Tap("Village");
    }
    GameProcess::WaitForVillage();
    if (leads) {
        Loop::Run(120);
        Tap("Dungeons");
        Tap("DungeonSelectPanel/event_daily");
        Tap("DailyDungeonStartPanel/Start");
    }
    WaitForScene("Forest");
    WaitFor("the other in the dungeon", [] { return !Here::Waiting() && RoomClient::Game().Players().size() == 2; });
    WaitForWave();
    CurHp = MaxHp = 1e7;
    Loop::Run(240);
    SavePicture("dungeon");
    auto& stage = *GeneratorParent::forestGenerator;
    auto strikeAll = [&] {
        for (auto& root : List<Ref<Node>>(stage.AllEnemyPool)) {
            if (!root) continue;
            if (auto info = root->Child(0)->Get<EnemyInfo>()) info->EnemyTakeDamage(1e9, 1, 0);
        }
    };
    WaitFor("the dungeon's end", [&] {
        if (leads) strikeAll();
        return Node::FindActive("DailyDungeonClearPanel") != nullptr;
    });
    Loop::Run(180);
    SavePicture("reward");
    if (leads) Tap("DailyDungeonClearPanel/confirmButton");
    GameProcess::WaitForVillage();
}

static int Play(int player, const std::string& folder, const std::string& web, const std::string& rooms) {
    if (!pictures.empty()) picture = pictures + "/" + names[player] + "-stuck.png";
    std::string own = folder + "/" + names[player];
    GameProcess::Begin(own, web, rooms);
    bool leads = player == 0;
    bool good = Guard(names[player], [&] {
        RestartGame();
        SignInAsGuest();
        MakeCharacter(names[player]);
        GameProcess::WaitForVillage();
        Talk(leads, folder);
        std::string met = MeetInTheArena(leads, folder);
        GameProcess::WaitForVillage();
        FormParty(leads);
        Loop::Run(60);
        SavePicture("village");
        WinTheStage(leads, folder);
        Loop::Run(120);  // so that the other game hears of the end
        SavePicture("end");
        std::ostringstream stage;
        stage << "stage " << StageAvailable + 1 << ", " << monsterNeedTokill << " monsters left, "
              << GeneratorParent::forestGenerator->DieMonsterViewId.Count() << " fallen, "
              << (CurHp < 1 ? "lost" : "won");
        RepeatStage(leads);
        WinTheDungeon(leads);
        std::ofstream(own + "/result") << stage.str() << ", and the dungeon";
        std::ofstream(own + "/met") << met;
    });
    return good ? 0 : 1;
}

// The servers, in a process of their own. They are killed in the middle of the fight, and start again with the same
// data and addresses.
struct Servers {
    std::string folder, web = "127.0.0.1:0", rooms = web;
    pid_t program = 0;

    void Begin() {
        auto port = [](const std::string& address) { return std::atoi(address.c_str() + address.find(':') + 1); };
        std::string ready = folder + "/servers";
        std::filesystem::remove(ready);
        pid_t parent = getpid();
        program = fork();
        if (program == 0) {
            sandbox::Sandbox own(folder + "/world", port(web), port(rooms));
            Files::Write(ready, own.WebAddress() + " " + own.rooms.Address());
            while (getppid() == parent) own.Poll(1);
            _exit(0);
        }
        while (!std::filesystem::exists(ready)) usleep(5000);
        std::istringstream(Files::Read(ready).value_or("")) >> web >> rooms;
    }
    void End() {
        kill(program, SIGKILL);
        waitpid(program, nullptr, 0);
    }
};

static pid_t StartGame(int player, const char* program, const std::string& folder, const Servers& servers) {
    pid_t game = fork();
    if (game == 0) {
        std::string number = std::to_string(player);
        execl(program, program, number.c_str(), folder.c_str(), servers.web.c_str(), servers.rooms.c_str(),
              pictures.c_str(), nullptr);
        _exit(2);
    }
    return game;
}

// Prints what each player has seen. Returns whether both have won the same stage and met each other in the arena.
static bool PrintResults(const std::string& folder) {
    bool agree = true;
    std::string seen[2];
    int lost = 0;
    for (int player = 0; player < 2; player++) {
        std::string own = folder + "/" + names[player];
        seen[player] = Files::Read(own + "/result").value_or("nothing");
        std::string met = Files::Read(own + "/met").value_or("nobody");
        std::cout << names[player] << ": " << seen[player] << "; in the arena " << met << "\n";
        agree &= met.starts_with(names[1 - player]);
        lost += met.ends_with("lost");
    }
    // If both players fall at once, both may see the other one win. But they must not both see the other one lose.
    return agree && lost < 2 && seen[0] == seen[1] && seen[0].find("won") != std::string::npos;
}

int main(int count, char** words) {
    if (count == 6) {  // called by `StartGame`, as the game of one player
        pictures = words[5];
        return Play(std::atoi(words[1]), words[2], words[3], words[4]);
    }
    if (count == 2) {
        pictures = words[1];
        std::filesystem::create_directories(pictures);
    }
    char folder[] = "/tmp/togetherXXXXXX";
    mkdtemp(folder);
    Servers servers{folder};
    servers.Begin();
    std::vector<pid_t> playing;
    for (int player = 0; player < 2; player++) playing.push_back(StartGame(player, words[0], folder, servers));
    bool failed = false, haveServersFallen = false;
    while (!playing.empty()) {
        usleep(10000);
        std::erase_if(playing, [&](pid_t game) {
            int status = 0;
            bool over = waitpid(game, &status, WNOHANG) > 0;
            failed |= over && status != 0;
            return over;
        });
        bool doBothFight = true;
        for (auto* name : names) doBothFight &= std::filesystem::exists(std::string(folder) + "/fights" + name);
        if (doBothFight && !haveServersFallen) {
            haveServersFallen = true;
            servers.End();
            servers.Begin();
        }
    }
    servers.End();
    bool agree = PrintResults(folder);
    std::filesystem::remove_all(folder);
    return failed || !haveServersFallen || !agree;
}
