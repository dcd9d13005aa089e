// Changes of a fighter's stats by companions' skills, for some seconds. Each companion can change each kind of stat
// once at a time.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>

// For changes that multiply: two changes of -50% leave a quarter. `Give` takes their logarithms, which can be added.
namespace CompoundModifiers {
inline double ChangeFromShare(double more) { return std::log(std::max(1 + more, .05)); }  // what to pass to `Give`
inline double FactorFromSum(double sum) { return std::exp(sum); }  // what the stat is multiplied by
}  // namespace CompoundModifiers

// `Whose` has ApplyStatModifier(int kind, double sum), which sets the stat to its own value + sum.
template <class Whose, int kinds>
class StatModifiers {
public:
    static constexpr int companionSlotCount = 4;

    void Give(Whose& whose, int kind, int giver, double change, float seconds) {  // replaces this giver's last change
        modifiers.at(std::size_t(kind)).at(std::size_t(giver)) = {change, seconds};
        someWillEnd = true;
        Tell(whose, kind);
    }

    // Adds to this giver's last change. The sum lasts until `End`.
    void Add(Whose& whose, int kind, int giver, double change) {
        Modifier& loan = modifiers.at(std::size_t(kind)).at(std::size_t(giver));
        loan = {loan.change + change, INFINITY};
        Tell(whose, kind);
    }

    void Run(Whose& whose, float seconds) {
        if (!someWillEnd) return;
        someWillEnd = false;
        for (int kind = 0; kind < kinds; kind++) {
            bool ended = false;
            for (Modifier& loan : modifiers[std::size_t(kind)]) {
                if (loan.left <= 0) continue;
                loan.left -= seconds;
                if (loan.left > 0) {
                    someWillEnd = true;
                } else {
                    loan = {};
                    ended = true;
                }
            }
            if (ended) Tell(whose, kind);
        }
    }

    void End(Whose& whose) {  // call it when the fighter dies, leaves or is used again
        for (int kind = 0; kind < kinds; kind++) {
            bool some = false;
            for (Modifier& loan : modifiers[std::size_t(kind)]) {
                some |= loan.change != 0;
                loan = {};
            }
            if (some) Tell(whose, kind);
        }
    }

private:
    struct Modifier {
        double change = 0;
        float left = 0;
    };

    void Tell(Whose& whose, int kind) {  // adds all changes up again, so that the sum is exactly 0 once all have ended
        double sum = 0;
        for (Modifier& loan : modifiers[std::size_t(kind)]) sum += loan.change;
        whose.ApplyStatModifier(kind, sum);
    }

    bool someWillEnd = false;
    std::array<std::array<Modifier, companionSlotCount>, std::size_t(kinds)> modifiers{};
};
