// The chat in a scene: one line at first, which a tap opens as a window. It is no panel of UIScreenManager, so that the
// stick and the village's buttons stay usable.
#pragma once
#include "engine/ui/Controls.h"
#include "game/core/runtime/StateResets.h"
#include "game/social/chat/window/TalkLines.h"

struct ChatMessage;

class ChatContent : public Component {
public:
    enum eChatState { CloseLine, BasicLine, WindowLine, FullLine };
    eChatState eChatingState = BasicLine;

    Ref<Node> line, window, BlockPanel, sendButton, macroButton;
    List<Ref<Text>> newest;  // the newest messages, from the lowest line up
    Ref<TalkLines> lines;
    Ref<InputField> inputField, BlockNameText;
    List<Ref<Image>> tabs;  // by `ChatUI::Tab`

    static Ref<ChatContent> Get() { return content; }
    static void CreateIn(const std::string& scene);  // makes the chat of a new scene, if it has one
    void OnTouch();                                  // first tap: a few lines; second tap: the window
    void Enlarge();
    void Close();
    void Choose(int tab);  // called by the tab's button
    void OnChatClick();
    void ButtonMacroChatting();
    void ButtonMore();  // asks whom to block
    void ButtonBlock();
    void WhisperTo(const std::string& name);
    // Puts the player's words that nobody has heard back into the field, if he still speaks to the same people.
    static void GiveBack(int tab, const ChatMessage& unheard);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    bool HasWords() const;  // false also if the field only names the reader of a private message
    void CloseWhenUnused();
    void ResizeForState(eChatState state);
    void SelectTab(int tab);
    void DrawLines();
    void Draw(Text& text, const ChatMessage& message);
    // What is being written goes along into the next scene.
    static inline std::string draftText;
    static inline int draftTab = 0;  // the tab for which `draftText` is written
    static inline const bool draftResetRegistered = ResetOnCharacterChange(draftText, draftTab);
    static constexpr int nothing = -1;
    int drawnChanges = nothing;  // the value of `ChatUI::changes` that the lines show; `nothing`: draw them anew
    double closeTime = 0;        // when the few lines may close
    bool isReading = false;      // the few lines stay until the player touches something else
    static inline Ref<ChatContent> content;
};
