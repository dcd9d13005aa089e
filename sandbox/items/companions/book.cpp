// The collection: players give things to it, which are then gone. A complete group of things raises the gold or the
// experience that the player gets, and a complete category raises the attack.
#include <map>
#include <set>

#include "sandbox/flow/Entry.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"
#include "sandbox/items/companions/CollectionGains.h"

namespace sandbox {

constexpr int badRequest = -10;
constexpr int raidCategory = 10, accessories = 12, companions = 13, beginners = 14;
constexpr std::size_t maxGroupEntries = 5;                          // the game's panel shows no more in a row
constexpr int weapon = 1, armor = 2, companion = 3, accessory = 6;  // the game's numbers for bags
constexpr int attackOption = 1, goldOption = 12, experienceOption = 13;
constexpr double groupGain = .01, categoryGain = .01;

struct CollectionEntry {
    int id;
    const char* name;
    int level, upgrade, bag, display;
};
struct CollectionGroup {
    int category, id;
    std::vector<CollectionEntry> entries;
    int Option() const { return id % 2 ? goldOption : experienceOption; }
};

// Up to this level, an entry asks for a piece with as many stars as its kind has; above it, for one without upgrades.
constexpr int maxBeginnerLevel = 70;
static int CategoryOf(const PieceKind& kind) {
    if (kind.raid) return raidCategory;
    return kind.level <= maxBeginnerLevel ? beginners : (kind.level - maxBeginnerLevel) / 5;
}

struct SetKey {
    int category, number;
    auto operator<=>(const SetKey&) const = default;
};
using EntriesBySet = std::map<SetKey, std::vector<CollectionEntry>>;

static void AddPieces(EntriesBySet& sets) {
    constexpr int idsPerSet = 10;
    for (auto& kind : Catalogue::Pieces()) {
        if (!kind.canBeFound) continue;
        // beginners give pieces with as many stars as their kind has, others give pieces without upgrades
        SetKey set{.category = CategoryOf(kind), .number = (kind.id - 1) / idsPerSet};
        sets[set].push_back({.id = kind.id,
                             .name = kind.name.c_str(),
                             .level = kind.level,
                             .upgrade = set.category == beginners ? kind.grade : 0,
                             .bag = kind.IsWeapon() ? weapon : armor,
                             .display = kind.raid});
    }
}
static void AddAccessories(EntriesBySet& sets) {
    for (auto& kind : Catalogue::Accessories())
        sets[{accessories, kind.type}].push_back({.id = kind.id,
                                                  .name = kind.name,
                                                  .level = kind.Level(),
                                                  .upgrade = 0,
                                                  .bag = accessory,
                                                  .display = kind.grade + 1});
}
static void AddCompanions(EntriesBySet& sets) {
    for (auto& kind : Catalogue::Companions())
        sets[{companions, kind.grade}].push_back(
            {.id = kind.id, .name = kind.name, .level = 1, .upgrade = 0, .bag = companion, .display = kind.grade});
}

// Makes groups of the entries, in their order. A set with more entries than a group can have becomes several groups.
static std::vector<CollectionGroup> GroupsOf(const EntriesBySet& sets) {
    std::vector<CollectionGroup> groups;
    for (auto& [set, entries] : sets)
        for (auto& entry : entries) {
            bool beginsSet = &entry == &entries.front();
            if (beginsSet || groups.back().entries.size() == maxGroupEntries)
                groups.push_back({.category = set.category, .id = int(groups.size()) + 1, .entries = {}});
            groups.back().entries.push_back(entry);
        }
    return groups;
}

static std::vector<CollectionGroup> MakeGroups() {
    EntriesBySet sets;
    AddPieces(sets);
    AddAccessories(sets);
    AddCompanions(sets);
    return GroupsOf(sets);
}
static const std::vector<CollectionGroup>& Groups() {
    static const auto groups = MakeGroups();
    return groups;
}

static bool HasCollected(const Belongings& own, int id) {
    return std::ranges::find(own.collected, id) != own.collected.end();
}
static bool IsFull(const Belongings& own, const CollectionGroup& group) {
    return std::ranges::all_of(group.entries, [&](auto& entry) { return HasCollected(own, entry.id); });
}

std::vector<std::pair<Gain, double>> CollectionGains(const Belongings& own) {
    std::vector<std::pair<Gain, double>> gains;
    std::set<int> categories, incompleteCategories;
    for (auto& group : Groups()) {
        categories.insert(group.category);
        if (IsFull(own, group))
            gains.push_back({group.Option() == goldOption ? Gain::Gold : Gain::Experience, groupGain});
        else
            incompleteCategories.insert(group.category);
    }
    for (int category : categories)
        if (!incompleteCategories.contains(category)) gains.push_back({Gain::Attack, categoryGain});
    return gains;
}

static Json OptionsToJson(int type, double value) {
    Json option, list;
    option["optionType"] = type;
    option["optionValue"] = value;
    list.Add(std::move(option));
    return list;
}
static Json EntryToJson(const CollectionEntry& entry, const Belongings& own) {
    Json item;
    item["collectionId"] = entry.id;
    item["equipmentId"] = entry.id;
    item["equipmentName"] = entry.name;
    item["upgradeLevel"] = entry.upgrade;
    item["equipmentLevel"] = entry.level;
    item["gender"] = -1;
    item["itemType"] = entry.display;
    item["inventoryType"] = entry.bag;
    item["isInserted"] = HasCollected(own, entry.id) ? 1 : 0;
    return item;
}
static Json GroupToJson(const CollectionGroup& group, const Belongings& own) {
    Json row;
    row["groupId"] = group.id;
    row["groupOptions"] = OptionsToJson(group.Option(), groupGain);
    for (auto& entry : group.entries) row["itemList"].Add(EntryToJson(entry, own));
    return row;
}

ENTRY_PART {
    Belongings own = Belongings::Of(call.store, character);
    std::map<int, std::vector<Json>> groupsByCategory;
    for (auto& group : Groups()) groupsByCategory[group.category].push_back(GroupToJson(group, own));
    call.answer["collectionUserInfo"] = Json::Array();
    for (auto& [categoryId, groups] : groupsByCategory) {
        Json category;
        for (auto& group : groups) category["groups"].Add(group);
        category["categoryId"] = categoryId;
        category["groupCount"] = int(groups.size());
        category["categoryOptions"] = OptionsToJson(attackOption, categoryGain);
        call.answer["collectionUserInfo"].Add(std::move(category));
    }
}

static const CollectionEntry* FindEntry(int id) {
    for (auto& group : Groups())
        for (auto& entry : group.entries)
            if (entry.id == id) return &entry;
    return nullptr;
}
static int ChangedBags(const CollectionEntry& entry) {
    if (entry.bag == weapon) return WeaponBag;
    if (entry.bag == armor) return ArmorBag;
    if (entry.bag == accessory) return AccessoryBag;
    return CompanionBag | AccessoryBag;  // a companion that is given away leaves its accessories behind
}

// Uses up the thing that the player gives for this entry. Refuses one of another kind.
template <class Thing>
static const Thing& UseUpFor(ScriptCall& call, Deal& deal, const CollectionEntry& entry, std::vector<Thing>& bag) {
    const Thing& thing = deal.UseUp(bag, call.Number("itemId"));
    if (thing.kind != entry.id) call.Refuse(badRequest);
    return thing;
}
static void UseUpPieceFor(ScriptCall& call, Deal& deal, const CollectionEntry& entry) {
    const OwnedPiece& piece = UseUpFor(call, deal, entry, deal.own.pieces);
    // entries for beginners ask for as many stars, all others for as many upgrades
    int reached = entry.level <= maxBeginnerLevel ? piece.grade : piece.upgrade;
    if (reached != entry.upgrade) call.Refuse(badRequest);
}

SCRIPT("Collectibles/collectionInsert", "collectionInsert") {
    constexpr int alreadyCollected = -681;
    Deal deal(call);
    const CollectionEntry* entry = FindEntry(call.Number("collectionId"));
    if (!entry) call.Refuse(badRequest);
    if (HasCollected(deal.own, entry->id)) call.Refuse(alreadyCollected);
    if (entry->bag == accessory)
        UseUpFor(call, deal, *entry, deal.own.accessories);
    else if (entry->bag == companion)
        UseUpFor(call, deal, *entry, deal.own.companions);
    else
        UseUpPieceFor(call, deal, *entry);
    deal.own.collected.push_back(entry->id);
    deal.SaveAndAnswer(ChangedBags(*entry));
}

FURNISH(rich) {  // gives what is needed to fill a group of the collection
    Belongings own = Belongings::Of(store, character);
    constexpr int comet = 171;
    for (int place = 0; place < 5; place++) own.pieces.push_back(Belongings::New<OwnedPiece>(store, comet + place));
    own.Save(store, character);
}

}  // namespace sandbox
