// Requests for stories: which ones there are for a character's class, and the lines of one.
#include "game/core/state/Account.h"
#include "game/flow/story/Story.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"

struct renewStory : Story_Instance {
    Task AllStoryCheck(int ClassJob, std::function<void(const std::string&)> action) override {
        return WWWUtility::Post("StoryBoard/renew_Check_Story", {{"class", std::to_string(ClassJob)}},
                                [action](const std::string& answer) {
                                    WWWUtility::Open(answer, "Check_Story");
                                    if (action) action(answer);
                                });
    }
    Task GetStoryLine(int Area, int Number, int Timing, int ClassJob,
                      std::function<void(const std::string&)> action) override {
        return WWWUtility::Post("StoryBoard/Load_Orvane_Story",
                                {{"Area", std::to_string(Area)},
                                 {"Number", std::to_string(Number)},
                                 {"timing", std::to_string(Timing)},
                                 {"class", std::to_string(ClassJob)},
                                 {"cCode", std::to_string(int(GameInformation::buildType()))}},
                                action);
    }
};
static const bool requestsRegistered = ServerFunction::RegisterArea<Story_Instance, renewStory>();
