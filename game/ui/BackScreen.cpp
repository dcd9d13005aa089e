#include "game/ui/BackScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BackScreen, ActiveScreen, titleText, BackButton, isChangeOrderLayer, Count)
FIELDS(AllBackScreen, ActiveScreen)
CALLS(BackScreen, OnBackButtonClick, Close)
CALLS(AllBackScreen, OnAllBackButtonClick)

void BackScreen::Show() {
    ActiveScreen::Show();
    if (onShown) onShown(*this);
}
void BackScreen::SetTitleText(std::string_view title) { titleText->text = Localization::Localize(title); }

void BackScreen::OnBackButtonClick() {
    auto manager = UIScreenManager::Instance();
    if (manager->IsVisible("LeaderboardPanel")) Count = 3;
    manager->OnBackButtonRun(Count);
    Close();
    Count = 0;
    if (onPressed) onPressed(*this);
}
