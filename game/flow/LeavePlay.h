// Leaves play from any scene: saves what belongs to the character, and clears it for the next one.
#pragma once

struct LeavePlay {
    enum class To { Characters, Title, Out };
    // Unless `serverAnswers` is false, the character is first saved to the server. A second call during that ends the
    // saving, and the player leaves at once.
    static void Go(To destination, bool serverAnswers = true);
    static void KeepMessageForNextScene();  // an open message is shown again in the next scene, unless closed before
};
