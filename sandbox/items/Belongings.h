// What a character of the local world owns, wears, has learnt and takes along.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Owned {
    int id = 0, kind = 0;  // of this very thing; in the catalogue
    int count = 1;
    int upgrade = 0, level = 1, experience = 0;
    int place = 0;          // where it is worn or stands, from 1; 0: in the bag
    int holder = 0;         // the companion who wears it
    std::vector<int> gems;  // kinds in its sockets; 0: open
};
struct Learnt {
    int id = 0, level = 1, slot = 0;  // battle slot, from 1
};

struct Belongings {
    std::vector<Owned> pieces, accessories, potions, materials, costumes, companions;
    std::vector<Learnt> skills;

    static Belongings Of(Store& store, const Character& character);
    void Save(Store& store, const Character& character) const;

    static Belongings First(Store& store);  // a new character's
    static Belongings Much(Store& store);   // some of everything, for trying things out

    // To the others of its kind, or as the first of them.
    static void Add(Store& store, std::vector<Owned>& bag, int kind, int count);
    static bool Take(std::vector<Owned>& bag, int kind, int count);  // from as many stacks as it takes; all or nothing

    void Dress(Character& character) const;                          // how it looks before it enters play
    void TellEntry(Json& answer, const Character& character) const;  // the sections of the character's data
    Json Bags(int bags, const Character& character) const;           // by the bits of the request
    void TellCompanions(Json& answer) const;
    Json Team() const;                  // the companions along, for whoever asks about a character
    void TellWorn(Json& answer) const;  // as others see it
};

}  // namespace sandbox
