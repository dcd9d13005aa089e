#include "game/items/blacksmith/BlacksmithDuplicateMaterialScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemViewer.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithDuplicateMaterialScreen, BenchScreen, duplicateContentText, LeftInfoText, RightInfoText, selectedItem,
       itemViewer, duplicateButton)
CALLS(BlacksmithDuplicateMaterialScreen, OnClickDuplicateItem)

static int UpgradeLevelOf(const Thing& thing) {
    return thing.petItemData ? thing.petItemData->petStrengthenLevel : thing.Piece()->itemUpgradeLevel;
}
static bool IsFullyUpgraded(const Thing& thing) {
    if (auto& pet = thing.petItemData) return pet->petStrengthenLevel >= pet->petMaxStrengthenLevel;
    return thing.Piece()->itemUpgradeLevel >= thing.Piece()->itemMaxUpgradeLevel;
}

static bool HaveSameNameAndGrade(const Thing& one, const Thing& other) {
    if (one.Name() != other.Name()) return false;
    if (one.petItemData) return one.petItemData->petGrade == other.petItemData->petGrade;
    return one.Piece()->itemGrade == other.Piece()->itemGrade && one.Piece()->itemLevel == other.Piece()->itemLevel;
}

static bool IsFreeCopyOf(const Thing& original, const Thing& thing) {
    return !thing.IsWorn() && !(thing == original) && HaveSameNameAndGrade(thing, original);
}

static struct {
    Ref<ActiveScreen> asker;  // the panel that uses up the copy; the price is kept until that panel closes
    Thing thing;
    int diamonds = 0;
} lastPrice;

void BlacksmithDuplicateMaterialScreen::StartWithThing(const Thing& thing) {
    original = thing;
    itemViewer->onTap = [this](const Thing& copy) {
        SoundManager::PlayButtonTapSFX();
        if (IsFullyUpgraded(copy))
            ChooseCopy(copy);
        else
            OpenWith("OneTouchMaxUIPanel", copy);
    };
    StartTask(LoadPrice());
    needsRedraw = true;
}

void BlacksmithDuplicateMaterialScreen::Redraw() {
    if (!original) return;
    bool isPet = bool(original.petItemData);
    LeftInfoText->text = Localization::Localize(isPet ? "Copy companion" : "Copy equipment");
    RightInfoText->text = Localization::Localize(isPet ? "Select companion" : "Select equipmen");
    selectedItem->Show(original);
    List<Thing> all = InventoryDataHandler::Instance().Things(original.Kind());
    auto isReady = [this](const Thing& thing) { return IsFreeCopyOf(original, thing) && IsFullyUpgraded(thing); };
    auto isNotReady = [this](const Thing& thing) { return IsFreeCopyOf(original, thing) && !IsFullyUpgraded(thing); };
    auto isBefore = [](const Thing& one, const Thing& other) { return UpgradeLevelOf(one) > UpgradeLevelOf(other); };
    itemViewer->Show({{Localization::Localize("Ready"), all, isReady},
                      {Localization::Localize("To be upgraded first"), all, isNotReady, isBefore}});
    bool hasOthers = std::ranges::any_of(itemViewer->Shown(), [](auto& block) { return !block.things.empty(); });
    itemViewer->node->Parent()->SetActive(hasOthers);
    constexpr float margin = 24, withOthers = 1120, alone = 620;  // even `alone` hides the panels below
    Ref<Node> window = node->Find("Window"), copy = selectedItem->node->Parent();
    window->SetSize({hasOthers ? withOthers : alone, 560});
    copy->SetAnchoredPosition({hasOthers ? margin : (alone - copy->Size().x) / 2, 0});
}

Task BlacksmithDuplicateMaterialScreen::LoadPrice() {
    auto& screens = UIScreenManager::Instance()->GetActiveScreenList();
    Ref<ActiveScreen> asker = screens.Count() > 1 ? screens[1] : Ref<ActiveScreen>();  // the panel below this one
    Thing asked = original.Copy();
    bool isSamePanelOpen = asker && lastPrice.asker == asker;
    bool isPriceKnown = isSamePanelOpen && lastPrice.thing == asked && HaveSameNameAndGrade(lastPrice.thing, asked);
    if (!isPriceKnown) {
        duplicateContentText->text.clear();
        duplicateButton->SetActive(false);
        Answer answer = co_await ServerFunction::BlackSmith().LoadDuplicationPrice(asked.Kind(), asked.Id());
        if (!answer || !(asked == original)) co_return;
        lastPrice = {asker, asked, answer.data["needDia"].AsInt()};
    }
    duplicateContentText->text =
        Format(Localization::Localize("Duplicate the main material and apply it as an accessory material.\\r\\n"
                                      "{0}Diamons will be consumed.\\r\\nDo you want to copy?"),
               lastPrice.diamonds);
    duplicateButton->SetActive(true);
}

void BlacksmithDuplicateMaterialScreen::OnClickDuplicateItem() {
    SoundManager::PlayButtonTapSFX();
    auto& bags = InventoryDataHandler::Instance();
    if (bags.InventoryFullCheck(bags.BagForKind(original.Kind()).type)) return;
    if (GameInformation::PlayerGem() < lastPrice.diamonds) return ServerFunction::Error::DiamondErrorPopup();
    StartTask(Work(Duplicate()));
}

Task BlacksmithDuplicateMaterialScreen::Duplicate() {
    Answer answer = co_await ServerFunction::BlackSmith().Duplicate(original.Kind(), original.Id());
    if (!answer) co_return;
    SoundManager::PlaySFX("BuySell");
    ChooseCopy(Thing::Find(original.Kind(), answer.data["replicationId"].AsInt()));
}

void BlacksmithDuplicateMaterialScreen::ChooseCopy(const Thing& copy) {
    if (!copy) return;
    UIScreenManager::Instance()->ForceHide(ScreenName());
    Offer(copy);
}
