// A banner about the fair, and a question that is asked once, both from the fourth day on.
#include "sandbox/events/Running.h"
#include "sandbox/flow/Entry.h"

namespace sandbox {

constexpr int banner = 97, survey = 98, fromDay = 4, toDay = 30;
constexpr const char* answered = "survey";

static void TellNothing(Json&, const Character&) {}
static const bool runs =
    RunningEvent::Add({.id = banner, .type = 8, .tell = TellNothing, .fromDay = fromDay, .toDay = toDay}) &&
    RunningEvent::Add({.id = survey, .type = 21, .tell = TellNothing, .fromDay = fromDay, .toDay = toDay});

ENTRY_PART {
    constexpr const char* answers[] = {"The fights", "My companions", "Talking with others", ""};
    call.answer["EventBannerInfo"] = Json::Array(), call.answer["surveyInfo"] = Json::Array();
    if (character.days < fromDay || character.days > toDay) return;
    Json areas, link;
    link["url"] = "https://example.com/fair", link["x"] = 260, link["y"] = -160, link["width"] = 280,
    link["height"] = 64;
    areas["eventId"] = banner, areas["buttonId"].Add(std::move(link));
    call.answer["EventBannerInfo"].Add(std::move(areas));
    if (Counters::Of(call.store, character)[answered]) return;
    for (int i = 0; i < int(std::size(answers)); i++) {
        Json row;
        row["id"] = i + 1, row["category"] = answers[i];
        call.answer["surveyInfo"].Add(std::move(row));
    }
}

SCRIPT("Event/surveyCompleate", "SurveyCompleate") {
    constexpr int hadAlready = -201, wrong = -10;
    Deal deal(call);
    if (call.Field("data").find('@') == std::string::npos) call.Refuse(wrong);
    if (deal.counters[answered]++) call.Refuse(hadAlready);
    deal.Open({{{Gems, 20}}});
    deal.Tell();
    call.answer["dia"] = deal.character.gems;
}

}  // namespace sandbox
