// Taps whatever is in reach:  monkey [SECONDS [SEED]] [as WHO] [full] [lost]
// The script tools/monkey explains these arguments.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <deque>
#include <filesystem>
#include <iostream>
#include <map>
#include <random>
#include <set>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/sound/AudioSource.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/Hands.h"
#include "game/Start.h"
#include "game/core/Game.h"
#include "game/core/text/Localization.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/SamplePlayers.h"
#include "tools/CompareBelongings.h"

namespace {

using Clock = std::chrono::steady_clock;

// The taps that lead from the village into each way to fight. Not all are open to every player.
struct Way {
    const char* name;
    List<std::string> taps;
};
const Way ways[] = {
    {"stage", {"Adventure", "Stage0", "startObject"}},
    {"gate", {"Dungeons", "chaosgate", "ChaosGateStartPanel/Start"}},
    {"day's dungeon", {"Dungeons", "event_daily", "DailyDungeonStartPanel/Start"}},
    {"armoury", {"Dungeons", "armoury", "EquipmentDungeonStartPanel/Start"}},
    {"temple", {"Dungeons", "DungeonSelectPanel/party_dungeon", "YesButton"}},
    {"tower", {"showHUDToggle", "Despair", "towerStartButton"}},
    {"territory", {"showHUDToggle", "Territory", "OccStage(Clone)", "stageEnterBtn"}},
    {"arena", {"showHUDToggle", "Arena", "yellowBanner", "Match"}},
    {"duel", {"showHUDToggle", "Duels", "aiVsAiButton", "Row0/Challenge", "Start"}},
    {"companions' duel", {"showHUDToggle", "Duels", "companionBrawlButton", "Row0/Challenge", "Start"}},
    {"teams' duel", {"showHUDToggle", "Duels", "pvpButton", "Row0/Challenge", "Start"}},
    {"mine", {"showHUDToggle", "Mine", "PortalPanel/Mine", "Work/Start"}},
    {"jungle", {"showHUDToggle", "Mine", "PortalPanel/Jungle", "Work/Start"}},
    {"raid", {"showHUDToggle", "Boss raid", "Gate5/button"}},
    {"single boss",
     {"showHUDToggle", "Boss raid", "BossRaidRoomListPanel/Team", "createButton", "BossRaidCreateTeam/Create",
      "BossRaidMatchingPanel/startButton"}},
};

// Widgets that lead back to the village. The first one in reach is tapped, so answers to questions come first.
const char* const wayHomeTaps[] = {"YesButton",   "NoButton",    "OkayButton",    "okButton",  "Go",
                                   "Leave",       "Village",     "confirmButton", "Exit",      "CloseButton",
                                   "BackButton",  "backButton",  "Back",          "Comic",     "m_Login_Toggle",
                                   "Accept",      "tapToFadeIn", "kakaoLoginBtn", "nameField", "OkButton",
                                   "StartButton", "Skip",        "Pause",         "Card0",     "Card1"};

class Monkey {
public:
    Monkey(const std::string& data, std::string name, std::string who, unsigned seed, int start, bool isLineBad)
        : servers(data + "/world"),
          dice(seed + unsigned(start)),
          name(std::move(name)),
          who(std::move(who)),
          isLineBad(isLineBad) {
        SeedRandom(seed + unsigned(start));
        Files::SetDataFolder(data);
        Sounds::Mute(true);
        GameStart::Prepare();
        GameStart::UseServers(servers.WebAddress(), servers.rooms.Address());
        // `RealSecondsSinceStart` adds up the lengths of the frames here. So the game's date does not depend on the
        // machine's clock.
        DateTime::SetClock([begin = DateTime::Of(2026, 12, 24, 12).AddSeconds(3600 * start)] {
            return begin.AddSeconds(Time::RealSecondsSinceStart());
        });
        Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
        SetLogWatcher([this](bool isError, std::string_view line) {
            if (isError) errors.insert(std::string(line));
            return isError;
        });
        std::filesystem::create_directories(pictures);
        Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf(this->who));
    }

    void FillBags() {
        auto account = sandbox::SamplePlayers::CreateAccount(servers.store, *Files::Read(Files::DataPath("device.id")));
        if (!account) return Fail("Nobody here is called " + who + ".");
        auto character = *sandbox::Players::Find(servers.store, *account, account->place);
        auto own = sandbox::Belongings::Of(servers.store, character);
        for (int bit = sandbox::WeaponBag; bit <= sandbox::CompanionBag; bit *= 2)
            own.Places(sandbox::BagBit(bit)) = std::max(1, own.Filled(sandbox::BagBit(bit)));
        own.Save(servers.store, character);
    }

    // Plays until `end`, until a tap has ended the game, or until there is no way back to the village.
    void Play(Clock::time_point end) {
        auto isOver = [&] { return Clock::now() > end || Loop::HasQuit(); };
        Hands::RestartGame();
        while (GoHome() && !isOver()) {
            CompareWithServers();
            if (Random(2)) GoToFight();
            for (int taps = 20 + Random(40); taps > 0 && !isOver() && IsInPlay(); taps--) TapSomething();
        }
    }

    void ReportTrouble(const std::string& what) {
        troubles++;
        std::cout << "\n" << what << "\n";
        for (auto& step : last) std::cout << "    " << step << "\n";
        std::string picture = Format("{0}/{1}-{2}.png", pictures, name, troubles);
        std::cout << "    then " << picture << std::endl;
        SceneView::Capture(picture);
    }

    int PrintSummary() const {
        std::cout << "\n" << name << ": " << taps << " taps on " << tapped.size() << " widgets; begun: ";
        for (auto& [fight, times] : startedFights) std::cout << fight << " (" << times << ") ";
        std::cout << "\n" << comparisons << " times purse and bags were the servers'; " << troubles << " troubles\n";
        return troubles > 0;
    }

private:
    int Random(int below) { return int(dice() % unsigned(below)); }
    bool OneIn(int times) { return Random(times) == 0; }

    static std::string Path(const Node& node) {
        Ref<Node> parent = node.Parent();
        return (parent && parent->name != "UiRoot" ? Path(*parent) + "/" : "") + node.name;
    }
    static bool InReach(Node& widget) {
        Vec2 at = SceneView::MiddleOnScreen(widget);
        if (at.x < 0 || at.y < 0 || at.x > 1280 || at.y > 720) return false;
        SceneView::Hit hit = SceneView::At(at);
        if (!hit.usable) return false;
        for (Ref<Node> node = hit.node; node; node = node->Parent())
            if (node.Get() == &widget) return true;
        return false;
    }
    static bool EndsTheGame(Node& widget) {
        auto question = Node::FindActive("messageLabel");
        return widget.name == "YesButton" && question &&
               question->Get<Text>()->text == Localization::Localize("Do you wish to exit the game?");
    }
    // A toggle that is on needs no tap. A text field is skipped half of the time, as it may be filled already.
    bool DecideToSkip(Node& widget) {
        auto toggle = widget.Get<Toggle>();
        return (toggle && toggle->isOn) || (widget.Get<InputField>() && Random(2));
    }
    static List<Ref<Node>> Touchable() {
        List<Ref<Node>> found;
        auto add = [&](auto& control) {
            if (control->node->Active() && InReach(*control->node)) found.Add(control->node);
        };
        for (auto& one : Node::FindComponents<Button>())
            if (one->interactable) add(one);
        for (auto& one : Node::FindComponents<Toggle>())
            if (one->interactable) add(one);
        for (auto& one : Node::FindComponents<InputField>()) add(one);
        return found;
    }
    static std::string Open() {
        std::string open;
        if (UIScreenManager::isInstance())
            for (auto& screen : UIScreenManager::Instance()->GetActiveScreenList())
                if (screen) open += (open.empty() ? "" : " ") + screen->ScreenName();
        return open;
    }
    static bool IsInPlay() {
        return Scenes::Active() != "CharacterSelect" && Scenes::Active() != "TitleScreenVersion2";
    }
    static bool InVillage() { return Scenes::Active() == "Lobby" && Open() == "LobbyHUDPanel"; }

    void Note(const std::string& step) {
        constexpr std::size_t most = 15;
        last.push_back(step);
        if (last.size() > most) last.pop_front();
    }
    void Pass(int frames) {
        constexpr unsigned longest = 60;  // seconds that a few frames may take
        alarm(longest);
        for (; frames > 0 && !Loop::HasQuit(); frames--) Loop::Step();
        alarm(0);
        std::string all;
        auto heard = std::exchange(errors, {});
        for (auto& line : heard)
            if (told.insert(line).second) all += (all.empty() ? "" : "\n") + line;
        if (!all.empty()) ReportTrouble(all);
    }

    void Tap(Ref<Node> widget) {
        auto asked = Node::FindActive("messageLabel");
        std::string path = Path(*widget);
        Note(Scenes::Active() + ": " + path + (asked ? "  (" + asked->Get<Text>()->text + ")" : ""));
        if (isLineBad && OneIn(5)) {
            servers.game.injectedFaults = {{"", sandbox::Fault::CutShort}};
            Note("    the next answer is lost");
        }
        if (isLineBad && OneIn(40)) {
            RoomClient::Game().Disconnect();
            Note("    the others' room is lost");
        }
        taps++;
        tapped[path]++;
        bool takesText = bool(widget->Get<InputField>());
        Vec2 at = SceneView::MiddleOnScreen(*widget);
        alarm(60);  // until `Pass` ends it
        Input::TapAt(at);
        if (OneIn(8)) Input::TapAt(at);
        if (takesText) Input::Type(Random(2) ? "12" : Format("Q{0}x", Random(1000)));
    }
    void TapSomething() {
        auto targets = Touchable();
        if (!OneIn(30)) std::erase_if(targets, [](auto& one) { return EndsTheGame(*one); });
        if (OneIn(20)) {
            Note("walks");
            Input::Press(Random(2) ? "Left" : "Right", 20 + Random(100));
        } else if (OneIn(20)) {
            Note("looks on");
            Pass(Random(900));  // so that fights can end, too
        } else if (targets.empty() || OneIn(15)) {
            Note(Scenes::Active() + ": back, from " + Open());
            Input::Press("Escape");
        } else {
            Ref<Node> target = targets[Random(targets.Count())];
            for (int others = 5; others > 0; others--) {  // prefers widgets that were tapped less often
                auto& other = targets[Random(targets.Count())];
                if (tapped[Path(*other)] < tapped[Path(*target)]) target = other;
            }
            Tap(target);
        }
        Pass(3 + Random(50));
    }

    void GoToFight() {
        auto& way = ways[Random(int(std::size(ways)))];
        Note(std::string("--- to the ") + way.name);
        auto inReach = [](const std::string& step) {
            auto widget = Node::FindActive(step);
            return widget && InReach(*widget);
        };
        for (auto& step : way.taps) {
            if (step == "showHUDToggle" && inReach("hudContainer/Buttons/Arena")) continue;  // the menu is open
            for (int wait = 60; wait > 0 && !inReach(step); wait--) Pass(10);
            if (!inReach(step)) return;  // not open to this player, or not now
            Tap(Node::FindActive(step));
            Pass(30);
        }
        for (int wait = 60; wait > 0 && Scenes::Active() == "LoadingScreen"; wait--) Pass(10);
        startedFights[way.name]++;
    }

    Ref<Node> FindWayHome() {
        auto targets = Touchable();
        for (auto* name : wayHomeTaps)
            for (auto& one : targets)
                if (one->name == name && !EndsTheGame(*one) && !DecideToSkip(*one)) return one;
        return {};
    }

    // Goes back to the village as a player would, by tapping. False if there is no way, which is reported, or if the
    // game has ended.
    bool GoHome() {
        auto start = Clock::now();
        for (int turns = 0; !InVillage() && !Loop::HasQuit(); turns++) {
            servers.game.injectedFaults.clear();
            if (turns > 200 && Clock::now() - start > std::chrono::seconds(60)) {
                ReportTrouble("There is no way out of " + Scenes::Active() + " with " + Open());
                return false;
            }
            Ref<Node> next = FindWayHome();
            if (next && !OneIn(8))
                Tap(next);
            else
                Input::Press("Escape");
            Pass(40);
        }
        return !Loop::HasQuit();
    }

    void CompareWithServers() {
        auto isAtWork = [] { return WWWUtility::CoroutineCount || UIScreenManager::working; };
        Pass(60);
        for (int wait = 100; wait > 0 && isAtWork(); wait--) Pass(10);
        if (!InVillage() || isAtWork()) return;
        auto differences = [this] {
            std::string all;
            CompareBelongings(servers.store, [&](auto& what) { all += (all.empty() ? "" : "\n") + what; });
            return all;
        };
        std::string all = differences();
        // The game asks again for lost answers, so a difference may disappear.
        for (int wait = 60; wait > 0 && !all.empty(); wait--) {
            Pass(10);
            all = differences();
        }
        if (all.empty()) comparisons++;
        bool isReported = all == differed;  // the same as the last time
        differed = all;
        if (!isReported && !all.empty()) ReportTrouble(all);
    }

    static constexpr const char* pictures = "/tmp/monkey";
    sandbox::Sandbox servers;
    std::mt19937 dice;
    std::string name, who, differed;
    bool isLineBad;
    std::set<std::string> errors, told;
    std::deque<std::string> last;
    std::map<std::string, int> tapped, startedFights;
    int taps = 0, troubles = 0, comparisons = 0;
};

Monkey* monkey = nullptr;
// Runs when a sanitizer has found a fault, or when the game hangs: reports the last taps before the process ends.
void Die(int signal) {
    std::signal(SIGABRT, SIG_DFL);
    std::signal(SIGALRM, SIG_DFL);
    alarm(20);  // seconds; drawing the picture may hang, too
    monkey->ReportTrouble(signal == SIGALRM ? "The game hangs." : "The game crashed.");
    std::raise(signal == SIGALRM ? SIGSEGV : SIGABRT);  // the sanitizer prints where the game hangs
}

}  // namespace

int main(int count, char** words) {
    std::vector<std::string> asked(words + 1, words + count);
    auto take = [&](const std::string& word) { return std::erase(asked, word) > 0; };
    bool fillsBags = take("full"), losesAnswers = take("lost");
    std::string who = "newcomer";
    if (auto as = std::find(asked.begin(), asked.end(), "as"); as != asked.end() && as + 1 != asked.end()) {
        who = as[1];
        asked.erase(as, as + 2);
    }
    double seconds = asked.empty() ? 300 : std::atof(asked[0].c_str());
    unsigned seed = asked.size() < 2 ? 1 : unsigned(std::atoi(asked[1].c_str()));

    char data[] = "/tmp/monkeyXXXXXX";
    mkdtemp(data);
    auto end = Clock::now() + std::chrono::milliseconds(int(seconds * 1000));
    bool failed = false;
    for (int start = 0; Clock::now() < end; start++) {  // if a tap has ended the game, it is started again
        pid_t game = fork();
        if (game == 0) {
            Monkey player(data, Format("{0}-{1}-{2}", who, seed, start), who, seed, start, losesAnswers);
            monkey = &player;
            std::signal(SIGABRT, Die);
            std::signal(SIGALRM, Die);
            if (fillsBags && start == 0) player.FillBags();
            player.Play(end);
            int result = player.PrintSummary();
            std::cout.flush();
            _exit(result);
        }
        int result = 0;
        if (game < 0 || waitpid(game, &result, 0) < 0) return 2;
        failed |= result != 0;
    }
    std::filesystem::remove_all(data);
    return failed;
}
