#include "game/items/blacksmith/OneTouchUI.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/blacksmith/BlacksmithDuplicateMaterialScreen.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/results/Result.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/UIScreenManager.h"

FIELDS(OneTouchUI, BenchScreen, itemSlot, resultSlot, stateTexts, beforeTexts, afterTexts, priceText, confirm)
CALLS(OneTouchUI, OnOneTouchUpgrade)

void OneTouchUI::StartWithThing(const Thing& received) {
    thing = received;
    priceText->text.clear();
    confirm->SetActive(false);
    StartTask(LoadPrice());
}

Task OneTouchUI::LoadPrice() {
    Thing asked = thing;
    Answer answer = co_await ServerFunction::BlackSmith().OneTouchMaxPrice(asked.Kind(), asked.Id());
    if (!answer || !(asked == thing)) co_return;
    Draw(answer.data["result"]);
    const char* question = thing.petItemData
                               ? "{0} DIA is required to MAX-enhance the colleague.\\nDo you want to strengthen it?"
                               : "You need {0} diamonds to MAX-enhance that item.\\nEnhanced?";
    priceText->text = Format(Localization::Localize(question), answer.data["needDia"].AsInt());
    // Gear is upgraded, companions are strengthened.
    confirm->Find("Text")->Get<Text>()->text = Localization::Localize(asked.petItemData ? "Strengthen" : "Strengthens");
    confirm->SetActive(true);
}

// Returns a copy of the thing with the strength that the server has calculated. A companion keeps its accessories,
// runes and raised stats.
static Thing FullyUpgraded(const Thing& thing, const JSONNode& result) {
    Thing best = thing.Copy();
    if (auto& weapon = best.weaponItemData) {
        weapon->attackMinValue = result["Attack_Min"].AsDouble();
        weapon->attackMaxValue = result["Attack_Max"].AsDouble();
    } else if (auto& armor = best.armorItemData) {
        armor->defValue = result["Defense"].AsDouble();
    } else if (auto& pet = best.petItemData) {
        pet->petStrengthenLevel = pet->petMaxStrengthenLevel;
        pet->petMaxHP = result["HP"].AsDouble();
        pet->petDefense = result["Defense"].AsDouble();
        pet->petAttackMin = result["Attack_Min"].AsDouble();
        pet->petAttackMax = result["Attack_Max"].AsDouble();
        pet->petCritRate = result["Crit_Rate"].AsFloat();
    }
    if (auto piece = best.Piece()) piece->itemUpgradeLevel = piece->itemMaxUpgradeLevel;
    return best;
}

struct Improvement {
    const char* name;
    std::string before, after;
};

static List<Improvement> Compare(const PetItem& now, const PetItem& best) {
    auto large = [](double value) { return GameFormulas::DetailWindowDamageViewType(value); };
    auto attack = [&](const PetItem& pet) { return large(pet.AttackMin()) + "~" + large(pet.AttackMax()); };
    auto percent = [](auto value) { return Format("{0:N2}%", value); };
    bool fights = now.petType != "SupportBuff";
    List<Improvement> lines;
    lines.Add({"HP", large(now.MaxHP()), large(best.MaxHP())});
    if (fights) lines.Add({"ATK", attack(now), attack(best)});
    lines.Add({"DEF", large(now.Defense()), large(best.Defense())});
    if (fights) {
        lines.Add({"Critical", percent(now.CritRate()), percent(best.CritRate())});
        constexpr int basic = CompanionFigure::basicCritDamage;
        lines.Add({"CRIT DMG", percent(now.CritDamage() + basic), percent(best.CritDamage() + basic)});
    }
    return lines;
}

void OneTouchUI::Draw(const JSONNode& result) {
    Thing best = FullyUpgraded(thing, result);
    List<Improvement> lines;
    constexpr bool withGems = true;
    if (thing.Piece())
        lines.Add({thing.weaponItemData ? "ATK" : "DEF", UpgradeSlot::Strength(thing, withGems),
                   UpgradeSlot::Strength(best, withGems)});
    else if (thing.petItemData)
        lines = Compare(*thing.petItemData, *best.petItemData);
    itemSlot->Show(thing);
    resultSlot->Show(best);
    constexpr float width = 640, heightWithoutLines = 440, lineHeight = 40;
    node->Find("Window")->SetSize({width, heightWithoutLines + lineHeight * float(lines.Count())});
    for (int i = 0; i < stateTexts.Count(); i++) {
        bool used = i < lines.Count();
        stateTexts[i]->text = used ? Localization::Localize(lines[i].name) : "";
        beforeTexts[i]->text = used ? lines[i].before : "";
        afterTexts[i]->text = used ? lines[i].after : "";
    }
}

void OneTouchUI::OnOneTouchUpgrade() {
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(Upgrade()));
}

Task OneTouchUI::Upgrade() {
    Thing before = thing.Copy();
    bool isFirst = before.Piece() && !GameInformation::IsItemUpgradeDone;
    Answer answer = co_await ServerFunction::BlackSmith().OneTouchMaxUpgrade(thing.Kind(), thing.Id());
    if (!answer) co_return;
    GameInformation::IsItemUpgradeDone |= isFirst;
    Thing after = Thing::Find(before.Kind(), before.Id());
    auto screens = UIScreenManager::Instance();
    auto listOfCopies = screens->Open<BlacksmithDuplicateMaterialScreen>("BlacksmithDuplicateMaterialPanel");
    screens->ForceHide(ScreenName());
    // The thing was upgraded there to be used up as a copy of another one.
    if (listOfCopies) co_return listOfCopies->ChooseCopy(after);
    CoroutineHandler::Instance()->RunCoroutine(ShowResult(
        "UpgradeSucessPanel",
        {.before = before, .after = after, .next = ThingWork::PanelsForNextWork(after), .pointsAtNextWork = isFirst}));
}
