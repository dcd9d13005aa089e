// News, a banner about the fair, and a question that is asked once: a few days after the first.
#include "sandbox/events/Running.h"
#include "sandbox/flow/Entry.h"

namespace sandbox {

constexpr int banner = 97, survey = 98, fromDay = 4, toDay = 30;
constexpr const char* answered = "survey";

static void TellNothing(Json&, const Character&) {}
static const bool runs =
    RunningEvent::Add({.id = banner, .type = 8, .tell = TellNothing, .fromDay = fromDay, .toDay = toDay}) &&
    RunningEvent::Add({.id = survey, .type = 21, .tell = TellNothing, .fromDay = fromDay});

ENTRY_PART {
    constexpr const char* answers[] = {"The fights", "My companions", "Talking with others", ""};
    call.answer["EventBannerInfo"] = Json::Array(), call.answer["surveyInfo"] = Json::Array();
    if (character.days >= fromDay && character.days <= toDay) {
        Json areas, link;
        link["url"] = "https://community.example/fair";
        link["x"] = 260, link["y"] = -160, link["width"] = 280, link["height"] = 64;
        areas["eventId"] = banner, areas["buttonId"].Add(std::move(link));
        call.answer["EventBannerInfo"].Add(std::move(areas));
    }
    if (character.days < fromDay || Counters::Of(call.store, character)[answered]) return;
    for (int i = 0; i < int(std::size(answers)); i++) {
        Json row;
        row["id"] = i + 1, row["category"] = answers[i];
        call.answer["surveyInfo"].Add(std::move(row));
    }
}

// --- News, from the third day until the player has seen enough of them

constexpr const char* enough = "news closed";
ENTRY_PART {
    constexpr int newsFromDay = 3;
    if (character.days >= newsFromDay && !Counters::Of(call.store, character)[enough])
        call.answer["Character_Basic_Stat"]["isEventMessage"] = 1;
}
SCRIPT("UpdatePlayerData_SP/EventMessage/CloseMessage", "") {
    Character character = Players::Playing(call, Players::Of(call));
    Counters counters = Counters::Of(call.store, character);
    counters[enough] = 1;
    counters.Save(call.store, character);
    call.plain = "0";
}

// --- The survey

SCRIPT("Event/surveyCompleate", "SurveyCompleate") {
    constexpr int hadAlready = -201, wrong = -10;
    Deal deal(call);
    if (call.Field("data").find('@') == std::string::npos) call.Refuse(wrong);
    if (deal.character.days < fromDay) call.Refuse(wrong);
    if (deal.counters[answered]++) call.Refuse(hadAlready);
    deal.Open({{{Gems, 20}}});
    deal.Tell();
    call.answer["dia"] = deal.character.gems;
}

}  // namespace sandbox
