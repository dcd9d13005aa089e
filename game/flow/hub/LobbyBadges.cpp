#include "game/flow/hub/LobbyBadges.h"

#include "engine/data/Format.h"
#include "engine/template/Templates.h"
#include "engine/ui/Controls.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Records.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/loading/LoadingFirst.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/net/Ask.h"
#include "game/net/WWWUtility.h"
#include "game/ui/TopNotification.h"

using namespace GameInformation;

FIELDS(LobbyBadges, Component, m_GiftAlarm, m_MailAlarm, m_QuestAlarm, m_AdPopUpAlarm, companionGrowupAlarm,
       companionAlarm, characterReinforceAlarm, inventoryAlarm, skillAlarm, eventAlarm, advertiseButton,
       advertiseLeftSecText)

struct Badge {
    Ref<Node> LobbyBadges::*dot;
    bool (*waits)();
    const char* panel = nullptr;  // if the game has no such panel, the badge is never shown
};
static constexpr Badge badges[] = {
    {&LobbyBadges::m_GiftAlarm, ExistGiftForSomething, "EventMallPanel"},
    {&LobbyBadges::m_MailAlarm, [] { return ExistMail; }, "MailPanel"},
    {&LobbyBadges::m_QuestAlarm, [] { return ExistCompletedQuest; }, "QuestScreenPanel"},
    {&LobbyBadges::m_AdPopUpAlarm, [] { return buyCount < possBuyCount && adLevelEvent > 0; }, "AdPopUpPanel"},
    {&LobbyBadges::companionGrowupAlarm, [] { return companionGrowupAlarmCheck; }},
    {&LobbyBadges::companionAlarm, [] { return CompanionAlarmCheck; }},
    {&LobbyBadges::characterReinforceAlarm, [] { return CharacterReinforceAlarmCheck; }},
    {&LobbyBadges::inventoryAlarm, [] { return InventoryAlarmCheck; }},
    {&LobbyBadges::skillAlarm, [] { return SkillAlarmCheck; }},
    {&LobbyBadges::eventAlarm, [] { return EventAlarmCheck; }, "EventListPanel"}};

void LobbyBadges::OnFirstFrame() {
    instance = this;
    InitAlarm();
    StartTask(PollMail());
}

void LobbyBadges::InitAlarm() {
    if (instance && !instance->blinking.Running()) instance->blinking = instance->StartTask(instance->Blink());
}

Task LobbyBadges::Blink() {
    for (bool shown = true, any = true; any; shown = !shown) {
        any = false;
        for (auto& badge : badges) {
            bool waits = badge.waits() && (!badge.panel || Templates::Find(badge.panel));
            any |= waits;
            if (auto& dot = this->*badge.dot) dot->SetActive(waits && shown);
        }
        any |= UpdateAdvertButton();
        if (any) co_await Seconds(1);
    }
}

// Updates the button for adverts, and counts the time until the next advert down by one second. False: no advert is
// left today.
bool LobbyBadges::UpdateAdvertButton() {
    bool waits = leftAdWatchingCount > 0 && leftAdWatchingSec > 0;
    advertiseButton->node->SetActive(maxAdWatchingCount > 0 && !toCooperativeLobby);
    advertiseButton->interactable = leftAdWatchingCount > 0 && !waits;
    advertiseLeftSecText->text = waits ? Format("{0}:{1:D2}", leftAdWatchingSec / 60, leftAdWatchingSec % 60)
                                       : Localization::Localize("Adverts");
    if (waits) leftAdWatchingSec--;
    return leftAdWatchingCount > 0;
}

// --- Finding out what the badges show

static bool HasRunes(int count) {
    constexpr int firstRune = 747, lastRune = 764;
    for (auto& material : InventoryDataHandler::Instance().materialInventorySlot)
        if (material->slotState == MaterialItem::SlotState::FULL && material->material_EquipmentID >= firstRune &&
            material->material_EquipmentID <= lastRune && material->materialName.find("Rune_") != std::string::npos &&
            material->materialCount >= count)
            return true;
    return false;
}

void LobbyBadges::CheckAlarm() {
    auto& bags = InventoryDataHandler::Instance();
    auto& worn = EquipmentDataHandlerVer2::Instance();
    for (auto& weapon : bags.weaponInventorySlot)
        if (weapon->slotState == WeaponItem::SlotState::FULL &&
            weapon->attackMaxValue > worn.weaponSlot.weaponItemData->attackMaxValue)
            InventoryAlarmCheck = true;
    using enum ArmorItem::ItemType;
    const std::pair<ArmorItem::ItemType, double> defences[] = {{SHIRT, worn.shirtSlot.shirtItemData->defValue},
                                                               {PANTS, worn.pantsSlot.pantsItemData->defValue},
                                                               {GAUNTLET, worn.gauntletSlot.gauntletItemData->defValue},
                                                               {SHOES, worn.shoesSlot.shoesItemData->defValue}};
    for (auto& piece : bags.armorInventorySlot)
        for (auto& [type, defence] : defences)
            if (piece->slotState == ArmorItem::SlotState::FULL && piece->itemType == type && piece->defValue > defence)
                InventoryAlarmCheck = true;
    if (HasRunes(2)) companionGrowupAlarmCheck = true;
    if (SkillsDataHandler::Instance().playerAvailableSP > 0) SkillAlarmCheck = true;
}

Task LobbyBadges::PollMail() {
    constexpr double first = 1, every = 600, look = 10;
    for (double pause = first;; pause = every) {
        const DateTime day = ServerNow().Date();
        auto isOver = [&] { return ServerNow().Date() != day; };
        while (pause > 0 && !isOver()) {
            co_await Seconds(std::min(pause, look));
            pause -= look;
        }
        if (isOver()) co_await Seconds(look);  // by then the new day has also begun on the servers
        co_await CheckMailAlarm();
    }
}

void LobbyBadges::OnMailReceived() {
    ExistMail = true;
    MailCounter++;
    InitAlarm();
}
Task LobbyBadges::CheckMailAlarm() {
    co_await WWWUtility::Post("Login/Check_UserMail", {{"uuid", userUniqueID}}, [](const std::string& text) {
        JSONNode answer = JSONNode::Parse(text)["Check_Mail"];
        if (!answer.HasKey("Check")) return;  // the server has refused: its answer has none of these values
        ExistMail = answer["Check"].AsInt() == 1;
        MailCounter = answer.HasKey("unread") ? answer["unread"].AsInt() : ExistMail;
        ExistCompletedQuest = answer["dailyCheck"].AsInt() == 1;
        ReadGiftAlarms(answer["pointCheck"]);
        leftAdWatchingCount = answer["adViewCount"].AsInt();
        maxAdWatchingCount = answer["adMaxView"].AsInt();
        leftAdWatchingSec = answer["adInterval"].AsInt();
        InitAlarm();
    });
}

// Asks the server which badges to show. Called each time the village is entered.
Task LobbyBadges::LobbyCheck() {
    co_await WWWUtility::Post("Login/LobbyCheck", {{"uuid", userUniqueID}}, [](const std::string& text) {
        JSONNode answer = JSONNode::Parse(text)["LobbyCheck"];
        if (answer["runeCheck"].AsInt() == 1 && HasRunes(1)) companionGrowupAlarmCheck = true;
        if (answer.HasKey("companionCount")) {
            int count = answer["companionCount"].AsInt();
            if (count != CompanionCount) CompanionAlarmCheck = true;
            CompanionCount = count;
        }
        const std::pair<const char*, bool&> flags[] = {{"charUpgradeCheck", CharacterReinforceAlarmCheck},
                                                       {"eventCheck", EventAlarmCheck},
                                                       {"achieve", existCompleteAchievement}};
        // If the server has refused, its answer has none of these keys.
        for (auto& [key, flag] : flags)
            if (answer.HasKey(key)) flag = answer[key].AsInt() == 1;
    });
}
static const bool lobbyCheckRegistered = [] {
    LoadingFirst::optionalLobbyLoaders.push_back(LobbyBadges::LobbyCheck);
    return true;
}();
static const bool achievementResetRegistered = ResetOnCharacterChange(existCompleteAchievement);

ANSWER_PART(dailyCheck) {
    GameInformation::ExistCompletedQuest = part.AsInt() == 1;
    LobbyBadges::InitAlarm();
}
ANSWER_PART(pointCheck) {
    GameInformation::ReadGiftAlarms(part);
    LobbyBadges::InitAlarm();
}
ANSWER_PART(mailed) {
    LobbyBadges::OnMailReceived();
    TopNotificationManager::ShowText(Localization::Localize("What didn't fit in your bag is in your mail."));
}
