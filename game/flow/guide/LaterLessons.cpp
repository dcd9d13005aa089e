// Lessons about what opens later: each is led once, in the village, as soon as nothing else is open there.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/Endings.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/guide/Guide.h"
#include "game/flow/guide/Samples.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/Portal.h"
#include "game/flow/reinforce/CharacterReinforceScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/rewards/Reward.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/net/Ask.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static constexpr auto* Open = Guide::IsOpen;
static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

static void OpenMenu() {
    auto hud = Open("LobbyHUDPanel") ? Screens().Open<LobbyHUDScreen>("LobbyHUDPanel") : Ref<LobbyHUDScreen>();
    if (hud) hud->showHUDToggle->isOn = true, hud->hudContainer->SetActive(true);
}
static const GuideStep home = {.done = Guide::InVillage, .begins = [] { Screens().AllBack(); }, .pick = Guide::WayBack};

// --- Arena: a fight against somebody made up, of which the server hears nothing

static bool IsInArena() { return Scenes::Active() == "ArenaLobby" || Scenes::Active() == "ArenaField"; }

static const GuideStep arena[] = {
    {.target = "Buttons/Arena", .done = IsInArena, .begins = OpenMenu},
    {.panel = "ArenaSelectPanel", .target = "yellowBanner", .done = [] { return Open("ArenaLobbyPanel"); }},
    {.panel = "ArenaLobbyPanel", .target = "Match", .done = [] { return Scenes::Active() == "ArenaField"; }},
    {.done = [] { return Open("ArenaClearScreen"); }},
    {.panel = "ArenaClearScreen", .target = "Exit", .done = [] { return Open("ArenaSelectPanel"); }},
    {.hint = "Arena content where you can compete fiercely with other users. If you participate, you can earn diamonds "
             "every week as a reward."},
    {.done = Guide::InVillage, .begins = ArenaHandler::ToLobby}};

// --- Stronger for gold

static Ref<CharacterReinforceSlot> FirstStat() {
    auto screen = Screens().Open<CharacterReinforceScreen>("CharacterReinforceScreen");
    return screen ? screen->GetSlot(0) : Ref<CharacterReinforceSlot>();
}
static void ShowUpgrade() {  // nothing is bought
    auto slot = FirstStat();
    if (!slot) return;
    slot->ShowLevel(1), slot->ShowValues("5%", "21%");
    slot->statUpPrice->text = "55,000 " + Localization::Localize("Gold");
    slot->statUpDia->text = "50 " + Localization::Localize("Diamond");
    slot->StatUpAnimaion(false);
}
static const GuideStep reinforcement[] = {
    {.target = "Buttons/Growth", .done = [] { return Open("CharacterReinforceScreen"); }, .begins = OpenMenu},
    {.panel = "CharacterReinforceScreen",
     .begins =
         [] {
             if (auto slot = FirstStat()) slot->statUpPrice->text = Localization::Localize("Free");
         },
     .pick =
         [] {
             auto slot = FirstStat();
             return slot ? slot->upButton->node : Ref<Node>();
         }},
    {.hint = "You can greatly grow your character through character enhancement. Increase your character's stats "
             "through gold and diamonds.",
     .begins = ShowUpgrade},
    home};

// --- Tiers of equipment: a sword made up is reforged and rises, then comes where its stones lie

static Ref<Node> ReforgeButton() {  // among what can be done with a piece
    auto works = Guide::Find("ItemDetailWindowPanel", "Works");
    for (auto& label : works ? works->GetAllInChildren<Text>() : List<Ref<Text>>())
        if (label->text == Localization::Localize("Reforge")) return label->node->Parent();
    return {};
}

static const GuideStep reforging[] = {
    {.target = "BasicButtons/Bag",
     .done = [] { return Open("InventorySystemPanel"); },
     .begins = SampleTier::PutIntoBags},
    {.hint = "You can increase your attack power by strengthening tier items."},
    {.panel = "InventorySystemPanel",
     .done = [] { return Open("ItemDetailWindowPanel") || Open("BlacksmithReforgePanel"); },
     .pick = [] { return Guide::Cell("InventorySystemPanel", SampleTier::Sword()); }},
    {.panel = "ItemDetailWindowPanel", .done = [] { return Open("BlacksmithReforgePanel"); }, .pick = ReforgeButton},
    {.hint = "There is a bonus crystal piece for each type of equipment, and you can get double the experience."},
    {.panel = "BlacksmithReforgePanel", .target = "Mon"},
    {.panel = "BlacksmithReforgePanel", .target = "startButton", .done = SampleTier::IsReforged},
    {.panel = "UpgradeSucessFusionPanel",
     .target = "BlacksmithTranscendencePanel",
     .done = [] { return Open("BlacksmithTranscendencePanel"); }},
    {.hint = "Equipment that is full of experience points can acquire more powerful equipment by breaking the limit."},
    {.panel = "BlacksmithTranscendencePanel", .target = "startButton", .done = SampleTier::HasRisen},
    {.panel = "TranscendenceResultPanel", .target = "close"},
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
    {.target = "BasicButtons/Shop", .done = [] { return !Guide::InVillage(); }},
    {.hint = "You can greatly grow your character through pets. Collect pets, and collect advanced pets through "
             "synthesis."},
    home};

// --- Which one, and what it brings

constexpr int ofArena = 13, ofReinforcement = 14, ofFragments = 15, ofFollowers = 16, ofReforging = 17;
struct LaterLesson {
    int id;  // on the server, which gives the reward with its record
    bool& done;
    bool (*isDue)();
    std::span<const GuideStep> steps;
    List<Reward> (*brings)();
};
static bool Never() { return false; }
static const LaterLesson lessons[] = {
    {ofReinforcement, IsCompleteChReinforceTutorialAll, [] { return PlayerLevel >= 10; }, reinforcement,
     [] { return List<Reward>{{.kind = Reward::Gold, .count = 300'000}}; }},
    {ofArena, IsCompleteArenaTutorialAll, [] { return PlayerLevel >= 30 && Portal::HasWeapon(); }, arena,
     [] { return List<Reward>{{.kind = Reward::Picture, .name = "icon_ArenaTicket", .count = 5}}; }},
    {ofReforging, IsCompleteReforgeTutorialAll, [] { return PlayerLevel >= 70; }, reforging,
     [] {
         return List<Reward>{{.kind = ItemSlot::Material, .name = "Flame Crystal Piece", .count = 6},
                             {.kind = ItemSlot::Material, .name = "sage stone"}};
     }},
    {ofFragments, IsZuvevFragmentTutorialAll, Never, fragments, [] { return List<Reward>(); }},
    {ofFollowers, IsFollowerTutorialAll, Never, followers, [] { return List<Reward>(); }}};

static const LaterLesson* Due() {
    if (!TutorialDone() || PartyLink::partyState != PartyState::NONE || toCooperativeLobby) return nullptr;
    for (auto& lesson : lessons)
        if (!lesson.done && lesson.isDue()) return &lesson;
    return nullptr;
}

static Task GreetingsEnd() {  // one may follow the other
    constexpr double quiet = 1;
    for (double since = Time::Real(); Time::Real() - since < quiet; co_await NextFrame())
        if (!Guide::InVillage()) since = Time::Real();
}

static Task LeadLater() {
    co_await GreetingsEnd();
    const LaterLesson* due = Due();
    if (!due) co_return;
    struct Leading {  // ends however the lesson does
        explicit Leading(int lesson) { Tutorialing = true, SampleArena::isMet = lesson == ofArena; }
        ~Leading() {
            Tutorialing = SampleArena::isMet = false;
            SampleTier::TakeFromBags();
        }
    };
    {
        Leading leading(due->id);
        Lesson lesson{due->steps};
        if (!co_await Guide::Lead(lesson)) co_return void(due->done = true);  // it comes again another day
    }
    Answer told = co_await Ask({.script = "Tutorial/TutorialGuide",
                                .root = "TutorialGuide",
                                .form = {{"tutorialGuideId", std::to_string(due->id)}},
                                .take = [](const JSONNode& answer) { SetPlayerGold(answer["gold"].AsLong()); }});
    co_await InventoryDataHandler::Instance().LoadInventoryData();  // the own things again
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
