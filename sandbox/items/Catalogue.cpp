#include "sandbox/items/Catalogue.h"

namespace sandbox {

const std::vector<PieceKind>& Catalogue::Pieces() {
    static const auto pieces = [] {
        struct Set {
            const char* name;
            int grade, level;
            double strength;
        };
        constexpr Set sets[] = {{"Training", 1, 1, 10},  {"Hazel", 1, 3, 16},     {"Riverside", 2, 6, 26},
                                {"Miller", 2, 10, 40},   {"Iron", 3, 15, 65},     {"Lantern", 3, 20, 95},
                                {"Moonlit", 4, 30, 160}, {"Thunder", 5, 45, 290}, {"Winter King", 6, 60, 480},
                                {"Dragon", 7, 80, 800}};
        constexpr const char* places[] = {"Sword", "Shirt", "Trousers", "Gloves", "Boots"};
        constexpr double shares[] = {1, .4, .3, .15, .15};
        std::vector<PieceKind> all;
        for (int set = 0; set < int(std::size(sets)); set++)
            for (int place = 0; place < int(std::size(places)); place++)
                all.push_back({set * 10 + place + 1, place + 1, std::string(sets[set].name) + " " + places[place],
                               sets[set].grade, sets[set].level, sets[set].strength * shares[place]});
        return all;
    }();
    return pieces;
}

const std::vector<AccessoryKind>& Catalogue::Accessories() {
    static const std::vector<AccessoryKind> all = {
        {201, 1, "Copper Ring", 0, 0},       {202, 1, "Silver Ring", 1, 1},   {203, 1, "Ruby Ring", 2, 0},
        {204, 1, "Ring of the Tide", 4, 3},  {211, 2, "Bead Necklace", 0, 2}, {212, 2, "Amber Necklace", 1, 2},
        {213, 2, "Necklace of Dawn", 3, 0},  {221, 3, "Braided Ring", 0, 0},  {222, 3, "Bone Ring", 1, 1},
        {223, 3, "Ring of Faith", 3, 0},     {231, 4, "Wooden Amulet", 0, 2}, {232, 4, "Bell Amulet", 2, 2},
        {233, 4, "Amulet of the Pack", 4, 0}};
    return all;
}

const std::vector<PotionKind>& Catalogue::Potions() {
    static const std::vector<PotionKind> all = {
        {253, "Small HP Potion", "HPREGEN", .1, 20},  {254, "HP Potion", "HPREGEN", .25, 60},
        {255, "Large HP Potion", "HPREGEN", .5, 150}, {257, "Small MP Potion", "MPREGEN", .1, 20},
        {258, "MP Potion", "MPREGEN", .25, 60},       {259, "Large MP Potion", "MPREGEN", .5, 150}};
    return all;
}

const std::vector<MaterialKind>& Catalogue::Materials() {
    static const std::vector<MaterialKind> all = {
        {501, 3, "Ruby Fragment", "Four make a ruby.", 15},
        {502, 3, "Sapphire Fragment", "Four make a sapphire.", 15},
        {503, 3, "Topaz Fragment", "Four make a topaz.", 15},
        {511, 2, "Ruby", "Sharpens the weapon that it is set into.", 200},
        {512, 2, "Sapphire", "Hits more often.", 200},
        {513, 2, "Topaz", "Hits where it hurts.", 200},
        {601, 5, "Moonstone", "Opens a socket.", 50},
        {602, 5, "Sunstone", "Opens a strong socket.", 120},
        {610, 6, "Stardust", "Fallen in the stages at night.", 5},
        {621, 7, "Oak Wood", "For handles and shields.", 4},
        {622, 7, "Iron Ore", "The smith always needs some.", 6},
        {623, 7, "Silver Ore", "Takes an edge that iron never will.", 25},
        {624, 7, "Wolf Leather", "Light and tough.", 8},
        {625, 7, "Spider Silk", "Better than any yarn.", 18},
        {626, 7, "Griffin Feather", "Warm to the touch.", 40},
        {631, 8, "Healing Herb", "Grows by the river.", 3},
        {632, 8, "Bluebell Leaf", "Clears the head.", 3},
        {641, 9, "Companion Snack", "Every companion likes it.", 10},
        {651, 21, "Summon Scroll", "Calls a companion who is looking for a friend.", 100}};
    return all;
}

const std::vector<CostumeKind>& Catalogue::Costumes() {
    static const std::vector<CostumeKind> all = {
        {1101, "Festival Shirt", "SHIRT", 1, 3}, {1102, "Festival Trousers", "PANTS", 3, 3},
        {1103, "Harvest Hat", "HEAD", 7, 5},     {1104, "Butterfly Wings", "BACK", 6, 5},
        {1111, "Captain Shirt", "SHIRT", 11, 2}, {1112, "Captain Trousers", "PANTS", 22, 2},
        {1113, "Captain Hat", "HEAD", 5, 4},     {1114, "Oar", "WEAPON", 1, 4}};
    return all;
}

const std::vector<CompanionKind>& Catalogue::Companions() {
    static const std::vector<CompanionKind> all = {
        {1, "Hearth Fox", "Fighter", "Ember Bite", 1, 180, 14, 6, 2, "Plus_Dmg", .05},
        {2, "Mossback", "Tanker", "Shell Wall", 1, 320, 7, 14, 2, "Plus_Def", .1},
        {3, "Thistle", "Archer", "Needle Rain", 1, 120, 16, 4, 7, "Plus_CritR", .03},
        {4, "Pond Sprite", "Mage", "Cold Splash", 2, 140, 22, 5, 6, "Regen_MP", .02},
        {5, "Night Cat", "Assassin", "Silent Leap", 2, 150, 28, 5, 2, "Plus_CritD", .1},
        {6, "Acorn Squire", "Fighter", "Brave Charge", 2, 260, 20, 10, 2, "Plus_Dmg", .08},
        {7, "Old Badger", "Tanker", "Dig In", 3, 620, 16, 28, 2, "Plus_Reflect", .05},
        {8, "Owl Sage", "SupportBuff", "Wise Word", 3, 300, 20, 12, 6, "Plus_SkillDmge", .1},
        {9, "River Nymph", "SupportBuff", "Healing Song", 3, 320, 18, 12, 6, "Heal_HP", .1},
        {10, "Hornet Lancer", "Archer", "Sting", 4, 420, 58, 16, 7, "Plus_PoisonDamage", .05},
        {11, "Bell Witch", "SupportDeBuff", "Heavy Toll", 4, 460, 44, 18, 6, "Monster_MinusDef", .15},
        {12, "Stone Giant", "Tanker", "Quake", 4, 1300, 36, 60, 3, "Plus_ArmorPoints", .1},
        {13, "Storm Heron", "Mage", "Thunder Wing", 5, 820, 125, 34, 7, "Plust_Stun", .05},
        {14, "Red Knight", "Fighter", "Oath", 5, 1400, 110, 56, 2, "Plus_Aspd", .1},
        {15, "Winter Wolf", "Assassin", "White Hunt", 6, 1500, 210, 60, 2, "Plus_Freeze", .08},
        {16, "Sun Dragon", "Mage", "Noon", 7, 2600, 340, 110, 7, "Pet_Plus_AttackDamage", .2}};
    return all;
}

const std::vector<SkillKind>& Catalogue::Skills() {
    static const std::vector<SkillKind> all = {{1, "Bash", 1.4, 6, 8, 0},
                                               {2, "Sword Impact", 1.2, 7, 9, 0},
                                               {4, "Sprint", 0, 20, 10, 0},
                                               {6, "Charge", 1.6, 9, 12, 0},
                                               {7, "Raging Force", .7, 12, 16, 0},
                                               {9, "Sword Cannon", 2.6, 14, 20, 0},
                                               {10, "Tornado Slash", .6, 15, 22, 0},
                                               {12, "Blade Rain", .55, 18, 28, 0},
                                               {15, "Unlimited Blades", .5, 30, 45, 0},
                                               {16, "Fatal Slash", 5, 25, 35, 0},
                                               {18, "Madness", .6, 12, 15, 0},
                                               {8, "transcendent power", 0, 0, 0, .01},
                                               {11, "HP Recovery", 0, 0, 0, .005},
                                               {13, "Vitality Boost", 0, 0, 0, .01},
                                               {14, "Berserk", 0, 0, 0, .01},
                                               {17, "transcendent body", 0, 0, 0, .01}};
    return all;
}

}  // namespace sandbox
