// What every script about things does: it finds things, uses them up, takes money, and answers. Nothing is stored
// before `SaveAndAnswer`, and a refusal undoes everything.
//
//   SCRIPT("Generate_Items/Sharpen", "sharpen") {
//       Deal deal(call);
//       OwnedPiece& sword = deal.Piece("itemId");  // refuses a thing that the character does not own
//       deal.Use(ironOre, 3), deal.Pay(500);       // refuse if the character has too little
//       if (deal.Luck(.6))
//           sword.strength *= 1.2;
//       else
//           call.answer["retCode"] = attemptFailed;  // a failed try costs as much
//       deal.SaveAndAnswer(WeaponBag | MaterialBag);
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

    // The character's thing with the id in this field of the request; refuses if there is none.
    OwnedPiece& Piece(const char* field) { return Find(own.pieces, Number(field)); }
    OwnedAccessory& Accessory(const char* field) { return Find(own.accessories, Number(field)); }
    OwnedCostume& Costume(const char* field) { return Find(own.costumes, Number(field)); }
    OwnedCompanion& Companion(const char* field) { return Find(own.companions, Number(field)); }
    template <class T>
    T& Find(std::vector<T>& bag, int id) {
        kept.push_back(id);
        return FindInBag(bag, id);
    }

    // Uses up a thing: it is gone with `SaveAndAnswer`. Refuses if it is worn, in the team, or named twice in the
    // request.
    OwnedPiece& UseUp(const char* field) { return UseUp(own.pieces, Number(field)); }
    template <class T>
    T& UseUp(std::vector<T>& bag, int id, bool alsoWorn = false) {
        T& thing = FindInBag(bag, id);
        if ((thing.place && !alsoWorn) || std::find(kept.begin(), kept.end(), id) != kept.end()) Refuse();
        gone.push_back(id);
        return thing;
    }
    std::vector<int> Numbers(const char* field) const;  // the numbers in this field, which is like "12,15@3"

    int OwnedCount(int kind) const;                 // counts materials and potions, over all stacks
    void Use(int kind, int count);                  // refuses with -22 if there are too few
    void Pay(std::int64_t gold, int diamonds = 0);  // refuses with -16 if gold is short, -17 if diamonds are
    void PayDiamonds(int diamonds) { Pay(0, diamonds); }
    // Gives things of any kind. They reach the bag only with `SaveAndAnswer`, so that references to other things stay
    // valid. Returns the id of the last one, or 0 for potions and materials.
    int Give(int kind, int count = 1);
    OwnedPiece& GivePiece(int kind, double strength = 0);  // strength 0: that of its kind
    int GiveCompanion(int kind, int level);                // returns its level, at most the character's
    // Gives what is in the parcel, or refuses with the code of the full bag. References to things found before are
    // invalid afterwards.
    void GiveAll(const Parcel& parcel);
    int TryGiveAll(const Parcel& parcel);  // like `GiveAll`, but returns 1, or the full bag's code instead of refusing
    int Room(BagBit bag) const;            // how many free places the bag has
    bool Luck(double chance);
    int Pick(int count);  // a random number from 0 to count - 1
    static constexpr int repeatableLuckMode = 2;
    // for tests: 1, every try succeeds; -1, every try fails; `repeatableLuckMode`: each run has the same luck
    static inline int forcedLuck = 0;
    static inline double tried = 0;  // the chance of the last try

    void Save();  // saves without writing an answer
    // Saves, and answers with money, stats, these bags and those that `GiveAll` has filled; with a bag of pieces also
    // with the options of all pieces. Bags that `Use`, `UseUp` or `Give` have changed must be named.
    void SaveAndAnswer(int bags = 0);
    void Changed(int bags) { changed |= bags; }  // adds these bags to the answer
    bool hasMailedRest = false;                  // what found no room comes by letter; the answer says so

private:
    int Number(const char* field) const { return call.Number(field); }
    [[noreturn]] void Refuse();
    template <class T>
    T& FindInBag(std::vector<T>& bag, int id) {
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
    bool hasPaidDiamonds = false;
};

}  // namespace sandbox
