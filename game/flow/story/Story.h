// Requests for stories: which ones there are for a character's class, and the lines of one.
#pragma once
#include "game/net/ServerFunction.h"

struct Story_Instance : ServerRequestArea {
    virtual Task GetStoryLine(int Area, int Number, int Timing, int ClassJob,
                              std::function<void(const std::string&)> action) = 0;
    virtual Task AllStoryCheck(int ClassJob, std::function<void(const std::string&)> action) = 0;
};
