#include "game/modes/worldmap/PartyStart.h"

#include "engine/data/Format.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/net/ErrorCodes.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/PartyOrders.h"

using namespace GameInformation;

// --- Can all pay?

static void AnnounceMissingStamina(const std::map<int, int>& results, const std::map<int, std::string>& names) {
    bool isOwnMissing = false;
    std::string allNames;
    for (auto& [player, result] : results) {
        const bool hasEnough = result >= 1;
        if (hasEnough) continue;
        if (player == UserIDRandNumber) isOwnMissing = true;
        allNames += (allNames.empty() ? "" : ", ") + names.at(player);
    }
    if (isOwnMissing)
        DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Stamina);
    else
        DynamicErrorScreen::Say(Format(Localization::Localize("{0} key is insufficient."), allNames));
    PartyOrders::Send(PartyOrders::SomebodyLacksStamina);
}

TaskOf<bool> PartyStart::CanAllMembersPay(int stage) {
    Connecting covers;
    auto canAllPay = std::make_shared<bool>(false);
    co_await renewForest::PartyStaminaCheck(
        stage, PartyLink::Names() + ",",
        [canAllPay](bool someoneLacks, const std::map<int, int>& enough, const std::map<int, std::string>& names) {
            *canAllPay = !someoneLacks;
            if (someoneLacks) AnnounceMissingStamina(enough, names);
        });
    co_return *canAllPay;
}

Task PartyStart::StartIfAllMembersCanPay() {
    if (co_await CanAllMembersPay(StageAvailable))
        WorldMapStartScreen::StartChecking();
    else
        WorldMapStartScreen::CancelStart();
}

Task PartyStart::SayWhoLacksStamina() {
    auto say = [](bool lacks, auto& enough, auto& names) {
        if (lacks) AnnounceMissingStamina(enough, names);
    };
    return renewForest::PartyStaminaCheck(StageAvailable, PartyLink::Names() + ",", say);
}

// --- All pay, or nobody does

static void CancelPartyStart(const std::string& why) {
    WorldMapStartScreen::CancelStart();
    if (PartyLink::EmitStartStageFail) PartyLink::EmitStartStageFail(why);
}

// Asks the server to take the stamina of all members. It takes that of all, or of nobody.
static TaskOf<Answer> TakeStaminaOfAll(int difficulty) {
    return Ask({.script = "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina_Party",
                .root = "CharacterUseStaminaParty",
                .form = {{"stage", std::to_string(StageAvailable)},
                         {"party", PartyLink::Names()},
                         {"difficulty", std::to_string(difficulty)}}});
}

// Returns the reason as a text's key, because the members may play in other languages.
static std::string WhyNotPaid(const Answer& answer) {
    constexpr int staminaLackCode = -45;
    const bool isStaminaMissing = answer || answer.code == staminaLackCode;  // also an answer without "success"
    if (isStaminaMissing) return PartyStart::staminaLack;
    const bool hasServerRefused = answer.code != Answer().code;  // otherwise no answer has come
    return hasServerRefused ? ErrorCodes::Key(answer.code) : PartyStart::unstable;
}

static std::map<std::string, int> StaminaLeft(const JSONNode& answer) {  // by the member's name
    std::map<std::string, int> stamina;
    for (int i = 0; i < answer["name"].Count(); i++) stamina[answer["name"][i].AsText()] = answer["stamina"][i].AsInt();
    return stamina;
}

TaskOf<bool> PartyStart::PayAndStartParty(const char* room, int difficulty) {
    if (!co_await Ways::CreatePartyRoom(room)) {
        CancelPartyStart(unstable);
        co_return false;
    }
    const Answer answer = co_await TakeStaminaOfAll(difficulty);
    const bool haveAllPaid = answer && answer.data["success"].AsBool();
    if (!haveAllPaid) {
        Ways::LeavePartyRoom();
        CancelPartyStart(WhyNotPaid(answer));
        co_return false;
    }
    constexpr int stageOrDailyDungeon = 2;
    FirebaseAnalyticsManager::SelectContent(stageOrDailyDungeon);
    const std::map<std::string, int> stamina = StaminaLeft(answer.data);
    if (stamina.contains(FinalUsername)) PlayerStamina = stamina.at(FinalUsername);
    OnReplayButtonClick = false;
    if (PartyLink::EmitStartStage) PartyLink::EmitStartStage(PartyLink::room, stamina);
    co_return true;
}
Task PartyStart::PayAndEnter() {
    if (co_await PayAndStartParty("stage")) Ways::To("Forest", ForestType::FOREST, PartyLink::room);
}
