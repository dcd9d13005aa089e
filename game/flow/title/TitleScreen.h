// The title: its picture stays while the characters load behind it, until the sign-in is done.
#pragma once
#include "game/core/runtime/Singleton.h"

class TitleScreen_Brantovo : public SingletonParent {
public:
    Ref<Node> agreement, statusBar, tapToFadeIn;
    Ref<Text> versionText;

    static Ref<TitleScreen_Brantovo> Get() { return instance; }
    void ChecNewLogIn();         // shows the terms to a player who has not agreed to them
    void EnableSignIn();         // waits for a tap; with several servers it signs in at once
    void OnClick();              // a tap on the title starts the sign-in
    void ProceedToCharSelect();  // fades the title out, with the character selection behind it
    void OnCreated() override;
    void OnFirstFrame() override;

private:
    Task Leave();
    static inline Ref<TitleScreen_Brantovo> instance;
};

// Shows the company's logo first, then the title's picture.
class TitleScreenGenerator : public Component {
public:
    Ref<Node> anchorTitle1, anchorTitle2;
    Ref<Image> companySprite;
    void OnFirstFrame() override;

private:
    Task ShowTitle();
};

// What lives for the whole run: the event client, the sources of sound, the first music.
class TitleScreen_DontDestroy : public Component {
public:
    bool printTestConsole = false;
    void OnCreated() override;

private:
    static inline Ref<TitleScreen_DontDestroy> kept;
};
