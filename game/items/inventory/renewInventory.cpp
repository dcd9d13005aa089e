#include "game/items/inventory/renewInventory.h"

#include "game/core/formulas/EquipmentFormulas.h"
#include "game/core/records/AnswerFields.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Items.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/inventory/SeenThings.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/Ask.h"
#include "game/net/CharacterData.h"
#include "game/net/ErrorCodes.h"
#include "game/net/WWWUtility.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using SlotState = ParentInventorySlotData::SlotState;

// Fills the first slots of a fresh bag, one for each row that `read` takes, then sorts and numbers them. If the server
// has more things than the bag has slots, the bag grows.
template <class T, class Read, class Before>
static void FillAndSort(List<Shared<T>>& bag, const JSONNode& rows, Read read, Before before) {
    while (bag.Count() < rows.Count()) bag.Add(Shared<T>::New());
    for (auto& slot : bag) slot->slotState = SlotState::EMPTY;
    int filled = 0;
    for (int i = 0; i < rows.Count(); i++) {
        if (!read(*bag[filled], rows[i])) continue;
        bag[filled]->slotState = SlotState::FULL;
        filled++;
    }
    std::stable_sort(bag.begin(), bag.begin() + filled, [&](auto& a, auto& b) { return before(*a, *b); });
    for (int i = 0; i < bag.Count(); i++) bag[i]->slotIndex = i;
}

static int ReturnCode(const JSONNode& bag, bool check) { return check ? bag["retCode"].AsInt() : 1; }

// Returns the value of enum E that has the server's word as its name; `otherwise` for an unknown word.
template <class E>
static E EnumFromWord(const JSONNode& node, E otherwise) {
    ParseEnum(node.AsText(), otherwise);
    return otherwise;
}

// --- Weapons and armour

constexpr AnswerField<EquipmentItem> pieceFields[] = {{"EquipmentId", &EquipmentItem::equipmentId},
                                                      {"Price", &EquipmentItem::itemPrice},
                                                      {"RequiredLevel", &EquipmentItem::requiredLevel},
                                                      {"Equipment_Level", &EquipmentItem::itemLevel},
                                                      {"UpgradeLevel", &EquipmentItem::itemUpgradeLevel},
                                                      {"MaxUpgradeLevel", &EquipmentItem::itemMaxUpgradeLevel},
                                                      {"CurrentExp", &EquipmentItem::currentExp},
                                                      {"RequiredExp", &EquipmentItem::requiredExp},
                                                      {"ExpRate", &EquipmentItem::expGiven},
                                                      {"MaxSlot", &EquipmentItem::maxGemstoneSlot},
                                                      {"Cur_OpenSlot", &EquipmentItem::currentGemstoneSlot},
                                                      {"ItemType", &EquipmentItem::displayType}};

static void ReadPiece(EquipmentItem& piece, const JSONNode& row) {
    ReadFields(piece, row, pieceFields);
    piece.itemStatus = EnumFromWord(row["Status"], ItemStatus::EMPTY);
    piece.itemGrade = ItemString::Grade(row["Grade"].AsText());
    piece.OpenSockets();
}

static bool IsBetter(const EquipmentItem& a, const EquipmentItem& b) {
    return std::tuple(a.itemGrade, a.itemUpgradeLevel, a.itemLevel) >
           std::tuple(b.itemGrade, b.itemUpgradeLevel, b.itemLevel);
}

template <class T>
static void ReadGemstones(const List<Shared<T>>& bag, const JSONNode& gems, const char* owner) {
    for (int i = 0; i < gems.Count(); i++) {
        JSONNode gem = gems[i];
        auto piece = std::find_if(bag.begin(), bag.end(),
                                  [id = gem[owner].AsInt()](auto& piece) { return piece->itemID == id; });
        if (piece == bag.end()) continue;
        (*piece)->SetGemstone(gem["OnSlot"].AsInt(), {.gemstoneName = gem["Gemstone"].AsText(),
                                                      .gemstoneID = gem["Gemstone_MaterialID"].AsInt(),
                                                      .gemstoneAttrbID = gem["BonusType_ID"].AsInt(),
                                                      .gemstoneAttrbStat = gem["Rate"].AsFloat(),
                                                      .gemstoneUpgradeValue = gem["Ups"].AsInt()});
    }
}

static void ReadOptions(const JSONNode& bag) {
    if (!bag.HasKey("Equipment_Options")) return;
    TierOptionDataHandler::Instance().Read(bag["Equipment_Options"]);
    TierOptionDataHandler::Instance().LoadActiveOption();
}

constexpr AnswerField<WeaponItem> weaponFields[] = {{"Weapon", &WeaponItem::itemName},
                                                    {"WeaponID", &WeaponItem::itemID},
                                                    {"AtkMin", &WeaponItem::attackMinValue},
                                                    {"AtkMax", &WeaponItem::attackMaxValue},
                                                    {"PVP_Attack_Min", &WeaponItem::PvPMinAttackValue},
                                                    {"PVP_Attack_Max", &WeaponItem::PvPMaxAttackValue}};

static bool ReadWeapon(WeaponItem& weapon, const JSONNode& row) {
    ReadFields(weapon, row, weaponFields);
    ReadPiece(weapon, row);
    return true;
}

int renewInventory::WeaponSetting(const JSONNode& data, bool checkRetCode) {
    JSONNode bag = data["WeaponInventory"];
    int code = ReturnCode(bag, checkRetCode);
    if (code < 1) return code;  // the server has refused, so the bag stays as it was

    auto& bags = InventoryDataHandler::Instance();
    bags.InitializeWeaponTab();
    FillAndSort(bags.weaponInventorySlot, bag["WeaponInventoryData"], ReadWeapon, IsBetter);
    ReadGemstones(bags.weaponInventorySlot, bag["WeaponGemstoneData"], "Gemstone_WeaponID");
    UpdateWornThings(ItemSlot::Weapon);
    TierOptionDataHandler::Instance().WeaponClear();
    Guard("tier option", [&bag] { ReadOptions(bag); });
    bags.firstLoadWeapon = true;
    SeenThings::OnBagLoaded(ItemSlot::Weapon);
    return code;
}

static GenderType WearerGender(const JSONNode& row) {
    int character = row["Character_ID"].AsInt();
    if (character == 1) return GenderType::MAN;
    return character == 2 ? GenderType::WOMAN : GenderType::NONE;
}

constexpr AnswerField<ArmorItem> armorFields[] = {{"Armor", &ArmorItem::itemName},
                                                  {"ArmorID", &ArmorItem::itemID},
                                                  {"Defense", &ArmorItem::defValue},
                                                  {"Attack", &ArmorItem::attackValue}};

static bool ReadArmor(ArmorItem& armor, const JSONNode& row) {
    ReadFields(armor, row, armorFields);
    ReadPiece(armor, row);
    armor.itemType = EnumFromWord(row["ArmorEquipmentType"], ArmorItem::ItemType::EMPTY);
    armor.genderType = WearerGender(row);
    armor.nextDefValue = GameFormulas::ArmorUpgradeDef(armor.requiredLevel, armor.defValue);
    return true;
}

int renewInventory::ArmorSetting(const JSONNode& data, bool checkRetCode) {
    JSONNode bag = data["ArmorInventory"];
    int code = ReturnCode(bag, checkRetCode);
    if (code < 1) return code;

    auto& bags = InventoryDataHandler::Instance();
    bags.InitializeArmorTab();
    FillAndSort(bags.armorInventorySlot, bag["ArmorInventoryData"], ReadArmor, IsBetter);
    ReadGemstones(bags.armorInventorySlot, bag["ArmorGemstoneData"], "Gemstone_ArmorID");
    UpdateWornThings(ItemSlot::Armor);
    TierOptionDataHandler::Instance().ArmorClear();
    Guard("tier option", [&bag] { ReadOptions(bag); });
    bags.firstLoadArmor = true;
    SeenThings::OnBagLoaded(ItemSlot::Armor);
    return code;
}

// --- Costumes

constexpr AnswerField<ArmorItem> costumeFields[] = {{"EquipmentId", &ArmorItem::equipmentId},
                                                    {"Price", &ArmorItem::itemPrice},
                                                    {"ExpRate", &ArmorItem::expGiven},
                                                    {"Defense", &ArmorItem::defValue},
                                                    {"ArmorID", &ArmorItem::itemID},
                                                    {"upgrade", &ArmorItem::itemUpgradeLevel},
                                                    {"maxUpgrade", &ArmorItem::itemMaxUpgradeLevel},
                                                    {"ItemDescription", &ArmorItem::itemDescription},
                                                    {"chance", &ArmorItem::costumeUpgradeChance}};

// `bag`: the part of the answer that also has the bonuses of all costumes.
static void ReadCostumeInBag(ArmorItem& costume, const JSONNode& row, const JSONNode& bag) {
    ReadFields(costume, row, costumeFields);
    costume.ReadCostume(row, row["ArmorEquipmentType"].AsText(), row["Armor"].AsText(), CharacterPlayer);
    costume.itemStatus = EnumFromWord(row["Status"], ItemStatus::EMPTY);
    costume.genderType = WearerGender(row);
    costume.nextDefValue = GameFormulas::ArmorUpgradeDef(costume.requiredLevel, costume.defValue);
    constexpr bool forNextLevel = true;
    costume.ReadBonuses(bag["CostumeInventoryBonusData"], !forNextLevel);
    if (costume.isCostumeUpgrade) costume.ReadBonuses(bag["CostumeInventoryNextStatData"], forNextLevel);
}

int renewInventory::CostumeSetting(const JSONNode& data, bool checkRetCode) {
    JSONNode bag = data["ArmorCostumeInventory"];
    int code = ReturnCode(bag, checkRetCode);
    if (code < 1) return code;

    auto& bags = InventoryDataHandler::Instance();
    bags.InitializeArmorCostume();
    auto read = [&bag](ArmorItem& costume, const JSONNode& row) {
        ReadCostumeInBag(costume, row, bag);
        return true;
    };
    auto isBefore = [](const ArmorItem& one, const ArmorItem& other) { return one.itemType < other.itemType; };
    FillAndSort(bags.armorCostumeInventorySlot, bag["CostumeInventoryData"], read, isBefore);
    UpdateWornThings(ItemSlot::Costume);
    bags.firstLoadArmorCostume = true;
    SeenThings::OnBagLoaded(ItemSlot::Costume);
    return code;
}

// --- Accessories, consumables, materials

// Returns false for an accessory that a companion wears: it does not lie in the bag.
static bool ReadAccessoryInBag(AccessoryItem& accessory, const JSONNode& row) {
    std::string status = row["Status"].AsText();
    if (status == "CEQUIPPED") return false;
    constexpr bool isFromWornThings = false;  // the row comes from the bag
    accessory.Read(row, isFromWornThings);
    accessory.Status = status == "EQUIPPED" ? AccessoryItem::ItemStatus::EQUIPPED : AccessoryItem::ItemStatus::EMPTY;
    return true;
}

// Worn accessories come first, then one type after the other, each from the highest grade down.
static bool IsAccessoryBefore(const AccessoryItem& one, const AccessoryItem& other) {
    auto place = [](const AccessoryItem& accessory) {
        bool isWorn = accessory.Status == AccessoryItem::ItemStatus::EQUIPPED;
        return std::tuple(!isWorn, accessory.AccessoryType, -int(accessory.Grade));
    };
    return place(one) < place(other);
}

int renewInventory::AccessorySetting(const JSONNode& data, bool checkRetCode) {
    JSONNode bag = data["Accessory_Inventory"];
    int code = ReturnCode(bag, checkRetCode);
    if (code < 1) return code;  // the server has refused, so the bag stays as it was

    auto& bags = InventoryDataHandler::Instance();
    bags.accessoryItemSlot.clear();
    bags.InitializeAccessoryTab();
    FillAndSort(bags.accessoryItemSlot, bag["AccessoryInventoryData"], ReadAccessoryInBag, IsAccessoryBefore);
    UpdateWornThings(ItemSlot::Accessory);
    bags.firstLoadAccessory = true;
    SeenThings::OnBagLoaded(ItemSlot::Accessory);
    return code;
}

constexpr AnswerField<Item> consumableFields[] = {
    {"Item", &Item::itemName},   {"Desc", &Item::itemDescription},    {"Price", &Item::itemPrice},
    {"Count", &Item::itemCount}, {"EffectRate", &Item::effectRate},   {"Cooldown", &Item::itemMaxCooldown},
    {"ItemID", &Item::itemID},   {"Equipment_ID", &Item::equipmentId}};

static bool ReadConsumable(Item& item, const JSONNode& row) {
    ReadFields(item, row, consumableFields);
    item.itemType = EnumFromWord(row["ItemType"], item.itemType);
    item.effectType = EnumFromWord(row["EffectType"], item.effectType);
    item.itemStatus = EnumFromWord(row["Status"], Item::ItemStatus::EMPTY);
    return true;
}

static void ReadMoneyAndStamina(const JSONNode& bag) {
    if (bag.HasKey("Gold")) SetPlayerGold(bag["Gold"].AsLong());
    if (bag.HasKey("Dia")) {
        if (int earned = bag["Dia"].AsInt() - PlayerGem(); earned > 0) FirebaseAnalyticsManager::EarnDia(earned);
        SetPlayerGem(bag["Dia"].AsInt());
    }
    if (bag.HasKey("STA")) PlayerStamina = bag["STA"].AsInt();
}

int renewInventory::ItemSetting(const JSONNode& data, bool checkRetCode) {
    JSONNode bag = data["ItemsInventory"];
    int code = ReturnCode(bag, checkRetCode);
    if (code < 1) return code;

    auto& bags = InventoryDataHandler::Instance();
    bags.InitializeItemsTab();
    ReadMoneyAndStamina(bag);
    auto isBefore = [](const Item& one, const Item& other) { return one.effectType < other.effectType; };
    FillAndSort(bags.itemInventorySlot, bag["ItemsInventoryData"], ReadConsumable, isBefore);
    UpdateWornThings(ItemSlot::Consumable);
    bags.firstLoadItem = true;
    SeenThings::OnBagLoaded(ItemSlot::Consumable);
    return code;
}

constexpr AnswerField<MaterialItem> materialFields[] = {
    {"Material", &MaterialItem::materialName},           {"Desc", &MaterialItem::materialDescription},
    {"Sell_Price", &MaterialItem::materialSellPrice},    {"Count", &MaterialItem::materialCount},
    {"Bonus_Rate", &MaterialItem::bonus_rate},           {"Inventory_ID", &MaterialItem::itemID},
    {"Material_TypeID", &MaterialItem::materialType_ID}, {"Material_EquipmentID", &MaterialItem::material_EquipmentID}};
constexpr AnswerField<MaterialItem> optionalMaterialFields[] = {{"EquipmentSlot", &MaterialItem::equipmentSlot},
                                                                {"Bonus_ID", &MaterialItem::bonus_ID}};

static bool ReadMaterial(MaterialItem& material, const JSONNode& row) {
    constexpr int single = 21;  // materials of this type do not stack
    ReadFields(material, row, materialFields);
    ReadFields<allowMissing>(material, row, optionalMaterialFields);
    if (material.materialType_ID == single) material.materialCount = 1;
    if (material.materialName == "Stardust") PlayerStardust += material.materialCount;
    return true;
}

// What can't be traded comes last.
static bool IsMaterialBefore(const MaterialItem& one, const MaterialItem& other) {
    auto place = [](const MaterialItem& material) {
        bool cannotBeTraded = GameDictionary::noTradeList.Contains(material.materialName);
        return std::tuple(cannotBeTraded, material.materialType_ID);
    };
    return place(one) < place(other);
}

int renewInventory::MaterialSetting(const JSONNode& data, bool checkRetCode, int mType) {
    int code = ReturnCode(data["Material_Inventory"], checkRetCode);
    if (code < 1) return code;

    auto& bags = InventoryDataHandler::Instance();
    bags.InitializeMaterialTab();
    PlayerStardust = 0;  // counted anew while the materials are read
    bool isDataTheBag = mType != 0;
    JSONNode bag = isDataTheBag ? data : data["Material_Inventory"];
    FillAndSort(bags.materialInventorySlot, bag["MaterialInventoryData"], ReadMaterial, IsMaterialBefore);
    bags.firstLoadMaterial = true;
    SeenThings::OnBagLoaded(ItemSlot::Material);
    return code;
}

// --- Loading

struct BagReader {
    int bag;
    const char *member, *list;  // the names that the bag and the list in it have in answers
    int (*read)(const JSONNode& data, bool checkRetCode);
};
constexpr BagReader readers[] = {
    {renewInventory::Weapons, "WeaponInventory", "WeaponInventoryData", renewInventory::WeaponSetting},
    {renewInventory::Armor, "ArmorInventory", "ArmorInventoryData", renewInventory::ArmorSetting},
    {renewInventory::Accessories, "Accessory_Inventory", "AccessoryInventoryData", renewInventory::AccessorySetting},
    {renewInventory::Consumables, "ItemsInventory", "ItemsInventoryData", renewInventory::ItemSetting},
    {renewInventory::Materials, "Material_Inventory", "MaterialInventoryData",
     [](const JSONNode& data, bool check) { return renewInventory::MaterialSetting(data, check); }},
    {renewInventory::Costumes, "ArmorCostumeInventory", "CostumeInventoryData", renewInventory::CostumeSetting}};

// True if another answer has changed the bag since `then`: the present answer is older, and must not overwrite it.
static bool HasBagChangedSince(const std::array<InventoryDataHandler::Bag, 7>& then, int bag) {
    auto& now = InventoryDataHandler::Bags();
    for (std::size_t i = 0; i < now.size(); i++)
        if (now[i].requestBit == bag) return now[i].changes != then[i].changes;
    return false;
}

static void FailIfRefused(int code) {
    if (code < 1) Fail(ErrorCodes::ErrorString(code));
}

Task renewInventory::LoadInventoryData(int inventoryType, bool openLoading) {
    if (!inventoryType || Tutorialing) co_return;  // the guide's lessons change nothing on the server
    std::optional<Connecting> covers;
    if (openLoading && UIScreenManager::isInstance() && UIScreenManager::Instance()->IsVisible("InventorySystemPanel"))
        covers.emplace();
    // A copy, to see later whether `changes` has grown since the request.
    auto bags = InventoryDataHandler::Bags();
    co_await WWWUtility::Post("LoadPlayerData_SP/Player_Inventory/renew_Inventory",
                              {{"uuid", userUniqueID}, {"inventoryType", std::to_string(inventoryType)}},
                              [=](const std::string& text) {
                                  const JSONNode answer = JSONNode::Parse(text), inventory = answer["Inventory"];
                                  FailIfRefused(inventory["retCode"].AsInt());
                                  for (auto& reader : readers) {
                                      if (!(inventoryType & reader.bag) || HasBagChangedSince(bags, reader.bag))
                                          continue;
                                      const bool isInside = inventory.HasKey(reader.member);  // or it lies beside it
                                      FailIfRefused(reader.read(isInside ? inventory : answer, true));
                                  }
                              });
}

// Reads a bag that came with another answer. Some answers have it one level deeper, and some name a bag without its
// list: that one has not changed.
static void ReadBagOfAnswer(int bag, const JSONNode& part, const JSONNode& all) {
    auto& reader = *std::ranges::find(readers, bag, &BagReader::bag);
    const JSONNode& data = part.HasKey(reader.member) ? part : all;
    const JSONNode content = data[reader.member];
    if (content.HasKey(reader.list)) reader.read(data, content.HasKey("retCode"));
}
ANSWER_PART(WeaponInventory) { ReadBagOfAnswer(renewInventory::Weapons, part, all); }
ANSWER_PART(ArmorInventory) { ReadBagOfAnswer(renewInventory::Armor, part, all); }
ANSWER_PART(Accessory_Inventory) { ReadBagOfAnswer(renewInventory::Accessories, part, all); }
ANSWER_PART(ItemsInventory) { ReadBagOfAnswer(renewInventory::Consumables, part, all); }
ANSWER_PART(Material_Inventory) { ReadBagOfAnswer(renewInventory::Materials, part, all); }
ANSWER_PART(ArmorCostumeInventory) { ReadBagOfAnswer(renewInventory::Costumes, part, all); }
// Holds the options (extra bonuses) of all pieces.
ANSWER_PART(Equipment_Options) {
    TierOptionDataHandler::Instance().Clear();
    ReadOptions(all);
}

CHARACTER_SECTION(Inventory) {
    for (auto& reader : readers)  // a bag that does not come with the character is asked for when it is needed
        if (section.HasKey(reader.member)) reader.read(section, false);
}

static const bool inventoryResetRegistered = [] {
    ResetOnCharacterChange([] { InventoryDataHandler::Instance().Clear(); });
    ResetOnCharacterChange([] { TierOptionDataHandler::Instance().Clear(); });
    return true;
}();

// The section "Character_Basic_Stat", which is read before this one, has set the size of the bags.
CHARACTER_SECTION(CharacterStat) {
    InventoryDataHandler::Instance().InitializeAllTabs();
    PetInventoryDataHandler::Instance().InitializePetInventorySlot();
}
