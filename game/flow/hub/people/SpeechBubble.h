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
