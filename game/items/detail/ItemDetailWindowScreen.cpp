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
#include "game/ui/UIScreenManager.h"

FIELDS(ItemDetailWindowScreen, BenchScreen, Window, shownSlot, itemNameLabel, itemsLabel, strengthLabel, betterLabel,
       levelLabel, reforgedLabel, reforgedSlider, gemStoneAddingEffect, Lines, Plate, Note, lineNames, lineValues,
       m_fragementSlots, m_itemOptions, workButtons, equipButton, unequipButton, useButton, claimButton, sellButton,
       dismantleButton)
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
    bool isPlain = thing.itemData || thing.materialItemData, hasWorks = !ThingWork::For(thing).empty(),
         hasSockets = thing.Piece() && thing.Kind() != ItemSlot::Costume;
    Window->SetSize({1000, isPlain               ? hasWorks ? 480.f : 400.f
                           : hasSockets          ? 624.f
                           : thing.accessoryData ? 548.f
                                                 : 480.f});
    shownSlot->Show(thing);
    itemNameLabel->text = LocalizedName(thing);
    itemsLabel->text = DescriptionOf(thing);
    DrawLevel(thing);
    DrawStrength(thing);
    DrawLines(thing);
    DrawButtons(thing);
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
    auto named = [](const char* name, const std::string& value) { return Localization::Localize(name) + "  " + value; };
    std::string strength = UpgradeSlot::Strength(thing);
    if (thing.Kind() == ItemSlot::Costume) {
        auto bonuses = DetailLines(thing);
        strengthLabel->text = bonuses.empty() ? "" : bonuses[0].name + "  " + bonuses[0].value;
    } else
        strengthLabel->text =
            strength.empty() || thing.accessoryData ? strength : named(thing.weaponItemData ? "ATK" : "DEF", strength);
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
    bool isDescribed = !itemsLabel->text.empty(), isMeasured = !strengthLabel->text.empty();
    constexpr float large = 176, small = 84, belowStrength = -72;
    Note->SetActive(isDescribed);
    Note->SetSize({Note->Size().x, isMeasured ? small : large});
    Note->SetAnchoredPosition({0, isMeasured ? belowStrength : 0});
    Lines->SetAnchoredPosition({0, hasSockets ? -152.f : isDescribed ? belowStrength - small - 16 : belowStrength});
    bool isShort = thing.accessoryData && thing.accessoryData->UnlimitedOptions.empty();
    Lines->Get<Grid>()->columns = isShort ? 1 : 2, Lines->Get<Grid>()->gap = isShort ? 24 : 8;
    Plate->SetActive(thing.accessoryData && !lines.empty());
    if (thing.accessoryData) Lines->SetAnchoredPosition({24, belowStrength - 16});
    constexpr float whole = 304, besideValue = 214;
    for (int i = 0; i < lineNames.Count(); i++) {
        bool used = i < lines.Count();
        lineNames[i]->node->Parent()->SetActive(used);
        lineNames[i]->text = used ? lines[i].name : "", lineValues[i]->text = used ? lines[i].value : "";
        if (!used) continue;
        lineNames[i]->color = lines[i].color;
        lineNames[i]->node->SetSize({lines[i].value.empty() ? whole : besideValue, 32});
    }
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
    bool done = co_await (!putOn ? TakeOff(thing) : forCompanion ? dressCompanion(thing) : Wear(thing));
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
    if (co_await BlessedPotionManager::UsePotion(thing.itemData->itemID, thing.itemData->itemName))
        Manager().ForceHide(ScreenName());
    else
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
