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

// Runs until no badge is needed, and no advert is left.
Task LobbyBadges::Blink() {
    bool isLit = true, goesOn = true;
    while (goesOn) {
        goesOn = false;
        for (auto& badge : badges) {
            const bool isNeeded = badge.waits() && (!badge.panel || Templates::Find(badge.panel));
            if (isNeeded) goesOn = true;
            if (auto& dot = this->*badge.dot) dot->SetActive(isNeeded && isLit);
        }
        if (UpdateAdvertButton()) goesOn = true;
        if (goesOn) co_await Seconds(1);
        isLit = !isLit;
    }
}

// Updates the button for adverts, and counts the time until the next advert down by one second. False: no advert is
// left today.
bool LobbyBadges::UpdateAdvertButton() {
    const bool isAnyLeft = leftAdWatchingCount > 0, waits = isAnyLeft && leftAdWatchingSec > 0;
    advertiseButton->node->SetActive(maxAdWatchingCount > 0 && !toCooperativeLobby);
    advertiseButton->interactable = isAnyLeft && !waits;
    advertiseLeftSecText->text = waits ? Format("{0}:{1:D2}", leftAdWatchingSec / 60, leftAdWatchingSec % 60)
                                       : Localization::Localize("Adverts");
    if (waits) leftAdWatchingSec--;
    return isAnyLeft;
}

// --- Finding out what the badges show

static bool HasEqualRunes(int count) {  // whether the bag has that many of one kind
    constexpr int firstRune = 747, lastRune = 764;
    for (auto& material : InventoryDataHandler::Instance().materialInventorySlot)
        if (material->slotState == MaterialItem::SlotState::FULL && material->material_EquipmentID >= firstRune &&
            material->material_EquipmentID <= lastRune && material->materialName.find("Rune_") != std::string::npos &&
            material->materialCount >= count)
            return true;
    return false;
}

static bool HasBetterWeapon() {  // than the one that the character wears
    auto& worn = EquipmentDataHandlerVer2::Instance().weaponSlot.weaponItemData;
    return std::ranges::any_of(InventoryDataHandler::Instance().weaponInventorySlot, [&worn](auto& weapon) {
        return weapon->slotState == WeaponItem::SlotState::FULL && weapon->attackMaxValue > worn->attackMaxValue;
    });
}

static bool HasBetterArmor() {
    using enum ArmorItem::ItemType;
    auto& worn = EquipmentDataHandlerVer2::Instance();
    const std::map<ArmorItem::ItemType, double> wornDefences = {
        {SHIRT, worn.shirtSlot.shirtItemData->defValue},
        {PANTS, worn.pantsSlot.pantsItemData->defValue},
        {GAUNTLET, worn.gauntletSlot.gauntletItemData->defValue},
        {SHOES, worn.shoesSlot.shoesItemData->defValue}};
    return std::ranges::any_of(InventoryDataHandler::Instance().armorInventorySlot, [&wornDefences](auto& piece) {
        if (piece->slotState != ArmorItem::SlotState::FULL) return false;
        const auto wornDefence = wornDefences.find(piece->itemType);
        return wornDefence != wornDefences.end() && piece->defValue > wornDefence->second;
    });
}

void LobbyBadges::CheckAlarm() {
    constexpr int runesToCombine = 2;
    if (HasBetterWeapon() || HasBetterArmor()) InventoryAlarmCheck = true;
    if (HasEqualRunes(runesToCombine)) companionGrowupAlarmCheck = true;
    if (SkillsDataHandler::Instance().playerAvailableSP > 0) SkillAlarmCheck = true;
}

// Asks for mail soon after the player has come, then every ten minutes, and when a new day begins.
Task LobbyBadges::PollMail() {
    constexpr double firstPause = 1, pause = 600, step = 10;
    double left = firstPause;
    while (true) {
        const DateTime day = ServerNow().Date();
        auto isNewDay = [&] { return ServerNow().Date() != day; };
        while (left > 0 && !isNewDay()) {
            co_await Seconds(std::min(left, step));
            left -= step;
        }
        if (isNewDay()) co_await Seconds(step);  // by then it has also begun on the servers
        co_await CheckMailAlarm();
        left = pause;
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
        const bool hadMail = ExistMail;
        ExistMail = answer["Check"].AsInt() == 1;
        const bool mayAllBeRead = hadMail && ExistMail;
        if (answer.HasKey("unread"))
            MailCounter = answer["unread"].AsInt();
        else if (!mayAllBeRead)
            MailCounter = ExistMail;  // 1 stands for any number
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
        if (answer["runeCheck"].AsInt() == 1 && HasEqualRunes(1)) companionGrowupAlarmCheck = true;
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
