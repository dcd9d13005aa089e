#include "game/items/detail/OptionSlots.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/OptionSystem.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/rewards/ItemPopups.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ItemOptionSlot, Component, m_optionIndex, m_optionNameLabel, m_optionAttLabel, whatUnlocks, lock)
CALLS(ItemOptionSlot, OnClickOptionSlot)

using Area = OptionSystem_Instance;
namespace {
struct Process {
    eOptionProcess process;
    const char *choice, *title, *question;
    TaskOf<Answer> (Area::*ask)(int invenType, int inventoryID, int slotIndex);
    bool DynamicErrorScreen::*offersStone;  // the flag that makes the message offer the missing stone
};
}  // namespace
constexpr Process unlocking{eOptionProcess::Option_Unlock,
                            "",
                            "Option Process",
                            "Are you sure unlock option slot?",
                            &Area::UnlockOption,
                            &DynamicErrorScreen::IsLackAdditionalStone};
constexpr Process processes[] = {
    {eOptionProcess::Option_LevelUp, "Option LevelUp", "Option Level Up", "Level up this option?", &Area::OptionLevelUP,
     &DynamicErrorScreen::IsLackGrowingStone},
    {eOptionProcess::Option_Change, "Option Change", "Option Type Change", "Swap this for a random new option?",
     &Area::OptionTypeChange, &DynamicErrorScreen::IsLackRestructureStone},
    {eOptionProcess::Option_Reroll, "Option Value Reroll", "Option Value Reroll",
     "This rerolls the option's value, for better or worse. Continue?", &Area::RerollOptionValue,
     &DynamicErrorScreen::IsLackAlterationStone}};

// The material for this level or, if there is none, for the nearest lower level.
static const OptionMaterial* MaterialFor(eOptionProcess process, int level) {
    const OptionMaterial* found = nullptr;
    for (auto& material : GameDictionary::optionMaterialList)
        if (material.eOptionProcess == process && material.optionTime <= level &&
            (!found || found->optionTime < material.optionTime))
            found = &material;
    return found;
}

constexpr int firstLevel = 1;

static std::string UnlockPrice() {
    auto* material = MaterialFor(eOptionProcess::Option_Unlock, firstLevel);
    if (!material) return "";
    return Format("{0} x {1}", Localization::Localize(material->materialName), material->materialNeedCount);
}

// --- Drawing

static std::optional<TierOption::Line> OptionIn(const Thing& piece, int slot) {
    int place = piece.weaponItemData ? 1 : int(piece.armorItemData->itemType) + 1;  // 1 weapon, 2 shirt and so on
    std::optional<TierOption::Line> newest;  // a changed option may still have its old line, too
    if (auto options = TierOptionDataHandler::Instance().GetOption(place, piece.Id()))
        for (auto& line : options->lines)
            if (line.index == slot) newest = line;
    return newest;
}

static ItemOptionSlot::OptionState StateOfEmptySlot(const EquipmentItem& piece, int slot) {
    int slotsOpenedByStars = piece.displayType ? 0 : 2;  // raid pieces have none
    return slot <= slotsOpenedByStars ? ItemOptionSlot::OptionState::LvLock : ItemOptionSlot::OptionState::ItemLock;
}

void ItemOptionSlot::Show(const Thing& piece) {
    node->SetActive(bool(piece));
    if (!piece) return;
    kind = piece.Kind();
    id = piece.Id();
    auto option = OptionIn(piece, m_optionIndex);
    level = option ? option->level : 0;
    m_slotState = option ? OptionState::Open : StateOfEmptySlot(*piece.Piece(), m_optionIndex);
    node->Get<Button>()->interactable = m_slotState != OptionState::LvLock;
    node->Get<Image>()->sprite = Sprites::Find("renewuiresource", option ? "card" : "slot");
    for (auto& label : {m_optionNameLabel, m_optionAttLabel}) label->node->SetActive(bool(option));
    whatUnlocks->node->SetActive(!option);
    lock->SetActive(!option);
    if (option)
        WriteOption(*option);
    else
        WriteWhatUnlocks();
}

void ItemOptionSlot::WriteOption(const TierOption::Line& option) {
    m_optionNameLabel->text = Localization::Localize(option.optionName) + "\n" + Localization::Level(option.level);
    m_optionAttLabel->text = Format("{0}{1:0.##}%", option.value > 0 ? "+" : "", option.value * 100);
}

void ItemOptionSlot::WriteWhatUnlocks() {
    constexpr int starsForEachSlot = 3;
    if (m_slotState == OptionState::LvLock) {
        whatUnlocks->text =
            Format(Localization::Localize("Unlocks at {0} red stars"), starsForEachSlot * m_optionIndex);
        return;
    }
    std::string price = UnlockPrice();
    whatUnlocks->text = price.empty() ? Localization::Localize("Unlock") : price;
}

// --- Opening a slot, and changing its option

static Task RunProcess(const Process& process, int kind, int id, int slot) {
    co_await (ServerFunction::OptionSystems().*process.ask)(kind, id, slot);
}

static void StartIfAffordable(const Process& process, const OptionMaterial& material, int kind, int id, int slot) {
    if (InventoryDataHandler::Instance().OwnedMaterialCount(material.materialID))
        return void(CoroutineHandler::Instance()->RunCoroutine(RunProcess(process, kind, id, slot)));
    (*DynamicErrorScreen::Say("Insufficient material.")).*process.offersStone = true;
}

static void AskBeforeProcess(const Process& process, int level, int kind, int id, int slot) {
    auto* material = MaterialFor(process.process, level);
    if (!material) return void(DynamicErrorScreen::Say("Insufficient material."));
    UIScreenManager::Instance()->Show("CustomItemPopupPanel");
    auto popup = UIScreenManager::Instance()->Open<CustomItemPopup>("CustomItemPopupPanel");
    popup->InitScreen(process.title, process.question);
    popup->SetButtonText("Yes", "No");
    constexpr int slots = 1;
    popup->ShowItemSlot(slots);
    constexpr bool isShown = true;
    popup->ShowYesBtn(isShown);
    popup->m_itemSlots[0]->SetItemInfo(material->materialName, material->materialNeedCount,
                                       Sprites::Find("materialbundle", material->materialName));
    popup->SetYesBtnAction([=, &process] { StartIfAffordable(process, *material, kind, id, slot); });
}

void ItemOptionSlot::OnClickOptionSlot() {
    SoundManager::PlayButtonTapSFX();
    if (m_slotState == OptionState::ItemLock) return AskBeforeProcess(unlocking, firstLevel, kind, id, m_optionIndex);
    List<std::string> choices;
    for (auto& process : processes) choices.Add(Localization::Localize(process.choice));
    UIScreenManager::Instance()->Show("CustomPopupPanel");
    auto popup = UIScreenManager::Instance()->Open<CustomPopupScreen>("CustomPopupPanel");
    popup->InitScreen(choices);
    for (int i = 0; i < choices.Count(); i++)
        popup->SetBtnAction(i, [=, level = level, kind = kind, id = id, slot = m_optionIndex] {
            UIScreenManager::Instance()->ForceHide("CustomPopupPanel");
            auto& process = processes[i];
            if (process.process == eOptionProcess::Option_LevelUp && level >= GameDictionary::optionMaxLevel)
                return void(DynamicErrorScreen::Say("Maximum level."));
            AskBeforeProcess(process, level, kind, id, slot);
        });
}
