// The notice that the server is being worked on. Its button ends the game.
#pragma once
#include "game/core/runtime/Singleton.h"

std::string BuiltInLanguageFile();  // like a language file, until the first one is there

class TitleInspection : public SingletonParent {
public:
    Ref<Node> ParentObject;
    Ref<Text> ContentText, TitleText, ButtonText;
    std::function<void()> closeAction;

    static Ref<TitleInspection> Get();  // of this scene
    void Open(std::string text);        // "\n" in the server's text breaks its lines
    void OnCloseButtonClick();
    void OnCreated() override;
};
