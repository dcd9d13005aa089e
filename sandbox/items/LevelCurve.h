// What a sword, a suit and a clear are worth at each level: the ordinary sets' numbers, growing evenly between them.
// Pieces, monsters, companions and gold follow it, so that a changed set moves them together.
#pragma once

namespace sandbox {

struct LevelCurve {
    static double Sword(double level);
    static double Armor(double level);  // all four pieces
    static double Gold(double level);   // of a clear

    // The player for whom monsters of this level are made: wears what is usual there, upgraded as far as is usual.
    static double Upgrades(double level);
    static double TypicalPlayerSword(double level);
    static double TypicalPlayerArmor(double level);

    static int Vitality(int level);
    static double Health(double level);  // without anything that raises it
    static double Defense(double armor);
    static double CompanionPvpDamageFactor(
        int level);  // a companion's blow there, as a share: at each level as many fell its like
};

}  // namespace sandbox
