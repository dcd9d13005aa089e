#include "sandbox/items/Deal.h"

#include <random>

#include "sandbox/economy/Benefits.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/social/Quests.h"

namespace sandbox {

constexpr int badRequest = -10, goldLack = -16, diamondLack = -17, materialLack = -22;

Deal::Deal(ScriptCall& call) : store(call.store), call(call), account(Players::Of(call)) {
    character = Players::CharacterInPlay(call, account);
    own = Belongings::Of(call.store, character);
    counters = Counters::Of(call.store, character);
}

void Deal::Refuse() { call.Refuse(badRequest); }

std::vector<int> Deal::Numbers(const char* field) const {
    std::vector<int> numbers;
    bool inNumber = false;
    for (char c : call.Field(field)) {
        bool digit = c >= '0' && c <= '9';
        if (digit && !inNumber) numbers.push_back(0);
        constexpr int maxBeforeNextDigit = 100'000'000;
        if (digit && numbers.back() < maxBeforeNextDigit) numbers.back() = numbers.back() * 10 + (c - '0');
        inNumber = digit;
    }
    return numbers;
}

int Deal::OwnedCount(int kind) const { return own.OwnedCount(kind); }
void Deal::Use(int kind, int count) {
    auto& bag = Catalogue::Find(Catalogue::Potions(), kind) ? own.potions : own.materials;
    if (count < 0 || !Belongings::Take(bag, kind, count)) call.Refuse(materialLack);
}

void Deal::Pay(std::int64_t gold, int diamonds) {
    if (gold < 0 || diamonds < 0) Refuse();
    if (character.gold < gold) call.Refuse(goldLack);
    if (character.gems < diamonds) call.Refuse(diamondLack);
    character.gold -= gold;
    character.gems -= diamonds;
    if (!diamonds) return;
    counters["gems used"] += diamonds;
    hasPaidDiamonds = true;
    bool isInMall = call.request.path.find("ItemMall_SP/") != std::string::npos;
    if (isInMall) counters["today/mall"]++;  // a daily mission
}

int Deal::Give(int kind, int count) {
    auto add = [&]<class T>(std::vector<T>& bag) {
        for (int i = 0; i < count; i++) {
            bag.push_back(Belongings::New<T>(call.store, kind));
            if constexpr (std::is_same_v<T, OwnedCompanion>) bag.back().level = character.level;
        }
        return bag.empty() ? 0 : bag.back().id;
    };
    if (Catalogue::Find(Catalogue::Pieces(), kind)) return add(gifts.pieces);
    if (Catalogue::Find(Catalogue::Accessories(), kind)) return add(gifts.accessories);
    if (Catalogue::Find(Catalogue::Costumes(), kind)) return add(gifts.costumes);
    if (Catalogue::Find(Catalogue::Companions(), kind)) return add(gifts.companions);
    auto& stacks = Catalogue::Find(Catalogue::Potions(), kind) ? gifts.potions : gifts.materials;
    stacks.push_back({.kind = kind, .count = count});
    return 0;
}
OwnedPiece& Deal::GivePiece(int kind, double strength) {
    OwnedPiece& piece = gifts.pieces.emplace_back(Belongings::New<OwnedPiece>(call.store, kind));
    if (strength) piece.strength = strength;
    return piece;
}

int Deal::GiveCompanion(int kind, int level) {
    OwnedCompanion& companion = gifts.companions.emplace_back(Belongings::New<OwnedCompanion>(call.store, kind));
    companion.level = std::clamp(level, 1, character.level);
    return companion.level;
}

int Deal::Room(BagBit bag) const { return own.Places(bag) - own.Filled(bag) - gifts.Filled(bag); }

static std::mt19937& Dice() {
    static std::mt19937 dice{std::random_device{}()}, alike;  // `alike` gives the same numbers in every run
    return Deal::forcedLuck == Deal::repeatableLuckMode ? alike : dice;
}
bool Deal::Luck(double chance) {
    tried = chance;  // for tests
    if (forcedLuck == repeatableLuckMode) return chance >= 1 || (chance > 0 && Dice()() % 2);
    if (forcedLuck) return forcedLuck > 0;
    return std::uniform_real_distribution(0., 1.)(Dice()) < chance;
}
int Deal::Pick(int count) {
    if (forcedLuck == repeatableLuckMode && Dice()() % 2) return count - 1;  // so that tests often meet the last one
    if (forcedLuck && forcedLuck != repeatableLuckMode) return 0;
    return std::uniform_int_distribution(0, count - 1)(Dice());
}

void Deal::GiveAll(const Parcel& parcel) {
    if (int code = TryGiveAll(parcel); code != Parcel::success) call.Refuse(code);
}
int Deal::TryGiveAll(const Parcel& parcel) {
    ApplyChanges();  // first, as what was used up leaves room
    int code = parcel.Open(store, character, own);
    if (code == Parcel::success) changed |= parcel.Bags();
    return code;
}

void Deal::ApplyChanges() {  // removes what was used up, and puts what was given into the bags
    auto settle = [&](auto& bag, auto& gift) {
        std::erase_if(bag, [&](auto& thing) { return std::find(gone.begin(), gone.end(), thing.id) != gone.end(); });
        bag.insert(bag.end(), gift.begin(), gift.end());
    };
    settle(own.pieces, gifts.pieces);
    settle(own.accessories, gifts.accessories);
    settle(own.costumes, gifts.costumes);
    settle(own.companions, gifts.companions);
    for (auto& stack : gifts.potions) Belongings::Add(call.store, own.potions, stack.kind, stack.count);
    for (auto& stack : gifts.materials) Belongings::Add(call.store, own.materials, stack.kind, stack.count);
    for (auto& accessory : own.accessories)  // takes accessories off companions that were used up
        if (std::find(gone.begin(), gone.end(), accessory.holder) != gone.end()) accessory.holder = accessory.place = 0;
    std::erase_if(own.potions, [](auto& potion) { return !potion.count; });  // removes empty stacks
    gifts = {};
    gone.clear();
}

void Deal::Save() {
    ApplyChanges();
    own.Dress(character);
    own.Save(call.store, character);
    counters.Save(call.store, character);
    Players::Save(call.store, account, character);
}

void Deal::SaveAndAnswer(int bags) {
    Save();
    bags |= changed;
    Json& answer = call.answer;
    answer["Gold"] = character.gold;
    answer["Dia"] = character.gems;
    answer["CharacterStat"] = StatsToJson(StatsOf(character));
    if (bags) own.BagsToJson(answer, bags, character);
    if (bags & PieceBags) answer["Equipment_Options"] = own.Options();
    answer["dailyCheck"] = HasMissionReward(counters) ? 1 : 0;
    if (hasMailedRest) answer["mailed"] = 1;
    if (hasPaidDiamonds) answer["pointCheck"] = ClaimableGiftsToJson(counters, character);
}

}  // namespace sandbox
