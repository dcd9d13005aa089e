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

void OneTouchUI::Draw(const JSONNode& result) {
    using GameFormulas::DetailWindowDamageViewType;
    struct Line {
        const char* name;
        std::string before, after;
    };
    auto range = [](double least, double most) {
        return DetailWindowDamageViewType(least) + "~" + DetailWindowDamageViewType(most);
    };
    List<Line> lines;
    Thing best = thing.Copy();
    if (thing.Piece()) {
        if (auto& weapon = best.weaponItemData)
            weapon->attackMinValue = result["Attack_Min"].AsDouble(),
            weapon->attackMaxValue = result["Attack_Max"].AsDouble();
        else
            best.armorItemData->defValue = result["Defense"].AsDouble();
        lines.Add({thing.weaponItemData ? "ATK" : "DEF", UpgradeSlot::Strength(thing, true),
                   UpgradeSlot::Strength(best, true)});
    } else if (auto& pet = thing.petItemData) {
        // A copy of the companion, so it has the same accessories, runes and raised stats.
        PetItem& highest = *best.petItemData;
        highest.petStrengthenLevel = pet->petMaxStrengthenLevel;
        highest.petMaxHP = result["HP"].AsDouble(), highest.petDefense = result["Defense"].AsDouble();
        highest.petAttackMin = result["Attack_Min"].AsDouble(), highest.petAttackMax = result["Attack_Max"].AsDouble();
        highest.petCritRate = result["Crit_Rate"].AsFloat();
        auto add = [&](const char* name, auto value) { lines.Add({name, value(*pet), value(highest)}); };
        bool fights = pet->petType != "SupportBuff";
        add("HP", [](const PetItem& one) { return DetailWindowDamageViewType(one.MaxHP()); });
        if (fights) add("ATK", [&](const PetItem& one) { return range(one.AttackMin(), one.AttackMax()); });
        add("DEF", [](const PetItem& one) { return DetailWindowDamageViewType(one.Defense()); });
        if (fights) {
            add("Critical", [](const PetItem& one) { return Format("{0:N2}%", one.CritRate()); });
            add("CRIT DMG", [](const PetItem& one) { return Format("{0:N2}%", one.CritDamage() + 125); });
        }
    }
    if (auto piece = best.Piece()) piece->itemUpgradeLevel = piece->itemMaxUpgradeLevel;
    itemSlot->Show(thing);
    resultSlot->Show(best);
    node->Find("Window")->SetSize({640, 440 + 40 * float(lines.Count())});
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
    auto copies = screens->Open<BlacksmithDuplicateMaterialScreen>("BlacksmithDuplicateMaterialPanel");
    screens->ForceHide(ScreenName());
    if (copies) co_return copies->ChooseCopy(after);
    CoroutineHandler::Instance()->RunCoroutine(ShowResult(
        "UpgradeSucessPanel",
        {.before = before, .after = after, .next = ThingWork::PanelsForNextWork(after), .isFirstTime = isFirst}));
}
