#include "game/net/ServerFunction.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/net/Ask.h"
#include "game/net/ErrorCodes.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

Task ServerFunction::StartSavePlayerStamina(int type) {
    co_await WWWUtility::Post("UpdatePlayerData_SP/Player_Stamina/renew_update_character_stamina",
                              {{"uuid", userUniqueID},
                               {"amount", std::to_string(PlayerStamina)},
                               {"type", std::to_string(type)},
                               {"curDate", DateTime::Now().ToString("yyyy-MM-dd HH:mm:ss")}},
                              [](const std::string& text) {
                                  JSONNode answer = WWWUtility::Open(text, "characterUpdateStamina");
                                  PlayerStamina = answer["stamina"].AsInt();
                                  CurrentStaminaTimer = float(answer["stamina_time"].AsInt());
                                  MaxStaminaTimer = float(answer["Char_CooldownSta"].AsInt());
                                  for (auto& changed : onStaminaChanged) changed();
                                  UIScreenManager::Redraw();
                              });
}

Task ServerFunction::ClearAllTutorial(std::function<void(const std::string&)> action) {
    Answer answer = co_await Ask({.script = "Tutorial/renew_Clear_All_Tutorial", .root = "clearAllTutorial"});
    if (!answer) co_return;
    Tutorial_ID = completedTutorialId;
    if (action) action(std::to_string(answer.code));
}

Task ServerFunction::CheckEventReward() {
    co_await WWWUtility::Post("Check/Check_Event_Reward", {{"uuid", userUniqueID}}, [](const std::string& text) {
        JSONNode answer;
        isSpecialEvent = JSON::Parse(text, "Check_Event_Reward", answer) > 0;
    });
}

// --- Popups

using Error = ServerFunction::Error;

void Error::normalError(std::string_view text) {
    if (!UIScreenManager::Instance()->IsVisible("DynamicErrorPanel")) DynamicErrorScreen::Say(text);
}
void Error::SoldItem() {
    normalError("This item has already been sold.");
    auto screens = UIScreenManager::Instance();
    if (!screens->IsVisible("TradePanel")) return;
    screens->ForceHide("TradeConfirmPurchasePanel");
    screens->CallScreen("TradePanel", "OnResetTradeItem");
}
void Error::GoldErrorPopup() { DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Gold); }
void Error::DiamondErrorPopup() { DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Diamond); }
void Error::ErrorWindow(int code) {
    normalError(Format(Localization::Localize("error_code_notice_cafe_qna_text"), code));
}

static std::string BagFullText(const std::string& bag) {
    return Format(Localization::Localize("{0} bag is full."), bag);
}
constexpr int firstBagCode = int(eError::WeaponInventoryFull);  // the codes of the other bags follow downwards

void Error::ErrorWindow(const std::string& text, int code) {
    bool isBagFull = text == Localization::Localize("Inventory slots are full!");
    if (!isBagFull || code == int(eError::CostumInventoryFull)) return normalError(text);
    constexpr const char* bags[] = {"Weapon", "Armor", "Companion", "Consumables", "Material", "Accessory"};
    bool isKnownBag = code <= firstBagCode && code >= int(eError::AccessoryInventoryLack);
    constexpr int minLayer = 10;
    DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Other,
                                isKnownBag ? BagFullText(Localization::Localize(bags[firstBagCode - code])) : text,
                                minLayer);
}

void Error::InventoryFull() {
    DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Other, "The bag is already the maximum size.");
}
void Error::InventoryFull(InventoryType bag) {
    DynamicYesPopUpScreen::Open(
        DynamicYesPopUpScreen::Other,
        GetInventoryString(bag) + " " + Localization::Localize("The bag is already the maximum size."));
}
void Error::InventoryItemFull(InventoryType bag) {
    DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Other, BagFullText(GetInventoryString(bag)));
}

Error::InventoryType Error::FullBagForErrorCode(int code) {
    using enum InventoryType;
    constexpr InventoryType bags[] = {Weapons, Armor, Companion, Item, Material, Accessory, Costume};
    bool isBagCode = code <= firstBagCode && code >= int(eError::CostumInventoryFull);
    return isBagCode ? bags[firstBagCode - code] : ERROR;
}

std::string Error::GetInventoryString(InventoryType bag) {
    bool isKorea = buildType() == BuildData::LocateType::Korea;
    if (bag == InventoryType::Costume && isKorea) return Localization::Localize("costume_shop_title_text");
    if (bag == InventoryType::Item) return Localization::Localize(isKorea ? "Potion" : "Consumables");
    return Localization::Localize(EnumName(bag));
}

void Error::IAPError(int code) {
    auto& texts = ErrorCodes::PurchaseErrorTexts();
    auto text = texts.find(code);
    if (text != texts.end()) return normalError(text->second);
    Fail("the purchase was refused: " + ErrorCodes::ErrorString(code));
}
