#include "game/items/inventory/BundleAutoPick.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/inventory/InventoryBundleSellScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BundleAutoPick, Component, autoPickControls, settingWindow, equipmentRows, gradeRow, tierRow, potionRow,
       selectedOptionText, settingTitleText, settingItemNameDropdown, settingGradeDropdown, settingTierDropdown,
       settingPotionDropdown)
CALLS(BundleAutoPick, OnAutoPickEquipment, OnSetting, OnSettingCheck, OnSettingCancel)

constexpr int grades = 7, tiers = 9;
constexpr const char* sizes[] = {"Small", "Medium", "Large"};
constexpr const char* potionSizeNames[] = {"p_Small", "p_Medium", "p_Large"};
enum Filter { ByGrade, ByTier };

static PlayerSaveData& Saved() { return PlayerSaveData::playerSaveData; }
static std::string Translated(const char* key) { return Localization::Localize(key); }
static std::string GradeText(int option) {
    return std::to_string(option + 1) + Translated("grade_star") + " " + Translated("Less");
}
static int CurrentTab() {
    auto bag = UIScreenManager::Instance()->Open<InventorySystemScreen>("InventorySystemPanel");
    if (bag) return bag->Tab();
    bool companions = UIScreenManager::Instance()->IsVisible("CompanionInventoryPanel");
    return companions ? int(ItemSlot::Companion) : int(ItemSlot::Empty);
}
static int& GradeOption() {
    return CurrentTab() == ItemSlot::Companion ? Saved().CompanionAutoPickGradeOptionIndex
                                               : Saved().InventoryAutoPickGradeOptionIndex;
}
static bool IsPiece(int kind) { return kind == ItemSlot::Weapon || kind == ItemSlot::Armor; }

void BundleAutoPick::OnCreated() {
    settingItemNameDropdown->options = {Translated("By grade"), Translated("By tier")};
    for (int i = 0; i < grades; i++) settingGradeDropdown->options.Add(GradeText(i));
    for (int i = 0; i < tiers; i++) settingTierDropdown->options.Add(TierText(i + 1));
    for (const char* size : potionSizeNames) settingPotionDropdown->options.Add(Translated(size));
    settingItemNameDropdown->onChanged.Add([this](int kind) {
        Saved().GradeSelecteIndex = kind;
        ShowSettingRows();
    });
}

// --- Picking

static bool IsUnimproved(const EquipmentItem& piece) {
    return piece.itemUpgradeLevel < 1 && piece.currentExp <= 0 &&
           std::none_of(piece.sockets.begin(), piece.sockets.end(), [](auto& gem) { return gem.gemstoneID != 0; });
}
static bool IsWithinChosenLimit(const EquipmentItem& piece) {
    constexpr int firstTierLevel = 75, levelsPerTier = 5;
    auto& saved = Saved();
    if (saved.GradeSelecteIndex == ByGrade) return int(piece.itemGrade) <= saved.InventoryAutoPickGradeOptionIndex + 1;
    return piece.itemLevel <= firstTierLevel + levelsPerTier * saved.InventotyAutoPickTierOptionIndex;
}

static bool IsUnimproved(PetItem& pet) {
    auto accessories = pet.Accessories();
    bool wearsSomething =
        std::any_of(accessories.begin(), accessories.end(), [](auto* worn) { return bool(Thing::Of(*worn)); });
    return !wearsSomething && !pet.HasRaisedStats() && !pet.HasRunes() && pet.petStrengthenLevel < 1;
}

// Companions up to the chosen grade that nobody has improved, the lowest grade first.
static List<Thing> UnimprovedCompanions() {
    List<Shared<PetItem>> others;
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Companion))
        if (!thing.IsWorn()) others.Add(thing.petItemData);
    List<Thing> fitting;
    int highestGrade = Saved().CompanionAutoPickGradeOptionIndex + 1;
    for (auto& pet : CompanionTeam::SpareCompanions(others))
        if (IsUnimproved(*pet) && int(pet->petGrade) <= highestGrade) fitting.Add(Thing::Of(pet));
    std::stable_sort(fitting.begin(), fitting.end(), [](const Thing& a, const Thing& b) {
        return std::pair(a.petItemData->petGrade, a.Id()) < std::pair(b.petItemData->petGrade, b.Id());
    });
    return fitting;
}

static List<Thing> PotionsOfChosenSize() {
    List<Thing> fitting;
    std::string size = sizes[std::clamp(Saved().InventoryAutoPickPotionOptionIndex, 0, 2)];
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Consumable))
        if (!thing.IsWorn() && (thing.Name() == size + " HP Potion" || thing.Name() == size + " MP Potion"))
            fitting.Add(thing);
    return fitting;
}

// Weapons or armour within the chosen limit that nobody has improved, and that are no better than what is worn. The
// lowest grade comes first.
static List<Thing> UnimprovedPieces(int kind) {
    List<Thing> fitting;
    for (auto& thing : InventoryDataHandler::Instance().Things(kind))
        if (!thing.IsWorn() && IsUnimproved(*thing.Piece()) && IsWithinChosenLimit(*thing.Piece()) &&
            Compared(thing) <= 0)
            fitting.Add(thing);
    std::stable_sort(fitting.begin(), fitting.end(), [](const Thing& a, const Thing& b) {
        auto key = [](const Thing& one) { return std::pair(one.Piece()->itemGrade, one.Piece()->itemLevel); };
        return key(a) < key(b);
    });
    return fitting;
}

List<Thing> BundleAutoPick::MatchingThings() const {
    int tab = CurrentTab();
    if (tab == ItemSlot::Consumable) return PotionsOfChosenSize();
    if (tab == ItemSlot::Companion) return UnimprovedCompanions();
    return IsPiece(tab) ? UnimprovedPieces(tab) : List<Thing>();
}

void BundleAutoPick::OnAutoPickEquipment() {
    SoundManager::PlayButtonTapSFX();
    List<Thing> fitting = MatchingThings();
    node->Get<InventoryBundleSellScreen>()->SetPickedThings(fitting);
    if (fitting.empty()) DynamicErrorScreen::Say("No targets are available for selection.");
}

// --- The settings

// The cells of the picked things stand beside the controls. If these are hidden, the cells are in the middle; if the
// tabs above are hidden, too, the cells are also larger.
void BundleAutoPick::PlacePicks() {
    Ref<Node> picks = node->Find("Picks"), tabs = node->Find("Ways");
    if (!placeOfPicks) placeOfPicks = picks->AnchoredPosition();
    bool areControlsHidden = !autoPickControls->IsActiveIgnoringParents();
    bool isLarge = areControlsHidden && !tabs->IsActiveIgnoringParents();
    constexpr float largeScale = 1.18f, largeTop = -72;
    float scale = isLarge ? largeScale : 1;
    float middle = (node->Size().x - picks->Size().x * scale) / 2;
    picks->SetLocalScale({scale, scale, 1});
    picks->SetAnchoredPosition({areControlsHidden ? middle : placeOfPicks->x, isLarge ? largeTop : placeOfPicks->y});
}

void BundleAutoPick::Redraw() {
    int tab = CurrentTab();
    bool forPotions = tab == ItemSlot::Consumable, forCompanions = tab == ItemSlot::Companion;
    bool isSelling = node->Get<InventoryBundleSellScreen>()->IsSelling();
    autoPickControls->SetActive(isSelling && (forPotions || forCompanions || IsPiece(tab)));
    PlacePicks();
    auto& saved = Saved();
    std::string option = GradeText(saved.InventoryAutoPickGradeOptionIndex);
    if (forCompanions)
        option = Format(Translated("Less than {0} star"), saved.CompanionAutoPickGradeOptionIndex + 1);
    else if (forPotions)
        option = Translated(potionSizeNames[std::clamp(saved.InventoryAutoPickPotionOptionIndex, 0, 2)]);
    else if (saved.GradeSelecteIndex == ByTier)
        option = TierText(saved.InventotyAutoPickTierOptionIndex + 1);
    selectedOptionText->text = option;
}

void BundleAutoPick::ShowSettingRows() {
    bool forPotions = CurrentTab() == ItemSlot::Consumable, forCompanions = CurrentTab() == ItemSlot::Companion;
    bool byGrade = forCompanions || Saved().GradeSelecteIndex == ByGrade;
    equipmentRows->SetActive(!forPotions);
    potionRow->SetActive(forPotions);
    settingItemNameDropdown->node->Parent()->SetActive(!forCompanions);
    gradeRow->SetActive(byGrade);
    tierRow->SetActive(!byGrade);
    settingTitleText->text = Translated(forPotions      ? "Automatically select potion"
                                        : forCompanions ? "Automatic selection of companions"
                                                        : "Automatic selection of equipment");
}

void BundleAutoPick::OnSetting() {
    SoundManager::PlayButtonTapSFX();
    auto show = [](Ref<DropDown>& dropDown, int& option, int count) {
        if (option < 0 || option >= count) option = 0;  // an older version may have saved it
        dropDown->value = option;
    };
    auto& saved = Saved();
    show(settingItemNameDropdown, saved.GradeSelecteIndex, 2);
    show(settingGradeDropdown, GradeOption(), grades);
    show(settingTierDropdown, saved.InventotyAutoPickTierOptionIndex, tiers);
    show(settingPotionDropdown, saved.InventoryAutoPickPotionOptionIndex, 3);
    ShowSettingRows();
    settingWindow->SetActive(true);
}

void BundleAutoPick::OnSettingCheck() {
    auto& saved = Saved();
    GradeOption() = settingGradeDropdown->value;
    saved.InventotyAutoPickTierOptionIndex = settingTierDropdown->value;
    saved.InventoryAutoPickPotionOptionIndex = settingPotionDropdown->value;
    PlayerSaveData::Save();
    OnSettingCancel();
}

void BundleAutoPick::OnSettingCancel() {
    SoundManager::PlayButtonTapSFX();
    settingWindow->SetActive(false);
    Redraw();
}
