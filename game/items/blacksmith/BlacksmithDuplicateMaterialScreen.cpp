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

static bool IsFull(const Thing& thing) {
    if (auto& pet = thing.petItemData) return pet->petStrengthenLevel >= pet->petMaxStrengthenLevel;
    return thing.Piece()->itemUpgradeLevel >= thing.Piece()->itemMaxUpgradeLevel;
}

static bool IsAlike(const Thing& one, const Thing& other) {
    if (one == other || one.Name() != other.Name()) return false;
    if (one.petItemData) return one.petItemData->petGrade == other.petItemData->petGrade;
    return one.Piece()->itemGrade == other.Piece()->itemGrade && one.Piece()->itemLevel == other.Piece()->itemLevel;
}

void BlacksmithDuplicateMaterialScreen::Receive(const Thing& thing) {
    original = thing;
    itemViewer->onTap = [this](const Thing& copy) {
        SoundManager::PlayButtonTapSFX();
        IsFull(copy) ? HandOver(copy) : OpenWith("OneTouchMaxUIPanel", copy);
    };
    StartTask(LoadPrice());
    isOld = true;
}

void BlacksmithDuplicateMaterialScreen::Redraw() {
    if (!original) return;
    bool isPet = bool(original.petItemData);
    LeftInfoText->text = Localization::Localize(isPet ? "Copy companion" : "Copy equipment");
    RightInfoText->text = Localization::Localize(isPet ? "Select companion" : "Select equipmen");
    selectedItem->Show(original);
    List<Thing> all = InventoryDataHandler::Instance().Things(original.Kind());
    auto fits = [this](bool full) {
        return [this, full](const Thing& thing) {
            return !thing.IsWorn() && IsFull(thing) == full && IsAlike(thing, original);
        };
    };
    itemViewer->Show({{Localization::Localize("Ready"), all, fits(true)},
                      {Localization::Localize("To be upgraded first"), all, fits(false)}});
}

Task BlacksmithDuplicateMaterialScreen::LoadPrice() {
    Thing asked = original;
    Answer answer = co_await ServerFunction::BlackSmith().DuplicatePrice(asked.Kind(), asked.Id());
    if (!answer || !(asked == original)) co_return;
    needPrice = answer.data["needDia"].AsInt();
    duplicateContentText->text =
        Format(Localization::Localize("Duplicate the main material and apply it as an accessory material.\\r\\n"
                                      "{0}Diamons will be consumed.\\r\\nDo you want to copy?"),
               needPrice);
    duplicateButton->SetActive(true);
}

void BlacksmithDuplicateMaterialScreen::OnClickDuplicateItem() {
    SoundManager::PlayButtonTapSFX();
    if (GameInformation::PlayerGem() < needPrice) return ServerFunction::Error::DiamondErrorPopup();
    StartTask(Work(Duplicate()));
}

Task BlacksmithDuplicateMaterialScreen::Duplicate() {
    Answer answer = co_await ServerFunction::BlackSmith().Duplicate(original.Kind(), original.Id());
    if (!answer) co_return;
    SoundManager::PlaySFX("BuySell");
    HandOver(Thing::Find(original.Kind(), answer.data["replicationId"].AsInt()));
}

void BlacksmithDuplicateMaterialScreen::HandOver(const Thing& copy) {
    UIScreenManager::Instance()->ForceHide(ScreenName());
    if (copy) Offer(copy);
}
