#include "game/flow/hub/older/BackScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/Save.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BackScreen, ActiveScreen, titleText, BackButton, Count)
FIELDS(AllBackScreen, ActiveScreen)
FIELDS(BackButton, Component)
CALLS(BackScreen, OnBackButtonClick, RunBackButtonMine)
CALLS(AllBackScreen, OnAllBackButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static void CallAll(const std::vector<std::function<void()>>& all) {
    for (auto& one : all) Guard("back bar", one);
}

void BackScreen::SetTitleText(std::string_view title) { titleText->text = Localization::Localize(title); }

void BackScreen::OnBackButtonClick() {
    if (Manager().IsVisible("LeaderboardPanel")) Count = 3;
    Manager().OnBackButtonRun(Count);
    Count = 0;
    CallAll(onBackPressed);
}

void BackScreen::RunBackButtonMine() { InventorySystemScreen::RestoreMiningTool(); }

void BackScreen::SavingCompanionStatus(std::string CompanionData) {
    StartTask([](std::string team) -> Task {
        co_await ServerFunction::Save().SavingCompanionStatus({}, std::move(team), false);
    }(std::move(CompanionData)));
}

// --- A panel's own back button

Ref<Node> BackButton::Create(float x, float y, float width, float height, std::function<void()> action,
                             Ref<Node> parent) {
    m_pObj = Node::Create("Back Button", parent);
    m_pObj->SetRect({.anchorMin = {0, 1},
                     .anchorMax = {0, 1},
                     .pivot = {0, 1},
                     .anchoredPosition = {x, y},
                     .sizeDelta = {width, height}});
    m_pObj->Add<Image>()->color = {1, 1, 1, 0};
    m_pObj->Add<Button>()->onClick.Add(std::move(action));
    Ref<Node> icon = Node::Create("icon", m_pObj);
    icon->SetRect({.sizeDelta = {40, 48}});
    icon->Add<Image>()->sprite = Sprites::Find("renewuiresource", "button_Back");
    return m_pObj;
}

void BackButton::BackToPrevScreen(int screenNumber, bool onlyThisOne) {
    CallAll(BackScreen::onBackPressed);
    auto names = Manager().LoadedScreenNames();
    if (onlyThisOne) {
        if (screenNumber < 0 || screenNumber >= names.Count())
            return LogError("there is no panel number " + std::to_string(screenNumber) + " to go back from");
        Manager().ForceHide(names[screenNumber]);
    } else
        for (int i = std::min(screenNumber, names.Count() - 1); i > 0; i--) Manager().ForceHide(names[i]);
    Destroy();
}
