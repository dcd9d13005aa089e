// The notice that the servers are under maintenance. Its button ends the game.
#pragma once
#include "game/core/runtime/Singleton.h"

std::string BuiltInLanguageFile();  // a few texts in the form of a language file, until the first one is loaded

class TitleInspection : public SingletonParent {
public:
    Ref<Node> ParentObject;
    Ref<Text> ContentText, TitleText, ButtonText;
    std::function<void()> closeAction;

    static Ref<TitleInspection> Get();  // the one in this scene
    void Open(std::string text);        // "\n" in the server's text begins a new line
    void OnCloseButtonClick();
    void OnCreated() override;
};
