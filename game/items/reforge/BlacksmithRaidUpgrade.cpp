#include "game/items/reforge/BlacksmithRaidUpgrade.h"

#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/tables/Recipes.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/Numbers.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithRaidUpgrade, GreatWork, headerText, startButtonText, infoWindow, materialChangeBtn, otherSlot)
CALLS(BlacksmithRaidUpgrade, SetIsCreate, OnInfoButtonClick, ChangePair)

void BlacksmithRaidUpgrade::SetIsCreate(bool create) {
    isCreate = create;
    ClearMainThing();
    UIScreenManager::Redraw();
}
void BlacksmithRaidUpgrade::OnInfoButtonClick() {
    SoundManager::PlayButtonTapSFX();
    infoWindow->SetActive(!infoWindow->IsActiveIgnoringParents());
}

std::string BlacksmithRaidUpgrade::WhyPieceRefused(const EquipmentItem& piece) const {
    constexpr int lowest = 110, highest = 185;
    if (piece.itemStatus == ItemStatus::EQUIPPED) return "Mounted equipment cannot be used as a material.";
    if (isCreate)
        return piece.itemLevel >= lowest && piece.itemLevel <= highest
                   ? ""
                   : "Only equipment with Tier 8 or higher is available.";
    if (!piece.displayType) return "There is no raid equipment that can be strengthened.";
    return piece.itemUpgradeLevel < piece.itemMaxUpgradeLevel ? "" : "Max Upgrade Level reached.";
}

std::string BlacksmithRaidUpgrade::WhyRefused(const Thing& thing) const {
    std::string why = GreatWork::WhyRefused(thing);
    return why.empty() && !IsListed(*thing.Piece()) ? "It's not a combination item." : why;
}
bool BlacksmithRaidUpgrade::IsListed(const EquipmentItem& piece) const {
    return GreatWork::IsListed(piece) && (!isCreate || !Pairs(piece).empty());
}

std::string BlacksmithRaidUpgrade::Hint() const {
    for (int bag : {ItemSlot::Weapon, ItemSlot::Armor})
        for (auto& thing : InventoryDataHandler::Instance().Things(bag))
            if (IsListed(*thing.Piece())) return "Select the equipment you need to manufacture the raid equipment.";
    return isCreate ? "There is no equipment greater than 8 tier class available."
                    : "There is no raid equipment that can be strengthened.";
}

List<const CreateRaidEquipInfo*> BlacksmithRaidUpgrade::Pairs(const EquipmentItem& piece) const {
    List<const CreateRaidEquipInfo*> pairs;
    bool isArmor = piece.equipType == EquipmentItem::EquipmentType::Armor;
    auto armorType = isArmor ? static_cast<const ArmorItem&>(piece).itemType : ArmorItem::ItemType::EMPTY;
    for (auto& info : GameDictionary::createRaidEquipDatas)
        if (info.baseEquipmentLevel == piece.itemLevel && info.equipType == piece.equipType &&
            info.baseDisplayType == piece.displayType && info.armorType == armorType &&
            (!isArmor || info.gender == int(GameInformation::CharacterPlayer)))
            pairs.Add(&info);
    return pairs;
}
void BlacksmithRaidUpgrade::ChangePair() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    pairChanges++;
    UIScreenManager::Redraw();
}

static Thing PieceCreatedFrom(const Thing& main, const CreateRaidEquipInfo& recipe) {
    constexpr int levelsAbove = 10;
    Thing created = main.Copy();
    auto piece = created.Piece();
    piece->itemName = recipe.resultEquipName;
    piece->itemUpgradeLevel = 0;
    bool isRaidPiece = piece->displayType;
    if (!isRaidPiece) {  // then it becomes one
        piece->itemLevel = piece->requiredLevel = piece->itemLevel + levelsAbove;
        piece->displayType = 1;
    }
    return created;
}

GreatWork::WorkPreview BlacksmithRaidUpgrade::PreviewWork(const Thing& main) const {
    return isCreate ? PreviewCreation(main) : PreviewUpgrade(main);
}

GreatWork::WorkPreview BlacksmithRaidUpgrade::PreviewCreation(const Thing& main) const {
    auto pairs = Pairs(*main.Piece());
    if (pairs.empty()) return {.lacks = WhyRefused(main)};  // the piece has changed since it was chosen
    const CreateRaidEquipInfo& recipe = *pairs[pairChanges % pairs.Count()];
    WorkPreview plan = CostsOf(recipe);
    plan.result = PieceCreatedFrom(main, recipe);
    return plan;
}

GreatWork::WorkPreview BlacksmithRaidUpgrade::PreviewUpgrade(const Thing& main) const {
    auto piece = main.Piece();
    auto* steps = GameDictionary::upgradeRaidEquipDatas.Find(piece->equipmentId);
    if (!steps || steps->Count() <= piece->itemUpgradeLevel) return {.lacks = "Max Upgrade Level reached."};
    WorkPreview plan = CostsOf((*steps)[piece->itemUpgradeLevel]);
    plan.result = main.Copy();
    ApplyRaidUpgrade(plan.result, piece->itemUpgradeLevel + 1);
    return plan;
}

GreatWork::WorkPreview BlacksmithRaidUpgrade::CostsOf(const UpgradeRaidEquipInfo& work) {
    constexpr int spiritIron = 888;
    Stone first{work.material1EquipmentId, work.material1Name, work.material1NeedCount};
    Stone second{work.material2EquipmentId, work.material2Name, work.material2NeedCount};
    WorkPreview plan{.needs = {first, second}, .percent = double(work.successPercent), .gold = work.needGold};
    if (first.MissingCount())
        plan.lacks = "The first ingredient is insufficient.";
    else if (second.MissingCount())
        plan.lacks = "The second ingredient is insufficient.";
    for (Stone& need : plan.needs) need.made = need.kind == spiritIron;
    std::erase_if(plan.needs, [](auto& need) { return !need.count; });
    return plan;
}

void BlacksmithRaidUpgrade::Redraw() {
    headerText->text = Localization::Localize(isCreate ? "Mythic / Bossraid equipment production"
                                                       : "Mythic / Bossraid equipment upgrade");
    startButtonText->text = Localization::Localize(isCreate ? "Purify" : "Reinforce");
    GreatWork::Redraw();
    if (isCreate && resultSlot->thing) {
        resultSlot->strengthText->text = "???";
        goldText->text = "0 " + Localization::Localize("Gold");  // a free price is shown here, not left out
        goldText->node->SetActive(true);
    }
    Thing main = Main();
    auto pairs = isCreate && main ? Pairs(*main.Piece()) : List<const CreateRaidEquipInfo*>();
    materialChangeBtn->node->SetActive(pairs.Count() > 1);
    otherSlot->SetActive(pairs.Count() > 1);
    if (pairs.Count() < 2) return;
    auto& other = *pairs[(pairChanges + 1) % pairs.Count()];
    otherSlot->Need(other.material2EquipmentId, other.material2Name, other.material2NeedCount);
}

void BlacksmithRaidUpgrade::Begin() {
    const char* question = "Do you want to strengthen it?";
    if (isCreate)
        question = Main().Piece()->displayType
                       ? "Do you want to create it?"
                       : "Do you want to create it?\\n (If failed, fragments of golem will be destroyed.)";
    DynamicYesNoConfirmationScreen::Ask(question, [self = Ref<BlacksmithRaidUpgrade>(this)] {
        if (self && self->Main()) self->GreatWork::Begin();
    });
}

static int BagsChangedBy(const Thing& main) {
    return renewInventory::Materials | (main.weaponItemData ? renewInventory::Weapons : renewInventory::Armor);
}

static const std::map<int, std::string> refusals{{-194, "The item you are mounting cannot be used as a material."},
                                                 {-160, "Not enough material"},
                                                 {-158, "It's not a combination material."}};
constexpr int productionFailed = -161;

static TaskOf<Answer> AskToCreate(const Thing& main, int recipe) {
    return Ask({.script = "Generate_Items/Exchange/bossRaidItemExchange",
                .root = "bossRaidItemExchange",
                .form = Numbers(
                    {{"exchangePairId", recipe}, {"mainItemId", main.Id()}, {"mainItemInventoryType", main.Kind()}}),
                .bags = BagsChangedBy(main),
                .words = refusals,
                .failedAttemptCodes = {productionFailed}});
}

static TaskOf<Answer> AskToUpgrade(const Thing& main) {
    return Ask({.script = "Generate_Items/Blacksmith/Generate_Equipment/equipmentUpgradeWithMaterial",
                .root = "equipmentUpgradeWithMaterial",
                .form = Numbers({{"itemId", main.Id()}, {"inventoryType", main.Kind()}}),
                .bags = BagsChangedBy(main),
                .words = refusals,
                .take = [](const JSONNode& data) { GameInformation::SetPlayerGold(data["gold"].AsLong()); }});
}

Task BlacksmithRaidUpgrade::CarryOutWork(Thing main) {
    Thing before = main.Copy();
    bool success;
    if (isCreate) {
        auto pairs = Pairs(*main.Piece());
        Answer answer = co_await AskToCreate(main, pairs[pairChanges % pairs.Count()]->pairId);
        if (!answer && answer.code != productionFailed) co_return;
        success = bool(answer);
    } else {
        Answer answer = co_await AskToUpgrade(main);
        if (!answer) co_return;
        success = answer.data["sof"].AsInt() == 1;
        // this answer doesn't tell how strong the character is now
        if (success && before.IsWorn())
            CoroutineHandler::Instance()->RunCoroutine(GameStatsInfo::UpdateStatsInfoToPHP());
    }
    Thing after = Main();
    bool isFinished = isCreate || (after && !WhyPieceRefused(*after.Piece()).empty());  // no upgrade can follow here
    if (success && after && isFinished) ClearMainThing();
    co_await FinishWork(before, success, {}, "UpgradeSucessPanel");
}
