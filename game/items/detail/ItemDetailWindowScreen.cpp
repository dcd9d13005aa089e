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
static List<DetailLine> Beside(List<DetailLine> lines, const AccessoryItem& accessory) {
    auto imprints = lines.begin() + accessory.SubOptions.Count(), end = lines.end() - accessory.IsForCompanion();
    List<DetailLine> right, rows;
    right.assign(imprints, end);
    lines.erase(imprints, end);
    auto heading = [](const char* key) { return "<color=#FFD66B>" + Localization::Localize(key) + "</color>"; };
    if (!right.empty()) right[0].name = heading("Engraving") + "  " + right[0].name;
    lines.insert(lines.begin(), DetailLine{heading("Option"), ""});
    for (int i = 0; i < std::max(lines.Count(), right.Count()); i++)
        for (auto* column : {&lines, &right}) rows.Add(i < column->Count() ? (*column)[i] : DetailLine());
    return rows;
}

void ItemDetailWindowScreen::DrawLines(const Thing& thing) {
    auto piece = thing.Piece();
    bool hasSockets = piece && !piece->isCostume, hasOptions = hasSockets && piece->itemLevel >= minItemLevelForOptions;
    for (auto& socket : m_fragementSlots) socket->Show(hasSockets ? piece : Shared<EquipmentItem>());
    for (auto& option : m_itemOptions) option->Show(hasOptions ? thing : Thing());
    List<DetailLine> lines = hasOptions ? List<DetailLine>() : DetailLines(thing);
    if (auto& one = thing.accessoryData; one && !one->UnlimitedOptions.empty()) lines = Beside(lines, *one);
    if (thing.Kind() == ItemSlot::Costume && !lines.empty()) lines.erase(lines.begin());  // it is shown large
    Plate->SetActive(thing.accessoryData && !lines.empty());
    bool isShort = thing.accessoryData && thing.accessoryData->UnlimitedOptions.empty();
    auto grid = Lines->Get<Grid>();
    grid->columns = isShort ? 1 : 2;
    grid->gap = isShort ? 24 : 8;
    grid->cell.x = thing.accessoryData ? 280 : 304;  // an accessory's lines have a plate around them
    constexpr float besideValue = 214;
    for (int i = 0; i < lineNames.Count(); i++) {
        bool used = i < lines.Count();
        lineNames[i]->node->Parent()->SetActive(used);
        lineNames[i]->text = used ? lines[i].name : "";
        lineValues[i]->text = used ? lines[i].value : "";
        if (!used) continue;
        lineNames[i]->color = lines[i].color;
        lineNames[i]->node->SetSize({lines[i].value.empty() ? grid->cell.x : besideValue, 32});
    }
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
    Window->SetSize({width, margin + height + 24 + ArrangeButtons(width - 2 * margin) + margin});
}

float ItemDetailWindowScreen::LinesHeight() const {  // below 0 if there are none
    int lines = 0;
    for (auto& line : lineNames) lines += line->node->Parent()->IsActiveIgnoringParents();
    auto grid = Lines->Get<Grid>();
    int rows = (lines + grid->columns - 1) / grid->columns;
    return float(rows) * (32 + grid->gap) - grid->gap;
}

void ItemDetailWindowScreen::ArrangeBelowPicture(bool hasSockets) {
    constexpr float picture = 208;
    Right->SetAnchoredPosition({352, -margin});
    Left->SetSize({300, 500});
    shownSlot->node->SetSize({picture, picture});
    itemNameLabel->align = TextAlign::MiddleCenter;
    itemNameLabel->node->SetSize({300, 72});
    itemNameLabel->node->SetAnchoredPosition({0, -214});
    strengthLabel->node->SetAnchoredPosition({0, 0});
    float middleOfPlate = Plate->AnchoredPosition().y - (Plate->Size().y - LinesHeight()) / 2;
    Lines->SetAnchoredPosition(hasSockets ? Vec2{0, -160} : Vec2{24, middleOfPlate});
}

// Returns the height that the picture and the words need.
float ItemDetailWindowScreen::ArrangeBesidePicture(float width) {
    constexpr float picture = 160, name = 40, note = 96;
    Right->SetAnchoredPosition({margin + picture + 28, -margin});
    Left->SetSize({picture, 500});
    shownSlot->node->SetSize({picture, picture});
    itemNameLabel->align = TextAlign::MiddleLeft;
    bool isDescribed = !itemsLabel->text.empty();
    float strength = strengthLabel->text.empty() ? 0 : 52, lines = LinesHeight();
    float all = name + strength + (isDescribed ? 10 + note : 0) + (lines > 0 ? 14 + lines : 0);
    float height = std::max(picture, all);
    float top = (all - height) / 2, nameWidth = width - picture - 3 * margin - 56;
    itemNameLabel->node->SetSize({nameWidth, name});
    itemNameLabel->node->SetAnchoredPosition({picture / 2 + 28 + nameWidth / 2, top});
    strengthLabel->node->SetAnchoredPosition({0, top - name});
    top -= name + strength + 10;
    Note->SetAnchoredPosition({0, top});
    Lines->SetAnchoredPosition({0, top - (isDescribed ? note + 14 : 4)});
    return height;
}

// Puts up to four buttons into one row, more into two of the same width. Returns their height.
float ItemDetailWindowScreen::ArrangeButtons(float room) {
    constexpr float gap = 16;
    constexpr float height = 72;
    constexpr float widest = 224;
    constexpr float foot = 28;
    List<Node*> upper, lower;
    for (auto [row, buttons] : {std::pair(Works, &upper), std::pair(Buttons, &lower)})
        for (int i = 0; i < row->ChildCount(); i++)
            if (auto button = row->Child(i); button->IsActiveIgnoringParents()) buttons->Add(&*button);
    int all = upper.Count() + lower.Count(), columns = all <= 4 ? all : std::max(upper.Count(), lower.Count());
    float width = std::min(widest, (room - float(columns - 1) * gap) / float(columns));
    auto across = [&](int buttons) { return float(buttons) * (width + gap) - gap; };
    bool isOneRow = columns == all;
    float upperHeight = isOneRow ? height : 60;  // what a smith does matters less here than what the row below does
    for (auto* buttons : {&upper, &lower})
        for (Node* button : *buttons) {
            int count = buttons->Count();
            float share = (across(columns) - float(count - 1) * gap) / float(count);
            // The buttons below stand under those above; the last, which matters most, takes the room that is left.
            if (buttons == &lower && columns % count)
                share = button == lower.back() ? across(columns - count + 1) : width;
            if (isOneRow)
                share = width;
            else
                share = std::min(share, across(2));
            button->SetSize({share, buttons == &upper ? upperHeight : height});
        }
    float left = isOneRow ? across(upper.Count()) - across(all) : 0,
          right = isOneRow ? across(all) - across(lower.Count()) : 0;
    Works->SetSize({Works->Size().x, upperHeight});
    Works->SetAnchoredPosition({left / 2, isOneRow ? foot : foot + height + 12});
    Buttons->SetAnchoredPosition({right / 2, foot});
    if (!all) return 0;
    return isOneRow ? height : upperHeight + 12 + height;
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
    bool worn = thing.IsWorn(), piece = thing.Piece() && thing.Kind() != ItemSlot::Costume;
    bool companion = Manager().IsVisible("CompanionDetailPanel");
    equipButton->node->SetActive(!worn && CanWear(thing));
    bool isForOthers = !companion && thing.accessoryData && thing.accessoryData->IsForCompanion();
    bool isRefused = isForOthers || RequiredLevelOf(thing) > GameInformation::PlayerLevel;
    equipButton->node->Get<Image>()->sprite =
        Sprites::Find("renewuiresource", isRefused ? "button_grey" : "button_orange");
    unequipButton->node->SetActive(worn && !(thing.weaponItemData && IsInFight()));
    useButton->node->SetActive(thing.itemData && thing.itemData->effectType == Item::EffectType::SPECIAL);
    claimButton->node->SetActive(thing.materialItemData && Boxes::IsBox(*thing.materialItemData));
    sellButton->node->SetActive(!worn && CanSell(thing) && !companion &&
                                !Manager().IsVisible("BlacksmithMateriaProcessing"));
    dismantleButton->node->SetActive(!worn && !companion && piece);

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
    constexpr int otherServer = 1054;
    if (!thing.itemData || thing.itemData->itemCount < 1) co_return;
    if (thing.itemData->equipmentId == otherServer) co_return BenchScreen::OpenWith("ChangeServerSelectPanel", {});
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
    OpenBundleSellScreen(true);
    Manager().ForceHide(ScreenName());
}

void ItemDetailWindowScreen::OnDismantleOneButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!Selling::ShowWhyUnsellable(Chosen(), false)) OpenWith("DismantleConfirmationPanel", Chosen());
}

void ItemDetailWindowScreen::OnDismantleButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OpenBundleSellScreen(false);
    Manager().ForceHide(ScreenName());
}
