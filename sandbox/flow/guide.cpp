// The guide of newcomers: how far it has led them, and what it gives. Each gift comes once.
#include "sandbox/battle/stage/Loot.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/Money.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

static constexpr const char* left = "guide/steps left";
constexpr int allSteps = 2, taughtSkill = 2;

void StartNewcomerGuide(Store& store, const Character& character, Belongings& own) {
    Counters counters = Counters::Of(store, character);
    counters[left] = allSteps;
    counters.Save(store, character);
    std::erase_if(own.skills, [](auto& skill) { return skill.id == taughtSkill; });
}
int CompletedGuideSteps(Store& store, const Character& character) {
    return allSteps - Counters::Of(store, character)[left];
}

bool IsPlayingNewcomerGuide(Store& store, const std::string& name) {
    auto owner = store.Get<NameOwner>(name);
    auto character = owner ? store.Get<Character>(owner->character) : std::nullopt;
    return character && CompletedGuideSteps(store, *character) < allSteps;
}

// What the guide's first fight leaves: two swords, to strengthen one with the other, a shirt, and three companions, to
// strengthen the first with the second and to evolve it with the third.
static std::vector<Loot::Find> GiveFirstFightLoot(Store& store, Deal& deal) {
    constexpr int sword = 1, shirt = 2, largePotion = 255, troll = 441, full = 5;
    constexpr int inTheFight = 325, experience = 13;  // as the game shows after the fight
    Rise(deal.character, experience);
    AddMoney(deal.character.gold, inTheFight + 50'000);
    deal.character.stage = std::max(deal.character.stage, 1);
    if (deal.character.stars.empty()) deal.character.stars = {3};  // the game does not report how many stars it showed
    for (const char* won : {"clears", "today/clears", "perfect", "today/perfect"}) deal.counters[won]++;
    deal.Give(sword, 2), deal.Give(largePotion, 25);
    OwnedPiece& better = deal.GivePiece(shirt);  // better than the shirt that he wears
    better.strength *= Belongings::UpgradeMultiplier(better), better.upgrade++;
    for (int upgrade : {full - 1, 0, full})
        deal.own.companions.push_back(Belongings::New<OwnedCompanion>(store, troll)),
            deal.own.companions.back().upgrade = upgrade;
    return {{{Prize::Gold, 0, 1, inTheFight}},
            {{Prize::Weapon, sword, 1}},
            {{Prize::Weapon, sword, 1}},
            {{Prize::Armor, shirt, 1}, better.upgrade}};
}

// Gives a steel sword, and the experience that the game promises. It leads to a level at which the sword can be worn.
static void GiveGuideReward(Deal& deal) {
    constexpr int steelSword = 196, experience = 500;
    Rise(deal.character, experience);
    deal.Give(steelSword);
}

SCRIPT("Tutorial/renew_Update_TutorialDone", "updateTutorialDone") {
    Deal deal(call);
    int step = call.Number("tutorial_ID"), before = allSteps - deal.counters[left];
    if (step < 1 || step > before + 1 || step > allSteps) call.Refuse(-10);
    std::vector<Loot::Find> found;
    if (step > before) {
        deal.counters[left]--;
        step == 1 ? void(found = GiveFirstFightLoot(call.store, deal)) : GiveGuideReward(deal);
    }
    deal.SaveAndAnswer(PieceBags | PotionBag | CompanionBag);
    Loot::AnswerWithDrops(call, deal, found);
    call.answer["Tutorial_ID"] = std::max(step, before);
    call.answer["Player_Level"] = deal.character.level, call.answer["Player_Exp"] = deal.character.experience;
    call.answer["Player_Skill_Point"] = deal.character.skillPoints;
}

// A player who skips the guide gets the skill that it teaches, but none of its gifts.
SCRIPT("Tutorial/renew_Clear_All_Tutorial", "clearAllTutorial") {
    Deal deal(call);
    if (std::exchange(deal.counters[left], 0) &&
        std::none_of(deal.own.skills.begin(), deal.own.skills.end(), [](auto& one) { return one.id == taughtSkill; }))
        deal.own.skills.push_back({taughtSkill, 1, 2});
    deal.SaveAndAnswer(0);
}

// Marks a lesson about a later feature as done, and gives what belongs to it.
SCRIPT("Tutorial/TutorialGuide", "TutorialGuide") {
    constexpr int arena = 13, reinforcement = 14, fragments = 15, followers = 16, reforging = 17;
    constexpr int crystalPiece = 661, sageStone = 799, fragment = 931, follower = 1133;
    int lesson = call.Number("tutorialGuideId");
    if (lesson < 0 || lesson > reforging) call.Refuse(-10);
    Deal deal(call);
    bool isNew = !std::exchange(deal.counters["guide/" + std::to_string(lesson)], 1);
    if (isNew && lesson == arena) deal.counters["arenaTickets"] += 5;
    if (isNew && lesson == reinforcement) AddMoney(deal.character.gold, 300'000);
    if (isNew && lesson == reforging)
        Mails::GiveOrSendByMail(deal, {{{crystalPiece, 6}, {sageStone}}}, "From the guide");
    if (isNew && lesson == fragments) Mails::GiveOrSendByMail(deal, {{{fragment}}}, "From the guide");
    if (isNew && lesson == followers) Mails::GiveOrSendByMail(deal, {{{follower}}}, "From the guide");
    deal.SaveAndAnswer(lesson == followers ? CostumeBag : lesson >= fragments ? MaterialBag : 0);
    call.answer["gold"] = deal.character.gold;
}

}  // namespace sandbox
