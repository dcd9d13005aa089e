#include "game/items/detail/ItemDetailWindowScreen.h"

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "game/battle/buffs/BlessedPotionManager.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/detail/Boxes.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/detail/OptionSlots.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/gems/AddGemstoneSelectScreen.h"
#include "game/items/inventory/InventoryBundleSellScreen.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/inventory/Selling.h"
#include "game/items/slots/BagSlots.h"
#include "game/items/slots/SmithSlots.h"
#include "game/net/ServerFunction.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ItemDetailWindowScreen, BenchScreen, Window, shownSlot, itemNameLabel, itemsLabel, strengthLabel, betterLabel,
       levelLabel, reforgedLabel, reforgedSlider, gemStoneAddingEffect, Works, Buttons, Left, Right, Lines, Plate, Note,
       lineNames, lineValues, m_fragementSlots, m_itemOptions, workButtons, equipButton, unequipButton, useButton,
       claimButton, sellButton, dismantleButton)
CALLS(ItemDetailWindowScreen, OnEquipButtonClick, OnUnequipButtonClick, OnUseButtonClick, OnClaimButtonClick,
      OnSellButtonClick, OnDismantleOneButtonClick, OnDismantleButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static Ref<InventorySystemScreen> Bag() { return Manager().Open<InventorySystemScreen>("InventorySystemPanel"); }
static bool IsInFight() {
    return GameInformation::SceneName == "Forest" || GameInformation::SceneName == "CooperativeForest";
}

Thing ItemDetailWindowScreen::Chosen() {
    auto bag = Bag();
    return bag ? bag->currentSlot->thing : Thing();
}

void ItemDetailWindowScreen::OnCreated() {
    for (int i = 0; i < m_itemOptions.Count(); i++) m_itemOptions[i]->m_optionIndex = i + 1;
}

void ItemDetailWindowScreen::Show() { BenchScreen::Show(); }

// --- Drawing

void ItemDetailWindowScreen::Redraw() {
    Thing chosen = Chosen(), thing = Thing::Find(chosen.Kind(), chosen.Id());
    if (!thing) return Manager().ForceHide(ScreenName());  // used up meanwhile
    shownSlot->Show(thing);
    itemNameLabel->text = LocalizedName(thing);
    itemsLabel->text = DescriptionOf(thing);
    DrawLevel(thing);
    DrawStrength(thing);
    DrawLines(thing);
    DrawButtons(thing);
    Arrange(thing);
}

// Shows the level from which the thing can be worn and, for pieces from level 75 on, how far they are reforged.
void ItemDetailWindowScreen::DrawLevel(const Thing& thing) {
    auto piece = thing.Piece();
    int level = RequiredLevelOf(thing);
    levelLabel->text = level ? Format(Localization::Localize("From level {0} on"), level) : "";
    levelLabel->color = level > GameInformation::PlayerLevel ? CustomColor::red : White;
    constexpr int lastPlainLevel = 74;
    bool grows = piece && !piece->isCostume && piece->displayType == 0 && piece->itemLevel > lastPlainLevel &&
                 piece->requiredExp > 0;
    reforgedSlider->node->SetActive(grows);
    if (!grows) return;
    float share = std::min(1.f, float(piece->currentExp) / float(piece->requiredExp));
    reforgedSlider->value = share;
    reforgedLabel->text = Format("{0} {1}%", Localization::Localize("Reinforcement"), std::nearbyint(share * 100));
}

void ItemDetailWindowScreen::DrawStrength(const Thing& thing) {
    if (thing.Kind() == ItemSlot::Costume) {
        auto bonuses = DetailLines(thing);
        strengthLabel->text = bonuses.empty() ? "" : bonuses[0].name + "  " + bonuses[0].value;
    } else {
        std::string strength = UpgradeSlot::Strength(thing);
        if (thing.Piece()) strength = Localization::Localize(thing.weaponItemData ? "ATK" : "DEF") + "  " + strength;
        strengthLabel->text = strength;
    }
    betterLabel->text = StrengthGainText(thing);
}

// Arranges an accessory's lines in two columns: on the left its options, on the right its imprints.
static List<DetailLine> InTwoColumns(const List<DetailLine>& lines, const AccessoryItem& accessory) {
    int linesBelow = accessory.IsForCompanion() ? 1 : 0;  // says that only companions can wear it
    auto imprints = lines.begin() + accessory.SubOptions.Count(), end = lines.end() - linesBelow;
    auto heading = [](const char* key) { return "<color=#FFD66B>" + Localization::Localize(key) + "</color>"; };
    List<DetailLine> left, right, rows;
    left.Add({heading("Option"), ""});
    left.insert(left.end(), lines.begin(), imprints);
    left.insert(left.end(), end, lines.end());
    right.assign(imprints, end);
    if (!right.empty()) right[0].name = heading("Engraving") + "  " + right[0].name;
    for (int i = 0; i < std::max(left.Count(), right.Count()); i++)
        for (auto* column : {&left, &right}) rows.Add(i < column->Count() ? (*column)[i] : DetailLine());
    return rows;
}

static List<DetailLine> ShownLines(const Thing& thing) {
    List<DetailLine> lines = DetailLines(thing);
    auto& accessory = thing.accessoryData;
    if (accessory && !accessory->UnlimitedOptions.empty()) return InTwoColumns(lines, *accessory);
    if (thing.Kind() == ItemSlot::Costume && !lines.empty()) lines.erase(lines.begin());  // it is shown large
    return lines;
}

constexpr float lineHeight = 32;

// Makes room for an accessory's lines inside their plate, or for the longer lines of other things.
static void SetColumns(Grid& grid, const Thing& thing) {
    bool isAccessory = bool(thing.accessoryData);
    bool hasImprints = isAccessory && !thing.accessoryData->UnlimitedOptions.empty();
    bool isSingleColumn = isAccessory && !hasImprints;  // imprints have the second column
    grid.columns = isSingleColumn ? 1 : 2;
    grid.gap = isSingleColumn ? 24 : 8;
    grid.cell.x = isAccessory ? 280 : 304;
}

void ItemDetailWindowScreen::WriteLine(int row, const DetailLine& line) {
    constexpr float widthBesideValue = 214;
    float wholeWidth = Lines->Get<Grid>()->cell.x;
    lineNames[row]->node->Parent()->SetActive(true);
    lineNames[row]->text = line.name;
    lineNames[row]->color = line.color;
    lineNames[row]->node->SetSize({line.value.empty() ? wholeWidth : widthBesideValue, lineHeight});
    lineValues[row]->text = line.value;
}

void ItemDetailWindowScreen::HideLine(int row) {
    lineNames[row]->node->Parent()->SetActive(false);
    lineNames[row]->text = lineValues[row]->text = "";
}

void ItemDetailWindowScreen::WriteLines(const List<DetailLine>& lines) {
    for (int row = 0; row < lineNames.Count(); row++)
        if (row < lines.Count())
            WriteLine(row, lines[row]);
        else
            HideLine(row);
}

void ItemDetailWindowScreen::DrawLines(const Thing& thing) {
    auto piece = thing.Piece();
    bool hasSockets = piece && !piece->isCostume;
    bool hasOptions = hasSockets && piece->itemLevel >= minItemLevelForOptions;
    for (auto& socket : m_fragementSlots) socket->Show(hasSockets ? piece : Shared<EquipmentItem>());
    for (auto& option : m_itemOptions) option->Show(hasOptions ? thing : Thing());

    // Where a piece has options, their slots take the room of the lines.
    List<DetailLine> lines = hasOptions ? List<DetailLine>() : ShownLines(thing);
    bool isOnPlate = thing.accessoryData && !lines.empty();
    Plate->SetActive(isOnPlate);
    SetColumns(*Lines->Get<Grid>(), thing);
    WriteLines(lines);
}

// --- Arranging

constexpr float margin = 28;

// Gear and accessories have their name and level below a large picture. Of everything else there is little to say: it
// stands beside a small picture, in a small window.
void ItemDetailWindowScreen::Arrange(const Thing& thing) {
    bool hasSockets = thing.Piece() && thing.Kind() != ItemSlot::Costume, isLarge = hasSockets || thing.accessoryData;
    float width = isLarge ? 1000 : 820, height = hasSockets ? 372 : 328;
    if (isLarge)
        ArrangeBelowPicture(hasSockets);
    else
        height = ArrangeBesidePicture(width);
    Note->SetActive(!itemsLabel->text.empty());
    constexpr float aboveButtons = 24;
    Window->SetSize({width, margin + height + aboveButtons + ArrangeButtons(width - 2 * margin) + margin});
}

float ItemDetailWindowScreen::LinesHeight() const {  // below 0 if there are none
    int lines = 0;
    for (auto& line : lineNames) lines += line->node->Parent()->IsActiveIgnoringParents();
    auto grid = Lines->Get<Grid>();
    int rows = (lines + grid->columns - 1) / grid->columns;
    return float(rows) * (lineHeight + grid->gap) - grid->gap;
}

void ItemDetailWindowScreen::ArrangeBelowPicture(bool hasSockets) {
    constexpr float picture = 208, leftWidth = 300, name = 72;
    constexpr float betweenHalves = 24, belowPicture = 6, belowSockets = -160, insidePlate = 24;
    Right->SetAnchoredPosition({margin + leftWidth + betweenHalves, -margin});
    Left->SetSize({leftWidth, 500});
    shownSlot->node->SetSize({picture, picture});
    itemNameLabel->align = TextAlign::MiddleCenter;
    itemNameLabel->node->SetSize({leftWidth, name});
    itemNameLabel->node->SetAnchoredPosition({0, -picture - belowPicture});
    strengthLabel->node->SetAnchoredPosition({0, 0});
    float middleOfPlate = Plate->AnchoredPosition().y - (Plate->Size().y - LinesHeight()) / 2;
    Lines->SetAnchoredPosition(hasSockets ? Vec2{0, belowSockets} : Vec2{insidePlate, middleOfPlate});
}

constexpr float nameHeight = 40, noteHeight = 96;  // of what stands beside the small picture
constexpr float aboveNote = 10, aboveLines = 14;

float ItemDetailWindowScreen::StrengthHeight() const { return strengthLabel->text.empty() ? 0 : 52; }

float ItemDetailWindowScreen::WordsHeight() const {
    bool isDescribed = !itemsLabel->text.empty();
    float height = nameHeight + StrengthHeight(), lines = LinesHeight();
    if (isDescribed) height += aboveNote + noteHeight;
    if (lines > 0) height += aboveLines + lines;
    return height;
}

// Puts what follows the name below each other, from this height on.
void ItemDetailWindowScreen::PlaceWordsBelowName(float top) {
    bool isDescribed = !itemsLabel->text.empty();
    strengthLabel->node->SetAnchoredPosition({0, top});
    top -= StrengthHeight();
    Note->SetAnchoredPosition({0, top - aboveNote});
    if (isDescribed) top -= aboveNote + noteHeight;
    Lines->SetAnchoredPosition({0, top - aboveLines});
}

// Returns the height that the picture and the words need.
float ItemDetailWindowScreen::ArrangeBesidePicture(float width) {
    constexpr float picture = 160, besidePicture = 28;
    Right->SetAnchoredPosition({margin + picture + besidePicture, -margin});
    Left->SetSize({picture, 500});
    shownSlot->node->SetSize({picture, picture});
    float words = WordsHeight(), height = std::max(picture, words);
    float top = (words - height) / 2;  // few words stand beside the middle of the picture
    float nameWidth = width - picture - 3 * margin - 2 * besidePicture;
    itemNameLabel->align = TextAlign::MiddleLeft;
    itemNameLabel->node->SetSize({nameWidth, nameHeight});
    itemNameLabel->node->SetAnchoredPosition({picture / 2 + besidePicture + nameWidth / 2, top});
    PlaceWordsBelowName(top - nameHeight);
    return height;
}

constexpr float buttonHeight = 72, buttonGap = 16, foot = 28;

static List<Node*> VisibleButtons(Node& row) {
    List<Node*> buttons;
    for (int i = 0; i < row.ChildCount(); i++)
        if (auto button = row.Child(i); button->IsActiveIgnoringParents()) buttons.Add(&*button);
    return buttons;
}
static float RowWidth(int buttons, float buttonWidth) { return float(buttons) * (buttonWidth + buttonGap) - buttonGap; }

static void ArrangeInOneRow(Node& left, Node& right, float buttonWidth) {
    List<Node*> first = VisibleButtons(left), last = VisibleButtons(right);
    for (auto* buttons : {&first, &last})
        for (Node* button : *buttons) button->SetSize({buttonWidth, buttonHeight});
    float all = RowWidth(first.Count() + last.Count(), buttonWidth);
    left.SetSize({left.Size().x, buttonHeight});
    left.SetAnchoredPosition({(RowWidth(first.Count(), buttonWidth) - all) / 2, foot});
    right.SetAnchoredPosition({(all - RowWidth(last.Count(), buttonWidth)) / 2, foot});
}

// Both rows are as wide as `columns` buttons; a button of the shorter row can be as wide as two. Returns their height.
static float ArrangeInTwoRows(Node& upper, Node& lower, int columns, float buttonWidth) {
    constexpr float upperHeight = 60;  // what a smith does matters less here than what the row below does
    constexpr float betweenRows = 12;
    float whole = RowWidth(columns, buttonWidth), widest = RowWidth(2, buttonWidth);
    auto equalWidth = [&](int count) { return (whole - float(count - 1) * buttonGap) / float(count); };
    List<Node*> above = VisibleButtons(upper), below = VisibleButtons(lower);
    for (Node* button : above) button->SetSize({std::min(equalWidth(above.Count()), widest), upperHeight});
    for (Node* button : below) {
        float width = equalWidth(below.Count());
        bool canShareColumns = columns % below.Count() == 0;
        // Otherwise they stand under those above; the last, which matters most, takes the room that is left.
        if (!canShareColumns)
            width = button == below.back() ? RowWidth(columns - below.Count() + 1, buttonWidth) : buttonWidth;
        button->SetSize({std::min(width, widest), buttonHeight});
    }
    upper.SetSize({upper.Size().x, upperHeight});
    upper.SetAnchoredPosition({0, foot + buttonHeight + betweenRows});
    lower.SetAnchoredPosition({0, foot});
    return upperHeight + betweenRows + buttonHeight;
}

// Puts up to four buttons into one row, more into two. Returns their height.
float ItemDetailWindowScreen::ArrangeButtons(float room) {
    constexpr float widest = 224;
    constexpr int mostInOneRow = 4;
    int works = VisibleButtons(*Works).Count(), others = VisibleButtons(*Buttons).Count(), all = works + others;
    int columns = all <= mostInOneRow ? all : std::max(works, others);
    float width = std::min(widest, (room - float(columns - 1) * buttonGap) / float(columns));
    if (columns < all) return ArrangeInTwoRows(*Works, *Buttons, columns, width);
    ArrangeInOneRow(*Works, *Buttons, width);
    return all ? buttonHeight : 0;
}

constexpr int unwearableCostume = 1137;  // the dark angel feather, a material among the costumes

static bool CanWear(const Thing& thing) {
    if (thing.armorItemData) {
        if (thing.armorItemData->isCostume && thing.armorItemData->equipmentId == unwearableCostume) return false;
        GenderType who = thing.armorItemData->genderType;
        GenderType own = GameInformation::CharacterPlayer == 0 ? GenderType::MAN : GenderType::WOMAN;
        return who == GenderType::NONE || who == own;
    }
    if (thing.itemData)
        return thing.itemData->effectType == Item::EffectType::HPREGEN ||
               thing.itemData->effectType == Item::EffectType::MPREGEN;
    return thing.weaponItemData || thing.accessoryData;
}

static bool CanSell(const Thing& thing) {
    if (thing.Kind() != ItemSlot::Costume) return true;
    const ArmorItem& costume = *thing.armorItemData;
    return costume.itemType == ArmorItem::ItemType::AURAEFFECT || costume.itemType == ArmorItem::ItemType::FOLLOWER ||
           costume.itemType == ArmorItem::ItemType::WEAPONCOSTUME || costume.equipmentId == unwearableCostume;
}

void ItemDetailWindowScreen::DrawButtons(const Thing& thing) {
    bool worn = thing.IsWorn(), isWeaponOrArmor = thing.Piece() && thing.Kind() != ItemSlot::Costume;
    bool dressesCompanion = Manager().IsVisible("CompanionDetailPanel");
    equipButton->node->SetActive(!worn && CanWear(thing));
    bool needsCompanion = thing.accessoryData && thing.accessoryData->IsForCompanion();
    bool isRefused = (needsCompanion && !dressesCompanion) || RequiredLevelOf(thing) > GameInformation::PlayerLevel;
    equipButton->node->Get<Image>()->sprite =
        Sprites::Find("renewuiresource", isRefused ? "button_grey" : "button_orange");
    unequipButton->node->SetActive(worn && !(thing.weaponItemData && IsInFight()));
    useButton->node->SetActive(thing.itemData && thing.itemData->effectType == Item::EffectType::SPECIAL);
    claimButton->node->SetActive(thing.materialItemData && Boxes::IsBox(*thing.materialItemData));
    sellButton->node->SetActive(!worn && CanSell(thing) && !dressesCompanion &&
                                !Manager().IsVisible("BlacksmithMateriaProcessing"));
    dismantleButton->node->SetActive(!worn && !dressesCompanion && isWeaponOrArmor);

    ThingWork::Offer(workButtons, thing, IsInFight());
}

// --- What its buttons do

void ItemDetailWindowScreen::Do(Task task) {
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(std::move(task)));
}

Task ItemDetailWindowScreen::Dress(bool putOn) {
    Thing thing = Chosen();
    bool forCompanion = thing.accessoryData && Manager().IsVisible("CompanionDetailPanel");
    bool done = false;
    if (!putOn)
        done = co_await TakeOff(thing);
    else if (forCompanion)
        done = co_await dressCompanion(thing);
    else
        done = co_await Wear(thing);
    // If an accessory could not be put on or taken off, the window stays open.
    if (done || !thing.accessoryData) Manager().ForceHide(ScreenName());
}

Task ItemDetailWindowScreen::ExecuteAddingAnim(int socket) {
    gemStoneAddingEffect->node->SetPosition(m_fragementSlots[socket]->node->Position());
    gemStoneAddingEffect->node->SetActive(true);
    gemStoneAddingEffect->SetAnimationName("");  // otherwise the same animation would not start again
    gemStoneAddingEffect->SetAnimationName("engrave");
    co_await Seconds(1.5);
    gemStoneAddingEffect->node->SetActive(false);
}

Task ItemDetailWindowScreen::Use() {
    Thing thing = Chosen();
    constexpr int serverChangeTicket = 1054;
    if (!thing.itemData || thing.itemData->itemCount < 1) co_return;
    if (thing.itemData->equipmentId == serverChangeTicket)
        co_return BenchScreen::OpenWith("ChangeServerSelectPanel", {});
    std::string effect = DescriptionOf(thing);
    if (co_await BlessedPotionManager::UsePotion(thing.itemData->itemID, thing.itemData->itemName)) {
        TopNotificationManager::ShowText(effect);  // the bag covers the signs of running effects
        Manager().ForceHide(ScreenName());
    } else
        ServerFunction::Error::normalError("Not available at this time");
}

void ItemDetailWindowScreen::OnClaimButtonClick() {
    SoundManager::PlayButtonTapSFX();
    Boxes::Open(Chosen().materialItemData);
}

void ItemDetailWindowScreen::OpenBundleSellScreen(bool forSale) {
    auto bag = Bag();
    if (!bag) return;
    Thing thing = Chosen();
    bag->ShowBundleSellScreen(forSale);
    bag->inventoryBundleSellScreen->Begin(thing);
}
void ItemDetailWindowScreen::OnSellButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (Thing stack = Chosen(); stack.Count() > 1) return OpenWith("InventoryMultipleSellPanel", stack);
    constexpr bool forSale = true;
    OpenBundleSellScreen(forSale);
    Manager().ForceHide(ScreenName());
}

void ItemDetailWindowScreen::OnDismantleOneButtonClick() {
    SoundManager::PlayButtonTapSFX();
    constexpr bool toSell = false;
    if (!Selling::ShowWhyUnsellable(Chosen(), toSell)) OpenWith("DismantleConfirmationPanel", Chosen());
}

void ItemDetailWindowScreen::OnDismantleButtonClick() {
    SoundManager::PlayButtonTapSFX();
    constexpr bool forSale = false;
    OpenBundleSellScreen(forSale);
    Manager().ForceHide(ScreenName());
}
