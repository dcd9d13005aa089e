#include "game/items/blacksmith/SmithBench.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"
#include "engine/ui/SceneView.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/slots/SmithSlots.h"
#include "game/net/ServerFunction.h"
#include "game/ui/CustomColor.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(SmithBench, ThingBench, upgradeSlotItem, messageLabel, goldValue, beforeValueLabel, afterValueLabel, work,
       startButton, tutorialPanel)
CALLS(SmithBench, OnStartButtonClick, SetBackground)
FIELDS(BlackSmithTutorial, Component, emphaObj)

void SmithBench::Show() {
    auto screens = UIScreenManager::Instance();
    // The bag opens below this panel.
    if (!screens->IsVisible("InventorySystemPanel")) screens->Show("InventorySystemPanel");
    ThingBench::Show();
}

void SmithBench::OnFirstFrame() {
    upgradeSlotItem->SetClickEvent([this] {
        if (busy) return;
        upgradeSlotItem->OpenBag();
        OnMainClick();  // takes the chosen piece away
    });
    ThingBench::OnFirstFrame();
}

int SmithBench::Tabs() const { return renewInventory::Weapons | renewInventory::Armor | renewInventory::Materials; }

// --- Choosing

bool SmithBench::Take(const Thing& thing) {
    bool isToWorkOn = !Main() || thing == Main();  // all others become materials
    if (busy || !AcceptsKind(thing) || isToWorkOn) return ThingBench::Take(thing);
    ToggleMaterial(thing);
    UIScreenManager::Redraw();
    return true;
}

void SmithBench::ClearMainThing() {
    ThingBench::ClearMainThing();
    ClearMaterials();
}

BagItemMark SmithBench::BagItemMarkFor(const Thing& thing) const {
    return id && thing.Kind() == kind && IsMaterial(thing) ? BagItemMark::Selected : ThingBench::BagItemMarkFor(thing);
}

bool SmithBench::IsUnusable(const Thing& thing) const {
    Thing main = Main();
    if (!main) return ThingBench::IsUnusable(thing);
    return AcceptsKind(thing) && !(thing == main) && !IsMaterial(thing) && !CanBeMaterial(thing);
}

// --- Drawing

void SmithBench::Redraw() {
    Thing main = Main();
    const bool isNoLongerAccepted =
        main && !busy && !WhyRefused(main).empty();  // for example, it is fully upgraded now
    if (isNoLongerAccepted) {
        OnMainClick();  // takes it off the bench
        main = {};
    }
    upgradeSlotItem->Show(main);
    work->SetActive(bool(main));
    price = 0;
    if (tutorialPanel) tutorialPanel->PointAt({});
    if (main) Draw(main);
    const char* missing = main ? WhatIsMissing() : TextWithoutThing();
    messageLabel->text = missing ? Localization::Localize(missing) : "";
    goldValue->text = Format("{0:n0}", price);
    goldValue->color = price > GameInformation::PlayerGold() ? CustomColor::red : White;
    startButton->node->Get<Image>()->sprite =
        Sprites::Find("renewuiresource", missing ? "button_grey" : "button_orange");
}

void SmithBench::ShowStrengthBeforeAndAfter(const Thing& before, const Thing& after) {
    constexpr bool withGems = true;
    beforeValueLabel->text = UpgradeSlot::Strength(before, withGems);
    afterValueLabel->text = UpgradeSlot::Strength(after, withGems);
}

bool SmithBench::HasGems(const EquipmentItem& piece) {
    return std::any_of(piece.sockets.begin(), piece.sockets.end(), [](auto& socket) { return socket.gemstoneID != 0; });
}

// --- The start button

void SmithBench::OnStartButtonClick() {
    SoundManager::PlayButtonTapSFX();
    const char* missing = Main() ? WhatIsMissing() : TextWithoutThing();
    if (missing) {
        SoundManager::PlaySFX("Restrict");
        DynamicErrorScreen::Say(StartRefusalText(missing));
    } else if (OfferMissingStones()) {
        return;
    } else if (price > GameInformation::PlayerGold()) {
        SoundManager::PlaySFX("Restrict");
        ServerFunction::Error::GoldErrorPopup();
    } else
        StartTask(Work(Begin()));
}

// --- The marker that points at the next control

void BlackSmithTutorial::SetActive(bool active) {
    if (GameInformation::Tutorialing) return;
    emphaObj->SetActive(active);
    isStart = active;
}
void BlackSmithTutorial::SettingObj(float position_x, float position_y, float scale, bool active) {
    if (GameInformation::Tutorialing) return;
    emphaObj->SetAnchoredPosition({position_x, position_y});
    emphaObj->SetLocalScale({scale, scale, 1});
    SetActive(active);
}
void BlackSmithTutorial::PointAt(Ref<Node> control) {
    // The marker is a light behind the control and its neighbours.
    if (control && !GameInformation::Tutorialing) {
        Ref<Node> window = control->Parent();
        // The marker goes outside layout groups: they would move their other controls to make room for it.
        while (window->Get<LayoutGroup>()) window = window->Parent();
        constexpr bool keepWorldTransform = false;
        node->SetParent(window, keepWorldTransform);
        node->MakeFirstSibling();
        emphaObj->SetSize(control->Size() + Vec2{120, 130});
        emphaObj->SetPosition(SceneView::MiddleInWorld(*control));
    }
    SetActive(bool(control));
}
void BlackSmithTutorial::OnFirstFrame() {
    if (!isStart) SetActive(false);
}
