// A character's speech bubble, which all players in the room see.
#pragma once
#include "game/core/Game.h"

class SpeechBubble : public Component {
public:
    Ref<Node> chatWindow;
    Ref<Text> chatLabel;

    static void Say(const std::string& text);  // the player's character says it to all players in the room
    void SendChatBubbleMessage(std::string text);

private:
    Task Hide();
};

// Places a bubble among the others: a newer one pushes the older ones up, and none lies under the panels at the
// screen's edge. A bubble is hidden while there is no room for it.
class SpeechPlace : public Component {
public:
    Ref<Node> Tail, Words;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override { std::erase(said, this); }
    void OnLateFrame() override;

private:
    void Stand(std::vector<Box>& taken);
    // Lets the words glide to `target`, counted from where they usually hang, so that a bubble that makes room for
    // another one does not leap. The tail still points at the character.
    void MoveWords(Vec2 target);
    Vec2 tailHome, wordsHome;                        // where both hang if nothing is in the way
    Vec2 shift;                                      // how far the words are from there now
    bool isPlaced = false;                           // false: the words don't glide, but appear at their place
    static inline std::vector<SpeechPlace*> said{};  // newest last
};
