// The things that lie in a character's bags. Potions and materials have only the fields of `Owned`, other things have
// more.
#pragma once
#include <vector>

namespace sandbox {

struct Gem {  // kind 0: an open socket without a gem
    int id = 0, kind = 0, level = 0;
};
struct Line {  // an option: how much the thing adds to one stat
    // number: its row, from 1; level: only for imprints, the upgrade level from which the imprint works
    int number = 0, kind = 0, type = 0, level = 0;
    double value = 0;
};

struct Owned {
    int id = 0, kind = 0;  // its own number; its kind's number in the catalogue
    int count = 1;
    int place = 0;  // where it is worn, or its place in the team, from 1; 0: in the bag
};
struct OwnedPiece : Owned {
    int grade = 0, upgrade = 0, experience = 0;
    double strength = 0;  // attack or defence, with all upgrades
    std::vector<Gem> gems;
    std::vector<Line> lines;
};
struct OwnedAccessory : Owned {
    int holder = 0;  // id of the companion that wears it; 0: none
    int upgrade = 0, experience = 0;
    int mainOption = -1;  // the main option that it kept when it was promoted; -1: that of its kind
    double strength = 0;  // how much its main option adds, in percent
    std::vector<Line> lines, imprints;
    // tries, imprintTries: how often its options and imprints were changed, on which the next change's price depends
    int imprintGrade = 0, tries = 0, imprintTries = 0;
};
struct OwnedCostume : Owned {
    int upgrade = 0;
    std::vector<Line> lines, linesBefore;  // linesBefore: the options before the last change, which can be taken back
};
struct OwnedCompanion : Owned {
    int level = 1, upgrade = 0, experience = 0;
    int position = 0;         // in battle, from 1
    std::vector<int> raised;  // levels by which its four stats were raised
    std::vector<int> runes;   // kinds of the runes in its 27 places; 0: empty, -1: locked
};

}  // namespace sandbox
