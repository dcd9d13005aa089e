// What companions lend or take for a while: so much more attack for eight seconds. Four givers a kind.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>

// Shares that several lend count one on top of the other: half of a half is a quarter.
namespace CompoundModifiers {
inline double Share(double more) { return std::log(std::max(1 + more, .05)); }  // what to `Give`
inline double Together(double sum) { return std::exp(sum); }                    // what the sum makes of a value
}  // namespace CompoundModifiers

// `Whose` has Lent(int kind, double sum), which sets its own value + sum.
template <class Whose, int kinds>
class StatModifiers {
public:
    static constexpr int giverCount = 4;

    void Give(Whose& whose, int kind, int giver, double change, float seconds) {  // renews the giver's old one
        modifiers.at(std::size_t(kind)).at(std::size_t(giver)) = {change, seconds};
        Tell(whose, kind);
    }

    void Add(Whose& whose, int kind, int giver, double change) {  // on top of the giver's old one, until `End`
        Modifier& loan = modifiers.at(std::size_t(kind)).at(std::size_t(giver));
        loan = {loan.change + change, INFINITY};
        Tell(whose, kind);
    }

    void Run(Whose& whose, float seconds) {
        for (int kind = 0; kind < kinds; kind++) {
            bool ended = false;
            for (Modifier& loan : modifiers[std::size_t(kind)])
                if (loan.left > 0 && (loan.left -= seconds) <= 0) loan = {}, ended = true;
            if (ended) Tell(whose, kind);
        }
    }

    void End(Whose& whose) {  // death, exit, next life
        for (int kind = 0; kind < kinds; kind++) {
            bool some = false;
            for (Modifier& loan : modifiers[std::size_t(kind)]) some |= loan.change != 0, loan = {};
            if (some) Tell(whose, kind);
        }
    }

private:
    struct Modifier {
        double change = 0;
        float left = 0;
    };

    void Tell(Whose& whose, int kind) {  // summed up anew: once all have ended it is exactly 0
        double sum = 0;
        for (Modifier& loan : modifiers[std::size_t(kind)]) sum += loan.change;
        whose.ApplyStatModifier(kind, sum);
    }

    std::array<std::array<Modifier, giverCount>, std::size_t(kinds)> modifiers{};
};
