// The screen on which the player sees the account's two characters and picks one.
#pragma once
#include <array>

#include "engine/core/Component.h"
#include "game/core/Game.h"

class Character_Generator : public Component {
public:
    Ref<Node> stats;           // the panel with the stats; hidden while they are not known
    List<Ref<Text>> statInfo;  // HP, MP, attack, defence, critical rate
    Ref<Text> characterName, characterLevel;
    Ref<Node> Swordsman;  // both figures hang here, the man first
    Ref<Node> blockButton;
    Ref<Image> jobIconImage;
    Ref<Button> deleteButton;
    std::array<Ref<SkeletonAnimation>, 2> swordsmen;  // the figures of the man and the woman

    static inline Ref<Character_Generator> CharGen;  // set while its scene lives

    void ShowStats(int place);  // shows the stats, name and level of the character at this place
    void BlockAllButton();
    void UnblockButtons();   // makes the buttons usable again if play could not start
    void SetUpCharacters();  // dresses both figures as in the game state
    void OffMesh();          // shows only the selected character's figure
    void Dress(int place);

    // Asks the server for the stats of the character at this place.
    static Task Load_Info_and_Stats(int characterPlace);
    // Adds `AddTime` seconds to the play time that the server keeps for the chosen character.
    static Task Update_Plyer_Playtime(int place, int AddTime);

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void AskToExit();
};

class Character_Arrow : public Component {
public:
    void LeftArrow();
    void RightArrow() { LeftArrow(); }  // there are only two places
};

// Covers the screen in white until the title has left.
class Character_FadeOut : public Component {
public:
    Ref<Image> whiteBackground;
    static inline Ref<Character_FadeOut> charFadeOut;
    void OpenCharSelect() { StartTask(FadeIn()); }
    void OnCreated() override { charFadeOut = this; }

private:
    Task FadeIn();
};
