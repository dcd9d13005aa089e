#include "game/items/costumes/CostumeBench.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Recipes.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CostumeBench, BenchScreen, chosenSlots, nowText, nextText, chanceText, charmSlot, otherCharm, Between, madeSlot,
       startButton, buyButton)
CALLS(CostumeBench, OnStartButtonClick)

static InventoryDataHandler& Bags() { return InventoryDataHandler::Instance(); }

int CostumeBench::Tabs() const { return Bags().BagForKind(ItemSlot::Costume).requestBit; }

void CostumeBench::OnFirstFrame() {
    BenchScreen::OnFirstFrame();
    for (int i = 0; i < chosenSlots.Count(); i++)
        chosenSlots[i]->SetClickEvent([this, i] {
            if (!busy && i < MaxCount() && chosenSlots[i]->thing) Take(chosenSlots[i]->thing);
        });
}

List<Thing> CostumeBench::Chosen() const {
    List<Thing> pieces;
    for (int id : chosen)
        if (Thing piece = Thing::Find(ItemSlot::Costume, id)) pieces.Add(piece);
    return pieces;
}

bool CostumeBench::Take(const Thing& thing) {
    if (thing.Kind() != ItemSlot::Costume) return false;
    if (chosen.Contains(thing.Id()))
        chosen.Remove(thing.Id());
    else if (const char* why = WhyRefused(*thing.armorItemData))
        DynamicErrorScreen::Say(why);
    else if (chosen.Count() < MaxCount())
        chosen.Add(thing.Id());
    UIScreenManager::Redraw();
    return true;
}
BagItemMark CostumeBench::BagItemMarkFor(const Thing& thing) const {
    return thing.Kind() == ItemSlot::Costume && chosen.Contains(thing.Id()) ? BagItemMark::Selected : BagItemMark::None;
}

bool CostumeBench::IsUnusable(const Thing& thing) const {
    return thing.Kind() == ItemSlot::Costume && !chosen.Contains(thing.Id()) && WhyRefused(*thing.armorItemData);
}

void CostumeBench::Redraw() {
    List<Thing> pieces = Chosen();
    chosen.clear();  // costumes that were used up are no longer chosen
    for (auto& piece : pieces) chosen.Add(piece.Id());
    for (int i = 0; i < chosenSlots.Count(); i++) chosenSlots[i]->Show(i < pieces.Count() ? pieces[i] : Thing());
    nowText->text = nextText->text = "";
    chanceText->text = pieces.empty() ? Localization::Localize(WhatIsMissing(pieces)) : "";
    if (charmSlot) {
        charmSlot->SetActive(!pieces.empty());
        otherCharm->SetActive(!pieces.empty());
    }
    if (madeSlot) madeSlot->SetActive(false);
    Draw(pieces);
    Between->SetActive(!nextText->text.empty());
    startButton->node->Get<Image>()->sprite =
        Sprites::Find("renewuiresource", WhatIsMissing(pieces).empty() ? "button_orange" : "button_grey");
}

std::string CostumeBench::WhatIsMissing(const List<Thing>& pieces) const {
    if (pieces.empty()) return "Select Item to Upgrade";
    for (auto& piece : pieces)
        if (const char* why = WhyRefused(*piece.armorItemData)) return why;
    return pieces.Count() >= MinCount() && (!charmSlot || charmSlot->HasEnough()) ? "" : Lacks();
}

void CostumeBench::OnStartButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    List<Thing> pieces = Chosen();
    if (std::string missing = WhatIsMissing(pieces); !missing.empty()) return void(DynamicErrorScreen::Say(missing));
    StartTask(Work(CarryOutWork(pieces)));
}

int OwnedCharmId(int kind) {
    for (auto& material : Bags().materialInventorySlot)
        if (material->material_EquipmentID == kind) return material->itemID;
    return 0;
}

// --- The bonuses of costumes, as texts

namespace {
struct Bonus {
    CostumeCombineData::CostumeOptionType type;
    const char* name;
    float ArmorItem::*now, ArmorItem::*next;
};
}  // namespace
using Type = CostumeCombineData::CostumeOptionType;
static constexpr Bonus bonuses[] = {
    {Type::Hp, "HP", &ArmorItem::hPBonus, &ArmorItem::nexthPBonus},
    {Type::Mp, "MP", &ArmorItem::mPBonus, &ArmorItem::nextmPBonus},
    {Type::Damage, "ATK", &ArmorItem::DamageBonus, &ArmorItem::nextDamageBonus},
    {Type::EndAttack, "ATK", &ArmorItem::endAttackBonus, &ArmorItem::nextendAttackBonus},
    {Type::Defense, "DEF", &ArmorItem::DefenseBonus, &ArmorItem::nextDefenseBonus},
    {Type::CritDmg, "CRIT DMG", &ArmorItem::CritDmgBonus, &ArmorItem::nextCritDmgBonus},
    {Type::Gold, "Gold Bonus", &ArmorItem::GoldBonus, &ArmorItem::nextGoldBonus},
    {Type::Exp, "Experience bonus", &ArmorItem::ExpBonus, &ArmorItem::nextExpBonus}};

static void AddLine(std::string& lines, const char* name, const char* sign, float value, const char* unit) {
    if (value > 0)
        lines += (lines.empty() ? "" : "\n") + Localization::Localize(name) + " " +
                 Format("{0}{1:0.##}{2}", sign, value, unit);
}

std::string CostumeBench::Bonuses(const ArmorItem& costume, bool atNextLevel) {
    std::string lines;
    // Beside a stamina bonus, the others have no unit either.
    const char* unit = costume.StaminaBonus > 0 || costume.nextStaminaBonus > 0 ? "" : "%";
    for (auto& bonus : bonuses)
        AddLine(lines, bonus.name, "+", std::nearbyint(costume.*(atNextLevel ? bonus.next : bonus.now) * 100), unit);
    AddLine(lines, "Stamina bonus", "-", float(atNextLevel ? costume.nextStaminaBonus : costume.StaminaBonus), "");
    return lines;
}
std::string CostumeBench::Bonuses(const CostumeCombineResultData& made) {
    std::string lines;
    for (auto& bonus : bonuses)
        if (auto* value = made.optionDic.Find(bonus.type)) AddLine(lines, bonus.name, "+", *value * 100, "%");
    if (auto* stamina = made.optionDic.Find(Type::Stamina)) AddLine(lines, "Stamina bonus", "-", *stamina, "");
    return lines;
}
