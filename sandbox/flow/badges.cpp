// What waits for a character: the hub shows a red dot on the button that leads there.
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
    Character character = Players::Playing(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    constexpr int reinforceLevel = 10;
    Belongings own = Belongings::Of(call.store, character);
    call.answer["runeCheck"] = std::ranges::any_of(own.companions, HasRunePlace) ? 1 : 0;
    call.answer["companionCount"] = int(own.companions.size());
    call.answer["charUpgradeCheck"] = character.level >= reinforceLevel && Reinforcement::CanRaise(character) ? 1 : 0;
    call.answer["eventCheck"] = DayWaits(counters, character) ? 1 : 0;
    call.answer["achieve"] = AchievementWaits(counters) ? 1 : 0;
}

SCRIPT("Login/Check_UserMail", "Check_Mail") {
    SettleMarket(call);
    Character character = Players::Playing(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    int letters = 0, unread = 0;
    for (bool ofAccount : {false, true})
        for (auto& letter : Mails::In(call.store, character, ofAccount)) letters++, unread += !letter.isRead;
    call.answer["Check"] = letters ? 1 : 0, call.answer["unread"] = unread;
    call.answer["dailyCheck"] = MissionWaits(counters) ? 1 : 0;
    call.answer["pointCheck"] = PointCheck(counters, character);
}

}  // namespace sandbox
