// The mine and the jungle: each try costs mana. It is counted here, and is full again each day.
#include "sandbox/modes/Mine.h"

#include <cmath>
#include <span>

#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"
#include "sandbox/social/Guilds.h"
#include "sandbox/social/Mails.h"
#include "sandbox/social/Quests.h"

namespace sandbox {

namespace {

constexpr int minLevel = 10;
constexpr int levelTooLow = -10, tooLittleMana = -156, noPotion = -198;

struct Find {
    int kind, percent;
    bool isRare = false;  // the chat announces it
};
constexpr int key = 1;  // stands for a point of stamina
constexpr Find mineFinds[] = {{357, 40}, {358, 15}, {359, 7}, {360, 1, true}, {key, 2, true}};
constexpr Find jungleFinds[] = {{361, 55}, {362, 5, true}, {key, 2, true}};

struct Mana {
    explicit Mana(Deal& deal)
        : fullMana(int(std::lround(StatsOf(deal.character).mp))), spent(deal.counters["today/mana"]) {
        spent = std::clamp(spent, 0, fullMana);
    }
    int fullMana, spent;
    int Left() const { return fullMana - spent; }
    int PricePerSearch() const { return std::max(1, fullMana / 20); }
    void WriteInto(Deal& deal) const { deal.counters["today/mana"] = spent; }
    void AnswerWithMana(Json& answer) const {
        answer["MaxMp"] = fullMana;
        answer["Mp"] = Left();
    }
};

// Draws a find; null: nothing was found. Each level of the tool makes a try without a find less likely by a twentieth.
const Find* DrawFind(Deal& deal, std::span<const Find> finds) {
    constexpr double lessPerLevel = .05;
    int allPercent = 0;
    for (auto& find : finds) allPercent += find.percent;
    const double emptyChance = (100 - allPercent) / 100. * (1 - lessPerLevel * deal.own.SkillLevel(Mining));
    if (!deal.Luck(1 - emptyChance)) return nullptr;
    int drawn = deal.Pick(allPercent);
    for (auto& find : finds) {
        if (drawn < find.percent) return &find;
        drawn -= find.percent;
    }
    return nullptr;
}

// Raises the tool's level when enough was found.
void UpdateMiningSkill(Deal& deal) {
    int& found = deal.counters["mined"];
    found++;
    int level = 1;
    for (int findsForNextLevel : {300, 500, 1000, 2000})
        if (found >= findsForNextLevel) level++;
    auto& skills = deal.own.skills;
    auto skill = std::ranges::find(skills, int(Mining), &Learnt::id);
    if (skill == skills.end()) skill = skills.insert(skill, {Mining, 1, 0});
    skill->level = std::max(skill->level, level);
}

Parcel ParcelWith(const Find& find) { return Parcel{{{find.kind == key ? int(Stamina) : find.kind}}}; }

// Refuses if a usual find would have no room. Call it before the draw: a later refusal would undo the draw, and with a
// full bag only the rare finds would be left. These come by letter.
void RefuseIfBagIsFull(ScriptCall& call, std::span<const Find> finds) {
    for (auto& find : finds) {
        if (find.isRare) continue;
        Deal trial(call);  // never saved
        trial.GiveAll(ParcelWith(find));
    }
}

void KeepFind(Deal& deal, const Find& find, const char* place) {
    Mails::GiveOrSendByMail(deal, ParcelWith(find), place);
    deal.counters["today/mined"]++;
    if (find.isRare) deal.counters["today/rare finds"]++;
    UpdateMiningSkill(deal);
}

// The player searches once in the mine or the jungle.
void SearchOnce(ScriptCall& call, const char* place, std::span<const Find> finds) {
    Deal deal(call);
    Mana mana(deal);
    if (deal.character.level < minLevel) call.Refuse(levelTooLow);
    if (mana.Left() < mana.PricePerSearch()) {
        call.answer["retCode"] = tooLittleMana;
        return mana.AnswerWithMana(call.answer);
    }
    RefuseIfBagIsFull(call, finds);
    mana.spent += mana.PricePerSearch();
    mana.WriteInto(deal);
    RegenerateStamina(deal.character);
    const Find* find = DrawFind(deal, finds);
    if (find) KeepFind(deal, *find, place);
    deal.Save();
    if (find) Guilds::Count(call.store, deal.character, Guilds::Finds);
    const bool hasMailedRareFind = deal.hasMailedRest;  // the bag had room for usual finds, but not for this one
    if (hasMailedRareFind) call.answer["mailed"] = 1;
    mana.AnswerWithMana(call.answer);
    call.answer["Data"] = find ? find->kind : 0;
    call.answer["Stamina"] = deal.character.stamina;
    call.answer["Mine_Cnt"] = deal.counters["mined"];
    call.answer["dailyCheck"] = HasMissionReward(deal.counters) ? 1 : 0;
}

int ManaFrom(const Owned& potion, int fullMana) {
    struct Drink {
        std::string_view name;
        double points, share;  // what the potion gives back: points of mana, or a share of the full mana
    };
    constexpr Drink drinks[] = {{"Small MP Potion", 50, 0},       {"Medium MP Potion", 250, 0},
                                {"Large MP Potion", 500, 0},      {"Legend small MP Potion", 0, .5},
                                {"Legend big MP Potion", 0, 1},   {"Artisans Potion(MP)", 0, .2},
                                {"Superlative Potion(MP)", 0, .2}};
    auto* kind = Catalogue::Find(Catalogue::Potions(), potion.kind);
    if (!kind) return 0;
    auto drink = std::ranges::find(drinks, std::string_view(kind->name), &Drink::name);
    return drink == std::end(drinks) ? 0 : int(drink->points + drink->share * fullMana);
}

}  // namespace

SCRIPT("ItemData/renew_GetLevel", "GetLevel") {
    Deal deal(call);
    if (deal.character.level < minLevel) call.Refuse(levelTooLow);
    Mana mana(deal);
    mana.AnswerWithMana(call.answer);
    call.answer["MpConsumption"] = mana.PricePerSearch();
}

SCRIPT("ItemData/renew_GetMiningResourceData", "GetMiningResource") { SearchOnce(call, "Mine", mineFinds); }
SCRIPT("ItemData/renew_GetGatheringResourceData", "GetGatheringResource") { SearchOnce(call, "Jungle", jungleFinds); }

// Drinks a potion from the character's slot for mana potions.
SCRIPT("ItemData/renew_UseMpPotion", "UseMpPotion") {
    constexpr int manaPotionSlot = 2;
    Deal deal(call);
    Mana mana(deal);
    const bool isManaFull = !mana.spent;  // as on a new day: no potion is used up
    if (isManaFull) return mana.AnswerWithMana(call.answer);
    auto potion = std::ranges::find(deal.own.potions, manaPotionSlot, &Owned::place);
    if (potion == deal.own.potions.end() || potion->count < 1) call.Refuse(noPotion);
    const int gain = ManaFrom(*potion, mana.fullMana);
    if (!gain) call.Refuse(noPotion);
    mana.spent = std::max(0, mana.spent - gain);
    mana.WriteInto(deal);
    potion->count--;
    call.answer["PotionCount"] = potion->count;
    call.answer["PotionID"] = potion->kind;
    if (potion->count)
        deal.Save();
    else
        deal.SaveAndAnswer(PotionBag);
    mana.AnswerWithMana(call.answer);
}

bool TakeUnannouncedRareFind(Store& store, const std::string& player) {
    auto character = Players::FindByName(store, player);
    if (!character) return false;
    Counters counters = Counters::Of(store, *character);
    if (counters["today/rare finds"] < 1) return false;
    counters["today/rare finds"]--;
    counters.Save(store, *character);
    return true;
}

}  // namespace sandbox
