// What every script about things does: find, use up, pay, tell. Nothing counts before `Tell`, and a refusal undoes all.
//
//   SCRIPT("Generate_Items/Sharpen", "sharpen") {
//       Deal deal(call);
//       OwnedPiece& sword = deal.Piece("itemId");  // refuses what isn't the character's own
//       deal.Use(ironOre, 3), deal.Pay(500);       // refuses who has too little
//       if (deal.Luck(.6))
//           sword.strength *= 1.2;
//       else
//           call.answer["retCode"] = attemptFailed;  // a try that failed, but costs
//       deal.Tell(WeaponBag | MaterialBag);
//   }
#pragma once
#include <algorithm>

#include "sandbox/flow/Counters.h"
#include "sandbox/items/Parcel.h"

namespace sandbox {

struct Deal {
    explicit Deal(ScriptCall& call);
    Character character;
    Belongings own;
    Counters counters;
    Store& store;

    // By the id in that field of the form.
    OwnedPiece& Piece(const char* field) { return Find(own.pieces, Number(field)); }
    OwnedAccessory& Accessory(const char* field) { return Find(own.accessories, Number(field)); }
    OwnedCostume& Costume(const char* field) { return Find(own.costumes, Number(field)); }
    OwnedCompanion& Companion(const char* field) { return Find(own.companions, Number(field)); }
    template <class T>
    T& Find(std::vector<T>& bag, int id) {
        kept.push_back(id);
        return FindIn(bag, id);
    }

    // Gone with `Tell`; refuses what is worn, in a team, or named twice.
    OwnedPiece& UseUp(const char* field) { return UseUp(own.pieces, Number(field)); }
    template <class T>
    T& UseUp(std::vector<T>& bag, int id, bool alsoWorn = false) {
        T& thing = FindIn(bag, id);
        if ((thing.place && !alsoWorn) || std::find(kept.begin(), kept.end(), id) != kept.end()) Refuse();
        gone.push_back(id);
        return thing;
    }
    std::vector<int> Numbers(const char* field) const;  // of a text like "12,15@3"

    int OwnedCount(int kind) const;                 // materials and potions, over all stacks
    void Use(int kind, int count);                  // or -22
    void Pay(std::int64_t gold, int diamonds = 0);  // or -16, -17
    // Anything of the catalogue; in the bag with `Tell`, so that what was found stays where it is. Returns the id of
    // the last one, 0 for what lies in stacks.
    int Give(int kind, int count = 1);
    OwnedPiece& GivePiece(int kind, double strength = 0);  // 0: as the catalogue has it
    int GiveCompanion(int kind, int level);                // the level it has: never above its owner's
    void Open(const Parcel& parcel);    // or the full bag's code. Open first: what was found before is gone
    int TryOpen(const Parcel& parcel);  // the same, without refusing: 1, or that code
    int Room(BagBit bag) const;         // free places
    bool Luck(double chance);
    int Pick(int count);  // 0 to count - 1
    static constexpr int repeatableLuck = 2;
    static inline int forcedLuck =
        0;                           // for tests: 1, every try succeeds; -1, none does; either, what is rare comes soon
    static inline double tried = 0;  // the last try's chance

    void Save();  // without a word
    // Saves; answers with purse, stats, these bags and those that `Open` has filled, and the options of all pieces if
    // one changed. What only `Use` has changed must be named: some games take that off themselves.
    void SaveAndAnswer(int bags = 0);
    void Changed(int bags) { changed |= bags; }  // told, too

private:
    int Number(const char* field) const { return call.Number(field); }
    [[noreturn]] void Refuse();
    template <class T>
    T& FindIn(std::vector<T>& bag, int id) {
        for (auto& thing : bag)
            if (thing.id == id && std::find(gone.begin(), gone.end(), id) == gone.end()) return thing;
        Refuse();
    }
    ScriptCall& call;
    Account account;
    std::vector<int> kept, gone;
    Belongings gifts;
    void ApplyChanges();
    int changed = 0;
    bool paidDiamonds = false;
};

}  // namespace sandbox
