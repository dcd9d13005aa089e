#include "game/ui/DynamicYesPopUpScreen.h"

#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/IAPInformation.h"
#include "game/core/state/Display.h"
#include "game/core/text/Localization.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(DynamicYesPopUpScreen, ActiveScreen, messageLabel, type)
CALLS(DynamicYesPopUpScreen, onPopUpButtonAction)

void DynamicYesPopUpScreen::Open(int type, std::string_view message, std::optional<int> layer) {
    constexpr const char* messages[] = {"Insufficient Gold.", "Insufficient Diamond.", "Insufficient Stamina."};
    auto manager = UIScreenManager::Instance();
    manager->Show("DynamicYesPopUpPanel");
    auto popup = manager->Open<DynamicYesPopUpScreen>("DynamicYesPopUpPanel");
    if (!popup) return;
    popup->type = type;
    if (type >= Gold && type <= Other) popup->InitializeRichMessage(type == Other ? message : messages[type]);
    if (layer) manager->RaisePopup(*popup, *layer);
}

void DynamicYesPopUpScreen::Show() {
    UIScreenManager::Instance()->RaisePopup(*this, 20);
    ActiveScreen::Show();
}

void DynamicYesPopUpScreen::InitializeMessage(std::string_view message) {
    messageLabel->text = Localization::Localize(message);
    bool ends = type == Other && IsBagAtMaxSize();  // the bag cannot grow any more
    if (auto button = node->FindInTree("Get"))
        button->GetInChildren<Text>()->text = Localization::Localize(ends ? "OK" : "Get more");
}
void DynamicYesPopUpScreen::InitializeRichMessage(std::string_view message) {
    messageLabel->rich = true;
    InitializeMessage(message);
}

void DynamicYesPopUpScreen::onPopUpButtonAction() {
    struct {
        const char *front, *button;
        int product;
    } constexpr offers[] = {{"PopUpFrontGold", "BuyGold", 41},
                            {"BackDiafront", "BuyDia", 39},
                            {"KeyFrontGold", "KeyBuyButton", 40},
                            {"BackExtendFront", "BackExtendButton", 0}};
    OnBack();
    if (type == Other && IsBagAtMaxSize()) return;
    auto manager = UIScreenManager::Instance();
    if (type == Other && !Templates::Find("AdPopUpPanel"))  // no popup: opens the panel to which it would lead
        return void(manager->Show("InventoryExpansionPanel"));
    if (!DynamicErrorScreen::IsPanelAvailable("AdPopUpPanel")) return;
    manager->Show("AdPopUpPanel");
    if (type < Gold || type > Other || !manager->IsVisible("AdPopUpPanel")) return;
    auto& [front, button, product] = offers[type];
    manager->CallScreen("AdPopUpPanel", "init",
                        {std::string(front), std::string(button), IAPInformation::popUpShopItem.Get(product)});
    // When the popup closes, the result of a stage then shows its buttons again, such as the one for another round.
    if (type == Stamina && manager->IsVisible("DropSystemPanel"))
        manager->CallScreen("AdPopUpPanel", "RefreshDropSystem");
}

// Whether the bag that the message names cannot grow any more. If it names several, the first in the list counts. Bags
// that are nearly full count only if no other one is full.
bool DynamicYesPopUpScreen::IsBagAtMaxSize() const {
    struct {
        const char *word, *sentence;
        int size, largest;
    } bags[] = {{"Weapon", "NO_SPACE_WEAPON_INVENTORY", Weapon_UnlockInventory_Count, 320},
                {"Armor", "NO_SPACE_ARMOR_INVENTORY", Armor_UnlockInventory_Count, 320},
                {"Accessory", "NO_SPACE_ACCESSORY_INVENTORY", Accessory_UnlockInventory_Count, 320},
                {"Consumables", "NO_SPACE_CONSUMABLE_INVENTORY", Consumables_UnlockInventory_Count, 320},
                {"Items", "", Consumables_UnlockInventory_Count, 320},
                {"Material", "NO_SPACE_MARTERIAL_INVENTORY", Material_UnlockInventory_Count, 320},
                {"Companion", "NO_SPACE_COMPANION_INVENTORY", Companion_UnlockInventory_Count, 180}};
    std::string_view message = messageLabel->text;
    message = message.substr(0, message.find(Localization::Localize("Your bag is almost full."), 1));
    auto says = [&](const char* key) {  // the message may hold more than this text
        return *key && message.find(Localization::Localize(key)) != message.npos;
    };
    for (auto& bag : bags)
        if (says(bag.word) || says(bag.sentence)) return bag.size >= bag.largest;
    return false;
}
