#include "game/items/blacksmith/BlacksmithAdvanceScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/buying/Need.h"
#include "game/items/crafting/ItemExtractionScreen.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/results/Result.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithAdvanceScreen, SmithBench, materialSlotItem, inventorySlotItem, MaterialPlusObj, limitBreakParts,
       shieldCheck, firstItemSlot, secondItemSlot, shieldRequirement, successPercentText)
CALLS(BlacksmithAdvanceScreen, OnClickMaterialChangeButton, OnClickEquipmetFragmentSlot, OnClickShield,
      OnClickShowMaterialAddWindow)

enum { NormalStone, SpecialStone };
static int OtherStone(int stone) { return stone == SpecialStone ? NormalStone : SpecialStone; }
constexpr int minLimitBreakGrade = 3, shield = 310;
constexpr int limitBreakSuccessPercents[] = {60, 45, 30};  // with the normal stone

static EquipmentSmeltingMaterial RequiredStoneFor(const Thing& piece, int position) {
    constexpr int limitBreak = 0;
    int grade = int(piece.Piece()->itemGrade);
    auto found = GameDictionary::GetEquipmentSmeltingMaterial(piece.Kind(), limitBreak, grade, position);
    return found.empty() ? EquipmentSmeltingMaterial() : found[0];
}

void BlacksmithAdvanceScreen::OnCreated() {
    materialSlotItem->SetClickEvent([this] {
        if (Thing material = materialSlotItem->thing) Take(material);
    });
    firstItemSlot->SetClickEvent([this] { OnClickEquipmetFragmentSlot(); });
    secondItemSlot->SetClickEvent([this] { OnClickMaterialChangeButton(); });
    shieldRequirement->SetClickEvent([this] { OnClickShield(); });
}

const char* BlacksmithAdvanceScreen::WhyCannotAddStar(const EquipmentItem& piece) {
    constexpr int highestLevel = 70;
    return piece.itemLevel > highestLevel                       ? "This equipment cannot Limit break."
           : piece.itemUpgradeLevel < piece.itemMaxUpgradeLevel ? "Weapon should be fully upgraded to Limit Break"
           : piece.itemGrade >= ItemGrade::SIXSTAR              ? "Weapon is fully upgraded."
                                                                : nullptr;
}

bool BlacksmithAdvanceScreen::IsLimitBreak() const {
    Thing main = Main();
    return main && int(main.Piece()->itemGrade) >= minLimitBreakGrade;
}

// --- The copy, the stones and the shield

bool BlacksmithAdvanceScreen::IsCopyOfMainPiece(const Thing& thing) const {
    auto main = Main().Piece(), piece = thing.Piece();
    return thing.Kind() == kind && thing.Id() != id && piece->itemName == main->itemName &&
           piece->itemGrade == main->itemGrade && piece->itemUpgradeLevel >= piece->itemMaxUpgradeLevel;
}

void BlacksmithAdvanceScreen::ToggleMaterial(const Thing& thing) {
    if (IsMaterial(thing)) {
        copy = 0;
    } else if (!IsCopyOfMainPiece(thing)) {
        DynamicErrorScreen::Say("Choose a fully upgraded item with the same name and grade.");
    } else if (thing.IsWorn()) {
        DynamicErrorScreen::Say("Mounted equipment cannot be used as a material.");
    } else if (!HasGems(*thing.Piece())) {
        copy = thing.Id();
    } else {
        Ref<BlacksmithAdvanceScreen> screen(this);
        DynamicYesNoConfirmationScreen::Ask("Selected material has fragments. Do you still wish to proceed?",
                                            [screen, thing] {
                                                if (screen && screen->Main() && screen->IsCopyOfMainPiece(thing)) {
                                                    screen->copy = thing.Id();
                                                    UIScreenManager::Redraw();
                                                }
                                            });
    }
}

void BlacksmithAdvanceScreen::ClearMaterials() {
    copy = 0;
    materialType = SpecialStone;
    isShieldAMaterial = false;
}

const char* BlacksmithAdvanceScreen::WhatIsMissing() const {
    if (copy) return nullptr;
    List<Thing> things = InventoryDataHandler::Instance().Things(kind);
    bool hasCopy = std::any_of(things.begin(), things.end(), [this](auto& thing) { return CanBeMaterial(thing); });
    return hasCopy ? "Select Material equipment" : "Tap + for a copy.";
}

bool BlacksmithAdvanceScreen::OfferMissingStones() {
    if (!IsLimitBreak() || firstItemSlot->HasEnough()) return false;
    OnClickEquipmetFragmentSlot();
    return true;
}

void BlacksmithAdvanceScreen::OnClickMaterialChangeButton() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    materialType = OtherStone(materialType);
    needsRedraw = true;
}

void BlacksmithAdvanceScreen::OnClickShield() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!shieldRequirement->HasEnough())
        return OfferMissingMaterials({{shield, 1}}, [screen = Ref<BlacksmithAdvanceScreen>(this)] {
            if (screen && screen->Main()) {
                screen->isShieldAMaterial = true;
                screen->needsRedraw = true;
            }
        });
    isShieldAMaterial = !isShieldAMaterial;
    needsRedraw = true;
}

void BlacksmithAdvanceScreen::OnClickShowMaterialAddWindow() {
    SoundManager::PlayButtonTapSFX();
    if (!busy) OpenWith("BlacksmithDuplicateMaterialPanel", Main());
}

void BlacksmithAdvanceScreen::BuySpecialStone() {
    Thing main = Main();
    OfferMissingMaterials(
        {{RequiredStoneFor(main, SpecialStone).equipmentID, 1, "With this, a limit break can't fail."}},
        [screen = Ref<BlacksmithAdvanceScreen>(this)] {
            if (screen) {
                screen->materialType = SpecialStone;
                screen->needsRedraw = true;
            }
        });
}

// The special stone is for sale; the other is made of spare pieces.
void BlacksmithAdvanceScreen::OnClickEquipmetFragmentSlot() {
    if (busy || !IsLimitBreak()) return;
    SoundManager::PlayButtonTapSFX();
    if (materialType == SpecialStone) return BuySpecialStone();
    upgradeSlotItem->OpenBag();  // turns to the weapons or armour, which the extraction takes apart
    auto screens = UIScreenManager::Instance();
    screens->Show("ItemExtractionPanel");
    if (auto extraction = screens->Open<ItemExtractionScreen>("ItemExtractionPanel")) {
        int grade = int(Main().Piece()->itemGrade);
        extraction->SetEquipmentType(kind);
        extraction->ShowBody(
            grade > minLimitBreakGrade ? ItemExtractionScreen::Exchange : ItemExtractionScreen::Extraction, grade);
    }
}

// --- Drawing

static std::int64_t PriceOf(const EquipmentItem& piece) {
    constexpr float pricePerGradeAndLevel = 230.6f;
    constexpr int factors[] = {0, 1, 1, 1, 6, 10};
    int level = piece.itemLevel, grade = int(piece.itemGrade), steps = level / 5;
    // From level 10 on, each five levels add more than the five before.
    float base = level < 10 ? float(grade) * pricePerGradeAndLevel * float(level)
                            : float(grade) * pricePerGradeAndLevel * 5 * float(steps) * float(steps + 1) * .5f;
    return grade < int(std::size(factors)) ? PriceWithSmithSkill(std::nearbyint(base)) * factors[grade] : 0;
}

void BlacksmithAdvanceScreen::Draw(const Thing& main) {
    Thing used = Thing::Find(kind, copy);
    if (!used) copy = 0;  // it has been sold or used up
    materialSlotItem->Show(used);
    MaterialPlusObj->SetActive(!used);
    PreparePreview(main);
    inventorySlotItem->Show(preview);
    ShowStrengthBeforeAndAfter(main, preview);
    price = PriceOf(*main.Piece());

    limitBreakParts->SetActive(IsLimitBreak());
    successPercentText->text = "100%";
    if (IsLimitBreak()) DrawLimitBreak(main);
}

// Shows the piece with one more star until the server has told what it will be.
void BlacksmithAdvanceScreen::PreparePreview(const Thing& main) {
    int nextGrade = int(main.Piece()->itemGrade) + 1;
    bool isPreviewOfNextGrade = preview == main && int(preview.Piece()->itemGrade) == nextGrade;
    if (isPreviewOfNextGrade) return;
    preview = main.Copy();
    preview.Piece()->itemGrade = ItemGrade(nextGrade);
    StartTask(LoadPreview());
}

void BlacksmithAdvanceScreen::DrawLimitBreak(const Thing& main) {
    for (auto& [cell, position] :
         {std::pair(firstItemSlot, materialType), {secondItemSlot, OtherStone(materialType)}}) {
        auto stone = RequiredStoneFor(main, position);
        cell->Need(stone.equipmentID, stone.equipmentName, stone.count);
    }
    if (copy && !firstItemSlot->HasEnough() && tutorialPanel) tutorialPanel->PointAt(firstItemSlot->node);
    shieldRequirement->Need(shield, "Shield", 1);
    isShieldAMaterial &= shieldRequirement->HasEnough();
    shieldCheck->SetActive(isShieldAMaterial);
    if (materialType == NormalStone) {
        int step = int(main.Piece()->itemGrade) - minLimitBreakGrade;
        successPercentText->text = std::to_string(limitBreakSuccessPercents[step]) + "%";
    }
}

Task BlacksmithAdvanceScreen::LoadPreview() {
    Thing asked = preview;
    auto piece = asked.Piece();
    Answer answer = co_await Connecting::CoverIfSlow(ServerFunction::BlackSmith().PreviewAdvanceEquipmentId(
        asked.Kind(), asked.Id(), ItemGrade(int(piece->itemGrade) - 1)));
    if (!answer) co_return;
    JSONNode stat = answer.data["Equipment_Stat"];
    if (auto& weapon = asked.weaponItemData) {  // `stat` is like "1200-1500"
        std::string text = stat.AsText();
        auto line = text.find('-');
        weapon->attackMinValue = ParseDouble(text.substr(0, line));
        weapon->attackMaxValue = ParseDouble(text.substr(line + 1));
    } else
        asked.armorItemData->defValue = stat.AsDouble();
    piece->itemMaxUpgradeLevel = answer.data["Max_Upgrade_Level"].AsInt();
    needsRedraw = true;
}

// --- Carrying it out

Task BlacksmithAdvanceScreen::Begin() {
    Thing before = Main().Copy();
    bool isLimitBreak = IsLimitBreak(), isShielded = isShieldAMaterial;
    auto& smith = ServerFunction::BlackSmith();
    Answer answer;
    if (isLimitBreak)
        answer = co_await smith.LimitBreakEquipmeint(id, copy, isShielded, kind, materialType);
    else
        answer = co_await smith.AdvanceEquipemnt(kind, id, copy);
    if (!answer && answer.code != BlackSmith_Instance::limitBreakFailedCode) co_return;

    bool success = bool(answer);
    Thing after = Thing::Find(kind, id);
    List<std::string> next;
    if (success) next = ThingWork::PanelsForNextWork(after);
    co_await ShowResult("UpgradeSucessPanel", {.success = success, .before = before, .after = after, .next = next});
    if (!success) co_return PrepareNextTry(before, isShielded);
    kind = id = 0;
    ClearMaterials();
}

void BlacksmithAdvanceScreen::PrepareNextTry(const Thing& piece, bool wasShielded) {
    auto& bags = InventoryDataHandler::Instance();
    bool hasSpecialStone = bags.OwnedMaterialCount(RequiredStoneFor(piece, SpecialStone).equipmentID);
    if (auto result = UIScreenManager::Instance()->Open<ResultScreen>("UpgradeSucessPanel");
        result && wasShielded && !hasSpecialStone)
        // After the result it offers the special stone, with which the try could not have failed.
        result->closeAction = [screen = Ref<BlacksmithAdvanceScreen>(this)] {
            if (screen && screen->IsLimitBreak()) screen->BuySpecialStone();
        };
    bool isNextShielded = wasShielded && bags.OwnedMaterialCount(shield);
    if (!isNextShielded) materialType = SpecialStone;  // a normal stone would risk the next copy
}
