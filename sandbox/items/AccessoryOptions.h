// How much the options and imprints of accessories can add, as players read it behind "?".
#pragma once
#include <vector>

namespace sandbox {

struct AccessoryKind;

struct AccessoryOption {
    int type;  // the stat's number
    double least, most;
    double At(double part) const;  // the value at this part, from 0 to 1, of the way from `least` to `most`

    enum class Of { Characters, Companions, Imprints };
    static std::vector<AccessoryOption> All(Of of, int grade);
    // How much a new accessory's option adds. `number` is the option's row, from 1 to 3.
    static double ValueWhenNew(const AccessoryKind& kind, int type, int number);
};

}  // namespace sandbox
