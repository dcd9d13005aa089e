#include "game/items/reforge/BlacksmithTranscendenceScreen.h"

#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithTranscendenceScreen, GreatWork, optionTexts, stoneMarks)
CALLS(BlacksmithTranscendenceScreen, ChooseStone, OpenBuyPopUp)

constexpr int firstTier = 75, transcendence = 3, types = 2;

std::string BlacksmithTranscendenceScreen::Refusal(const EquipmentItem& piece) const {
    if (piece.itemLevel < firstTier || piece.displayType) return "This equipment cannot be Transcendence.";
    if (piece.itemUpgradeLevel >= piece.itemMaxUpgradeLevel)
        return "This is equipment that can not more Transcendence.";
    return piece.currentExp >= piece.requiredExp ? "" : "This equipment has not been Reforge.";
}

GreatWork::Plan BlacksmithTranscendenceScreen::MakePlan(const Thing& main) const {
    constexpr double gold[] = {0,        25686.92, 46236.46, 83225.62, 149806.12,
                               762580.4, 1906451,  4766128,  11915319, 29788298};
    constexpr double gains[] = {1.03, 1.03, 1.04, 1.04, 1.04, 1.05, 1.05};
    constexpr int percents[] = {40, 70}, products[] = {131, 22};
    auto piece = main.Piece();
    int band = std::clamp((piece->itemLevel - 70) / 5, 0, int(std::size(gold)) - 1), star = piece->itemUpgradeLevel;
    Plan plan{.result = main.Copy(),
              .percent = double(percents[materialType]),
              .gold = SmithPrice(std::llrint(gold[band] * (piece->itemLevel + star + 1)))};
    for (int type = 0; type < types; type++) {
        plan.needs.Add(Smelting(transcendence, 10 * band + star, type));
        if (type == materialType) plan.needs.back().product = products[type];
    }
    auto& stone = plan.needs[materialType];
    if (!stone.count || InventoryDataHandler::Instance().Held(stone.kind) < stone.count)
        plan.lacks = materialType ? "Not enough material" : "Breakthrough Stone is not enough.";
    plan.result.Piece()->itemUpgradeLevel++;
    double gain = gains[std::clamp(star, 0, int(std::size(gains)) - 1)];
    if (auto& weapon = plan.result.weaponItemData)
        weapon->attackMinValue *= gain, weapon->attackMaxValue *= gain;
    else
        plan.result.armorItemData->defValue *= gain;
    return plan;
}

void BlacksmithTranscendenceScreen::ChooseStone(int type) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    materialType = type;
    UIScreenManager::Redraw();
}

void BlacksmithTranscendenceScreen::Redraw() {
    GreatWork::Redraw();
    Thing main = Main();
    for (int i = 0; i < types; i++) {
        needSlots[i]->SetClickEvent([this, i] { ChooseStone(i); });
        stoneMarks[i]->SetActive(main && materialType == i);
    }
    for (int i = 0; i < optionTexts.Count(); i++) optionTexts[i]->text = main && i < options.Count() ? options[i] : "";
}

void BlacksmithTranscendenceScreen::Chosen(const Thing& main) {
    options.clear();
    StartTask(Preview(main));
}
Task BlacksmithTranscendenceScreen::Preview(Thing main) {
    Answer answer = co_await ServerFunction::BlackSmith().PreviewTranscendence(main.Kind(), main.Id());
    if (!answer || main.Id() != id) co_return;
    auto piece = main.Piece();
    int place = main.weaponItemData ? 1 : 1 + int(main.armorItemData->itemType);
    auto lines = TierOptionDataHandler::Instance().GetOption(place, piece->itemID);
    for (int i = 0; i < answer.data["Option"].Count(); i++) {
        JSONNode next = answer.data["Option"][i];
        std::string name = lines && i < int(lines->lines.size()) ? lines->lines[std::size_t(i)].optionName : "";
        options.Add(Format("{0}  Lv.{1}  {2:0.##}%", Localization::Localize(name), next["Option_Next_Level"].AsInt(),
                           next["Option_Next_Amount"].AsDouble() * 100));
    }
    UIScreenManager::Redraw();
}

Task BlacksmithTranscendenceScreen::Carry(Thing main) {
    Thing before = main.Copy();
    Answer answer = co_await ServerFunction::BlackSmith().Transcendence(kind, id, materialType);
    if (!answer && answer.code != BlackSmith_Instance::transcendenceFailed) co_return;
    if (answer) LetGo();  // it must be reforged again
    co_await Finish(before, bool(answer), answer ? List<std::string>{"BlacksmithReforgePanel"} : List<std::string>{});
}
