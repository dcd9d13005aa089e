// Leaves play from any scene: saves what belongs to the character, and clears it for the next one.
#pragma once

struct LeavePlay {
    enum class To { Characters, Title, Out };
    // Unless `serverAnswers` is false, everything is saved to the server first. A second call meanwhile only stops
    // that.
    static void Go(To destination, bool serverAnswers = true);
    static void KeepMessageForNextScene();  // shows it again in the next scene, unless the player closes it before
};
