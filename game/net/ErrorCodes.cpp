#include "game/net/ErrorCodes.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "game/assets/MemoryManager.h"
#include "game/core/text/Localization.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

namespace {
struct Told {
    int code;
    const char* key;
};
}  // namespace
static constexpr Told texts[] = {
    {0, "Connection failed."},
    {-1, "Database connection failed."},
    {-2, "There was a problem with the database query."},
    {-10, "There was a problem with the database query."},
    {-11, "Encryption interpretation failed."},
    {-12, "Blocked user."},
    {-13, "There was a problem with the database query."},
    {-14, "The user's character information is missing."},
    {-15, "There was a problem with the database query."},
    {-16, "Insufficient Gold."},
    {-17, "Insufficient Diamond."},
    {-18, "The number of equipment doesn't match."},
    {-19, "Nickname already exists."},
    {-20, "Accessory ID or number of accessories is wrong."},
    {-21, "Inventory slots are full!"},
    {-22, "We don't have enough materials to produce."},
    {-23, "The information update time has passed."},
    {-24, "The store type is not correct."},
    {-25, "The accessory Upgrade Level is not MAX."},
    {-26, "You have already used all of the upgrades."},
    {-27, "Exchange verification failed."},
    {-28, "Upgrade is already at its highest."},
    {-29, "Upgrade is already at its highest."},
    {-30, "Upgrade is already at its highest."},
    {-31, "Upgrade is already at its highest."},
    {-32, "Accessory data error. Rating does not exist."},
    {-33, "Ultimate upgrade failed."},
    {-34, "Item was destroyed because reinforcement failed."},
    {-35, "No option conversion scrolling found for the machine."},
    {-36, "Insufficient material."},
    {-37, "Available from level 10."},
    {-38, "Inventory slots are full!"},
    {-39, "Inventory slots are full!"},
    {-40, "Inventory slots are full!"},
    {-41, "Inventory slots are full!"},
    {-42, "Inventory slots are full!"},
    {-43, "Inventory slots are full!"},
    {-44, "Inventory slots are full!"},
    {-45, "Insufficient Stamina."},
    {-46, "There is not enough Stardust."},
    {-48, "You don't have enough the life fragments"},
    {-51, "The mail type is not correct."},
    {-52, "Not enough material"},
    {-61, "Failed to produce Evolution Stone."},
    {-62, "Please choose Evolution Stone."},
    {-145,
     "You can not enter because you do not meet the entrance conditions. (You can enter after 4-8 stages clear.)"},
    {-148, "The minimum input value of the gold is 100 G.\vPlease enter more than the minimum price."},
    {-149, "The minimum input value of the gold is 100 G.\vPlease enter more than the minimum price."},
    {-150,
     "You can not enter because you do not meet the entrance conditions. (You can enter after 3-10 stages clear.)"},
    {-159, "Wrong exchange request."},
    {-160, "Not enough items."},
    {-161, "Exchange failed."},
    {-202, "You can no longer have keys."}};

static const Told* Find(int code) {
    for (auto& one : texts)
        if (one.code == code) return &one;
    return nullptr;
}

std::string ErrorCodes::Key(int code) {
    const Told* told = Find(code);
    return told ? told->key : "";
}

std::string ErrorCodes::ToString(int code) { return Localization::Localize(Key(code)); }

bool ErrorCodes::IsKey(std::string_view words) { return std::ranges::count(texts, words, &Told::key) > 0; }

const std::map<int, std::string>& ErrorCodes::PurchaseErrorTexts() {
    static const std::map<int, std::string> texts{{-9998, "After purchase period"},
                                                  {-126, "already_purchased_package_this_week_text"},
                                                  {-125, "already_purchased_package_this_month_text"},
                                                  {-124, "already_purchased_package_text"}};
    return texts;
}

// Ends the game once the player has read why.
static void EndGame(const char* reason) {
    if (!UIScreenManager::isInstance())
        MemoryManager::Out();
    else if (auto popup = DynamicErrorScreen::ShowDynamicErrorScreen()) {
        popup->InitializeMessage(reason);
        popup->Game_Out = true;
    }
}
std::string ErrorCodes::ErrorString(int code) {
    if (code == int(eError::Success)) return {};
    std::string text = ToString(code);
    constexpr int serversClose = -5, playsElsewhere = int(eError::LoginFailure);
    if (code == serversClose)
        EndGame("ErrorCode-5");
    else if (code == playsElsewhere)
        EndGame("Duplicate login detected. \n Please restart again.");
    else if (text.empty()) {
        std::string_view name = EnumName(eError(code));
        LogError(Format("{0} Code : {1}. It needs words, in ErrorCodes.cpp or in its request.", code,
                        name.empty() ? std::to_string(code) : std::string(name)));
        ServerFunction::Error::ErrorWindow(code);
    } else
        ServerFunction::Error::ErrorWindow(text, code);
    return text;
}

bool ErrorCheck::EchoErrorCheck(const std::string& ErrorCode, const List<std::string>& Data) {
    bool lacksValue = Data.Contains(""), isWarning = Data.Contains("<br />");
    if (lacksValue || isWarning) DynamicErrorScreen::Say("ErrorCode : " + ErrorCode + (lacksValue ? "" : "_2"));
    return lacksValue || isWarning;
}
