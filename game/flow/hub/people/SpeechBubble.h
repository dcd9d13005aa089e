// What a character says, over its head for all in the room.
#pragma once
#include "game/core/Game.h"

class SpeechBubble : public Component {
public:
    Ref<Node> chatWindow;
    Ref<Text> chatLabel;

    static void Say(const std::string& text);  // the own character, to all here
    void SendChatBubbleMessage(std::string text);

private:
    Task Hide();
};

// Where a bubble stands among the others: a newer one pushes the older up, and none slides under the panels at the
// screen's edge. One for which there is no room waits.
class SpeechPlace : public Component {
public:
    Ref<Node> Tail, Words;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { std::erase(said, this); }
    void OnLateFrame() override;

private:
    void Stand(std::vector<Box>& taken);
    Vec2 tail, words;                                // where they hang if nothing is in the way
    static inline std::vector<SpeechPlace*> said{};  // newest last
};
