// The armoury: an entry costs keys, and a win brings a piece of equipment.
#include "sandbox/core/Tables.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"
#include "sandbox/modes/Entry.h"

namespace sandbox {

constexpr int badRequest = -10;
enum DungeonColumn { DungeonId, Key = 3, KeyCount, Rewards };
enum RewardColumn { PieceId, PieceBag = 3 };

static engine::JSONNode Dungeon(ScriptCall& call) {
    static const engine::JSONNode dungeons = ReadTopicTables("dungeons")["equipmentDungeonList"];
    for (int i = 1; i < dungeons.Count(); i++)  // the first row names the columns
        if (dungeons[i][DungeonId].AsInt() == call.Number("idx")) return dungeons[i];
    call.Refuse(badRequest);
}

SCRIPT("EquipmentDungeon/equipmentDungeonUseItem", "equipmentDungeonUseItem") {
    constexpr int tooFewKeys = -74, weaponsFull = -38, armorFull = -39;
    Deal deal(call);
    const engine::JSONNode dungeon = Dungeon(call);
    int key = dungeon[Key].AsInt(), count = dungeon[KeyCount].AsInt();
    if (deal.OwnedCount(key) < count) call.Refuse(tooFewKeys);
    if (deal.Room(WeaponBag) < 1) call.Refuse(weaponsFull);  // checked before paying, as the reward needs room
    if (deal.Room(ArmorBag) < 1) call.Refuse(armorFull);
    deal.Use(key, count);
    Entry::Begin(call, deal.character, "equipment", dungeon[DungeonId].AsInt());
    deal.SaveAndAnswer(MaterialBag);
}

// Draws one of the dungeon's swords, or one of its pieces of armour.
static const PieceKind& DrawKind(Deal& deal, const engine::JSONNode& rewards, bool wantsSword) {
    constexpr int weaponBag = 1;
    std::vector<int> kinds;
    for (int i = 0; i < rewards.Count(); i++) {
        const bool isSword = rewards[i][PieceBag].AsInt() == weaponBag;
        if (isSword == wantsSword) kinds.push_back(rewards[i][PieceId].AsInt());
    }
    const int drawn = deal.Pick(int(kinds.size()));
    return *Catalogue::Find(Catalogue::Pieces(), kinds.at(std::size_t(drawn)));
}

static void GiveUpgradedPiece(Deal& deal, const PieceKind& kind) {
    constexpr int upgrades = 3;
    OwnedPiece& piece = deal.GivePiece(kind.id, Catalogue::StrengthAt(kind, kind.level));
    while (piece.upgrade < std::min(upgrades, Belongings::MaxUpgrades(piece))) {
        piece.strength *= Belongings::UpgradeMultiplier(piece);
        piece.upgrade++;
    }
}

// Gives a piece for the won fight, and answers with the card that the game turns over.
SCRIPT("EquipmentDungeon/equipmentDungeonReward", "equipmentDungeonReward") {
    constexpr double swordChance = .2, minFightSeconds = 1;
    constexpr int ordinaryCard = 1, rareCard = 2;
    Deal deal(call);
    const engine::JSONNode dungeon = Dungeon(call);
    const double fightSeconds = Entry::End(call, deal.character, "equipment", dungeon[DungeonId].AsInt());
    if (fightSeconds < minFightSeconds) call.Refuse(badRequest);
    const bool givesSword = deal.Luck(swordChance);
    const PieceKind& kind = DrawKind(deal, dungeon[Rewards], givesSword);
    GiveUpgradedPiece(deal, kind);
    deal.SaveAndAnswer(givesSword ? WeaponBag : ArmorBag);
    Json card;
    card["equipmentId"] = kind.id;
    card["itemCount"] = 1;
    card["gradeLv"] = givesSword ? rareCard : ordinaryCard;
    call.answer["list"].Add(std::move(card));
}

}  // namespace sandbox
