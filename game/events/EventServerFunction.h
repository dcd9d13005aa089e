// Tells the server what the player does in an event: he takes a day's reward, or exchanges something.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct EventServerFunction {
    // `executeID` is the day of an attendance event or the id of an exchange. `action` gets the answer, also if the
    // server refused.
    static Task Execute(int eventID, int eventType, int executeID, std::function<void(const JSONNode&)> action);

    struct EventError {
        static void DuplicateAttendance();
        static void OverExchange();
    };
};
