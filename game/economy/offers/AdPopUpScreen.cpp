#include "game/economy/offers/AdPopUpScreen.h"

#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Records.h"
#include "game/core/state/Stats.h"
#include "game/economy/store/Store.h"
#include "game/events/EventPicture.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/ShowPanel.h"
#include "game/ui/UIScreenManager.h"

FIELDS(AdPopUpScreen, BenchScreen, FrontGroundImage, ButtonImage, sign, frontText, buttonText, PriceText, ExitImage)
CALLS(AdPopUpScreen, init, InitCooperativePackage, SetPosition, SetFullBag, RefreshDropSystem, BuyProduct, Exit)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

void AdPopUpScreen::Show() {
    constexpr int minLayer = 5;
    Manager().RaisePopup(*this, minLayer);
    BenchScreen::Show();
}

// --- What is offered

static void OpenMallShelf(const std::string& front) {
    constexpr std::pair<const char*, const char*> shelves[] = {{"PopUpFrontGold", "OnGoldButtonClick"},
                                                               {"BackDiafront", "OnDiamondButtonClick"},
                                                               {"KeyFrontGold", "OnStaminaButtonClick"}};
    for (auto& [picture, shelf] : shelves)
        if (front == picture) {
            Manager().ForceHide("ItemMallConfirmPurchasePanel");  // closes the purchase that the player could not pay
            Manager().Show("ItemMallPanel");
            Manager().CallScreen("ItemMallPanel", shelf);
        }
}

void AdPopUpScreen::init(std::string front, std::string button, std::string target) {
    constexpr const char* roomForMore = "BackExtendFront";
    if (target.empty() && front == roomForMore) target = "InventoryExpansionPanel";
    if (target.empty()) {
        Manager().ForceHide(ScreenName());
        return OpenMallShelf(front);
    }
    const bool isPanel = bool(Templates::Find(target));
    panel = isPanel ? target : "";
    inappID = isPanel ? "" : target;
    EventPicture::Of(front).Show(*FrontGroundImage, *frontText, &*sign);
    EventPicture::Of(button).Show(*ButtonImage, *buttonText);
    PriceText->node->SetActive(false);
}

void AdPopUpScreen::BuyLevelPopUp() {
    using namespace GameInformation;
    constexpr const char* panel = "AdPopUpPanel";
    constexpr int lastLevel = 299;
    bool hasOffer = adLevelEvent > 0 && buyCount < possBuyCount && PlayerLevel <= lastLevel;
    if (!hasOffer) return;
    auto popup = ShowPanel<AdPopUpScreen>(panel);
    if (!popup) return;
    std::string tier = std::to_string(adLevelEvent);
    constexpr int levelOfLaterPictures = 85;  // these have room for the buttons in another place
    constexpr int exitAtRight = 1, exitAtLeft = 2;
    popup->SetPosition(PlayerLevel >= levelOfLaterPictures ? exitAtLeft : exitAtRight);
    popup->init("LevelEvent" + tier, "LevelEventButton" + tier, adLevelEvnetId);
}

void AdPopUpScreen::InitCooperativePackage(std::string front, std::string price, std::string product) {
    panel.clear();
    inappID = product;
    EventPicture{"iapassetbundle", front}.Show(*FrontGroundImage, *frontText, &*sign);
    EventPicture{"iapassetbundle", "CoopPerchase"}.Show(*ButtonImage, *buttonText);
    PriceText->text = price;
    PriceText->node->SetActive(true);
}

void AdPopUpScreen::SetPosition(int place) {
    struct Place {
        float x, y, width, exit, exitButtonWidth;
    };
    constexpr Place places[] = {{-100, -225, 435, 245, 220}, {120, -200, 435, -225, 220}, {175, -200, 350, -175, 310}};
    if (place < 1 || place > int(std::size(places))) return;
    constexpr float height = 80;
    auto& at = places[place - 1];
    ButtonImage->node->SetAnchoredPosition({at.x, at.y});
    ButtonImage->node->SetSize({at.width, height});
    ExitImage->SetAnchoredPosition({at.exit, at.y});
    ExitImage->SetSize({at.exitButtonWidth, height});
}

// --- Buying or closing

void AdPopUpScreen::RefreshDropSystem() { isOpenedFromStage = true; }
void AdPopUpScreen::ShowDropPanelButtons() {
    if (isOpenedFromStage) Manager().CallScreen("DropSystemPanel", "ShowButton");
}

// Unlike Press(), Visit() also opens panels outside the village, such as after a stage.
static Task OpenPanel(std::string panel, int fullBag) {
    co_await PanelEntrances::Visit(panel);
    if (fullBag) Manager().CallScreen(panel, "OnSlotButonClick", {fullBag});
}

void AdPopUpScreen::BuyProduct() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (panel.empty()) return void(StartTask(Work(Buy(inappID))));
    Manager().ForceHide(ScreenName());
    CoroutineHandler::Instance()->RunCoroutine(OpenPanel(panel, fullBag));
}

Task AdPopUpScreen::Buy(std::string product) {
    using namespace GameInformation;
    bool isLevelPackage = product == adLevelEvnetId;
    int countBefore = buyCount;
    bool bought = co_await Store::Buy(product);
    ShowDropPanelButtons();
    if (!bought) co_return;
    if (isLevelPackage)
        buyCount = std::max(buyCount, countBefore + 1);  // the server's answer may have counted it already
    ActiveScreen::OnBack();
}

void AdPopUpScreen::Exit() {
    if (busy) return;
    GameInformation::LevelEventExit = true;  // so that the village doesn't offer it again at once
    ShowDropPanelButtons();
    OnBackButtonClick();
}
