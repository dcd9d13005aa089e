// Lessons about what opens later: each is led once, in the village, as soon as nothing else is open there.
#include "engine/template/Templates.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/Endings.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/guide/Guide.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/Portal.h"
#include "game/flow/reinforce/CharacterReinforceScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/rewards/Reward.h"
#include "game/net/Ask.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }
static bool Open(const char* panel) { return UIScreenManager::isInstance() && Screens().IsVisible(panel); }
static bool InVillage() {
    return Scenes::Active() == "Lobby" && Open("LobbyHUDPanel") && Screens().GetActiveScreenList().Count() == 1;
}
static void OpenMenu() {
    auto hud = UIScreenManager::isInstance() ? Screens().Open<LobbyHUDScreen>("LobbyHUDPanel") : Ref<LobbyHUDScreen>();
    if (hud) hud->showHUDToggle->isOn = true, hud->hudContainer->SetActive(true);
}
static const GuideStep home = {.done = InVillage, .pick = Guide::WayBack};

// --- Arena

static const GuideStep arena[] = {
    {.target = "Buttons/Arena", .done = [] { return !InVillage(); }, .begins = OpenMenu},
    {.hint = "Arena content where you can compete fiercely with other users. If you participate, you can earn diamonds "
             "every week as a reward."},
    home};

// --- Stronger for gold

static Ref<CharacterReinforceSlot> FirstStat() {
    auto screen = Screens().Open<CharacterReinforceScreen>("CharacterReinforceScreen");
    return screen ? screen->GetSlot(0) : Ref<CharacterReinforceSlot>();
}
static void ShowUpgrade() {  // nothing is bought
    auto slot = FirstStat();
    if (!slot) return;
    slot->statLevelLabel->text = "Level 1", slot->currentValueLabel->text = "Now + 5%";
    slot->nextValueLabel->text = "(Next + 21%)";
}
static const GuideStep reinforcement[] = {
    {.target = "Buttons/Growth", .done = [] { return Open("CharacterReinforceScreen"); }, .begins = OpenMenu},
    {.panel = "CharacterReinforceScreen",
     .pick =
         [] {
             auto slot = FirstStat();
             return slot ? slot->upButton->node : Ref<Node>();
         }},
    {.hint = "You can greatly grow your character through character enhancement. Increase your character's stats "
             "through gold and diamonds.",
     .begins = ShowUpgrade},
    home};

// --- Tiers of equipment, and where their crystals come from

static const GuideStep reforging[] = {
    {.target = "BasicButtons/Bag", .done = [] { return Open("InventorySystemPanel"); }},
    {.hint = "You can increase your attack power by strengthening tier items."},
    {.hint = "There is a bonus crystal piece for each type of equipment, and you can get double the experience."},
    {.hint = "Equipment that is full of experience points can acquire more powerful equipment by breaking the limit."},
    home,
    {.target = "BasicButtons/Dungeons", .done = [] { return Open("DungeonSelectPanel"); }},
    {.panel = "DungeonSelectPanel", .target = "event_daily", .done = [] { return Open("DailyDungeonStartPanel"); }},
    {.hint = "You can obtain crystal fragments that can enhance tier items in the dungeon on the day of the week."},
    {.hint = "Collect powerful items by strengthening your tier equipment."},
    home};

// --- Not offered: no character meets them by itself

static const GuideStep fragments[] = {
    {.target = "Karen/Tap", .done = [] { return Open("KarensmithPaenl"); }},
    {.hint = "If you fill in all the blanks with Mythic Accessories or Zuvev Shards, you can get Transcendental "
             "Trinkets."},
    home};
static const GuideStep followers[] = {
    {.target = "BasicButtons/Shop", .done = [] { return !InVillage(); }},
    {.hint = "You can greatly grow your character through pets. Collect pets, and collect advanced pets through "
             "synthesis."},
    home};

// --- Which one, and what it brings

struct LaterLesson {
    int id;  // on the server, which gives the reward with its record
    bool& done;
    bool (*isDue)();
    std::span<const GuideStep> steps;
    List<Reward> (*brings)();
};
static bool Never() { return false; }
static const LaterLesson lessons[] = {
    {14, IsCompleteChReinforceTutorialAll, [] { return PlayerLevel >= 10; }, reinforcement,
     [] { return List<Reward>{{.kind = Reward::Gold, .count = 300'000}}; }},
    {13, IsCompleteArenaTutorialAll,
     [] { return PlayerLevel >= 30 && Templates::Find("ArenaPanel") && Portal::HasWeapon(); }, arena,
     [] { return List<Reward>{{.kind = Reward::Picture, .name = "icon_ArenaTicket", .count = 5}}; }},
    {17, IsCompleteReforgeTutorialAll, [] { return PlayerLevel >= 70; }, reforging,
     [] {
         return List<Reward>{{.kind = ItemSlot::Material, .name = "Flame Crystal Piece", .count = 6},
                             {.kind = ItemSlot::Material, .name = "sage stone"}};
     }},
    {15, IsZuvevFragmentTutorialAll, Never, fragments, [] { return List<Reward>(); }},
    {16, IsFollowerTutorialAll, Never, followers, [] { return List<Reward>(); }}};

static const LaterLesson* Due() {
    if (!TutorialDone() || PartyLink::partyState != PartyState::NONE || toCooperativeLobby) return nullptr;
    for (auto& lesson : lessons)
        if (!lesson.done && lesson.isDue()) return &lesson;
    return nullptr;
}

static Task LeadLater() {
    constexpr double greetings = 2;
    co_await Seconds(greetings);
    co_await Until(InVillage);
    const LaterLesson* due = Due();
    if (!due) co_return;
    struct Leading {  // ends however the lesson does
        Leading() { Tutorialing = true; }
        ~Leading() { Tutorialing = false; }
    };
    {
        Leading leading;
        Lesson lesson{due->steps};
        if (!co_await Guide::Lead(lesson)) co_return;
    }
    Answer told = co_await Ask({.script = "Tutorial/TutorialGuide",
                                .root = "TutorialGuide",
                                .form = {{"tutorialGuideId", std::to_string(due->id)}},
                                .take = [](const JSONNode& answer) { SetPlayerGold(answer["gold"].AsLong()); }});
    if (!told) co_return;
    due->done = true;
    co_await ShowRewards(due->brings(), "TutorialRewardPanel");
}

static TaskHandle leading;
static const bool begins = (PlayerSpawner_Photon::onSpawned.push_back([](Ref<Node>) {
    if (Scenes::Active() == "Lobby" && Due() && !leading.Running())
        leading = CoroutineHandler::Instance()->RunCoroutine(LeadLater());
}),
                            EndsWithCharacter([] { leading.Stop(); }));
