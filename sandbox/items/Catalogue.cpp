#include "sandbox/items/Catalogue.h"

#include "sandbox/items/Curve.h"

namespace sandbox {

// Ids follow from the order here, so new sets come last.
const std::vector<PieceSet>& Catalogue::Sets() {
    static const std::vector<PieceSet> all = {{"Training", 1, 1, 10, 50, 60},
                                              {"Hazel", 1, 3, 16, 90, 170},
                                              {"Riverside", 2, 6, 26, 160, 400},
                                              {"Miller", 2, 10, 40, 280, 650},
                                              {"Iron", 3, 15, 65, 480, 950},
                                              {"Lantern", 3, 20, 100, 800, 1350},
                                              {"Moonlit", 4, 30, 210, 1700, 2000},
                                              {"Thunder", 5, 45, 630, 5000, 3300},
                                              {"Winter King", 6, 60, 1900, 14e3, 4800},
                                              {"Dragon", 7, 80, 11e3, 90e3, 300e3},
                                              {"Starfall", 7, 110, 62e3, 500e3, 60e6},
                                              {"Ancient", 7, 115, 82e3, 670e3, 250e6},
                                              {"Golem", 7, 120, 420e3, 1.6e6, 0},
                                              {"Demon", 7, 125, 1.25e6, 5e6, 0},
                                              {"Orchard", 4, 35, 300, 2500, 2500},
                                              {"Beacon", 5, 55, 1300, 10e3, 4200},
                                              {"Highland", 6, 70, 4000, 26e3, 25e3},
                                              {"Comet", 7, 75, 5700, 40e3, 150e3},
                                              {"Aurora", 7, 90, 20e3, 160e3, 700e3},
                                              {"Eclipse", 7, 100, 35e3, 280e3, 3.5e6}};
    return all;
}

const std::vector<PieceKind>& Catalogue::Pieces() {
    static const auto pieces = [] {
        constexpr const char* places[] = {"Sword", "Shirt", "Trousers", "Gloves", "Boots"};
        constexpr double shares[] = {1, .4, .3, .15, .15};
        std::vector<PieceKind> all;
        for (auto& set : Sets())
            for (int first = int(all.size()) * 2, place = 0; place < int(std::size(places)); place++)
                all.push_back({first + place + 1, place + 1, std::string(set.name) + " " + places[place], set.stars,
                               set.level, shares[place] * (place ? set.armor : set.sword), !set.gold});
        return all;
    }();
    return pieces;
}

int PieceKind::Price() const {
    constexpr double most = 2e9;
    return int(std::min(most, Curve::Gold(level) / 4));
}

const PieceKind& Catalogue::PieceFor(int place, double level) {
    const PieceKind* best = &Pieces()[std::size_t(place - 1)];
    for (auto& kind : Pieces())
        if (kind.place == place && !kind.raid && kind.level <= level && kind.level >= best->level) best = &kind;
    return *best;
}
double Catalogue::StrengthAt(const PieceKind& kind, double level) {
    auto worth = kind.place == 1 ? Curve::Sword : Curve::Armor;
    return kind.strength * worth(level) / worth(kind.level);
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
        {601, 5, "Moon Stone", "Opens a socket.", 50},
        {602, 5, "Sun Stone", "Opens a strong socket.", 120},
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
        {651, 21, "Summon Scroll", "Calls a companion who is looking for a friend.", 100},
        {564, 10, "RingOptionScroll", "Gives a ring another gift.", 300},
        {565, 10, "AmuletOptionScroll", "Gives a necklace another gift.", 300},
        {834, 10, "AccessoryCarveScroll", "Carves an imprint into an accessory.", 800},
        {574, 11, "Argos Horn", "Heavier than it looks.", 400},
        {846, 11, "Demons Horn", "Hums when the moon is new.", 400},
        {847, 11, "Golem Fragment", "It still tries to find the others.", 400},
        {888, 11, "Spirit Iron", "Raid equipment is hammered from it.", 500},
        {889, 11, "Ultimate stone", "The last thing a master smith asks for.", 900},
        {661, 12, "Flame Crystal Piece", "Warm after a hundred years.", 10},
        {662, 12, "Flame Crystal", "Lets a blade forget what it was.", 90},
        {671, 13, "Red Magic Stone", "One of four that the smith sets around a piece.", 20},
        {672, 13, "Blue Magic Stone", "One of four that the smith sets around a piece.", 20},
        {673, 13, "Green Magic Stone", "One of four that the smith sets around a piece.", 20},
        {674, 13, "Yellow Magic Stone", "One of four that the smith sets around a piece.", 20},
        {675, 13, "Bright Red Magic Stone", "For pieces that have seen dragons.", 80},
        {676, 13, "Bright Blue Magic Stone", "For pieces that have seen dragons.", 80},
        {677, 13, "Bright Green Magic Stone", "For pieces that have seen dragons.", 80},
        {678, 13, "Bright Yellow Magic Stone", "For pieces that have seen dragons.", 80},
        {682, 22, "Fusion Stone Shard", "Holds two pieces together, sometimes.", 15},
        {683, 22, "Fusion Stone", "Holds two pieces together.", 45},
        {684, 23, "Reinforced Fusion Stone", "Holds two pieces together, rather well.", 140},
        {685, 23, "Transcendental Fusion Stone", "Two pieces hardly notice that they were two.", 420},
        {686, 24, "Ultimate Fusion Stone", "The best there is, and no promise.", 1200},
        {691, 14, "Restructure Stone", "Turns one gift of a piece into another.", 60},
        {692, 14, "Additional Stone", "Opens a place for a gift.", 60},
        {693, 14, "Alteration Stone", "Weighs a gift anew.", 60},
        {694, 14, "Growing Stone", "Lets a gift grow.", 60},
        {701, 15, "Assassin Evolution Stone", "For companions who come from behind.", 200},
        {702, 15, "Tank Evolution Stone", "For companions who stay where they are.", 200},
        {703, 15, "Archer Evolution Stone", "For companions with good eyes.", 200},
        {704, 15, "Support Evolution Stone", "For companions who think of others.", 200},
        {705, 15, "Fighter Evolution Stone", "For companions who go first.", 200},
        {706, 15, "Mage Evolution Stone", "For companions who whisper to the weather.", 200},
        {711, 15, "UnCommon Assassin Evolution Stone", "Darker than the ordinary one.", 900},
        {712, 15, "UnCommon Tank Evolution Stone", "Heavier than the ordinary one.", 900},
        {713, 15, "UnCommon Archer Evolution Stone", "Clearer than the ordinary one.", 900},
        {714, 15, "UnCommon Support Evolution Stone", "Warmer than the ordinary one.", 900},
        {715, 15, "UnCommon Fighter Evolution Stone", "Harder than the ordinary one.", 900},
        {716, 15, "UnCommon Mage Evolution Stone", "It is never quite where it was put.", 900},
        {720, 15, "Life Fragment", "What a companion leaves who goes home.", 30},
        {731, 16, "Daily Dungeon Ticket", "Torn at one corner.", 100},
        {732, 16, "Temple Ticket", "For a party of friends.", 100},
        {733, 16, "Armoury Key", "Turns once.", 100},
        {734, 16, "Tower Ticket", "Only goes up.", 100},
        {735, 16, "Legendary Ticket", "The ticket shop takes nothing else.", 1000},
        {1054, 16, "Server Change Ticket", "For a new start among other people.", 5000},
        {741, 17, "Weapon Transcendental Stone", "What is left of many weapons.", 250},
        {742, 17, "Armor Transcendental Stone", "What is left of many suits.", 250},
        {751, 19, "Moon Dew", "Gathered on Mondays.", 12},
        {752, 19, "Forge Coal", "Burns until the next Tuesday.", 12},
        {753, 19, "River Pearl", "The river gives one each Wednesday.", 12},
        {754, 19, "Thunder Splinter", "Found under struck oaks.", 12},
        {755, 19, "Harvest Honey", "Even steel grows softer with it.", 12},
        {798, 20, "Breakthrough Stone", "Takes a finished piece one step further.", 300},
        {799, 20, "sage stone", "Does the same, and fails less.", 700},
        {866, 20, "Gem Hammer", "Gets a gem out whole.", 150},
        {885, 25, "Costume Enhancement Stone", "Brighter colours, better luck.", 200},
        {1135, 25, "Perfect Costume Enhancement Stone", "It has never failed a tailor.", 800},
        {1136, 25, "Dark Costume Enhancement Stone", "For what is worn at night.", 800}};
    return all;
}

const std::vector<CostumeKind>& Catalogue::Costumes() {
    static const std::vector<CostumeKind> all = {{1101, "Festival Shirt", "SHIRT", 1, 3},
                                                 {1102, "Festival Trousers", "PANTS", 3, 3},
                                                 {1103, "Harvest Hat", "HEAD", 7, 5},
                                                 {1104, "Butterfly Wings", "BACK", 6, 5},
                                                 {1111, "Captain Shirt", "SHIRT", 11, 2},
                                                 {1112, "Captain Trousers", "PANTS", 22, 2},
                                                 {1113, "Captain Hat", "HEAD", 5, 4},
                                                 {1114, "Oar", "WEAPON", 1, 4},
                                                 {1121, "Firefly Aura", "AURAEFFECT", 7, 2},
                                                 {1122, "Snowfall Aura", "AURAEFFECT", 22, 2},
                                                 {1123, "Rosewind Aura", "AURAEFFECT", 6, 2},
                                                 {1124, "Sunrise Aura", "AURAEFFECT", 1, 5},
                                                 {1125, "Northern Light Aura", "AURAEFFECT", 5, 8},
                                                 {1131, "Paper Owl", "FOLLOWER", 7, 2},
                                                 {1132, "Lantern Sprite", "FOLLOWER", 6, 2},
                                                 {1133, "Little Moon", "FOLLOWER", 3, 4},
                                                 {1134, "Clockwork Bee", "FOLLOWER", 11, 5}};
    return all;
}

const std::vector<CompanionKind>& Catalogue::Companions() {
    static const std::vector<CompanionKind> all = {
        {401, "Hearth Fox", "Fighter", "Ember Bite", 1, 180, 14, 6, 2, "Plus_Dmg", .05},
        {402, "Mossback", "Tanker", "Shell Wall", 1, 320, 7, 14, 2, "Plus_Def", .1},
        {403, "Thistle", "Archer", "Needle Rain", 1, 120, 16, 4, 7, "Plus_CritR", .03},
        {404, "Pond Sprite", "Mage", "Cold Splash", 2, 140, 22, 5, 6, "Regen_MP", .02},
        {405, "Night Cat", "Assassin", "Silent Leap", 2, 150, 28, 5, 2, "Plus_CritD", .1},
        {406, "Acorn Squire", "Fighter", "Brave Charge", 2, 260, 20, 10, 2, "Plus_Dmg", .08},
        {407, "Old Badger", "Tanker", "Dig In", 3, 620, 16, 28, 2, "Plus_Reflect", .05},
        {408, "Owl Sage", "SupportBuff", "Wise Word", 3, 300, 20, 12, 6, "Plus_SkillDmge", .1},
        {409, "River Nymph", "SupportBuff", "Healing Song", 3, 320, 18, 12, 6, "Heal_HP", .1},
        {410, "Hornet Lancer", "Archer", "Sting", 4, 420, 58, 16, 7, "Plus_PoisonDamage", .05},
        {411, "Bell Witch", "SupportDeBuff", "Heavy Toll", 4, 460, 44, 18, 6, "Monster_MinusDef", .15},
        {412, "Stone Giant", "Tanker", "Quake", 4, 1300, 36, 60, 3, "Plus_ArmorPoints", .1},
        {413, "Storm Heron", "Mage", "Thunder Wing", 5, 820, 125, 34, 7, "Plust_Stun", .05},
        {414, "Red Knight", "Fighter", "Oath", 5, 1400, 110, 56, 2, "Plus_Aspd", .1},
        {415, "Winter Wolf", "Assassin", "White Hunt", 6, 1500, 210, 60, 2, "Plus_Freeze", .08},
        {416, "Sun Dragon", "Mage", "Noon", 7, 2600, 340, 110, 7, "Pet_Plus_AttackDamage", .2},
        {417, "Old Mountain", "Tanker", "Landslide", 5, 2400, 60, 105, 3, "Plus_ArmorPoints", .15},
        {418, "Moth Singer", "SupportBuff", "Lullaby", 5, 900, 70, 40, 6, "Heal_HP", .15},
        {419, "Reed Archer", "Archer", "Whistling Arrow", 5, 760, 130, 30, 8, "Plus_CritR", .06},
        {420, "Shadow Marten", "Assassin", "Out of the Dark", 5, 820, 140, 32, 2, "Plus_CritD", .2},
        {421, "Tempest Heron", "Mage", "Storm Front", 6, 1350, 205, 56, 7, "Plust_Stun", .08},
        {422, "Crimson Marshal", "Fighter", "Broken Oath", 6, 2300, 180, 92, 2, "Plus_Aspd", .15},
        {423, "Walking Mountain", "Tanker", "Avalanche", 6, 4000, 98, 170, 3, "Plus_ArmorPoints", .2},
        {424, "Moon Moth", "SupportBuff", "Silver Dust", 6, 1500, 115, 66, 6, "Heal_HP", .2},
        {425, "Heron Archer", "Archer", "Rain of Reeds", 6, 1250, 215, 50, 8, "Plus_CritR", .08},
        {426, "Thunderbird", "Mage", "Sky Drum", 7, 2300, 345, 95, 7, "Plust_Stun", .12},
        {427, "Dawn Paladin", "Fighter", "New Oath", 7, 3900, 300, 155, 2, "Plus_Aspd", .2},
        {428, "World Turtle", "Tanker", "Tide of Stone", 7, 6800, 160, 290, 3, "Plus_ArmorPoints", .25},
        {429, "Night Queen", "SupportBuff", "Midsummer", 7, 2500, 190, 110, 6, "Heal_HP", .25},
        {430, "Star Hunter", "Archer", "Falling Star", 7, 2100, 360, 85, 9, "Plus_CritR", .1},
        {431, "Glacier Wolf", "Assassin", "Long Winter", 7, 2500, 350, 100, 2, "Plus_Freeze", .12},
        {432, "Bog Witch", "SupportDeBuff", "Will-o'-the-Wisp", 6, 1500, 140, 60, 6, "Monster_MinusDef", .2}};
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

const std::vector<OptionKind>& Catalogue::Options() {
    static const std::vector<OptionKind> all = {
        {1, 1, "Attack", .01},          {1, 5, "Critical damage", .01},
        {1, 6, "Skill cooldown", -.01}, {1, 8, "Companion skill cooldown", -.01},
        {2, 3, "Health", .01},          {2, 8, "Damage taken", -.01},
        {2, 22, "Defense", .01},        {3, 52, "Potion effect", .02}};
    return all;
}
const char* Catalogue::OptionName(int kind, int type) {
    for (auto& option : Options())
        if (option.kind == kind && option.type == type) return option.name;
    return "";
}

}  // namespace sandbox
