// The gift for each day of attendance, by the table that the game's board shows.
#include "sandbox/social/Daily.h"

#include "sandbox/core/Tables.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

static Amount GiftOf(int day) {
    enum Column { Type, Item, Quantity = 3 };
    constexpr int gold = 1, gems = 2, stamina = 10;
    static const auto rows = ReadTopicTables("shop")["AttendanceCompensation"];  // the first row has the columns' names
    const int days = rows.Count() - 1;
    auto row = rows[1 + (day - 1) % days];
    int count = row[Quantity].AsInt();
    switch (row[Type].AsInt()) {
        case gold:
            return {Gold, count};
        case gems:
            return {Gems, count};
        case stamina:
            return {Stamina, count};
        default:
            return {row[Item].AsInt(), count};
    }
}

void GiveDailyGift(ScriptCall& call, int day) {
    Deal deal(call);
    Mails::GiveOrSendByMail(deal, {{GiftOf(day)}}, "Attendance");
    deal.SaveAndAnswer();
}

SCRIPT("Login/renew_GetTotalAttendance", "GetTotalAttendance") {
    call.answer["TotalAttendance"] = Players::CharacterInPlay(call, Players::Of(call)).days;
}

}  // namespace sandbox
