#include "game/items/reforge/BlacksmithFusionScreen.h"

#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/crafting/MaterialProcessingScreen.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithFusionScreen, GreatWork, isFusion, stoneSlots, stoneMarks, shieldSlot, shieldMark, stoneText)
CALLS(BlacksmithFusionScreen, ChooseStone, OnShieldClick)

constexpr int lastLevel = 70, highestLevel = 114, firstTier = 75, shield = 310;

bool* BlacksmithFusionScreen::Guide() const {
    return isFusion ? &GameInformation::IsItemFusionDone : &GameInformation::IsItemAscensionDone;
}

Ref<Node> BlacksmithFusionScreen::Help() const {
    Ref<Node> buying = GreatWork::Help();
    return buying || stone ? buying : stoneSlots[0]->node;
}

const char* BlacksmithFusionScreen::WhyCannotFuse(const EquipmentItem& piece) {
    return piece.itemLevel < lastLevel ? nullptr : "This equipment cannot be Fusion.";
}
const char* BlacksmithFusionScreen::WhyCannotAscend(const EquipmentItem& piece) {
    constexpr int leastStars = 6, allStars = 7;
    if (piece.itemLevel < lastLevel) return "This equipment cannot be Ascension.";
    if (piece.itemLevel > highestLevel) return "This is equipment that can not more Transcendence.";
    bool full = piece.itemUpgradeLevel >= piece.itemMaxUpgradeLevel;
    if (piece.itemLevel == lastLevel)
        return full && int(piece.itemGrade) >= leastStars ? nullptr
                                                          : "This equipment has not completed final reinforcement.";
    bool reforged = piece.equipType == EquipmentItem::EquipmentType::Armor || piece.currentExp >= piece.requiredExp;
    return full && int(piece.itemGrade) >= allStars && reforged
               ? nullptr
               : "This equipment has not completed final Transcendence.";
}
bool BlacksmithFusionScreen::IsListed(const EquipmentItem& piece) const {
    return WhyPieceRefused(piece).empty() && (piece.itemLevel < firstTier || piece.currentExp >= piece.requiredExp);
}

static std::int64_t Price(const EquipmentItem& piece) {
    // For each five levels from `lastLevel` on.
    constexpr double ascension[] = {4.66, 5.59, 6.71, 8.05, 9.66, 11.59, 13.91, 16.69, 20.03, 24.04};
    constexpr int plainUpTo = 8;
    double level = piece.itemLevel, grade = int(piece.itemGrade);
    // Above that, each five levels cost more than the five before. This is twice the sum 1 + 2 + 3... of these steps.
    double growth = (1 + .2 * level) * level * .2;
    double price;
    if (piece.itemLevel <= plainUpTo)
        price = level * grade * 20 * 1.053;
    else if (piece.itemLevel < lastLevel)
        price = .5 * grade * 20 * 1.053 * 5 * growth;
    else
        price = .5 * ascension[(piece.itemLevel - lastLevel) / 5] * grade * 300 * 5 * growth;
    return PriceWithSmithSkill(std::llrint(price));
}

GreatWork::WorkPreview BlacksmithFusionScreen::PreviewWork(const Thing& main) const {
    constexpr int fusion = 1, positions = 4;
    auto piece = main.Piece();
    double chance = stone * .1;  // each stone is 10 % likelier to succeed than the one before
    WorkPreview plan{.percent = ChanceWithSmithSkill(Fusing, chance) * 100, .gold = Price(*piece)};
    if (stone) plan.result = preview;
    for (int position = 1; position <= positions; position++) {
        Stone need = SmeltingStone(fusion, piece->itemLevel, position);
        plan.needs.Add(need);
        if (!need.count || need.MissingCount()) plan.lacks = "Not enough material";
    }
    if (!stone && plan.lacks.empty()) plan.lacks = "Select a level token";
    return plan;
}

// --- Stone and shield

static constexpr const char* stoneNames[] = {"Fusion Stone Shard", "Fusion Stone", "Reinforced Fusion Stone",
                                             "Transcendental Fusion Stone", "Ultimate Fusion Stone"};

void BlacksmithFusionScreen::Chosen(const Thing&) {
    stone = 0;
    usesShield = false;
    preview = {};
}

void BlacksmithFusionScreen::SetStone(int chosen) {
    stone = Main() ? chosen : 0;
    if (stone && !preview) StartTask(Preview(Main()));
    UIScreenManager::Redraw();
}

void BlacksmithFusionScreen::ChooseStone(int chosen) {
    constexpr int ultimate = 5;  // the only stone that is not made in the workshop
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!Main()) return void(DynamicErrorScreen::Say("First, Select Equipment for doing fusion!"));
    int kindOfStone = StoneId(chosen);
    if (!InventoryDataHandler::Instance().OwnedMaterialCount(kindOfStone)) {
        if (chosen != ultimate) return MaterialProcessingScreen::OpenFor(kindOfStone);
        return OfferMissingMaterials({{kindOfStone, 1}}, [self = Ref<BlacksmithFusionScreen>(this)] {
            if (self) self->SetStone(ultimate);
        });
    }
    SetStone(stone == chosen ? 0 : chosen);
}

void BlacksmithFusionScreen::OnShieldClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!Main()) return void(DynamicErrorScreen::Say("First, Select Equipment for doing fusion!"));
    if (!InventoryDataHandler::Instance().OwnedMaterialCount(shield))
        return OfferMissingMaterials({{shield, 1}}, [self = Ref<BlacksmithFusionScreen>(this)] {
            if (self) self->usesShield = true;
        });
    usesShield = !usesShield;
    UIScreenManager::Redraw();
}

void BlacksmithFusionScreen::Redraw() {
    LetGoOfMissingMaterials();
    GreatWork::Redraw();
    if (resultSlot->thing) resultSlot->strengthText->text = "???";
    stoneText->text = Localization::Localize(stone ? stoneNames[stone - 1] : "Select materials for fusion");
    for (int number = 1; number <= stoneSlots.Count(); number++) DrawStone(number);
    DrawShield();
}

void BlacksmithFusionScreen::LetGoOfMissingMaterials() {
    auto& bags = InventoryDataHandler::Instance();
    bool hasPiece = bool(Main());
    if (!hasPiece || (stone && !bags.OwnedMaterialCount(StoneId(stone)))) stone = 0;
    if (!hasPiece || !bags.OwnedMaterialCount(shield)) usesShield = false;
}

void BlacksmithFusionScreen::DrawStone(int number) {
    int index = number - 1;
    MaterialItemSlot& slot = *stoneSlots[index];
    slot.Need(StoneId(number), stoneNames[index], 1);
    slot.itemCountText->text = std::to_string(InventoryDataHandler::Instance().OwnedMaterialCount(StoneId(number)));
    slot.SetClickEvent([this, number] { ChooseStone(number); });
    stoneMarks[index]->SetActive(stone == number);
}

void BlacksmithFusionScreen::DrawShield() {
    shieldSlot->Need(shield, "Shield", 1);
    shieldSlot->itemCountText->text = std::to_string(InventoryDataHandler::Instance().OwnedMaterialCount(shield));
    shieldSlot->SetClickEvent([this] { OnShieldClick(); });
    shieldMark->SetActive(usesShield);
}

// --- The preview and the work

static void ReadFusedPiece(Thing& thing, const JSONNode& data) {
    auto piece = thing.Piece();
    piece->itemName = data["Equipment"].AsText();
    piece->equipmentId = data["ID"].AsInt();
    piece->itemLevel = piece->requiredLevel = data["ReqLevel"].AsInt();
    piece->itemGrade = ItemGrade(data["Star"].AsInt());
    piece->currentExp = 0;
    piece->itemUpgradeLevel = data["Upgrade"].AsInt();
    if (auto& weapon = thing.weaponItemData) {
        weapon->attackMinValue = data["Stat1"].AsDouble();
        weapon->attackMaxValue = data["Stat2"].AsDouble();
    } else
        thing.armorItemData->defValue = data["Stat1"].AsDouble();
}

Task BlacksmithFusionScreen::Preview(Thing main) {
    constexpr int rankToken = 0, levelToken = 1;  // the stones raise the piece's level, not its stars
    Answer answer =
        co_await ServerFunction::BlackSmith().GenerateEndProductV2(main.Id(), rankToken, levelToken, main.Kind());
    if (!answer || !(main == Main())) co_return;
    preview = main.Copy();
    ReadFusedPiece(preview, answer.data);
    UIScreenManager::Redraw();
}

Task BlacksmithFusionScreen::CarryOutWork(Thing main) {
    Thing before = main.Copy();
    auto& smith = ServerFunction::BlackSmith();
    std::string stats;
    if (preview.weaponItemData)
        stats = Format("{0},{1},{2}", preview.Piece()->equipmentId, preview.weaponItemData->attackMinValue,
                       preview.weaponItemData->attackMaxValue);
    else if (preview)
        stats = Format("{0},{1},0", preview.Piece()->equipmentId, preview.armorItemData->defValue);
    int kindOfStone = StoneId(stone);
    Answer answer = isFusion ? co_await smith.StartFusionAction(kind, id, kindOfStone, usesShield, stats)
                             : co_await smith.Ascension(kind, id, kindOfStone, usesShield, stats);
    // Without data, this code means that the answer could not be read.
    bool hasFailed = answer.code == BlackSmith_Instance::fusionFailedCode && !answer.data.IsMissing();
    if (!answer && !hasFailed) co_return;
    if (answer) ClearMainThing();
    co_await FinishWork(
        before, bool(answer),
        answer ? ThingWork::PanelsForNextWork(Thing::Find(main.Kind(), main.Id())) : List<std::string>());
}
