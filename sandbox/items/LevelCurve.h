// How strong swords and armour are at each level, and how much gold clearing a stage brings: the values of the ordinary
// sets, growing evenly from one set to the next. Pieces, monsters, companions and gold follow this curve, so that a
// changed set changes them together.
#pragma once

namespace sandbox {

struct LevelCurve {
    static double Sword(double level);
    static double Armor(double level);  // of all four pieces together
    static double Gold(double level);   // what clearing a stage of this level brings

    // Monsters of a level are made for a typical player, who wears the usual things of this level, upgraded as often as
    // is usual.
    static double Upgrades(double level);
    static double TypicalPlayerSwordStrength(double level);
    static double TypicalPlayerArmorStrength(double level);

    static int Vitality(int level);
    static double Health(double level);  // of a character whose things and skills add nothing to it
    static double Defense(double armor);
    // Returns the factor for a companion's damage to players. With it, equal opponents need the same number of blows at
    // each level.
    static double CompanionPvpDamageFactor(int level);
};

}  // namespace sandbox
