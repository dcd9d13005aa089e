#include "game/social/achievements/CaptainScreen.h"

#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Records.h"
#include "game/core/text/Localization.h"
#include "game/items/growth/TierCollectionData.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/slots/ItemSlot.h"
#include "game/social/achievements/AchievementsRenewScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CaptainScreen, BenchScreen, header, menuPanel, achievementButtons, achievementAlarmObj, firstPageButton,
       CloseButton)
CALLS(CaptainScreen, OnMenuButtonClick, OnSelectAchieveType, OnTierCollectionButtonClick)

constexpr const char *bag = "InventorySystemPanel", *feats = "AchievementsRenewPanel",
                     *collection = "TierCollectionPanel";
static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

void CaptainScreen::Show() {
    BenchScreen::Show();
    if (GameInformation::buildType() == BuildData::LocateType::Korea) SoundManager::PlaySFX("Captain");
    ChageMenuButtons(Main);
    StartTask(CheckCompleteAchieveAlarm());
}
int CaptainScreen::Tabs() const { return ~InventoryDataHandler::Instance().BagForKind(ItemSlot::Costume).requestBit; }

void CaptainScreen::ChageMenuButtons(int page) {
    for (int i = 0; i < menuPanel.Count(); i++) menuPanel[i]->SetActive(i == page);
    firstPageButton->SetActive(page != Main);
    CloseButton->SetActive(page == Main);
    constexpr const char* titles[] = {"Captain", "Tier collection", "Achievements"};
    header->text = Localization::Localize(titles[page]);
}

void CaptainScreen::Redraw() {
    int open = Manager().IsVisible(collection) ? category : 0;
    for (int i = 1; i <= int(TierCollectionDataManager::CategoryType::Beginner); i++)
        if (auto entry = node->FindInTree("Category" + std::to_string(i)))
            entry->Get<Image>()->sprite =
                Sprites::Find("renewuiresource", i == open ? "button_Selected" : "button_SkyBlueEdge");
}

Task CaptainScreen::CheckCompleteAchieveAlarm() {
    while (true) {
        achievementAlarmObj->SetActive(GameInformation::existCompleteAchievement &&
                                       !achievementAlarmObj->IsActiveIgnoringParents());  // it blinks
        co_await RealSeconds(.5);
    }
}

void CaptainScreen::OnMenuButtonClick(int page) {
    PlayButtonSFX();
    ChageMenuButtons(page);
    if (page == Main) {
        for (const char* panel : {feats, collection}) Manager().ForceHide(panel);
        if (!Manager().IsVisible(bag)) {
            Manager().Show(bag);
            InventorySystemScreen::HideBackground();
        }
        Manager().Redraw();
    }
    if (page != Achievements) return;
    Manager().ForceHide(bag);  // the list of achievements takes the bag's place
    OnSelectAchieveType(AchievementsRenewScreen::Stage);
}

void CaptainScreen::OnSelectAchieveType(int type) {
    using List = AchievementsRenewScreen;
    PlayButtonSFX();
    Manager().Show(feats);
    if (auto screen = Manager().Open<List>(feats)) screen->Choose(type);
    MarkChosenButton(achievementButtons, type == List::Stage ? 0 : 1);
}

void CaptainScreen::OnTierCollectionButtonClick(int chosen) {
    PlayButtonSFX();
    category = chosen;
    Manager().Show(collection);
    Manager().CallScreen(collection, "InitItemList", {category});
    Manager().Redraw();
}

void CaptainScreen::OnBack() {
    for (const char* panel : {feats, collection, bag}) Manager().ForceHide(panel);
    BenchScreen::OnBack();
}
