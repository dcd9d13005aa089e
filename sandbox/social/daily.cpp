// The gift for each day of attendance, by the table that the game's board shows.
#include "sandbox/social/Daily.h"

#include "sandbox/core/Tables.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

static Amount GiftOf(int day) {
    constexpr int gold = 1, gems = 2, stamina = 10;
    static const auto rows = ReadTopicTables("shop")["AttendanceCompensation"];  // the first row has the columns' names
    auto row = rows[1 + (day - 1) % (rows.Count() - 1)];
    int type = row[0].AsInt(), count = row[3].AsInt();
    return {type == gold      ? int(Gold)
            : type == gems    ? int(Gems)
            : type == stamina ? int(Stamina)
                              : row[1].AsInt(),
            count};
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
