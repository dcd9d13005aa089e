#include "game/social/achievements/CaptainScreen.h"

#include "game/core/sound/SoundManager.h"
#include "game/core/state/Records.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/social/achievements/AchievementsRenewScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CaptainScreen, BenchScreen, menuPanel, achievementButtons, achievementAlarmObj)
CALLS(CaptainScreen, OnMenuButtonClick, OnSelectAchieveType, OnTierCollectionButtonClick)

constexpr const char *bag = "InventorySystemPanel", *feats = "AchievementsRenewPanel",
                     *collection = "TierCollectionPanel";
static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

void CaptainScreen::Show() {
    BenchScreen::Show();
    SoundManager::PlaySFX("Captain");
    ChageMenuButtons(Main);
    StartTask(CheckCompleteAchieveAlarm());
}
int CaptainScreen::Tabs() const { return ~InventoryDataHandler::Instance().BagOf(ItemSlot::Costume).bit; }

void CaptainScreen::ChageMenuButtons(int page) {
    for (int i = 0; i < menuPanel.Count(); i++) menuPanel[i]->SetActive(i == page);
}

Task CaptainScreen::CheckCompleteAchieveAlarm() {
    while (true) {
        achievementAlarmObj->SetActive(GameInformation::existCompleteAchievement && !achievementAlarmObj->ActiveSelf());
        co_await RealSeconds(.5);
    }
}

void CaptainScreen::OnMenuButtonClick(int page) {
    PlayButtonSFX();
    ChageMenuButtons(page);
    if (page != Achievements) return;
    Manager().ForceHide(bag);  // the list takes its place
    OnSelectAchieveType(AchievementsRenewScreen::Stage);
}

void CaptainScreen::OnSelectAchieveType(int type) {
    using List = AchievementsRenewScreen;
    PlayButtonSFX();
    Manager().Show(feats);
    if (auto screen = Manager().Open<List>(feats)) screen->Choose(type);
    MarkChosen(achievementButtons, type == List::Stage ? 0 : 1);
}

void CaptainScreen::OnTierCollectionButtonClick(int category) {
    PlayButtonSFX();
    Manager().Show(collection);
    Manager().Tell(collection, "InitItemList", {category});
}

void CaptainScreen::OnBack() {
    for (const char* panel : {feats, collection, bag}) Manager().ForceHide(panel);
    BenchScreen::OnBack();
}
