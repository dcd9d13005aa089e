#include "sandbox/items/Catalogue.h"

#include "sandbox/items/LevelCurve.h"

namespace sandbox {

// Ids follow from the order here, so new sets come last.
const std::vector<PieceSet>& Catalogue::Sets() {
    // name, stars, level, strength of the sword, strength of the armour, gold for clearing a stage of this level
    // `LevelCurve` computes the levels between from these rows. It leaves out sets for raids, which have 0 gold.
    static const std::vector<PieceSet> all = {{"Training", 1, 1, 10, 50, 60},
                                              {"Hazel", 1, 3, 16, 90, 170},
                                              {"Riverside", 2, 6, 26, 160, 400},
                                              {"Miller", 2, 10, 40, 280, 650},
                                              {"Iron", 3, 15, 65, 480, 950},
                                              {"Lantern", 3, 20, 100, 800, 1350},
                                              {"Moonlit", 4, 30, 210, 1700, 2000},
                                              {"Thunder", 5, 45, 630, 4000, 3300},
                                              {"Winter King", 6, 60, 1900, 9000, 4800},
                                              {"Dragon", 7, 80, 11e3, 25e3, 300e3},
                                              {"Starfall", 7, 110, 62e3, 100e3, 60e6},
                                              {"Ancient", 7, 115, 82e3, 120e3, 250e6},
                                              {"Golem", 7, 120, 420e3, 600e3, 0},
                                              {"Demon", 7, 125, 1.25e6, 1.8e6, 0},
                                              {"Orchard", 4, 35, 300, 2500, 2500},
                                              {"Beacon", 5, 55, 1300, 7000, 4200},
                                              {"Highland", 6, 70, 4000, 15e3, 25e3},
                                              {"Comet", 7, 75, 5700, 19e3, 150e3},
                                              {"Aurora", 7, 90, 20e3, 40e3, 700e3},
                                              {"Eclipse", 7, 100, 35e3, 65e3, 3.5e6}};
    return all;
}

// Each set takes ten ids. Those from 200 to 1999 belong to other things, so the sets leave them out.
static int FirstIdOfSet(int index) {  // `index` counts the sets from 0
    constexpr int idsPerSet = 10, setsBeforeGap = 20, firstIdAfterGap = 2000;
    if (index < setsBeforeGap) return index * idsPerSet;
    return firstIdAfterGap + (index - setsBeforeGap) * idsPerSet;
}
static double StrengthInSet(const PieceSet& set, int place) {
    constexpr int weapon = 1, firstArmor = 2;
    constexpr double armorShares[] = {.4, .3, .15, .15};  // shirt, trousers, gloves, boots
    constexpr double raidArmorShare = .25;                // the same for all four
    if (place == weapon) return set.sword;
    return set.armor * (set.IsForRaids() ? raidArmorShare : armorShares[place - firstArmor]);
}
static void AddPiecesOf(const PieceSet& set, int firstId, std::vector<PieceKind>& all) {
    int place = 0;
    for (const char* name : {"Sword", "Shirt", "Trousers", "Gloves", "Boots"}) {
        place++;
        all.push_back({.id = firstId + place,
                       .place = place,
                       .name = std::string(set.name) + " " + name,
                       .grade = set.stars,
                       .level = set.level,
                       .strength = StrengthInSet(set, place),
                       .raid = set.IsForRaids()});
    }
}
static std::vector<PieceKind> MakePieces() {
    std::vector<PieceKind> all;
    int index = 0;
    for (auto& set : Catalogue::Sets()) {
        AddPiecesOf(set, FirstIdOfSet(index), all);
        index++;
    }
    // only new characters get this one
    all.push_back({.id = 196,
                   .place = 1,
                   .name = "Steel Sword",
                   .grade = 1,
                   .level = 5,
                   .strength = 16,
                   .raid = false,
                   .canBeFound = false});
    return all;
}

const std::vector<PieceKind>& Catalogue::Pieces() {
    static const auto pieces = MakePieces();
    return pieces;
}

int PieceKind::Price() const {
    constexpr double most = 2e9;
    return int(std::min(most, LevelCurve::Gold(level) / 4));
}

const PieceKind& Catalogue::BestPieceFor(int place, double level) {
    const PieceKind* best = &Pieces()[std::size_t(place - 1)];
    for (auto& kind : Pieces()) {
        bool isFound = kind.place == place && !kind.raid && kind.canBeFound;
        if (isFound && kind.level <= level && kind.level >= best->level) best = &kind;
    }
    return *best;
}
double Catalogue::StrengthAt(const PieceKind& kind, double level) {
    auto worth = kind.IsWeapon() ? LevelCurve::Sword : LevelCurve::Armor;
    return kind.strength * worth(level) / worth(kind.level);
}

const std::vector<AccessoryKind>& Catalogue::Accessories() {
    enum Type { ring = 1, necklace, companionRing, companionAmulet };
    enum MainOption { attack, armor, health, mana };  // the stat that it raises
    // id, type, name, grade, main option
    static const std::vector<AccessoryKind> all = {{201, ring, "Copper Ring", 0, attack},
                                                   {202, ring, "Silver Ring", 1, armor},
                                                   {203, ring, "Ruby Ring", 2, attack},
                                                   {205, ring, "Ring of the Mill", 3, health},
                                                   {204, ring, "Ring of the Tide", 4, mana},
                                                   {206, ring, "Ring of the First Snow", 5, attack},
                                                   {207, ring, "Ring of the Whole Sky", 6, attack},
                                                   {211, necklace, "Bead Necklace", 0, health},
                                                   {212, necklace, "Amber Necklace", 1, health},
                                                   {214, necklace, "Shell Necklace", 2, armor},
                                                   {213, necklace, "Necklace of Dawn", 3, attack},
                                                   {215, necklace, "Necklace of Noon", 4, health},
                                                   {216, necklace, "Necklace of Dusk", 5, attack},
                                                   {217, necklace, "Necklace of Midnight", 6, health},
                                                   {221, companionRing, "Braided Ring", 0, attack},
                                                   {222, companionRing, "Bone Ring", 1, armor},
                                                   {224, companionRing, "Acorn Ring", 2, attack},
                                                   {223, companionRing, "Ring of Faith", 3, attack},
                                                   {225, companionRing, "Ring of the Burrow", 4, health},
                                                   {226, companionRing, "Ring of the Old Oak", 5, attack},
                                                   {227, companionRing, "Ring of the Wild Hunt", 6, attack},
                                                   {231, companionAmulet, "Wooden Amulet", 0, health},
                                                   {234, companionAmulet, "Feather Amulet", 1, armor},
                                                   {232, companionAmulet, "Bell Amulet", 2, health},
                                                   {235, companionAmulet, "Claw Amulet", 3, attack},
                                                   {233, companionAmulet, "Amulet of the Pack", 4, attack},
                                                   {236, companionAmulet, "Amulet of the Herd", 5, health},
                                                   {237, companionAmulet, "Amulet of the First Fire", 6, attack}};
    return all;
}

const std::vector<PotionKind>& Catalogue::Potions() {
    // id, name, effect, how much of it, price, description
    static const std::vector<PotionKind> all = {
        {253, "Small HP Potion", "HPREGEN", .1, 20, "Restores 1,000 health."},
        {254, "Medium HP Potion", "HPREGEN", .25, 30, "Restores all your health."},
        {255, "Large HP Potion", "HPREGEN", .5, 150, "Restores all your health."},
        {352, "Superlative Potion(HP)", "HPREGEN", 1, 400, "Restores a fifth of your health."},
        {257, "Small MP Potion", "MPREGEN", .1, 20, "Restores 50 mana."},
        {258, "Medium MP Potion", "MPREGEN", .25, 30, "Restores 250 mana."},
        {259, "Large MP Potion", "MPREGEN", .5, 150, "Restores 500 mana."},
        {353, "Superlative Potion(MP)", "MPREGEN", 1, 400, "Restores a fifth of your mana."},
        {350, "Blessed Potion(Gold)", "SPECIAL", 0, 500, "+50% gold for an hour."},
        {351, "Blessed Potion(Exp)", "SPECIAL", 0, 500, "+50% experience for an hour."},
        {1054, "Server Change Ticket", "SPECIAL", 0, 5000, "Takes a character to another server."}};
    return all;
}

const std::vector<MaterialKind>& Catalogue::Materials() {
    using enum MaterialKind::Type;
    // id, type, name, description, price
    static const std::vector<MaterialKind> all = {
        {272, Fragment, "Ruby Fragment", "Turn 100 into a gem.", 15},
        {273, Fragment, "Sapphire Fragment", "Turn 100 into a gem.", 15},
        {274, Fragment, "Topaz Fragment", "Turn 100 into a gem.", 15},
        {275, Fragment, "Carnelian Fragment", "Turn 100 into a gem.", 15},
        {276, Fragment, "Amethyst Fragment", "Turn 100 into a gem.", 15},
        {277, Fragment, "Onyx Fragment", "Turn 100 into a gem.", 15},
        {278, Fragment, "Aquamarine Fragment", "Turn 100 into a gem.", 15},
        {279, Fragment, "Peridot Fragment", "Turn 100 into a gem.", 15},
        {280, Fragment, "Jade Fragment", "Turn 100 into a gem.", 15},
        {281, Fragment, "Opal Fragment", "Turn 100 into a gem.", 15},
        {282, Fragment, "Turquoise Fragment", "Turn 100 into a gem.", 15},
        {283, Fragment, "Lapis Fragment", "Turn 100 into a gem.", 15},
        {284, Fragment, "Citrine Fragment", "Turn 100 into a gem.", 15},
        {285, Fragment, "Pearl Fragment", "Turn 100 into a gem.", 15},
        {286, Fragment, "Emerald Fragment", "Turn 100 into a gem.", 15},
        {287, Fragment, "Malachite Fragment", "Turn 100 into a gem.", 15},
        {288, Fragment, "Obsidian Fragment", "Turn 100 into a gem.", 15},
        {511, Gemstone, "Ruby Gemstone", "Sharpens the weapon it's set in.", 3000},
        {512, Gemstone, "Sapphire Gemstone", "You miss less often.", 3000},
        {513, Gemstone, "Topaz Gemstone", "Hits where it hurts.", 3000},
        {514, Gemstone, "Carnelian Gemstone", "Hits harder where it hurts.", 3000},
        {515, Gemstone, "Amethyst Gemstone", "Your skills hit harder.", 3000},
        {516, Gemstone, "Onyx Gemstone", "You stun more often.", 3000},
        {517, Gemstone, "Aquamarine Gemstone", "Cold to the touch, and colder to be hit with.", 3000},
        {518, Gemstone, "Peridot Gemstone", "Green, and not good for anybody.", 3000},
        {519, Gemstone, "Jade Gemstone", "More defence, like a second skin.", 3000},
        {520, Gemstone, "Opal Gemstone", "Never quite where it seems to be.", 3000},
        {521, Gemstone, "Turquoise Gemstone", "A deeper well of mana.", 3000},
        {522, Gemstone, "Lapis Gemstone", "The well fills faster.", 3000},
        {523, Gemstone, "Citrine Gemstone", "More gold. Coins roll your way.", 3000},
        {524, Gemstone, "Pearl Gemstone", "Wise beyond its size.", 3000},
        {525, Gemstone, "Emerald Gemstone", "A stouter heart.", 3000},
        {526, Gemstone, "Malachite Gemstone", "Wounds close.", 3000},
        {527, Gemstone, "Obsidian Gemstone", "Gives back what it gets.", 3000},
        {601, GemTool, "Moon Stone", "Unlocks a gem slot.", 50},
        {602, GemTool, "Sun Stone", "Unlocks the third gem slot and beyond.", 120},
        {603, GemTool, "Unrefined Sand", "Binds fragments to a gem.", 10},
        {604, GemTool, "Greater Sand", "Binds fragments to a gem.", 40},
        {605, GemTool, "Illustrious Sand", "Binds fragments to a gem.", 160},
        {610, Dust, "Stardust", "Used to make Fusion Stones and Moon Stones.", 5},
        {621, CraftingMaterial, "Oak Wood", "Turn four into two Armour Fragments.", 4},
        {623, CraftingMaterial, "Silver Ore", "Used to make Fusion Stones.", 25},
        {624, CraftingMaterial, "Wolf Leather", "Turn two into two Armour Fragments.", 8},
        {625, CraftingMaterial, "Spider Silk", "Turn one into two Armour Fragments.", 18},
        {626, CraftingMaterial, "Griffin Feather", "The smith uses it to make Spirit Iron.", 40},
        {357, CraftingMaterial, "Iron Ore", "Used to make Fusion Stones and accessories.", 6},
        {358, CraftingMaterial, "Mithril", "Needed to make accessories.", 12},
        {359, CraftingMaterial, "orihalcon", "Needed to make accessories.", 20},
        {360, CraftingMaterial, "Meteorite", "Used to make accessories.", 60},
        {559, CraftingMaterial, "Unique Iron Ore", "Used to make accessories.", 500},
        {560, CraftingMaterial, "Unique Mithril", "Used to make accessories.", 1000},
        {561, CraftingMaterial, "Unique orihalcon", "Used to make accessories.", 1800},
        {656, CraftingMaterial, "Pure Iron Ore", "Used to make accessories.", 3000},
        {657, CraftingMaterial, "Pure Mithril", "Used to make accessories.", 6000},
        {658, CraftingMaterial, "Pure orihalcon", "Used to make accessories.", 10000},
        {659, CraftingMaterial, "Light Meteorite", "Used to make accessories.", 5000},
        {318, Fragment, "Weapon fragment", "The smith turns ten into Iron Ore.", 10},
        {319, Fragment, "Armor fragment", "The smith turns ten into Silver Ore.", 10},
        {631, Herb, "Healing Herb", "Turn four into three Companion Snacks.", 3},
        {632, Herb, "Bluebell Leaf", "Turn four into three Companion Snacks.", 3},
        {361, Herb, "Borage", "Used to brew potions.", 6},
        {362, Herb, "Thyme", "Used to brew potions.", 12},
        {641, Snack, "Companion Snack", "Raises your companions' stats.", 10},
        {651, Box, "Summon Scroll", "Calls a companion who's looking for a friend.", 100},
        {564, Scroll, "RingOptionScroll", "Gives a ring new options.", 300},
        {565, Scroll, "AmuletOptionScroll", "Gives a necklace new options.", 300},
        {834, Scroll, "AccessoryCarveScroll", "Gives an accessory new imprints.", 800},
        {563, Scroll, "ReinforeCharm", "Upgrades an accessory. Can fail.", 300},
        {823, Scroll, "Gold_ReinforeCharm", "Upgrades an accessory. No gold needed, but it can fail.", 800},
        {886, Scroll, "Perfect_ReinforeCharm", "Upgrades an accessory. Never fails.", 5000},
        {871, Scroll, "High aura change scroll", "Gives an aura new bonuses. Don't like them? Keep the old ones.", 900},
        {872, Scroll, "Low aura change scroll", "Gives an aura new bonuses. No going back.", 600},
        {931, Scroll, "Zuvev Fragment", "Becomes a random piece of an accessory puzzle.", 2000},
        {574, BossMaterial, "Argos Horn", "Opens Argos' pocket.", 400},
        {846, BossMaterial, "Demons Horn", "Used to make raid gear.", 400},
        {847, BossMaterial, "Golem Fragment", "Used to make raid gear.", 400},
        {888, BossMaterial, "Spirit Iron", "Used to make raid gear.", 500},
        {889, BossMaterial, "Ultimate stone", "Makes and upgrades raid gear.", 900},
        {661, FlameCrystal, "Flame Crystal Piece", "Turn ten into a Flame Crystal.", 10},
        {662, FlameCrystal, "Flame Crystal", "Turn four into a Restructure Stone.", 90},
        {671, MagicStone, "Red Magic Stone", "Needed to fuse gear.", 20},
        {672, MagicStone, "Blue Magic Stone", "Needed to fuse gear.", 20},
        {673, MagicStone, "Green Magic Stone", "Needed to fuse gear.", 20},
        {674, MagicStone, "Yellow Magic Stone", "Needed to fuse gear.", 20},
        {675, MagicStone, "Bright Red Magic Stone", "Needed for ascension (level 70 and up).", 80},
        {676, MagicStone, "Bright Blue Magic Stone", "Needed for ascension (level 70 and up).", 80},
        {677, MagicStone, "Bright Green Magic Stone", "Needed for ascension (level 70 and up).", 80},
        {678, MagicStone, "Bright Yellow Magic Stone", "Needed for ascension (level 70 and up).", 80},
        {682, Fusion, "Fusion Stone Shard", "Needed for fusion. Better stones fail less often.", 15},
        {683, Fusion, "Fusion Stone", "Needed for fusion. Better stones fail less often.", 45},
        {684, BetterFusion, "Reinforced Fusion Stone", "Needed for fusion. Better stones fail less often.", 140},
        {685, BetterFusion, "Transcendental Fusion Stone", "Needed for fusion. Better stones fail less often.", 420},
        {686, BestFusion, "Ultimate Fusion Stone", "Needed for fusion. Better stones fail less often.", 1200},
        {310, Shield, "Shield", "Saves a stone or item if the smith fails.", 100},
        {691, OptionStone, "Restructure Stone", "Swaps one gear option for another.", 60},
        {692, OptionStone, "Additional Stone", "Adds an option to your gear.", 60},
        {693, OptionStone, "Alteration Stone", "Rerolls an option's value.", 60},
        {694, OptionStone, "Growing Stone", "Raises the level of an option.", 60},
        {341, Evolution, "Assassin Evolution Stone", "Turn five into a Rare Evolution Stone.", 200},
        {315, Evolution, "Tank Evolution Stone", "Turn five into a Rare Evolution Stone.", 200},
        {342, Evolution, "Archer Evolution Stone", "Turn five into a Rare Evolution Stone.", 200},
        {316, Evolution, "Support Evolution Stone", "Turn five into a Rare Evolution Stone.", 200},
        {269, Evolution, "Fighter Evolution Stone", "Turn five into a Rare Evolution Stone.", 200},
        {314, Evolution, "Mage Evolution Stone", "Turn five into a Rare Evolution Stone.", 200},
        {711, Evolution, "UnCommon Assassin Evolution Stone", "The smith will swap it for another class's stone.", 900},
        {712, Evolution, "UnCommon Tank Evolution Stone", "Evolves 4-star tanks.", 900},
        {713, Evolution, "UnCommon Archer Evolution Stone", "Evolves 4-star archers.", 900},
        {714, Evolution, "UnCommon Support Evolution Stone", "Evolves 4-star support companions.", 900},
        {715, Evolution, "UnCommon Fighter Evolution Stone", "The smith will swap it for another class's stone.", 900},
        {716, Evolution, "UnCommon Mage Evolution Stone", "The smith will swap it for another class's stone.", 900},
        {720, Evolution, "Life Fragment", "Ten of these and five snacks make a Summon Scroll.", 30},
        {731, Ticket, "Daily Dungeon Ticket", "One more entry to the Daily Dungeon.", 100},
        {732, Ticket, "Temple Ticket", "Lets you into a temple. Harder fights cost more tickets.", 100},
        {733, Ticket, "Armoury Key", "Lets you into the Equipment Dungeon. Harder fights cost more.", 100},
        {734, Ticket, "Tower Ticket", "One more entry to Despair.", 100},
        {735, Ticket, "Legendary Ticket", "The ticket shop takes nothing else.", 1000},
        {854, Ticket, "Draw Ticket", "Use it for a draw instead of diamonds.", 100},
        {831, Ticket, "Garnet", "Won from raid bosses. Spend it in the raid shop.", 10},
        {935, EventItem, "Event Coin", "Spend it at the fair.", 0},
        {701, EventItem, "Roulette Coin", "Spins the wheel once.", 0},
        {855, EventItem, "Full Moon Stone", "Dina needs it to evolve.", 0},
        {856, EventItem, "Costume Point", "Twenty of them are a costume.", 0},
        {857, EventItem, "Seashell", "Find all seven summer treasures to spin the wheel.", 0},
        {858, EventItem, "Starfish", "Find all seven summer treasures to spin the wheel.", 0},
        {859, EventItem, "Sunflower", "Find all seven summer treasures to spin the wheel.", 0},
        {860, EventItem, "Paper Boat", "Find all seven summer treasures to spin the wheel.", 0},
        {861, EventItem, "Glass Marble", "Find all seven summer treasures to spin the wheel.", 0},
        {862, EventItem, "Kite String", "Find all seven summer treasures to spin the wheel.", 0},
        {863, EventItem, "Firefly Jar", "Find all seven summer treasures to spin the wheel.", 0},
        {741, LimitStone, "Weapon Transcendental Stone", "Breaks the limit of a weapon of 3 stars.", 250},
        {742, LimitStone, "Armor Transcendental Stone", "Breaks the limit of armour of 3 stars.", 250},
        {743, LimitStone, "Greater Weapon Transcendental Stone", "Breaks the limit of a weapon of 4 stars.", 800},
        {744, LimitStone, "Supreme Weapon Transcendental Stone", "Breaks the limit of a weapon of 5 stars.", 1600},
        {745, LimitStone, "Greater Armor Transcendental Stone", "Breaks the limit of armour of 4 stars.", 800},
        {746, LimitStone, "Supreme Armor Transcendental Stone", "Breaks the limit of armour of 5 stars.", 1600},
        {787, LimitStone, "Bright Limit Stone", "With this, a limit break can't fail.", 500},
        {788, LimitStone, "Radiant Limit Stone", "With this, a limit break can't fail.", 1500},
        {789, LimitStone, "Eternal Limit Stone", "With this, a limit break can't fail.", 4500},
        // The bag is sorted by type. Each rune has a type of its own, so that all are shown in this order.
        {747, FirstRune, "Rune_Attack1", "Attack power + 2%", 20},
        {748, FirstRune + 1, "Rune_Attack2", "Attack power + 4%", 80},
        {749, FirstRune + 2, "Rune_Attack3", "Attack power + 7%", 320},
        {750, FirstRune + 3, "Rune_Attack4", "Attack power + 11%", 1280},
        {751, FirstRune + 4, "Rune_Attack5", "Attack power + 16%", 5120},
        {752, FirstRune + 5, "Rune_Attack6", "Attack power + 22%", 20480},
        {753, FirstRune + 6, "Rune_Defense1", "Defense + 2%", 20},
        {754, FirstRune + 7, "Rune_Defense2", "Defense + 4%", 80},
        {755, FirstRune + 8, "Rune_Defense3", "Defense + 7%", 320},
        {756, FirstRune + 9, "Rune_Defense4", "Defense + 11%", 1280},
        {757, FirstRune + 10, "Rune_Defense5", "Defense + 16%", 5120},
        {758, FirstRune + 11, "Rune_Defense6", "Defense + 22%", 20480},
        {759, FirstRune + 12, "Rune_HP1", "HP + 2%", 20},
        {760, FirstRune + 13, "Rune_HP2", "HP + 4%", 80},
        {761, FirstRune + 14, "Rune_HP3", "HP + 7%", 320},
        {762, FirstRune + 15, "Rune_HP4", "HP + 11%", 1280},
        {763, FirstRune + 16, "Rune_HP5", "HP + 16%", 5120},
        {764, FirstRune + 17, "Rune_HP6", "HP + 22%", 20480},
        {771, ReforgeStone, "Moon Dew", "Reforges gear. Found on Mondays.", 12},
        {772, ReforgeStone, "Forge Coal", "Reforges gear. Found on Tuesdays.", 12},
        {773, ReforgeStone, "River Pearl", "Reforges gear. Found on Wednesdays.", 12},
        {774, ReforgeStone, "Thunder Splinter", "Reforges gear. Found on Thursdays.", 12},
        {775, ReforgeStone, "Harvest Honey", "Reforges gear. Found on Fridays.", 12},
        {798, SmithTool, "Breakthrough Stone", "Adds a red star to reforged gear.", 300},
        {799, SmithTool, "sage stone", "Like a Breakthrough Stone, but fails less often.", 700},
        {866, SmithTool, "Gem Hammer", "Frees a gem from its slot. Nothing goes to waste.", 150},
        {885, CostumeStone, "Costume Enhancement Stone", "Upgrades a costume.", 200},
        {1135, CostumeStone, "Perfect Costume Enhancement Stone", "Upgrades a costume. Never fails.", 800},
        {1136, CostumeStone, "Dark Costume Enhancement Stone", "Upgrades a dark costume.", 800},
        {317, Box, "Fragment pack", "Gem fragments, Moon Stones and maybe Sun Stones.", 100},
        {578, Box, "Evolution stone choice box", "One of six, and you say which.", 500},
        {765, Box, "Blacksmith's box", "Iron Ore, a Shield and a Limit Stone.", 500},
        {873, Box, "Weapon ticket", "Gets you a random weapon.", 2000},
        {1044, Box, "Diamond pack", "Five hundred diamonds.", 0},
        {1045, Box, "Traveller's chest", "For the road: something to drink and something to wear.", 500}};
    return all;
}

static int PiecesThatTakeGem(int bonus) {  // see `GemKind::fits`
    constexpr int allPieces = 3, armor = 4, weapons = 5;
    constexpr int lastForWeapons = 8, gold = 13, experience = 14;
    if (bonus == gold || bonus == experience) return allPieces;
    return bonus <= lastForWeapons ? weapons : armor;
}
static std::vector<GemKind> MakeGems() {
    constexpr int firstGem = 511;
    constexpr const char* gains[] = {
        "ATK",         "HIT RATE",      "CRIT RATE",       "CRIT DMG",     "SKILL BONUS DMG",
        "STUN CHANCE", "FREEZE CHANCE", "POISON CHANCE",   "ARMOR POINTS", "DODGE RATE",
        "MP",          "MP REGEN",      "BONUS GOLD DROP", "BONUS EXP",    "HP",
        "HP REGEN",    "RETURN DMG"};
    std::vector<GemKind> all;
    int bonus = 0;
    for (const char* gain : gains) {
        bonus++;
        all.push_back({.kind = firstGem + bonus - 1, .bonus = bonus, .fits = PiecesThatTakeGem(bonus), .gain = gain});
    }
    return all;
}
const std::vector<GemKind>& Catalogue::Gems() {
    static const auto gems = MakeGems();
    return gems;
}

const std::vector<CostumeKind>& Catalogue::Costumes() {
    using enum CostumeKind::Bonus;
    // id, name, place, bonus, the bonus in percent, grade (1 if it is left out)
    static const std::vector<CostumeKind> all = {{1101, "Festival Shirt", "SHIRT", Defense, 3},
                                                 {1102, "Festival Trousers", "PANTS", Health, 3},
                                                 {1103, "Harvest Hat", "HEAD", Mana, 5},
                                                 {1104, "Butterfly Wings", "BACK", Health, 5},
                                                 {1111, "Captain Shirt", "SHIRT", FinalAttack, 2},
                                                 {1112, "Captain Trousers", "PANTS", Defense, 2},
                                                 {1113, "Captain Hat", "HEAD", Mana, 4},
                                                 {1114, "Oar", "WEAPON", FinalAttack, 4},
                                                 {1121, "Firefly Aura", "AURAEFFECT", Experience, 2},
                                                 {1122, "Snowfall Aura", "AURAEFFECT", Defense, 2},
                                                 {1123, "Rosewind Aura", "AURAEFFECT", Gold, 2},
                                                 {1124, "Sunrise Aura", "AURAEFFECT", Attack, 5, 4},
                                                 {1125, "Northern Light Aura", "AURAEFFECT", CriticalDamage, 8, 6},
                                                 {1131, "Paper Owl", "FOLLOWER", Experience, 2},
                                                 {1132, "Lantern Sprite", "FOLLOWER", Gold, 2},
                                                 {1133, "Little Moon", "FOLLOWER", Health, 4, 4},
                                                 {1134, "Clockwork Bee", "FOLLOWER", FinalAttack, 5, 6},
                                                 {1151, "Harvest Champion", "TITLECOSTUME", Attack, 3},
                                                 {1161, "Tin Snail", "FOLLOWER", Defense, 2},
                                                 {1162, "Candle Moth", "FOLLOWER", Experience, 3, 2},
                                                 {1163, "Kite Fish", "FOLLOWER", Gold, 4, 3},
                                                 {1164, "Cloud Bear", "FOLLOWER", Health, 6, 4},
                                                 {1165, "Moon Fox", "FOLLOWER", CriticalDamage, 8, 5},
                                                 {1166, "Star Dragon", "FOLLOWER", FinalAttack, 8, 6},
                                                 {875, "Swan Shirt", "SHIRT", FinalAttack, 3},
                                                 {876, "Swan Hat", "HEAD", Mana, 3},
                                                 {933, "Raven Shirt", "SHIRT", FinalAttack, 4},
                                                 {934, "Raven Trousers", "PANTS", Health, 4},
                                                 {932, "Angel Robe", "SHIRT", Mana, 4},
                                                 {1115, "WeaponCostume_NormalBroom", "WEAPON", FinalAttack, 5, 4},
                                                 {1116, "WeaponCostume_HalloweenBroom", "WEAPON", FinalAttack, 10, 6},
                                                 {1137, "Dark angel feather", "BACK", Experience, 1},
                                                 {1141, "Dark Swan Shirt", "SHIRT", FinalAttack, 15, 6},
                                                 {1142, "Dark Swan Hat", "HEAD", CriticalDamage, 15, 6},
                                                 {1143, "Dark Raven Cloak", "BACK", Attack, 15, 6}};
    return all;
}

const std::vector<CompanionKind>& Catalogue::Companions() {
    // id, name, type, skill, stars, range, effect of the skill, its strength, id of the owner's buff (if any)
    static const std::vector<CompanionKind> all = {
        {401, "Hearth Fox", "Fighter", "Ember Bite", 1, 2, "Plus_Dmg", .05},
        {402, "Mossback", "Tanker", "Shell Wall", 1, 2, "Plus_Def", .1},
        {403, "Thistle", "Archer", "Needle Rain", 1, 7, "Plus_CritR", .03},
        {404, "Pond Sprite", "Mage", "Cold Splash", 2, 6, "Regen_MP", .02},
        {405, "Night Cat", "Assassin", "Silent Leap", 2, 2, "Plus_CritD", .1},
        {406, "Acorn Squire", "Fighter", "Brave Charge", 2, 2, "Plus_Dmg", .08},
        {407, "Old Badger", "Tanker", "Dig In", 3, 2, "Plus_Reflect", .05},
        {408, "Owl Sage", "SupportBuff", "Wise Word", 3, 6, "Plus_SkillDmge", .1},
        {409, "River Nymph", "SupportBuff", "Healing Song", 3, 6, "Heal_HP", .1},
        {410, "Hornet Lancer", "Archer", "Sting", 4, 7, "Plus_PoisonDamage", .05},
        {411, "Bell Witch", "SupportDeBuff", "Heavy Toll", 4, 6, "Monster_MinusDef", .15},
        {412, "Stone Giant", "Tanker", "Quake", 4, 3, "Plus_Def", .1},
        {413, "Storm Heron", "Mage", "Thunder Wing", 5, 7, "Plust_Stun", .05},
        {414, "Red Knight", "Fighter", "Oath", 5, 2, "Plus_Dmg", .1},
        {415, "Winter Wolf", "Assassin", "White Hunt", 6, 2, "Plus_Freeze", .08, 14},
        {416, "Sun Dragon", "Mage", "Noon", 7, 7, "Pet_Plus_AttackDamage", .2, 13},
        {417, "Old Mountain", "Tanker", "Landslide", 5, 3, "Plus_Def", .15},
        {418, "Moth Singer", "SupportBuff", "Lullaby", 5, 6, "Heal_HP", .15},
        {419, "Reed Archer", "Archer", "Whistling Arrow", 5, 8, "Plus_CritR", .06},
        {420, "Shadow Marten", "Assassin", "Out of the Dark", 5, 2, "Plus_CritD", .2, 15},
        {421, "Tempest Heron", "Mage", "Storm Front", 6, 7, "Plust_Stun", .08},
        {422, "Crimson Marshal", "Fighter", "Broken Oath", 6, 2, "Plus_Dmg", .15},
        {423, "Walking Mountain", "Tanker", "Avalanche", 6, 3, "Plus_Def", .2},
        {424, "Moon Moth", "SupportBuff", "Silver Dust", 6, 6, "Heal_HP", .2},
        {425, "Heron Archer", "Archer", "Rain of Reeds", 6, 8, "Plus_CritR", .08},
        {426, "Thunderbird", "Mage", "Sky Drum", 7, 7, "Plust_Stun", .12},
        {427, "Dawn Paladin", "Fighter", "New Oath", 7, 2, "Plus_Dmg", .2, 11},
        {428, "World Turtle", "Tanker", "Tide of Stone", 7, 3, "Plus_Def", .25, 12},
        {429, "Night Queen", "SupportBuff", "Midsummer", 7, 6, "Heal_HP", .25},
        {430, "Star Hunter", "Archer", "Falling Star", 7, 9, "Plus_CritR", .1, 16},
        {431, "Glacier Wolf", "Assassin", "Long Winter", 7, 2, "Plus_Freeze", .12},
        {432, "Bog Witch", "SupportDeBuff", "Will-o'-the-Wisp", 6, 6, "Monster_MinusDef", .2},
        {433, "Grann", "Tanker", "Old Grudge", 5, 3, "Plus_Reflect", .1},
        {434, "Slugoom", "Fighter", "Belly Flop", 5, 2, "Monster_MinusDef", .1},
        {435, "Treant", "Tanker", "Long Root", 4, 3, "Plus_Def", .15},
        {436, "Alexia", "Archer", "Silver Bow", 5, 8, "Pet_Absorb_Player_TakenDamage", .4},
        {437, "Warlock", "Mage", "Slow Candle", 5, 7, "Plus_PoisonDamage", .08},
        {438, "Tribal Warrior", "Mage", "Call of the Drum", 5, 7, "Summon", .5},
        {439, "Dina", "SupportBuff", "Moonlight", 5, 7, "Heal_HP", .15},
        {440, "Dina of moon", "SupportBuff", "Moonlight", 6, 7, "Heal_HP", .2},
        {441, "Baby Troll", "Fighter", "Little Fists", 1, 2, "Plus_Dmg", .03}};
    return all;
}

const std::vector<SkillKind>& Catalogue::Skills() {
    // id, name, damage, cooldown, mana, what each level of a passive skill adds, highest level (20 if it is left out)
    static const std::vector<SkillKind> all = {{1, "Bash", 1.4, 6, 8, 0},
                                               {2, "Sword Impact", 1.2, 7, 9, 0},
                                               {4, "Sprint", 0, 0, 0, 0, 10},
                                               {6, "Charge", 1.6, 9, 12, 0},
                                               {7, "Raging Force", .7, 12, 16, 0},
                                               {9, "Sword Cannon", 2.6, 14, 20, 0},
                                               {10, "Tornado Slash", .6, 15, 22, 0},
                                               {12, "Blade Rain", .55, 18, 28, 0},
                                               {15, "Unlimited Blades", .5, 30, 45, 0},
                                               {16, "Fatal Slash", 5, 25, 35, 0},
                                               {18, "Madness", .6, 12, 15, 0},
                                               {8, "transcendent power", 0, 0, 0, .01, 30},
                                               {11, "HP Recovery", 0, 0, 0, .005, 30},
                                               {13, "Vitality Boost", 0, 0, 0, .01, 30},
                                               {14, "Berserk", 0, 0, 0, .01, 30},
                                               {17, "transcendent body", 0, 0, 0, .01, 30}};
    return all;
}

const std::vector<CraftKind>& Catalogue::Crafts() {
    static const std::vector<CraftKind> all = {{PotionRebate, "Regular Customer", 4},
                                               {Brewing, "Alchemy", 4},
                                               {Blessing, "Useful Potions", 1},
                                               {Saving, "Saving Spirit", 4},
                                               {Improving, "Enhancement Mastery", 2},
                                               {Fusing, "Fusion Mastery", 2},
                                               {Mining, "Mining", 0},
                                               {Trading, "Golden Touch", 8}};
    return all;
}

const std::vector<OptionKind>& Catalogue::Options() {
    // 1 weapons, 2 armour, 3 both; number of the stat; name; what each level adds
    static const std::vector<OptionKind> all = {{1, 1, "Attack", .01},
                                                {1, 2, "Critical rate", .005},
                                                {1, 5, "Critical damage", .01},
                                                {1, 6, "MP cost", -.01},
                                                {1, 7, "Skill damage", .01},
                                                {1, 8, "Skill cooldown", -.01},
                                                {2, 3, "Health", .01},
                                                {2, 4, "MP", .02},
                                                {2, 8, "Protection from bosses", .01},
                                                {2, 10, "Dodge", .003},
                                                {2, 11, "HP Recovery", .02},
                                                {2, 22, "Defense", .01},
                                                {3, 52, "Experience of stages", .02}};
    return all;
}
double Catalogue::OptionGainPerLevel(int kind, int type) {
    for (auto& option : Options())
        if (option.kind == kind && option.type == type) return option.each;
    return 0;
}
const char* Catalogue::OptionName(int kind, int type) {
    for (auto& option : Options())
        if (option.kind == kind && option.type == type) return option.name;
    return "";
}

}  // namespace sandbox
