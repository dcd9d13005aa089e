// What players get after some days of attendance: news, a banner about the fair, and a survey that is asked once.
#include "sandbox/events/Running.h"
#include "sandbox/flow/Entry.h"

namespace sandbox {

constexpr int banner = 97, survey = 98, firstAttendanceDay = 4, lastAttendanceDay = 30;
constexpr const char* surveyAnsweredKey = "survey";

static void AddNothingToEvent(Json&, const Character&) {}
static const bool runs =
    RunningEvent::Add({.id = banner,
                       .type = 8,
                       .describe = AddNothingToEvent,
                       .firstAttendanceDay = firstAttendanceDay,
                       .lastAttendanceDay = lastAttendanceDay}) &&
    RunningEvent::Add(
        {.id = survey, .type = 21, .describe = AddNothingToEvent, .firstAttendanceDay = firstAttendanceDay});

static Json BannerToJson() {
    Json areas, link;
    link["url"] = "https://community.example/fair";
    link["x"] = 260;
    link["y"] = -160;
    link["width"] = 280;
    link["height"] = 64;
    areas["eventId"] = banner;
    areas["buttonId"].Add(std::move(link));
    return areas;
}

static Json SurveyToJson() {
    // the answers to the question what the player likes most; "" is for words of his own
    constexpr const char* answers[] = {"The fights", "My companions", "Talking with others", ""};
    Json rows = Json::Array();
    int lastId = 0;
    for (const char* answer : answers) {
        lastId++;
        Json row;
        row["id"] = lastId;
        row["category"] = answer;
        rows.Add(std::move(row));
    }
    return rows;
}

ENTRY_PART {
    const bool seesBanner = character.days >= firstAttendanceDay && character.days <= lastAttendanceDay;
    call.answer["EventBannerInfo"] = Json::Array();
    if (seesBanner) call.answer["EventBannerInfo"].Add(BannerToJson());
    const bool isSurveyOpen =
        character.days >= firstAttendanceDay && !Counters::Of(call.store, character)[surveyAnsweredKey];
    call.answer["surveyInfo"] = isSurveyOpen ? SurveyToJson() : Json::Array();
}

// --- News, from the third day until the player has seen enough of them

constexpr const char* newsClosedKey = "news closed";
ENTRY_PART {
    constexpr int newsFromDay = 3;
    if (character.days >= newsFromDay && !Counters::Of(call.store, character)[newsClosedKey])
        call.answer["Character_Basic_Stat"]["isEventMessage"] = 1;
}
SCRIPT("UpdatePlayerData_SP/EventMessage/CloseMessage", "") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    counters[newsClosedKey] = 1;
    counters.Save(call.store, character);
    call.plain = "0";
}

// --- The survey

SCRIPT("Event/surveyCompleate", "SurveyCompleate") {
    constexpr int alreadyAnswered = -201, badRequest = -10;
    Deal deal(call);
    bool isAnswered = call.Field("data").find('@') != std::string::npos;  // the answer's number, "@", own words
    if (!isAnswered) call.Refuse(badRequest);
    if (deal.character.days < firstAttendanceDay) call.Refuse(badRequest);
    if (deal.counters[surveyAnsweredKey]) call.Refuse(alreadyAnswered);
    deal.counters[surveyAnsweredKey]++;
    deal.GiveAll({{{Gems, 20}}});
    deal.SaveAndAnswer();
    call.answer["dia"] = deal.character.gems;
}

}  // namespace sandbox
