// The way out of play, the same from everywhere: nothing that belongs to the character is lost, sent twice, or left for
// the next one.
#pragma once

struct LeavePlay {
    enum class To { Characters, Title, Out };
    // A server that answers is told first; a second call only ends that.
    static void Go(To destination, bool serverAnswers = true);
    static void KeepOpenMessage();  // the open message, whole, is shown again in the next scene
};
