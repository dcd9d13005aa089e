#include "game/items/slots/ItemSlot.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Layout.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/ui/CustomColor.h"

FIELDS(ItemSlot, Control, backgroundImage, itemImage, gradeImages, starsText, itemUpgradeText, itemCountText,
       itemLevelText, requiredLevelText, companionSign)
FIELDS(ItemSlotForDim, ItemSlot, dimImage, dimLabel)
FIELDS(CustomPopupItemSlot, Control, m_itemCount, m_itemName, m_itemSprite, m_itemTooltip)

constexpr Color alpha0{1, 1, 1, 0}, alpha1{1, 1, 1, 1};

static void Write(Ref<Text> label, const std::string& text, Color color = White) {
    if (label) {
        label->text = text;
        label->color = color;
    }
}
static void Draw(Ref<Image> image, Sprite sprite) {
    if (!image) return;
    if (sprite) image->sprite = sprite;
    image->color = sprite ? alpha1 : alpha0;
}
static Sprite Resource(std::string_view name) { return Sprites::Find("renewuiresource", name); }
constexpr int plainGrade = 1;
static Sprite FrameOfGrade(int grade) {
    bool isKnown = grade >= 1 && grade < int(std::size(ItemString::itemBackground));
    return Resource(ItemString::itemBackground[isKnown ? grade : plainGrade]);
}

// --- Showing a thing

void ItemSlot::Show(const Thing& shown) {
    thing = shown;
    if (companionSign) companionSign->SetActive(thing.accessoryData && thing.accessoryData->IsForCompanion());
    for (auto& text : {itemUpgradeText, itemCountText, itemLevelText, requiredLevelText}) Write(text, "");
    if (auto piece = thing.Piece())
        ShowPiece(*piece);
    else if (thing.accessoryData)
        ShowAccessory(*thing.accessoryData);
    else if (thing.petItemData)
        ShowCompanion(*thing.petItemData);
    else
        ShowStack();
    SetItemImage(thing.Kind(), thing.Name(), GameInformation::CharacterPlayer);
}

void ItemSlot::ShowAccessory(const AccessoryItem& accessory) {
    ShowStars(0);
    Draw(backgroundImage, Resource(AccessoryItem::GetBackgroundString(accessory.Grade)));
    ShowUpgrade(accessory.ItemUpgradeLevel, accessory.itemMaxUpgradeLevel);
}

void ItemSlot::ShowCompanion(const PetItem& companion) {
    int grade = int(companion.petGrade);
    ShowStars(grade);
    Draw(backgroundImage, FrameOfGrade(grade));
    ShowUpgrade(companion.petStrengthenLevel, companion.petMaxStrengthenLevel);
}

void ItemSlot::ShowStack() {
    int grade = thing.itemData ? int(thing.itemData->itemGrade) : plainGrade;
    ShowStars(0);
    Draw(backgroundImage, thing ? FrameOfGrade(grade) : Sprite());
    if (thing) SetItemCount(thing.Count());
    if (itemCountText && !itemCountText->text.empty()) itemCountText->text.insert(0, "x");
}

static constexpr struct {
    const char* word;
    int level;  // the item level that is shown as 0; every 5 item levels above it are shown as one more
} families[] = {{}, {"Raid", 115}, {"Mythic", 115}, {"Epic", 160}, {"Epic", 160}};

void ItemSlot::ShowPiece(const EquipmentItem& piece) {
    constexpr int lastPlainLevel = 74;
    if (piece.isCostume)
        ShowCostume(piece);
    else if (piece.displayType >= 1 && piece.displayType < int(std::size(families)))
        ShowPieceOfFamily(piece);
    else if (piece.itemLevel > lastPlainLevel)
        ShowTierPiece(piece);
    else
        ShowPlainPiece(piece);
}

void ItemSlot::ShowCostume(const EquipmentItem& piece) {
    ShowStars(0);
    Draw(backgroundImage, FrameOfGrade(plainGrade));
    ShowUpgrade(piece.itemUpgradeLevel, piece.itemMaxUpgradeLevel);
}

void ItemSlot::ShowPieceOfFamily(const EquipmentItem& piece) {
    auto& family = families[piece.displayType];
    std::string level = Localization::Localize(family.word);
    constexpr int levelsPerTier = 5;
    if (piece.itemLevel) level += " " + std::to_string((piece.itemLevel - family.level) / levelsPerTier);
    ShowStars(0);
    Draw(backgroundImage, Resource("ACCMYTH"));
    Write(itemLevelText, level);
    ShowUpgrade(piece.itemUpgradeLevel, piece.itemMaxUpgradeLevel);
}

void ItemSlot::ShowTierPiece(const EquipmentItem& piece) {  // its upgrades are red stars, its experience is in percent
    constexpr int levelBelowTiers = 70;
    int grade = int(piece.itemGrade), upgrade = piece.itemUpgradeLevel;
    ShowStars(std::max(grade, upgrade), upgrade);
    Draw(backgroundImage, FrameOfGrade(grade));
    Write(itemLevelText, TierText((piece.itemLevel - levelBelowTiers) / 5));
    if (piece.currentExp >= piece.requiredExp)
        Write(itemUpgradeText, Localization::Localize("Max"), CustomColor::orange);
    else if (piece.currentExp > 0)
        Write(itemUpgradeText, std::to_string(std::int64_t(piece.currentExp) * 100 / piece.requiredExp) + "%");
}

void ItemSlot::ShowPlainPiece(const EquipmentItem& piece) {
    ShowStars(int(piece.itemGrade));
    Draw(backgroundImage, FrameOfGrade(int(piece.itemGrade)));
    if (piece.itemLevel > 0)  // some lists of rewards leave the level out
        Write(itemLevelText, Localization::Level(piece.itemLevel));
    if (piece.requiredLevel > 0) Write(requiredLevelText, "ELv. " + std::to_string(piece.requiredLevel));
    ShowUpgrade(piece.itemUpgradeLevel, piece.itemMaxUpgradeLevel);
}

static Sprite Star(bool isRed) { return Resource(isRed ? "star red" : "star 01"); }

// Writes "7", or "3/7" if only three of seven stars are red.
static std::string StarsText(int count, int redCount) {
    bool isMixed = redCount && redCount < count;
    return isMixed ? std::to_string(redCount) + "/" + std::to_string(count) : std::to_string(count);
}

// Makes a row of stars smaller if it is wider than its cell, as seven stars are in a small one.
static void FitStars(Image& firstStar, int count, float cellWidth) {
    constexpr float margins = 6, smallest = .5f, largest = 1;
    Node& row = *firstStar.node->Parent();
    float gap = row.Get<Row>()->gap;
    float rowWidth = float(count) * (firstStar.node->Size().x + gap) - gap;
    float scale = std::clamp((cellWidth - margins) / rowWidth, smallest, largest);
    row.SetLocalScale({scale, scale, 1});
}

static void ShowStarWithNumber(Image& star, Text& number, int count, int redCount) {
    number.node->Parent()->SetActive(count > 0);
    number.text = StarsText(count, redCount);
    star.sprite = Star(redCount != 0);
}

static void ShowRowOfStars(const List<Ref<Image>>& stars, int count, int redCount) {
    for (int i = 0; i < stars.Count(); i++) {
        bool isShown = i < count, isRed = i < redCount;
        stars[i]->node->SetActive(isShown);
        if (isShown) stars[i]->sprite = Star(isRed);
    }
}

void ItemSlot::ShowStars(int count, int redCount) {
    bool hasRoomForOne = bool(starsText);  // such a cell has a text for the number beside its only star
    if (hasRoomForOne) return ShowStarWithNumber(*gradeImages[0], *starsText, count, redCount);

    ShowRowOfStars(gradeImages, count, redCount);
    bool hasStars = count && !gradeImages.empty();
    if (hasStars) FitStars(*gradeImages[0], count, node->Size().x);
}

void ItemSlot::ShowUpgrade(int level, int maxLevel) {
    if (level < 1) return;
    bool isFull = level >= maxLevel;
    Write(itemUpgradeText, isFull ? Localization::Localize("Max") : "+" + std::to_string(level),
          isFull ? CustomColor::orange : White);
}

void ItemSlot::SetItemCount(std::int64_t count) {
    Write(itemCountText, count > 0 ? GameFormulas::DetailWindowDamageViewType(double(count), true) : "");
}

// --- Pictures

// If only the other gender has the piece, returns its picture there.
static Sprite ClothingIcon(std::string_view name, int gender) {
    static constexpr const char* wardrobes[] = {"malearmoritembundle", "femalearmoritembundle"};
    if (gender != 0 && gender != 1) return {};
    Sprite own = Sprites::Find(wardrobes[gender], name);
    return own ? own : Sprites::Find(wardrobes[1 - gender], name);
}

static std::string_view ConsumablePicture(std::string_view name) {
    static constexpr std::pair<std::string_view, std::string_view> eventBuffs[] = {
        {"Event Atk Buff", "EventAttackUP"},
        {"Event GOLD Buff", "EventGoldUP"},
        {"Event Def Buff", "EventDefenseUP"},
        {"Event EXP Buff", "EventExpGainUP"}};
    for (auto& [buff, picture] : eventBuffs)
        if (name == buff) return picture;
    return name;
}

static Sprite CostumeIcon(std::string_view name, int gender) {
    // The pictures of headgear lie among those for events.
    bool isHeadgear = name.find("Head") != name.npos;
    return isHeadgear ? Sprites::Find("event", name) : ClothingIcon(name, gender);
}

static Sprite IconOfThing(int kind, std::string_view name, int gender) {
    switch (kind) {
        case ItemSlot::Weapon:
            return Sprites::Find("weaponbundle", name);
        case ItemSlot::Armor:
            return ClothingIcon(name, gender);
        case ItemSlot::Costume:
            return CostumeIcon(name, gender);
        case ItemSlot::Accessory:
            return Sprites::Find("itemitembundle", name);
        case ItemSlot::Consumable:
            return Sprites::Find("itemitembundle", ConsumablePicture(name));
        case ItemSlot::Material:
            return Sprites::Find("materialbundle", name);
        case ItemSlot::Companion:
            return Sprites::Find("peticonbundle", name);
        case ItemSlot::Event:
            return Sprites::Find("event", name);
        default:
            return {};
    }
}

static std::string FrameName(int kind, int grade) {
    if (kind == ItemSlot::Accessory) {  // 0 stands for its first grade, Normal
        if (grade < 0) return "";
        return AccessoryItem::GetBackgroundString(AccessoryItem::AccessoryGrade(grade + 1));
    }
    if (kind < ItemSlot::Weapon || kind > ItemSlot::Event) return "";
    bool hasStars = kind != ItemSlot::Consumable && kind != ItemSlot::Material && kind != ItemSlot::Costume &&
                    kind != ItemSlot::Event;
    if (!hasStars) grade = std::max(grade, plainGrade);
    return grade >= 1 && grade <= 7 ? std::string(ItemString::itemBackground[grade]) : "";
}

void ItemSlot::SetItemImage(int kind, std::string_view name, int chNum, int grade) {
    Sprite icon = IconOfThing(kind, name, chNum);
    if (grade == -1) return SetItemImage(icon);
    SetItemImage(icon, Resource(FrameName(kind, grade)));
}
void ItemSlot::SetItemImage(Sprite icon) { Draw(itemImage, icon); }
void ItemSlot::SetItemImage(Sprite icon, Sprite frame) {
    Draw(itemImage, icon);
    Draw(backgroundImage, frame);
}
void ItemSlot::SetItemImageAlpha(float alpha) { itemImage->color.a = alpha; }
void ItemSlot::SetBackgroundImageAlpha(float alpha) { backgroundImage->color.a = alpha; }

void ItemSlot::OnClick(Pointer&) {
    if (auto action = OnClickEvent) action();
}

void ItemSlot::SetCover(Ref<Image> cover, State state) {
    cover->sprite = Resource(state == Chosen ? "chosen_frame" : "window_Dim64");
    float darkness = state == Unusable ? .68f : .25f;
    cover->color = state == Chosen ? White : Color::Hex(0x24525C, darkness);
}

void ItemSlot::ShowFoot(bool isShown) {
    List<Ref<Graphic>> parts{itemUpgradeText, itemCountText, starsText};
    if (starsText) {
        parts.Add(gradeImages[0]);
        parts.Add(starsText->node->Parent()->Get<Image>());
    }
    for (auto& part : parts)
        if (part) part->SetEnabled(isShown);
}

// --- Cells built on it

void ItemSlotForDim::SetDimLabelType(DimType type) {
    constexpr const char* keys[] = {"",       "SELECT.", "Main Material",      "Sub material", "Material",
                                    "Equip.", "",        "Unable to\\n select"};
    dimLabelType = type;
    bool isUnusable = type == DimType::NOTEXT || type == DimType::DONT_TOUCH;
    SetCover(dimImage, type == DimType::EQUIP ? Worn : isUnusable ? Unusable : Chosen);
    dimImage->SetEnabled(type != DimType::NONE);
    dimLabel->SetEnabled(type != DimType::NONE);
    bool isInTeam = type == DimType::EQUIP && thing.petItemData;
    dimLabel->text = Localization::Localize(isInTeam ? "Team" : keys[int(type)]);
    ShowFoot(dimLabel->text.empty());
}
void ItemSlotForDim::Show(const Thing& shown) {
    ItemSlot::Show(shown);
    SetDimLabelType(DimType::NONE);
}

void CustomPopupItemSlot::InitSlot() {
    for (auto& part : List<Ref<Node>>{m_itemSprite->node, m_itemCount->node, m_itemName->node}) part->SetActive(true);
    node->SetActive(false);
}
void CustomPopupItemSlot::SetItemInfo(std::string_view name, int count, Sprite sprite) {
    m_itemName->text = Localization::Localize(name);
    m_itemCount->text = count >= 1 ? Format("x{0}", count) : "";
    m_itemSprite->sprite = sprite;
}
