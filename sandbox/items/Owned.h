// What lies in the bags. Each kind of thing carries more than the last: potions and materials only what `Owned` has.
#pragma once
#include <vector>

namespace sandbox {

struct Gem {  // kind 0: an open socket
    int id = 0, kind = 0, level = 0;
};
struct Line {  // an option
    int number = 0, kind = 0, type = 0, level = 0;
    double value = 0;
};

struct Owned {
    int id = 0, kind = 0;  // of this very thing; in the catalogue
    int count = 1;
    int place = 0;  // where it is worn, or its team's place, from 1; 0: in the bag
};
struct OwnedPiece : Owned {
    int grade = 0, upgrade = 0, experience = 0;
    double strength = 0;  // attack or defence, as it is
    std::vector<Gem> gems;
    std::vector<Line> lines;
};
struct OwnedAccessory : Owned {
    int holder = 0;  // the companion who wears it
    int upgrade = 0, experience = 0;
    int mainOption = -1;  // that a promotion has kept; -1: its kind's
    double strength = 0;  // of that one
    std::vector<Line> lines, imprints;
    int imprintGrade = 0, tries = 0, imprintTries = 0;
};
struct OwnedCostume : Owned {
    int upgrade = 0;
    std::vector<Line> lines, linesBefore;  // the old ones wait in case the new ones don't please
};
struct OwnedCompanion : Owned {
    int level = 1, upgrade = 0, experience = 0;
    int position = 0;         // in battle, from 1
    std::vector<int> raised;  // levels of its four stats
    std::vector<int> runes;   // kinds in its 27 places; 0: open, -1: locked
};

}  // namespace sandbox
