#include "game/ui/DynamicYesPopUpScreen.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/IAPInformation.h"
#include "game/core/state/Display.h"
#include "game/core/text/Localization.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/ShowPanel.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(DynamicYesPopUpScreen, ActiveScreen, messageLabel, type)
CALLS(DynamicYesPopUpScreen, onPopUpButtonAction)

// --- Which bag is full

namespace {
struct NamedBag {
    const char *word, *sentence;  // the keys of the texts that name it
    int number;                   // its place on "InventoryExpansionPanel"
    int size, largest;
};
}  // namespace

// Finds the bag that the message names. If it names several, the first in this list counts. Bags that are nearly full
// count only if no other one is full. Costumes get more room together with armour.
static std::optional<NamedBag> FindBagIn(std::string_view message) {
    const NamedBag bags[] = {
        {"Weapon", "NO_SPACE_WEAPON_INVENTORY", 1, Weapon_UnlockInventory_Count, 320},
        {"Armor", "NO_SPACE_ARMOR_INVENTORY", 2, Armor_UnlockInventory_Count, 320},
        {"Accessory", "NO_SPACE_ACCESSORY_INVENTORY", 3, Accessory_UnlockInventory_Count, 320},
        {"Consumables", "NO_SPACE_CONSUMABLE_INVENTORY", 4, Consumables_UnlockInventory_Count, 320},
        {"Items", "", 4, Consumables_UnlockInventory_Count, 320},
        {"Material", "NO_SPACE_MARTERIAL_INVENTORY", 4, Material_UnlockInventory_Count, 320},
        {"Companion", "NO_SPACE_COMPANION_INVENTORY", 5, Companion_UnlockInventory_Count, 180},
        {"Costume", "NO_SPACE_COSTUM_INVENTORY", 2, Costum_UnlockInventory_Count, 320},
        {"Potion", "", 4, Consumables_UnlockInventory_Count, 320}};  // last, as other Thai words contain this one
    constexpr std::size_t notAtStart = 1;  // a message that begins so has only bags that are nearly full
    message = message.substr(0, message.find(Localization::Localize("Your bag is almost full."), notAtStart));
    auto says = [&](const char* key) {  // the message may hold more than this text
        return *key && message.find(Localization::Localize(key)) != message.npos;
    };
    for (auto& bag : bags)
        if (says(bag.word) || says(bag.sentence)) return bag;
    return {};
}
static bool IsAtMaxSize(const std::optional<NamedBag>& bag) { return bag && bag->size >= bag->largest; }

// --- The popup

void DynamicYesPopUpScreen::Open(int type, std::string_view message, std::optional<int> layer) {
    constexpr const char* messages[] = {"Insufficient Gold.", "Insufficient Diamond.", "Insufficient Stamina."};
    auto popup = ShowPanel<DynamicYesPopUpScreen>("DynamicYesPopUpPanel");
    if (!popup) return;
    popup->type = type;
    if (type >= Gold && type <= Other) popup->InitializeRichMessage(type == Other ? message : messages[type]);
    if (layer) UIScreenManager::Instance()->RaisePopup(*popup, *layer);
}

void DynamicYesPopUpScreen::Show() {
    constexpr int minLayer = 20;
    UIScreenManager::Instance()->RaisePopup(*this, minLayer);
    ActiveScreen::Show();
}

void DynamicYesPopUpScreen::InitializeMessage(std::string_view message) {
    messageLabel->text = Localization::Localize(message);
    bool canGetMore = type != Other || !IsAtMaxSize(FindBagIn(messageLabel->text));
    if (auto button = node->FindInTree("Get"))
        button->GetInChildren<Text>()->text = Localization::Localize(canGetMore ? "Get more" : "OK");
}
void DynamicYesPopUpScreen::InitializeRichMessage(std::string_view message) {
    messageLabel->rich = true;
    InitializeMessage(message);
}

// Fills the panel that sells what is missing.
static void ShowOffer(int type, const std::optional<NamedBag>& bag) {
    struct {
        const char *front, *button;  // pictures
        int product;                 // a key of `popUpShopItem`
    } constexpr offers[] = {{"PopUpFrontGold", "BuyGold", 41},
                            {"BackDiafront", "BuyDia", 39},
                            {"KeyFrontGold", "KeyBuyButton", 40},
                            {"BackExtendFront", "BackExtendButton", 0}};
    auto& [front, button, product] = offers[type];
    auto manager = UIScreenManager::Instance();
    manager->CallScreen("AdPopUpPanel", "init",
                        {std::string(front), std::string(button), IAPInformation::popUpShopItem.Get(product)});
    if (bag) manager->CallScreen("AdPopUpPanel", "SetFullBag", {bag->number});
    // When the popup closes, the result of a stage then shows its buttons again, such as the one for another round.
    if (type == DynamicYesPopUpScreen::Stamina && manager->IsVisible("DropSystemPanel"))
        manager->CallScreen("AdPopUpPanel", "RefreshDropSystem");
}

void DynamicYesPopUpScreen::onPopUpButtonAction() {
    std::optional<NamedBag> fullBag;
    if (type == Other) fullBag = FindBagIn(messageLabel->text);
    OnBack();
    if (IsAtMaxSize(fullBag)) return;
    if (!DynamicErrorScreen::RequirePanel("AdPopUpPanel")) return;
    auto manager = UIScreenManager::Instance();
    manager->Show("AdPopUpPanel");
    const bool hasOffer = type >= Gold && type <= Other;
    if (hasOffer && manager->IsVisible("AdPopUpPanel")) ShowOffer(type, fullBag);
}
