// Gemstones: sockets opened, gems set in, raised and taken out; fragments made into gems, and into other fragments.
#include <algorithm>
#include <map>
#include <set>

#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int badRequest = -10, moonStone = 601, sunStone = 602, hammer = 866;
constexpr int firstFragment = 272, firstGem = 511, gems = 17;

static const PieceKind& KindOf(const OwnedPiece& piece) { return *Catalogue::Find(Catalogue::Pieces(), piece.kind); }
static bool IsWeapon(const OwnedPiece& piece) { return KindOf(piece).IsWeapon(); }
static const GemKind* GemOf(int kind) {
    for (auto& gem : Catalogue::Gems())
        if (gem.kind == kind) return &gem;
    return nullptr;
}
static bool GemFits(int kind, const OwnedPiece& piece) {
    constexpr int both = 3, armor = 4, weapons = 5;
    auto* gem = GemOf(kind);
    return gem && (gem->fits == both || gem->fits == (IsWeapon(piece) ? weapons : armor));
}
static int FragmentOf(int gem) { return gem - firstGem + firstFragment; }
static int FragmentsForLevel(int level) { return 10 + 4 * level; }
static int MaxGemLevel(const PieceKind& kind) {
    return kind.raid ? 2 * kind.level - 190 : 50;  // raid pieces begin at level 120, also with 50
}

static void AnswerWithSocket(ScriptCall& call, Deal& deal, const OwnedPiece& piece, int socket) {
    const Gem& gem = piece.gems[std::size_t(socket) - 1];
    auto* material = Catalogue::Find(Catalogue::Materials(), gem.kind);
    auto* kind = GemOf(gem.kind);
    call.answer["OpenGemSlot"] = int(piece.gems.size());
    call.answer["EquipmentSlot"] = socket;
    call.answer["GemName"] = material ? material->name : "";
    call.answer["GemItemId"] = gem.id;
    call.answer["GemBonusType"] = kind ? kind->bonus : 0;
    call.answer["Upgrade"] = gem.level;
    call.answer["GemBonusValue"] = kind ? GemKind::first + GemKind::each * gem.level : 0;
    deal.SaveAndAnswer((IsWeapon(piece) ? WeaponBag : ArmorBag) | MaterialBag);
}

SCRIPT("Material/renew_Unlock_Equipment_GemstoneSlot", "UnlockGemstoneSlot") {
    Deal deal(call);
    OwnedPiece& piece = deal.Piece("itemid");
    int socket = call.Number("slot"), grade = piece.grade, maxSockets = std::min(KindOf(piece).grade, 6);
    if (socket != int(piece.gems.size()) + 1 || socket > maxSockets) call.Refuse(badRequest);
    deal.Pay(500LL * grade * grade * socket * socket);
    deal.Use(moonStone, 1 + 5 * grade * socket / 2);
    deal.Use(sunStone, grade * std::max(0, socket - 2));
    piece.gems.emplace_back();
    AnswerWithSocket(call, deal, piece, socket);
}

// Sets a gem into an open socket: a whole one if the player has it, else one made of fragments.
SCRIPT("Material/renew_Insert_Gemstone", "InsertGemstone") {
    Deal deal(call);
    OwnedPiece& piece = deal.Piece("itemid");
    int socket = call.Number("gemslot"), kind = call.Number("matid");
    bool hasSuchGem = std::ranges::count(piece.gems, kind, &Gem::kind);
    if (hasSuchGem || !GemFits(kind, piece) || socket < 1 || socket > int(piece.gems.size())) call.Refuse(badRequest);
    if (piece.gems[std::size_t(socket) - 1].kind) call.Refuse(badRequest);
    bool isWhole = deal.OwnedCount(kind);
    if (isWhole)
        deal.Use(kind, 1);
    else
        deal.Use(FragmentOf(kind), FragmentsForLevel(0));
    piece.gems[std::size_t(socket) - 1] = {int(call.store.NextNumber("thing")), kind, isWhole ? GemKind::whole : 0};
    AnswerWithSocket(call, deal, piece, socket);
}

struct SocketPlace {
    OwnedPiece* piece;
    int socket;
};
static SocketPlace FindGem(ScriptCall& call, Deal& deal, int gem) {
    for (auto& piece : deal.own.pieces)
        for (int i = 0; i < int(piece.gems.size()); i++)
            if (gem && piece.gems[std::size_t(i)].id == gem) return {&piece, i + 1};
    call.Refuse(badRequest);
}

SCRIPT("Material/renew_Upgrade_Gemstone", "UpgradeGemstone") {
    Deal deal(call);
    auto [piece, socket] = FindGem(call, deal, call.Number("matid"));
    Gem& gem = piece->gems[std::size_t(socket) - 1];
    if (piece->id != call.Number("itemid") || gem.level >= MaxGemLevel(KindOf(*piece))) call.Refuse(badRequest);
    deal.Use(FragmentOf(gem.kind), FragmentsForLevel(gem.level));
    gem.level++;
    AnswerWithSocket(call, deal, *piece, socket);
}

SCRIPT("Material/renew_Remove_Gemstone", "RemoveGemstone") {
    Deal deal(call);
    auto [piece, socket] = FindGem(call, deal, call.Number("gemItemId"));
    Gem& gem = piece->gems[std::size_t(socket) - 1];
    int hammers = (gem.level + 4) / 5;  // one for each five levels, rounded up
    deal.Use(hammer, hammers);
    // The player gets back a whole gem and the later levels' fragments, or all fragments.
    bool isWhole = gem.level >= GemKind::whole;
    int fragments = isWhole ? 0 : FragmentsForLevel(0);
    for (int level = isWhole ? GemKind::whole : 0; level < gem.level; level++) fragments += FragmentsForLevel(level);
    if (isWhole) deal.Give(gem.kind);
    if (fragments) deal.Give(FragmentOf(gem.kind), fragments);
    gem = {};
    call.answer["count"] = deal.OwnedCount(hammer);
    AnswerWithSocket(call, deal, *piece, socket);
}

// --- Fragments

SCRIPT("Material/renew_Create_Gemstone", "CreateGemstone") {
    constexpr int firstSand = 603;
    constexpr int lastSand = 605;
    constexpr int fragments = 100;
    constexpr int sand = 10;
    Deal deal(call);
    int fragment = call.Number("fragID"), kind = fragment - firstFragment + firstGem, sandKind = call.Number("sandID");
    if (!GemOf(kind) || sandKind < firstSand || sandKind > lastSand) call.Refuse(badRequest);
    deal.Use(fragment, fragments);
    deal.Use(sandKind, sand);
    deal.Give(kind);
    deal.SaveAndAnswer(MaterialBag);
}

// Takes ten fragments for each new one, and returns their kinds. Refuses if the player gives more or fewer.
static std::set<int> TakeFragments(ScriptCall& call, Deal& deal, int newFragments) {
    constexpr int fragmentsForOne = 10;
    std::set<int> kinds;
    int given = 0;
    auto numbers = deal.Numbers("data");  // "id:count", joined by ","
    if (numbers.size() % 2) call.Refuse(badRequest);
    for (std::size_t i = 0; i < numbers.size(); i += 2) {
        int kind = deal.Find(deal.own.materials, numbers[i]).kind, count = numbers[i + 1];
        bool isFragment = GemOf(kind - firstFragment + firstGem);
        if (!isFragment || count < 1) call.Refuse(badRequest);
        deal.Use(kind, count);
        kinds.insert(kind);
        given += count;
    }
    if (given != fragmentsForOne * newFragments) call.Refuse(badRequest);
    return kinds;
}
// Draws a kind that is not among the given ones, unless these are all kinds.
static int DrawFragment(Deal& deal, const std::set<int>& given) {
    bool areAllGiven = int(given.size()) == gems;
    int number = deal.Pick(gems);
    while (!areAllGiven && given.contains(firstFragment + number)) number = (number + 1) % gems;
    return firstFragment + number;
}

// Exchanges fragments for fewer ones of other kinds.
SCRIPT("Material/recyclingGemstone", "recyclingGemstone") {
    constexpr int maxAtOnce = 50;
    Deal deal(call);
    int newFragments = call.Number("targetCount");
    if (newFragments < 1 || newFragments > maxAtOnce) call.Refuse(badRequest);
    std::set<int> given = TakeFragments(call, deal, newFragments);
    std::map<int, int> drawn;  // counts by kind
    for (int i = 0; i < newFragments; i++) drawn[DrawFragment(deal, given)]++;
    for (auto& [kind, count] : drawn) {
        deal.Give(kind, count);
        Json row;
        row["equipmentName"] = Catalogue::Find(Catalogue::Materials(), kind)->name;
        row["targetCount"] = count;
        call.answer["list"].Add(std::move(row));
    }
    deal.SaveAndAnswer(MaterialBag);
}

}  // namespace sandbox
