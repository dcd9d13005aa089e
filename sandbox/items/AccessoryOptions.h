// How much the options and imprints of accessories can add, as players read it behind "?".
#pragma once
#include <vector>

namespace sandbox {

struct AccessoryKind;

struct AccessoryOption {
    int type;  // the stat's number
    double least, most;
    double At(double part) const;  // the value at this part, from 0 to 1, of the way from `least` to `most`

    static std::vector<AccessoryOption> OptionsOf(const AccessoryKind& kind);
    static std::vector<AccessoryOption> ImprintsOf(const AccessoryKind& kind, int imprintGrade);  // grades from 1
    // How much it adds on a new accessory. `number` is its row there, from 1 to 3.
    static double ValueWhenNew(const std::vector<AccessoryOption>& all, int type, int number);
};

}  // namespace sandbox
