// Lessons about content that opens at higher levels. Each runs once, in the village, as soon as no panel is open there.
#include <set>

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/economy/draws/DrawScreen.h"
#include "game/flow/guide/Guide.h"
#include "game/flow/guide/Samples.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/Portal.h"
#include "game/flow/reinforce/CharacterReinforceScreen.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/crafting/MaterialProcessingScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/results/Result.h"
#include "game/items/rewards/Reward.h"
#include "game/items/slots/SmithSlots.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static constexpr auto* Open = Guide::IsOpen;
static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

static void SetMenuOpen(bool open) {
    if (!Open("LobbyHUDPanel")) return;
    auto hud = Screens().Open<LobbyHUDScreen>("LobbyHUDPanel");
    if (!hud) return;
    hud->showHUDToggle->isOn = open;
    hud->hudContainer->SetActive(open);
}
static void OpenMenu() { SetMenuOpen(true); }
static void CloseAllPanels() {
    Screens().AllBack();
    SetMenuOpen(false);
}
static const GuideStep home = {
    .done = Guide::IsVillageInFront, .begins = CloseAllPanels, .pick = Guide::FindBackButton};

// --- Arena: a fight against a made-up opponent, of which the server knows nothing

static bool IsInArena() { return Scenes::Active() == "ArenaLobby" || Scenes::Active() == "ArenaField"; }

static const GuideStep arena[] = {
    {.target = "Buttons/Arena", .done = IsInArena, .begins = OpenMenu},
    {.panel = "ArenaSelectPanel", .target = "yellowBanner", .done = [] { return Open("ArenaLobbyPanel"); }},
    {.panel = "ArenaLobbyPanel",
     .target = "Match",
     .done = [] { return Open("MatchingPanel") || Scenes::Active() == "ArenaField"; }},
    {.done = [] { return Scenes::Active() == "ArenaField"; }},
    {.done = [] { return Open("ArenaClearScreen"); }},
    {.panel = "ArenaClearScreen", .target = "Exit", .done = [] { return Open("ArenaSelectPanel"); }},
    {.hint = "Arena content where you can compete fiercely with other users. If you participate, you can earn diamonds "
             "every week as a reward."},
    {.done = Guide::IsVillageInFront, .begins = ArenaHandler::ToLobby}};

// --- Raising stats for gold or diamonds

static Ref<CharacterReinforceSlot> FirstStatSlot() {
    auto screen = Screens().Open<CharacterReinforceScreen>("CharacterReinforceScreen");
    return screen ? screen->GetSlot(0) : Ref<CharacterReinforceSlot>();
}
static void ShowSampleUpgrade() {  // shows made-up values; nothing is bought
    auto slot = FirstStatSlot();
    if (!slot) return;
    slot->ShowLevel(1);
    slot->ShowValues("5%", "21%");
    slot->statUpPrice->text = "55,000 " + Localization::Localize("Gold");
    slot->statUpDia->text = "50 " + Localization::Localize("Diamond");
    constexpr bool isSmall = false;
    slot->StatUpAnimaion(isSmall);
}
static const GuideStep reinforcement[] = {
    {.target = "Buttons/Stats",
     .hint = "Strengthen stats",
     .done = [] { return Open("CharacterReinforceScreen"); },
     .begins = OpenMenu},
    {.panel = "CharacterReinforceScreen",
     .begins =
         [] {
             if (auto slot = FirstStatSlot()) slot->statUpPrice->text = Localization::Localize("Free");
         },
     .pick =
         [] {
             auto slot = FirstStatSlot();
             return slot ? slot->upButton->node : Ref<Node>();
         }},
    {.hint = "You can greatly grow your character through character enhancement. Increase your character's stats "
             "through gold and diamonds.",
     .begins = ShowSampleUpgrade},
    home};

// --- Reforging: a sample sword is reforged and transcended; then the lesson shows which dungeon has the materials

// Finds the next button on the way to the transcendence panel. It is on the reforging's result, or in other panels if
// the player has closed that result already.
static Ref<Node> ButtonToTranscendence() {
    for (auto [panel, widget] : {std::pair("UpgradeSucessFusionPanel", "BlacksmithTranscendencePanel"),
                                 {"BlacksmithReforgePanel", "goNextProcessButton"},
                                 {"ItemDetailWindowPanel", "=Transcendence"}})
        if (auto way = Guide::Find(panel, widget)) return way;
    auto sword = Guide::Cell("InventorySystemPanel", SampleReforgingItems::Sword());
    return sword ? sword : Guide::Find("", "BasicButtons/Bag");
}
static List<Reward> LentSword() {
    return {{.kind = ItemSlot::Weapon, .name = SampleReforgingItems::name, .stars = 7, .level = 75}};
}
static List<Reward> LentDew() {
    return {{.kind = ItemSlot::Material, .name = SampleReforgingItems::dew, .count = SampleReforgingItems::dewCount}};
}
static List<Reward> LentStone() { return {{.kind = ItemSlot::Material, .name = SampleReforgingItems::stone}}; }

static const GuideStep reforging[] = {
    {.target = "BasicButtons/Bag",
     .done = [] { return Open("InventorySystemPanel"); },
     .begins = SampleReforgingItems::PutIntoBags},
    {.hint = "You can increase your attack power by strengthening tier items.", .lentThings = LentSword},
    {.panel = "InventorySystemPanel",
     .done = [] { return Open("ItemDetailWindowPanel") || Open("BlacksmithReforgePanel"); },
     .pick = [] { return Guide::Cell("InventorySystemPanel", SampleReforgingItems::Sword()); }},
    {.panel = "ItemDetailWindowPanel", .target = "=Reforge", .done = [] { return Open("BlacksmithReforgePanel"); }},
    {.hint = "There is a bonus crystal piece for each type of equipment, and you can get double the experience.",
     .lentThings = LentDew},
    {.panel = "BlacksmithReforgePanel", .target = "Mon"},
    {.panel = "BlacksmithReforgePanel", .target = "startButton", .done = SampleReforgingItems::IsReforged},
    {.done = [] { return Open("BlacksmithTranscendencePanel"); }, .pick = ButtonToTranscendence},
    {.hint = "Equipment that is full of experience points can acquire more powerful equipment by breaking the limit.",
     .lentThings = LentStone},
    {.panel = "BlacksmithTranscendencePanel", .target = "startButton", .done = SampleReforgingItems::IsTranscended},
    {.panel = "TranscendenceResultPanel", .target = "close"},
    home,
    {.target = "BasicButtons/Dungeons", .done = [] { return Open("DungeonSelectPanel"); }},
    {.panel = "DungeonSelectPanel", .target = "event_daily", .done = [] { return Open("DailyDungeonStartPanel"); }},
    {.hint = "You can obtain crystal fragments that can enhance tier items in the dungeon on the day of the week."},
    {.hint = "Collect powerful items by strengthening your tier equipment."},
    home};

// --- Fragments (never offered): the player makes one and puts it into an accessory puzzle

constexpr const char* heart = "Dragon Heart";
constexpr int heartCount = 1000;
static void ShowSampleFragment() {
    auto screen = Screens().Open<MaterialProcessingScreen>("MaterialProcessingPanel");
    if (!screen) return;
    screen->needSlots[0]->Show(MaterialForDisplay(heart, heartCount));
    screen->makeSlot->Show(MaterialForDisplay(SampleFragment::name));
    screen->makeText->text = Localization::LocalizeItemName(SampleFragment::name);
}
static void AskToCreateFragment() {
    DynamicYesNoConfirmationScreen::Ask("[" + Localization::LocalizeItemName(SampleFragment::name) + "]\n" +
                                            Format(Localization::Localize("Do you want to create {0} times?"), 1),
                                        [] { Screens().CallScreen("MaterialProcessingPanel", "StartProcess"); });
}
static void MovePlayerTo(const char* person) {  // needed because the two smiths stand far apart
    constexpr float beside = 2;
    auto there = Node::FindActive(person);
    if (GameInformation::myPhotonView && there)
        GameInformation::myPhotonView->node->SetPosition(
            {there->Position().x - beside, GameInformation::myPhotonView->node->Position().y, 0});
}
static const GuideStep fragments[] = {
    {.target = "Karen/Tap",
     .done = [] { return Open("KarensmithPaenl"); },
     .begins =
         [] {
             MovePlayerTo("Karen");
             SampleFragment::PutIntoBags();
         }},
    {.panel = "KarensmithPaenl",
     .target = "=Material processing",
     .done = [] { return Open("MaterialProcessingPanel"); }},
    {.lentThings = [] { return List<Reward>{{.kind = ItemSlot::Material, .name = heart, .count = heartCount}}; }},
    {.panel = "MaterialProcessingPanel", .target = "Process", .begins = ShowSampleFragment},
    {.panel = "DynamicYesNoConfirmationPanel", .target = "YesButton", .begins = AskToCreateFragment},
    {.panel = "CraftResultPanel", .target = "close"},
    home,
    {.target = "Blacksmith/Tap",
     .done = [] { return Open("BlacksmithPanel"); },
     .begins = [] { MovePlayerTo("Blacksmith"); }},
    {.panel = "BlacksmithPanel", .target = "Accessories"},
    {.panel = "BlacksmithPanel", .target = "=Make"},
    {.panel = "BlacksmithPanel", .target = "=Transcendent", .done = [] { return Open("BlacksmithAccessoryPuzzle"); }},
    {.panel = "BlacksmithAccessoryPuzzle",
     .pick = [] { return Guide::Cell("BlacksmithAccessoryPuzzle", SampleFragment::Here()); }},
    {.panel = "BlacksmithAccessoryPuzzle", .target = "startButton"},
    {.panel = "DynamicErrorPanel", .target = "OkayButton"},
    {.hint = "If you fill in all the blanks with Mythic Accessories or Zuvev Shards, you can get Transcendental "
             "Trinkets."},
    home};

// --- Followers (never offered): the player draws one, and combines two into a better one

static void Combined() {
    SampleFollowers::Combine();
    CoroutineHandler::Instance()->RunCoroutine(ShowResult(
        "CostumeResultPanel",
        {.after = SampleFollowers::First(), .afterText = Localization::LocalizeItemName(SampleFollowers::better)}));
}
static const GuideStep followers[] = {
    {.target = "Buttons/Draws", .done = [] { return Open("ItemLotteryScreen"); }, .begins = OpenMenu},
    {.panel = "ItemLotteryScreen",
     .target = "Row4/Draw0",
     .begins =
         [] {
             if (auto price = Guide::Find("ItemLotteryScreen", "Row4/Price0"))
                 price->Get<Text>()->text = Localization::Localize("Free");
         }},
    {.done = [] { return bool(Guide::Find("DrawPanel", "okButton")); },
     .begins = [] { ShowDrawResults({{.kind = ItemSlot::Costume, .name = SampleFollowers::common}}); }},
    {.panel = "DrawPanel", .target = "okButton"},
    home,
    {.lentThings = [] { return List<Reward>{{.kind = ItemSlot::Costume, .name = SampleFollowers::common}}; }},
    {.target = "BasicButtons/Bag",
     .done = [] { return Open("InventorySystemPanel"); },
     .begins = SampleFollowers::PutIntoBags},
    {.panel = "EquipmentPanel", .target = "CostumeButton"},
    {.panel = "InventorySystemPanel",
     .done = [] { return Open("ItemDetailWindowPanel") || Open("BlacksmithFollowerCombinedPanel"); },
     .pick = [] { return Guide::Cell("InventorySystemPanel", SampleFollowers::First()); }},
    {.panel = "ItemDetailWindowPanel",
     .target = "=Compose",
     .done = [] { return Open("BlacksmithFollowerCombinedPanel"); }},
    {.panel = "BlacksmithFollowerCombinedPanel", .target = "Auto"},
    {.panel = "BlacksmithFollowerCombinedPanel", .target = "startButton"},
    {.panel = "CostumeResultPanel", .target = "close", .begins = Combined},
    {.hint = "You can greatly grow your character through pets. Collect pets, and collect advanced pets through "
             "synthesis."},
    home};

// --- All later lessons: when each is due, and what it gives

constexpr int arenaLessonId = 13, reinforcementLessonId = 14, fragmentsLessonId = 15, followersLessonId = 16,
              reforgingLessonId = 17;
struct LaterLesson {
    int id;  // for the server, which records the lesson and gives the reward
    bool& done;
    bool (*isDue)();
    std::span<const GuideStep> steps;
    List<Reward> (*rewards)();
};
static bool Never() { return false; }
static const LaterLesson lessons[] = {
    {reinforcementLessonId, IsCompleteChReinforceTutorialAll, [] { return PlayerLevel >= 10; }, reinforcement,
     [] { return List<Reward>{{.kind = Reward::Gold, .count = 300'000}}; }},
    {arenaLessonId, IsCompleteArenaTutorialAll, [] { return PlayerLevel >= 30 && Portal::HasWeapon(); }, arena,
     [] { return List<Reward>{{.kind = Reward::Picture, .name = "icon_ArenaTicket", .count = 5}}; }},
    {reforgingLessonId, IsCompleteReforgeTutorialAll, [] { return PlayerLevel >= 70; }, reforging,
     [] {
         return List<Reward>{{.kind = ItemSlot::Material, .name = "Flame Crystal Piece", .count = 6},
                             {.kind = ItemSlot::Material, .name = "sage stone"}};
     }},
    {fragmentsLessonId, IsZuvevFragmentTutorialAll, Never, fragments,
     [] { return List<Reward>{{.kind = ItemSlot::Material, .name = SampleFragment::name}}; }},
    {followersLessonId, IsFollowerTutorialAll, Never, followers,
     [] { return List<Reward>{{.kind = ItemSlot::Costume, .name = SampleFollowers::better}}; }}};

// Kept while the village reloads: otherwise they would begin again at once.
static std::set<int> skippedLessons;
static const bool skippedLessonsResetRegistered = ResetWhenCharacterLeaves(skippedLessons);

static bool IsInParty() { return PartyLink::partyState != PartyState::NONE; }
static const LaterLesson* DueLesson() {
    if (!TutorialDone() || IsInParty() || toCooperativeLobby) return nullptr;
    for (auto& lesson : lessons)
        if (!lesson.done && !skippedLessons.contains(lesson.id) && lesson.isDue()) return &lesson;
    return nullptr;
}

static Task WaitForGreetings() {  // waits until no panel has been open for a second
    constexpr double quietSeconds = 1;
    double lastPanelAt = Time::RealSecondsSinceStart();
    while (Time::RealSecondsSinceStart() - lastPanelAt < quietSeconds) {
        if (!Guide::IsVillageInFront()) lastPanelAt = Time::RealSecondsSinceStart();
        co_await NextFrame();
    }
}

static Task EndLessonOnceInParty() {  // the party's leader can take the player to a fight at any time
    co_await Until([] { return !Tutorialing || IsInParty(); });
    if (!Tutorialing) co_return;
    Guide::Leave();
    if (Scenes::Active() == "Lobby") Screens().AllBack();
}

struct LessonFlags {  // resets them, however the lesson ends
    explicit LessonFlags(const LaterLesson& lesson) {
        Tutorialing = true;
        lesson.done = false;
        SampleArena::isActive = lesson.id == arenaLessonId;
    }
    ~LessonFlags() {
        Tutorialing = SampleArena::isActive = IsZuvevFragmentTutorialA = false;
        Samples::RemoveFromBags();
    }
};
static TaskOf<bool> Teach(const LaterLesson* due) {  // false: the player has skipped the lesson
    LessonFlags flags(*due);
    CoroutineHandler::Instance()->RunCoroutine(EndLessonOnceInParty());
    Lesson lesson{due->steps};
    co_return co_await Guide::Lead(lesson);
}

static Task RunLesson(const LaterLesson* due) {
    if (!co_await Teach(due)) co_return void(skippedLessons.insert(due->id));
    Answer answer = co_await Ask({.script = "Tutorial/TutorialGuide",
                                  .root = "TutorialGuide",
                                  .form = {{"tutorialGuideId", std::to_string(due->id)}}});
    // Loads the character's own things, in place of the samples.
    co_await InventoryDataHandler::Instance().LoadInventoryData();
    if (!answer) co_return;
    due->done = true;
    co_await ShowRewards(due->rewards(), "TutorialRewardPanel");
}

static Task RunDueLesson() {
    co_await WaitForGreetings();
    if (auto* due = DueLesson()) co_await RunLesson(due);
}

static TaskHandle lessonTask;
void Guide::StartLesson(int id) {
    for (auto& lesson : lessons)
        if (lesson.id == id) lessonTask = CoroutineHandler::Instance()->RunCoroutine(::RunLesson(&lesson));
}
static const bool laterLessonsRegistered = [] {
    PlayerSpawner_Photon::onCharacterSpawned.push_back([](Ref<Node>) {
        if (Scenes::Active() == "Lobby" && DueLesson() && !lessonTask.Running())
            lessonTask = CoroutineHandler::Instance()->RunCoroutine(RunDueLesson());
    });
    return ResetOnCharacterChange([] { lessonTask.Stop(); });
}();
