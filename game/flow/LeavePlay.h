// Leaves play from any scene: saves what belongs to the character, and clears it for the next one.
#pragma once

struct LeavePlay {
    enum class To { Characters, Title, Out };
    // First saves the character to the server. A second call during that ends the saving, and the player leaves at
    // once.
    static void Go(To destination);
    static void GoWithoutSaving(To destination);  // for a server that does not answer
    // Shows an open message again in the next scene, unless the player closes it before.
    static void KeepMessageForNextScene();
    static void KeepPopupForNextScene();  // the same for a popup that says that something ran short
};
