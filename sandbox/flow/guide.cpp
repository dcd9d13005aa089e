// The guide of newcomers: how far it has led them, and what it gives. Each gift comes once.
#include "sandbox/battle/stage/Loot.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/Money.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

static constexpr const char* stepsLeftKey = "guide/steps left";
constexpr int allSteps = 2, taughtSkill = 2;

void StartNewcomerGuide(Store& store, const Character& character, Belongings& own) {
    Counters counters = Counters::Of(store, character);
    counters[stepsLeftKey] = allSteps;
    counters.Save(store, character);
    std::erase_if(own.skills, [](auto& skill) { return skill.id == taughtSkill; });
}
int CompletedGuideSteps(Store& store, const Character& character) {
    return allSteps - Counters::Of(store, character)[stepsLeftKey];
}

bool IsPlayingNewcomerGuide(Store& store, const std::string& name) {
    auto owner = store.Get<NameOwner>(name);
    auto character = owner ? store.Get<Character>(owner->character) : std::nullopt;
    return character && CompletedGuideSteps(store, *character) < allSteps;
}

static void CountFirstWin(Deal& deal) {
    deal.character.stage = std::max(deal.character.stage, 1);
    if (deal.character.stars.empty()) deal.character.stars = {3};  // the game does not report how many stars it showed
    for (const char* won : {"clears", "today/clears", "perfect", "today/perfect"}) deal.counters[won]++;
}

// Gives a shirt that is better than the one that the character wears.
static OwnedPiece GiveUpgradedShirt(Deal& deal, int shirt) {
    OwnedPiece& better = deal.GivePiece(shirt);
    better.strength *= Belongings::UpgradeMultiplier(better);
    better.upgrade++;
    return better;
}

// Gives three companions: the guide strengthens the first with the second, and evolves it with the third.
static void GiveTrolls(Store& store, Deal& deal) {
    constexpr int troll = 441, maxUpgrades = Belongings::maxCompanionUpgrades;
    for (int upgrades : {maxUpgrades - 1, 0, maxUpgrades}) {
        deal.own.companions.push_back(Belongings::New<OwnedCompanion>(store, troll));
        deal.own.companions.back().upgrade = upgrades;
    }
}

// Gives what the guide's first fight leaves, and returns the drops that the game shows. There are two swords, as the
// guide strengthens one with the other.
static std::vector<Loot::Find> GiveFirstFightLoot(Store& store, Deal& deal) {
    constexpr int sword = 1, shirt = 2, largePotion = 255;
    constexpr int droppedGold = 325, experience = 13;  // as the game shows after the fight
    constexpr int furtherGold = 50'000;
    AddExperience(deal.character, experience);
    AddMoney(deal.character.gold, droppedGold + furtherGold);
    CountFirstWin(deal);
    deal.Give(sword, 2);
    deal.Give(largePotion, 25);
    const OwnedPiece upgradedShirt = GiveUpgradedShirt(deal, shirt);
    GiveTrolls(store, deal);
    constexpr double sure = 1;
    const Prize goldDrop{.type = Prize::Gold, .kind = 0, .chance = sure, .count = droppedGold};
    const Prize swordDrop{Prize::Weapon, sword, sure}, shirtDrop{Prize::Armor, shirt, sure};
    return {{goldDrop}, {swordDrop}, {swordDrop}, {.prize = shirtDrop, .upgrade = upgradedShirt.upgrade}};
}

// Gives a steel sword, and the experience that the game promises. It leads to a level at which the sword can be worn.
static void GiveGuideReward(Deal& deal) {
    constexpr int steelSword = 196, experience = 500;
    AddExperience(deal.character, experience);
    deal.Give(steelSword);
}

// The player has done a step of the guide. A new step brings its gifts.
SCRIPT("Tutorial/renew_Update_TutorialDone", "updateTutorialDone") {
    constexpr int firstFight = 1, badRequest = -10;
    Deal deal(call);
    const int step = call.Number("tutorial_ID"), stepsDone = allSteps - deal.counters[stepsLeftKey];
    if (step < 1 || step > stepsDone + 1 || step > allSteps) call.Refuse(badRequest);
    std::vector<Loot::Find> drops;
    const bool isNewStep = step > stepsDone;
    if (isNewStep) {
        deal.counters[stepsLeftKey]--;
        if (step == firstFight)
            drops = GiveFirstFightLoot(call.store, deal);
        else
            GiveGuideReward(deal);
    }
    deal.SaveAndAnswer(PieceBags | PotionBag | CompanionBag);
    Loot::AnswerWithDrops(call, deal, drops);
    call.answer["Tutorial_ID"] = std::max(step, stepsDone);
    call.answer["Player_Level"] = deal.character.level;
    call.answer["Player_Exp"] = deal.character.experience;
    call.answer["Player_Skill_Point"] = deal.character.skillPoints;
}

// A player who skips the guide gets the skill that it teaches, but none of its gifts.
SCRIPT("Tutorial/renew_Clear_All_Tutorial", "clearAllTutorial") {
    Deal deal(call);
    bool knowsSkill = std::ranges::count(deal.own.skills, taughtSkill, &Learnt::id);
    int& stepsLeft = deal.counters[stepsLeftKey];
    if (stepsLeft && !knowsSkill) deal.own.skills.push_back({.id = taughtSkill, .level = 1, .slot = 2});
    stepsLeft = 0;
    deal.SaveAndAnswer();
}

enum LaterLesson { ArenaLesson = 13, ReinforcementLesson, FragmentLesson, FollowerLesson, ReforgingLesson };

static void GiveForLesson(Deal& deal, int lesson) {
    constexpr int crystalPiece = 661;
    constexpr int sageStone = 799;
    constexpr int fragment = 931;
    constexpr int follower = 1133;
    switch (lesson) {
        case ArenaLesson:
            deal.counters["arenaTickets"] += 5;
            break;
        case ReinforcementLesson:
            AddMoney(deal.character.gold, 300'000);
            break;
        case FragmentLesson:
            Mails::GiveOrSendByMail(deal, {{{fragment}}}, "From the guide");
            break;
        case FollowerLesson:
            Mails::GiveOrSendByMail(deal, {{{follower}}}, "From the guide");
            break;
        case ReforgingLesson:
            Mails::GiveOrSendByMail(deal, {{{crystalPiece, 6}, {sageStone}}}, "From the guide");
            break;
    }
}

// Returns the bag that the lesson's gift goes into; 0: none.
static int BagOfGift(int lesson) {
    if (lesson == FollowerLesson) return CostumeBag;
    return lesson == FragmentLesson || lesson == ReforgingLesson ? MaterialBag : 0;
}

// Marks a lesson about a later feature as done, and gives what belongs to it.
SCRIPT("Tutorial/TutorialGuide", "TutorialGuide") {
    int lesson = call.Number("tutorialGuideId");
    if (lesson < 0 || lesson > ReforgingLesson) call.Refuse(-10);
    Deal deal(call);
    int& isDone = deal.counters["guide/" + std::to_string(lesson)];
    bool isNew = !isDone;
    isDone = 1;
    if (isNew) GiveForLesson(deal, lesson);
    deal.SaveAndAnswer(BagOfGift(lesson));
    call.answer["gold"] = deal.character.gold;
}

}  // namespace sandbox
