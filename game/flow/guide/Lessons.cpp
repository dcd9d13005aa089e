// The lessons for new players: the way to the gate, a fight, the smith, the bag, companions, and a new skill.
#include "engine/core/Time.h"
#include "engine/template/Templates.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/hud/StageControls.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/battle/results/AchievementNotification.h"
#include "game/battle/skills/Skill.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Companions.h"
#include "game/core/tables/Items.h"
#include "game/flow/guide/Guide.h"
#include "game/flow/guide/TutorialReward.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/companions/CompanionDetailScreen.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/growth/CompanionStrengthenScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/rewards/Reward.h"
#include "game/net/ServerFunction.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static constexpr auto* Open = Guide::IsOpen;
static constexpr auto* IsVillageInFront = Guide::IsVillageInFront;

// --- What the player owns and wears

static List<Thing> Own(int kind, auto fits) {
    List<Thing> things = InventoryDataHandler::Instance().Things(kind);
    std::erase_if(things, [&](auto& thing) { return !fits(thing); });
    return things;
}
static bool IsWearable(const Thing& piece) { return piece.Piece()->requiredLevel <= PlayerLevel; }
static bool IsUpgraded(const Thing& sword) { return sword.Piece()->itemUpgradeLevel > 0; }
static bool HasSwordsToSpare() {
    return Own(ItemSlot::Weapon, [](auto& sword) { return !sword.IsWorn() && !IsUpgraded(sword); }).Count() > 1;
}
static bool HasUpgradedSword() { return !Own(ItemSlot::Weapon, IsUpgraded).empty(); }
static bool HasSwordToWear() {
    return !Own(ItemSlot::Weapon, [](auto& sword) { return IsUpgraded(sword) && IsWearable(sword); }).empty();
}
static bool WearsUpgradedSword() {
    return !Own(ItemSlot::Weapon, [](auto& sword) { return IsUpgraded(sword) && sword.IsWorn(); }).empty();
}
static Thing NewestShirt() {
    List<Thing> shirts =
        Own(ItemSlot::Armor, [](auto& piece) { return piece.armorItemData->itemType == ArmorItem::ItemType::SHIRT; });
    auto newest = std::max_element(shirts.begin(), shirts.end(), [](auto& a, auto& b) { return a.Id() < b.Id(); });
    return newest == shirts.end() ? Thing() : *newest;
}
static bool WearsNewestShirt() { return NewestShirt() && NewestShirt().IsWorn(); }
static bool HasShirtToWear() { return NewestShirt() && IsWearable(NewestShirt()); }

static constexpr const char* troll = "Baby Troll";
static bool IsFullyStrengthened(const PetItem& pet) { return pet.petStrengthenLevel >= pet.petMaxStrengthenLevel; }
enum TrollKind { Growing, FullyStrengthened };
static List<Thing> Trolls(TrollKind kind) {  // the strongest first
    List<Thing> all = Own(ItemSlot::Companion, [&](auto& thing) {
        const bool isFull = IsFullyStrengthened(*thing.petItemData);
        return thing.petItemData->petName == troll && isFull == (kind == FullyStrengthened);
    });
    std::sort(all.begin(), all.end(),
              [](auto& a, auto& b) { return a.petItemData->petStrengthenLevel > b.petItemData->petStrengthenLevel; });
    return all;
}
static List<Thing> OtherTrolls(TrollKind kind) {  // without the one that is selected in CompanionDetailScreen
    List<Thing> all = Trolls(kind);
    std::erase_if(all, [](auto& thing) { return thing.Id() == CompanionDetailScreen::selected; });
    return all;
}
static bool IsTrollSelected(TrollKind kind) { return OtherTrolls(kind).Count() < Trolls(kind).Count(); }
static bool IsEvolved(const Thing& companion) { return companion.petItemData->petGrade == PetItem::PetGrade::TWOSTAR; }
static bool HasEvolved() { return Own(ItemSlot::Companion, IsEvolved).Count() > 0; }
static bool HasTwoFullTrolls() { return Trolls(FullyStrengthened).Count() > 1 || HasEvolved(); }
static bool HasTrollsToStrengthen() {
    if (Trolls(Growing).Count() < 2 || Trolls(FullyStrengthened).empty()) return false;
    const PetItem& first = *Trolls(Growing)[0].petItemData;
    return PlayerGold() >= CompanionStrengthenScreen::GetStrengthenGold(1, first.petStrengthenLevel);
}
static bool HasTrollsToEvolve() {
    const List<int>& prices = GameDictionary::companionEvolveGoldPrice;
    return HasTwoFullTrolls() && !prices.empty() && PlayerGold() >= prices[0];
}
static bool IsEvolvedCompanionInTeam() {
    return !Own(ItemSlot::Companion, [](auto& thing) { return IsEvolved(thing) && thing.IsWorn(); }).empty();
}

constexpr int taughtSkill = 2;
static bool KnowsSkill() {
    auto skill = SkillsDataHandler::Instance().Find(taughtSkill);
    return skill && skill->skillLevel > 0;
}
static bool HasSkillPoint() { return SkillsDataHandler::Instance().playerAvailableSP > 0; }
static bool IsSkillEquipped() {
    auto skill = SkillsDataHandler::Instance().Find(taughtSkill);
    return skill && skill->skillStatus == SkillsItem::SkillStatus::EQUIPPED;
}

// The work at a bench is over: it has brought what is to be learnt, or has failed and used up what another try needs.
template <bool (*isLearnt)(), bool (*canBeTaught)()>
static bool IsWorkOver() {
    const bool isUnderWay = Connecting::IsAnyActive();  // the gold is paid before the new things are loaded
    return isLearnt() || (!isUnderWay && !canBeTaught());
}

// --- What the hand points at

static Ref<Node> CellOfFirst(const char* panel, const List<Thing>& things) {
    return things.empty() ? Ref<Node>() : Guide::Cell(panel, things[0]);
}
static bool IsChosenInOpenPanel(const Thing& thing) { return BenchScreen::Mark(thing) != BagItemMark::None; }
static Ref<Node> PlainSwordCell() {
    auto fits = [](auto& sword) { return !sword.IsWorn() && !IsUpgraded(sword) && !IsChosenInOpenPanel(sword); };
    return CellOfFirst("InventorySystemPanel", Own(ItemSlot::Weapon, fits));
}
// Returns a bench's start button if enough things lie on the bench: the player may have taken one away again.
static Ref<Node> StartButtonIfReady(int needed, int kind, const char* panel, const char* button) {
    return Own(kind, IsChosenInOpenPanel).Count() >= needed ? Guide::Find(panel, button) : Ref<Node>();
}
static Ref<Node> ContinueButton() {  // the "Yes" of an open question; if there is none, the way back
    auto yes = Guide::Find("DynamicYesNoConfirmationPanel", "YesButton");
    return yes ? yes : Guide::FindBackButton();
}
static List<Thing> ManaPotions() {
    return Own(ItemSlot::Consumable,
               [](auto& potion) { return potion.itemData->effectType == Item::EffectType::MPREGEN; });
}
static bool HasManaPotion() { return !ManaPotions().empty(); }  // not every server gives newcomers one
static Ref<Node> ManaPotionCell() { return CellOfFirst("WorldMapInventoryPanel", ManaPotions()); }

// --- The steps

static void StopAutoPlay() {
    if (auto play = Node::FindActive("AutoPlay")) play->Get<Forest_AutoPlay>()->AutoPlayOff();
}
static bool IsInFight() { return Scenes::Active() == "Forest"; }
static bool IsAutoPlaying() { return IsInFight() && isAutoPlay(); }  // the switch stays on after the fight
static bool IsFightWon() { return Open("StageClearPanel"); }         // companions can win without the player
static bool AreMonstersNear() {
    constexpr float near = 4;
    auto player = Node::FindTagged("Player");
    auto stage = GeneratorParent::forestGenerator;
    return player && stage && std::any_of(stage->AllEnemyPool.begin(), stage->AllEnemyPool.end(), [&](auto& monster) {
               return monster && std::fabs(monster->Position().x - player->Position().x) < near;
           });
}
static bool HasSkillToUse() {  // not every server gives newcomers one
    auto player = PlayerController::playerController();
    return player && !player->controllerScreen->SkillNameOnButton(0).empty();
}
static void ShowArrow() {
    if (Scenes::Active() == "Lobby" && LobbyGenerator::instance && !Node::FindActive("ArrowTutorialPanel"))
        Templates::Find("ArrowTutorialPanel")->Copy(LobbyGenerator::instance->node->Parent())->name =
            "ArrowTutorialPanel";
}

static const GuideStep way[] = {
    {.hint = "Hi|{0}|welcome!, you must be the new recruit, Many things have changed here due to the unusual behavior "
             "of spirits  on the outskirt of our village."},
    {.hint = "We are still investigating the reasons for their unusual behavior but for the time being, you must stop "
             "them at all cost to protect the lives of our villagers. Follow me!"},
    {.target = "JoystickArea",
     .hint = "Tap and hold on any direction to start moving",
     .done = [] { return Scenes::Active() == "WorldMap" || Scenes::Active() == "Forest"; },
     .begins = ShowArrow},
    {.target = "Stage0",
     .hint = "Let's go adventure! Choice the stage",
     .done = [] { return Open("WorldMapStartPanel") || Scenes::Active() == "Forest"; }},
    {.panel = "WorldMapStartPanel",
     .target = "ChoosePotions",
     .hint = "You forgot to equip a potion. Let's equip a potion",
     .isPossible = HasManaPotion},
    {.panel = "WorldMapInventoryPanel",
     .hint = "Equip the MP Potion",
     .done =
         [] {
             auto& slot = EquipmentDataHandlerVer2::Instance().potionSlotTwo;
             return Open("WorldMapInventoryPanel") && slot.potionSlotStatus == PotionSlotData::SlotStatus::EQUIPPED;
         },
     .isPossible = HasManaPotion,
     .pick = ManaPotionCell},
    {.panel = "WorldMapInventoryPanel", .target = "CloseButton", .hint = "Tap to Close button"},
    {.panel = "WorldMapStartPanel",
     .target = "startObject",
     .hint = "Tap to start button and playing the adventure",
     .done = IsInFight},

    {.target = "autoPlayOnButton",
     .hint = "Tap to start Auto-Play",
     .done = [] { return IsAutoPlaying() || IsFightWon(); }},
    {.done = IsInFight},  // as long as the fight lasts, the lesson cannot go back past this step
    // Waits until monsters are near. The last case is for a player who has switched Auto-Play off.
    {.done = [] { return AreMonstersNear() || IsFightWon() || (IsInFight() && !isAutoPlay()); }},
    {.hint = "Spirits usually fight on group, you must eliminate them fast before the rest of them shows up.",
     .begins = StopAutoPlay},
    {.target = "Attack", .hint = "Tap to Strike once"},
    {.hint = "Remember, You can use your skills to deal more damage.", .isPossible = HasSkillToUse, .after = 1},
    {.target = "Skill1", .hint = "Tap to use skill", .isPossible = HasSkillToUse},
    {.hint = "Skills uses Mana. Keep an eye on your MP.", .about = "mpBack", .note = "Check your MP", .after = 1},
    {.hint = "Watch out for your HP too, you will no longer be able to battle once it reaches zero.",
     .about = "hpBack",
     .note = "Check your HP"},
    {.hint = "Finish them fast so we can go back to our village."},
    {.done = IsInFight},
    {.done = [] { return Tutorial_ID > 0; }},  // waits until the player has won the fight
    {.panel = "DropSystemPanel", .target = "Village", .hint = "Tap to return to Lobby", .done = [] {
         return Tutorial_ID > 0 && Scenes::Active() == "Lobby";
     }}};

// Each lesson begins in the village and ends with what it teaches. A player who leaves goes on with the next one later.
constexpr double rewardSeconds = 2;  // how long the player sees a result before the hand comes
static constexpr GuideStep ReturnToVillageStep(const char* hint) {
    return {.hint = hint, .done = IsVillageInFront, .pick = Guide::FindBackButton};
}

static const GuideStep smith[] = {
    ReturnToVillageStep("Tap to return to lobby"),
    {.hint = "Blacksmith tutorial start", .each = .03},
    {.target = "Blacksmith/Tap", .hint = "Tap on the Blacksmith to see his services"},
    {.panel = "BlacksmithPanel", .target = "Weapons and armor", .hint = "Press the weapon / equipment."},
    {.panel = "BlacksmithPanel", .target = "Strengthens", .hint = "Tap on the Upgrade button"},
    {.panel = "BlacksmithUpgradeEquipmentPanel",
     .hint = "Tap on Weapon to be used for the upgrade process",
     .pick = PlainSwordCell},
    {.panel = "BlacksmithUpgradeEquipmentPanel",
     .hint = "Tap to use equipment as material for the upgrade",
     .pick = PlainSwordCell},
    {.panel = "BlacksmithUpgradeEquipmentPanel",
     .hint = "Tap to start Upgrade",
     .done = IsWorkOver<HasUpgradedSword, HasSwordsToSpare>,
     .pick = [] { return StartButtonIfReady(2, ItemSlot::Weapon, "BlacksmithUpgradeEquipmentPanel", "startButton"); }},
    {.panel = "UpgradeSucessPanel",
     .target = "close",
     .hint = "Click the Close button to close the notification window.",
     .after = rewardSeconds},
    {.hint = "Upgraded equipment boost your attack and defense. Be sure to upgrade your equipment from time to time"},
    ReturnToVillageStep("Tap to return to lobby")};

static const GuideStep sword[] = {
    ReturnToVillageStep("Tap to return to lobby"),
    {.hint = "That was awesome battle skills you have there. Spirits drop coins, equipment and other useful items you "
             "can use in battle. Don’t forget to check your inventory from time to time."},
    {.target = "BasicButtons/Bag",
     .hint = "Tap to open inventory",
     .done = [] { return Open("InventorySystemPanel"); }},
    {.hint = "Spirits drop items you can use in battle. higher item level increases your chance of survival."},
    {.panel = "InventorySystemPanel",
     .hint = "Tap equipment to see its properties",
     .pick = [] { return CellOfFirst("InventorySystemPanel", Own(ItemSlot::Weapon, IsUpgraded)); }},
    {.panel = "ItemDetailWindowPanel", .target = "equipButton", .hint = "Tap to equip", .done = WearsUpgradedSword}};

static const GuideStep shirt[] = {
    {.target = "BasicButtons/Bag",
     .hint = "Tap to open inventory",
     .done = [] { return Open("InventorySystemPanel"); }},
    {.panel = "InventorySystemPanel",
     .target = "SecondTabButton",
     .hint = "Tap on the Armor Tab to see your acquired armor"},
    {.panel = "InventorySystemPanel",
     .hint = "Tap equipment to see its properties",
     .pick = [] { return Guide::Cell("InventorySystemPanel", NewestShirt()); }},
    {.panel = "ItemDetailWindowPanel", .target = "equipButton", .hint = "Tap to equip", .done = WearsNewestShirt}};

static const GuideStep strengthening[] = {
    ReturnToVillageStep("Tap on the back button to return to lobby"),
    {.hint = "Nice to see you again! I see you’ve grown more stronger since we last met.  You even caught a spirit. "
             "They were naturally kind and friendly before all this chaos started to happen."},
    {.target = "BasicButtons/Companions", .hint = "Tap to open Companion Menu"},
    {.panel = "CompanionInventoryPanel",
     .hint = "Tap Companion to see its properties 1",
     .pick = [] { return CellOfFirst("CompanionInventoryPanel", Trolls(Growing)); }},
    {.panel = "CompanionDetailPanel",
     .hint = "Click to the Strengthen button",
     .pick =
         [] {
             return IsTrollSelected(Growing) ? Guide::Find("CompanionDetailPanel", "strengthenButton") : Ref<Node>();
         }},
    {.panel = "CompanionStrengthenPanel",
     .hint = "Choice the companion",
     .pick = [] { return CellOfFirst("CompanionInventoryPanel", OtherTrolls(Growing)); }},
    {.panel = "CompanionStrengthenPanel",
     .hint = "Strengthen start",
     .done = IsWorkOver<HasTwoFullTrolls, HasTrollsToStrengthen>,
     .pick = [] {
         return StartButtonIfReady(1, ItemSlot::Companion, "CompanionStrengthenPanel", "StrengthenButton");
     }}};

static const GuideStep evolution[] = {
    {.hint = "Click the Close button to close the notification window.",
     .done = [] { return !Open("CompanionStrengthenResultPanel") && !Open("CompanionStrengthenPanel"); },
     .pick = ContinueButton,
     .after = rewardSeconds},
    {.target = "BasicButtons/Companions",
     .hint = "Tap to open Companion Menu",
     .done = [] { return Open("CompanionInventoryPanel"); }},
    {.panel = "CompanionInventoryPanel",
     .hint = "Tap Companion to see its properties 2",
     .done =
         [] {
             return Open("CompanionEvolvePanel") ||
                    (Open("CompanionDetailPanel") && IsTrollSelected(FullyStrengthened));
         },
     .pick = [] { return CellOfFirst("CompanionInventoryPanel", Trolls(FullyStrengthened)); }},
    {.panel = "CompanionDetailPanel",
     .target = "evolveButton",
     .hint = "Click to the evolve button",
     .done = [] { return Open("CompanionEvolvePanel"); }},
    {.panel = "CompanionEvolvePanel",
     .hint = "Choice the companion 2",
     .pick = [] { return CellOfFirst("CompanionInventoryPanel", OtherTrolls(FullyStrengthened)); }},
    {.panel = "CompanionEvolvePanel",
     .hint = "Click to the evolve button",
     .done = IsWorkOver<HasEvolved, HasTrollsToEvolve>,
     .pick = [] { return StartButtonIfReady(1, ItemSlot::Companion, "CompanionEvolvePanel", "EvolveButton"); }}};

static const GuideStep team[] = {
    {.hint = "Click the Close button to close the notification window.",
     .done = [] { return !Open("CompanionEvolveConfirmPanel"); },
     .pick = Guide::FindBackButton,
     .after = rewardSeconds},
    {.hint = "Companion strengthen and evolve tutorial start", .each = .02},
    {.target = "BasicButtons/Companions",
     .hint = "Tap to open Companion Menu",
     .done = [] { return Open("CompanionInventoryPanel"); }},
    {.panel = "CompanionDetailPanel",
     .target = "TeamTab",
     .hint = "Click the Organize button",
     .done = [] { return Open("CompanionPVEEquipPanel"); }},
    {.panel = "CompanionInventoryPanel",
     .hint = "Tap Companion to see its properties",
     .done = IsEvolvedCompanionInTeam,
     .pick = [] { return CellOfFirst("CompanionInventoryPanel", Own(ItemSlot::Companion, IsEvolved)); }},
    {.panel = "CompanionPVEEquipPanel", .target = "Position", .hint = "Tap Summon to take a companion to battle"}};

static const GuideStep learning[] = {
    ReturnToVillageStep("Tap on the Back button to return to lobby"),
    {.hint = "You can unlock powerful skills when you reach certain level. Skills are very useful in battle  and it "
             "can help you eliminate spirits much faster.",
     .each = .02},
    {.target = "BasicButtons/Skills", .hint = "Tap on Skill to have a view of your skills"},
    {.panel = "SkillsPanel", .target = "TutorialSkillSlot", .hint = "Tap on the skill icon to see its properties"},
    {.panel = "SkillsPanel", .target = "confirmButton", .hint = "Tap on Learn Skill to start"},
    {.panel = "SkillNoticePanel", .target = "yesButton", .hint = "Tap to Learn Skill", .done = KnowsSkill}};

static const GuideStep skill[] = {
    {.target = "BasicButtons/Skills",
     .hint = "Tap on Skill to have a view of your skills",
     .done = [] { return Open("SkillsPanel"); }},
    {.panel = "SkillsPanel",
     .target = "TutorialSkillSlot",
     .hint = "Tap on the skill icon to see its properties",
     // This holds at once if the skill's properties are still open.
     .done = [] { return bool(Guide::Find("SkillsPanel", "equipButton")); }},
    {.panel = "SkillsPanel", .target = "equipButton", .hint = "Tap to Equip the skill", .done = IsSkillEquipped},
    {.hint = "Skill set finish", .each = .02}};

static const GuideStep farewell[] = {
    ReturnToVillageStep("Tap to return to lobby"),
    {.hint = "That looks sharp! Be careful with that! Now, I’ve taught everything you need. Carry on with your "
             "adventures and may the Goddess bless you in your adventures!",
     .each = .03}};

// --- The order of the lessons, and what they give

static List<Reward> FirstFightRewards() {
    return {{.kind = Reward::Gold, .count = 50'000},
            {.kind = ItemSlot::Consumable, .name = "Large HP Potion", .count = 25}};
}
static List<Reward> CaughtTrollRewards() {
    const Reward unstrengthened{.kind = ItemSlot::Companion, .name = troll, .stars = 1};
    Reward nearlyFull = unstrengthened, full = unstrengthened;
    nearlyFull.display = 4;  // so often it was strengthened; 5 is the most
    full.display = 5;
    return {nearlyFull, unstrengthened, full};
}
static List<Reward> FinalRewards() {
    List<Reward> rewards{{.kind = ItemSlot::Weapon, .name = "Steel Sword", .stars = 1, .level = 5},
                         {.kind = Reward::Experience, .count = 500}};
    constexpr int slugoom = 218;  // on the game's own servers; the local ones have given trolls to evolve instead
    const bool isKnown = GameDictionary::FindEquipment(slugoom) != nullptr;
    if (isKnown && !HasEvolved()) rewards.Add({.kind = ItemSlot::Companion, .name = "Slugoom", .stars = 2});
    return rewards;
}
// What the server is to give of them; see AchievementNotification.cpp.
static std::string FinalThings() { return HasEvolved() ? "" : "3,218,2,1"; }

struct Chapter {
    std::span<const GuideStep> steps;
    bool (*isLearnt)();
    bool (*canBeTaught)();  // not every server gives the things that are needed for it
    // Rewards that the server has given before this chapter. They are shown if the player has just finished the chapter
    // before it.
    List<Reward> (*rewardsBefore)() = nullptr;
};
static const Chapter chapters[] = {{smith, HasUpgradedSword, HasSwordsToSpare, FirstFightRewards},
                                   {sword, WearsUpgradedSword, HasSwordToWear},
                                   {shirt, WearsNewestShirt, HasShirtToWear},
                                   {strengthening, HasTwoFullTrolls, HasTrollsToStrengthen, CaughtTrollRewards},
                                   {evolution, HasEvolved, HasTrollsToEvolve},
                                   {team, IsEvolvedCompanionInTeam, HasEvolved},
                                   {learning, KnowsSkill, HasSkillPoint},
                                   {skill, IsSkillEquipped, KnowsSkill},
                                   {farewell, [] { return false; }, [] { return true; }}};

static Task LoadBagsAndSkills() {
    co_await InventoryDataHandler::Instance().LoadInventoryData(InventoryDataHandler::everything |
                                                                InventoryDataHandler::companions);
    co_await CompanionTeam::Load();
    const bool areSkillsLoaded = SkillsDataHandler::Instance().isFirstLoadSkillsInventory;
    if (!areSkillsLoaded) co_await ServerFunction::Skill().Load_Init_Player_Skills_Info({});
}

static Task ShowGivenRewards(List<Reward> rewards) {
    co_await Until([] { return Scenes::Active() == "Lobby" && Open("LobbyHUDPanel"); });
    co_await ShowRewards(std::move(rewards), "TutorialRewardPanel");
}

// False: the player has skipped the guide.
static TaskOf<bool> Teach(std::span<const GuideStep> steps, std::function<bool()> isPossible = {}) {
    Lesson lesson{.steps = steps, .isPossible = std::move(isPossible)};
    co_return co_await Guide::Lead(lesson);
}

// Leads to the village, where the player sees what he got before this chapter. False: he has skipped the guide.
static TaskOf<bool> ShowRewardsBefore(const Chapter& chapter) {
    const bool isBack = co_await Teach(chapter.steps.first(1));  // such a chapter begins with ReturnToVillageStep
    if (isBack) co_await ShowGivenRewards(chapter.rewardsBefore());
    co_return isBack;
}

static Task LeadNewcomer() {
    const bool isNew = Tutorial_ID == 0;
    if (isNew && !co_await Teach(way)) co_return;
    if (isNew) co_await TutorialReward::Load_Info_and_Stats();
    co_await LoadBagsAndSkills();
    bool hasJustFinishedChapter = isNew;
    for (auto& chapter : chapters) {
        if (chapter.isLearnt() || !chapter.canBeTaught()) continue;
        if (hasJustFinishedChapter && chapter.rewardsBefore && !co_await ShowRewardsBefore(chapter)) co_return;
        // The player may have sold or spent meanwhile what the chapter needs.
        auto isPossible = [&] { return chapter.isLearnt() || chapter.canBeTaught() || Connecting::IsAnyActive(); };
        if (!co_await Teach(chapter.steps, isPossible)) co_return;
        hasJustFinishedChapter = true;
    }
    co_await ShowGivenRewards(FinalRewards());
    co_await AchievementNotification::DoneTutorial(FinalThings());
    Guide::ReloadVillage();
}

static TaskHandle lessonTask;
static const bool newcomerLessonsRegistered = [] {
    PlayerSpawner_Photon::onCharacterSpawned.push_back([](Ref<Node>) {
        if (Scenes::Active() == "Lobby" && !TutorialDone() && !lessonTask.Running())
            lessonTask = CoroutineHandler::Instance()->RunCoroutine(LeadNewcomer());
    });
    return ResetOnCharacterChange([] { lessonTask.Stop(); });
}();

// --- The arrows on the way to the gate

class ArrowTutorialScreen : public Component {
public:
    List<Ref<Node>> arrow;
    void OnFrame() override {  // hides the arrows that the character has passed
        if (auto player = Node::FindTagged("Player"))
            for (auto& part : arrow) part->SetActive(part->Position().x - 1 >= player->Position().x);
    }
};
FIELDS(ArrowTutorialScreen, Component, arrow)
