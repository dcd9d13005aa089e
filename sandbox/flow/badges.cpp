// Tells the village which of its buttons get a red dot because there is something to claim or to do.
#include <algorithm>

#include "sandbox/economy/Benefits.h"
#include "sandbox/economy/Market.h"
#include "sandbox/events/Running.h"
#include "sandbox/flow/Reinforcement.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/companions/Runes.h"
#include "sandbox/social/Mails.h"
#include "sandbox/social/Quests.h"

namespace sandbox {

SCRIPT("Login/LobbyCheck", "LobbyCheck") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    constexpr int minReinforceLevel = 10;
    Belongings own = Belongings::Of(call.store, character);
    call.answer["runeCheck"] = std::ranges::any_of(own.companions, HasFreeRunePlace) ? 1 : 0;
    call.answer["companionCount"] = int(own.companions.size());
    call.answer["charUpgradeCheck"] =
        character.level >= minReinforceLevel && Reinforcement::CanReinforce(character) ? 1 : 0;
    call.answer["eventCheck"] = HasAttendanceEventGift(counters, character) ? 1 : 0;
    call.answer["achieve"] = HasAchievementReward(counters) ? 1 : 0;
}

SCRIPT("Login/Check_UserMail", "Check_Mail") {
    CloseEndedListings(call);  // first, as what was not sold on the market comes back by letter
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    int letters = 0, unread = 0;
    for (bool ofAccount : {false, true})
        for (auto& letter : Mails::In(call.store, character, ofAccount)) {
            letters++;
            if (!letter.isRead) unread++;
        }
    call.answer["Check"] = letters ? 1 : 0;
    call.answer["unread"] = unread;
    call.answer["dailyCheck"] = HasMissionReward(counters) ? 1 : 0;
    call.answer["pointCheck"] = ClaimableGiftsToJson(counters, character);
}

}  // namespace sandbox
