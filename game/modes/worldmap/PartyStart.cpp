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

static void AnnounceMissingStamina(const std::map<int, int>& enough, const std::map<int, std::string>& names) {
    bool lacksHere = false;
    std::string others;
    for (auto& [player, result] : enough) {
        if (result >= 1) continue;
        lacksHere |= player == UserIDRandNumber;
        others += (others.empty() ? "" : ", ") + names.at(player);
    }
    if (lacksHere)
        DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Stamina);
    else
        DynamicErrorScreen::Say(Format(Localization::Localize("{0} key is insufficient."), others));
    PartyOrders::Send(PartyOrders::SomebodyLacksStamina);
}

TaskOf<bool> PartyStart::CanAllMembersPay(int stage) {
    Connecting covers;
    auto all = std::make_shared<bool>(false);
    co_await renewForest::PartyStaminaCheck(
        stage, PartyLink::Names() + ",",
        [all](bool someoneLacks, const std::map<int, int>& enough, const std::map<int, std::string>& names) {
            *all = !someoneLacks;
            if (someoneLacks) AnnounceMissingStamina(enough, names);
        });
    co_return *all;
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

TaskOf<bool> PartyStart::PayAndStartParty(const char* room, int difficulty) {
    constexpr int staminaLackCode = -45;
    if (!co_await Ways::CreatePartyRoom(room)) {
        CancelPartyStart(unstable);
        co_return false;
    }
    Answer paid = co_await Ask({.script = "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina_Party",
                                .root = "CharacterUseStaminaParty",
                                .form = {{"stage", std::to_string(StageAvailable)},
                                         {"party", PartyLink::Names()},
                                         {"difficulty", std::to_string(difficulty)}}});
    if (!paid || !paid.data["success"].AsBool()) {
        Ways::LeavePartyRoom();
        std::string why = unstable;
        if (paid || paid.code == staminaLackCode)
            why = staminaLack;
        else if (paid.code != Answer().code)
            why = ErrorCodes::Key(paid.code);  // the members may play in other languages
        CancelPartyStart(why);
        co_return false;
    }
    FirebaseAnalyticsManager::SelectContent(2);
    std::map<std::string, int> stamina;
    for (int i = 0; i < paid.data["name"].Count(); i++)
        stamina[paid.data["name"][i].AsText()] = paid.data["stamina"][i].AsInt();
    if (stamina.contains(FinalUsername)) PlayerStamina = stamina[FinalUsername];
    OnReplayButtonClick = false;
    if (PartyLink::EmitStartStage) PartyLink::EmitStartStage(PartyLink::room, stamina);
    co_return true;
}
Task PartyStart::PayAndEnter() {
    if (co_await PayAndStartParty("stage")) Ways::To("Forest", ForestType::FOREST, PartyLink::room);
}
