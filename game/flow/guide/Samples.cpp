#include "game/flow/guide/Samples.h"

#include "game/core/records/ArenaStaticData.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"

// --- Arena: an opponent, and the record of a player who has not fought yet

using Data = ArenaStaticData;

static void ResetArenaRecord() {
    Data::ArenaMedal = 10;
    Data::ArenaRating1 = Data::ArenaRating1c = Data::ArenaRating3 = 1000;
    for (int* fights :
         {&Data::Arena1Win, &Data::Arena1Defeate, &Data::Arena1WinningCount, &Data::Arena1cWin, &Data::Arena1cDefeate,
          &Data::Arena1cWinningCount, &Data::Arena3Win, &Data::Arena3Defeate, &Data::Arena3WinningCount})
        *fights = 0;
    Data::StartTime = DateTime::Now();
    Data::EndTime = Data::StartTime.AddDays(1);
    Data::isRecordLoaded = true;
    int type = 1;
    for (auto* rewards : {&Data::pvpScoreList, &Data::pvpCompanionList, &Data::pvp3ScoreList}) {
        *rewards = {{.type = type, .index = 1, .score = 1, .rewardType = 1}};
        type++;
    }
    Data::ArenaRank = Data::ArenaRankID = Data::ArenaRankPoint = {1};
    Data::ArenaMyRank = 1;
    Data::ArenaRankGender = {GameInformation::CharacterPlayer};
    Data::ArenaRankName = {GameInformation::FinalUsername};
    Data::ArenaRankUpdate = true;
}

static bool UseSampleOpponent() {
    if (!SampleArena::isActive) return false;
    ResetArenaRecord();
    Data::arenaEnemyRandID = 0;
    Data::arenaEnemyChGen = GameInformation::CharacterPlayer;
    Data::arenaEnemyName = Localization::Localize("Arena sample enemy");
    Data::arenaEnemyLevel = 1;
    return true;
}
static const bool sampleOpponentRegistered = [] {
    ArenaStaticData::useTutorialOpponent = UseSampleOpponent;
    return true;
}();

// --- The bags that hold samples

static InventoryDataHandler& Bags() { return InventoryDataHandler::Instance(); }

static int replacedBags = 0;  // request bits of the bags that hold samples now
static void EmptyBag(int kind) {
    auto& bag = Bags().BagForKind(kind);
    if (kind == ItemSlot::Weapon) Bags().InitializeWeaponTab();
    if (kind == ItemSlot::Material) Bags().InitializeMaterialTab();
    if (kind == ItemSlot::Costume) Bags().InitializeArmorCostume();
    bag.isFresh() = true;  // so that the character's own things are not loaded over the samples
    replacedBags |= bag.requestBit;
}
void Samples::RemoveFromBags() {
    for (int kind : {ItemSlot::Weapon, ItemSlot::Material, ItemSlot::Costume})
        if (replacedBags & Bags().BagForKind(kind).requestBit) EmptyBag(kind);
    Bags().MarkBagsStale(replacedBags);
    replacedBags = 0;
}

// --- A sample sword and its materials

constexpr int swordId = -1;

Thing SampleReforgingItems::Sword() { return Thing::Find(ItemSlot::Weapon, swordId); }
bool SampleReforgingItems::IsReforged() {
    auto sword = Sword().Piece();
    return sword && (sword->currentExp >= sword->requiredExp || sword->itemUpgradeLevel);
}
bool SampleReforgingItems::IsTranscended() { return Sword() && Sword().Piece()->itemUpgradeLevel; }

static Shared<MaterialItem> Stones(int id, const char* name, int count) {
    auto stones = Shared<MaterialItem>::New();
    stones->itemID = id;
    stones->material_EquipmentID = id;
    stones->materialName = name;
    stones->materialCount = count;
    stones->slotState = ParentInventorySlotData::SlotState::FULL;
    return stones;
}

void SampleReforgingItems::PutIntoBags() {
    if (Sword()) return;
    EmptyBag(ItemSlot::Weapon);
    EmptyBag(ItemSlot::Material);
    auto sword = Shared<WeaponItem>::New();
    sword->itemID = swordId;
    sword->itemName = name;
    sword->itemGrade = ItemGrade::SEVENSTAR;
    sword->itemLevel = 75;
    sword->itemMaxUpgradeLevel = 2;
    sword->requiredExp = 6000;
    sword->attackMinValue = 53041444607;
    sword->attackMaxValue = 66301805759;
    sword->itemStatus = ItemStatus::UNEQUIPPED;
    Bags().AddItem({sword});
    constexpr int dewId = 771, stoneId = 799;
    Bags().materialInventorySlot.at(0) = Stones(dewId, dew, dewCount);
    Bags().materialInventorySlot.at(1) = Stones(stoneId, stone, 1);
}

// --- A sample fragment

constexpr int fragmentId = 931;
Thing SampleFragment::Here() { return Thing::Find(ItemSlot::Material, fragmentId); }
void SampleFragment::PutIntoBags() {
    EmptyBag(ItemSlot::Material);
    Bags().materialInventorySlot.at(0) = Stones(fragmentId, name, 1);
}

// --- Sample followers

constexpr int firstFollowerId = -1;
constexpr bool isCostume = true;
static Shared<ArmorItem> Follower(int number, int kind, const char* name, ItemGrade grade) {
    auto follower = Shared<ArmorItem>::New();
    follower->itemID = number;
    follower->equipmentId = kind;
    follower->itemName = name;
    follower->isCostume = true;
    follower->itemType = ArmorItem::ItemType::FOLLOWER;
    follower->itemGrade = grade;
    follower->itemStatus = ItemStatus::UNEQUIPPED;
    return follower;
}
Thing SampleFollowers::First() { return Thing::Find(ItemSlot::Costume, firstFollowerId); }
void SampleFollowers::PutIntoBags() {
    constexpr int kind = 1161;
    EmptyBag(ItemSlot::Costume);
    Bags().AddItem(isCostume, {Follower(firstFollowerId, kind, common, ItemGrade::ONESTAR),
                               Follower(firstFollowerId - 1, kind, common, ItemGrade::ONESTAR)});
}
void SampleFollowers::Combine() {
    constexpr int kind = 1133;
    EmptyBag(ItemSlot::Costume);
    Bags().AddItem(isCostume, {Follower(firstFollowerId, kind, better, ItemGrade::TWOSTAR)});
}
