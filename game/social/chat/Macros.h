// Prepared chat messages: four for the village and four for fights, each sent with one tap. The phone stores them.
#pragma once
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/ui/ActiveScreen.h"

struct ChatingMacroGroup {
    List<std::string> LobbyMacro, BattleMacro;
};

struct MacroString {
    enum CharStatus { LOBBY, BATTLE };
    // The group whose messages can be sent now.
    static inline CharStatus status = LOBBY;
    static constexpr int count = 4, maxLetters = 50;
    static constexpr double coolTime = 5;

    // The messages that the phone stores. At first these are default messages in the language of the game's edition.
    static ChatingMacroGroup& ChatingMacro();
    static List<std::string>& AtHand() {
        return status == LOBBY ? ChatingMacro().LobbyMacro : ChatingMacro().BattleMacro;
    }
    static void Save();
    static void Say(int number);  // does nothing until the cool time is over
    // Returns which part of the cool time is left: from 1 down to 0.
    static float Left();
};

class MacroSettingPanel : public ActiveScreen {
public:
    List<Ref<Text>> macroCantents;
    List<Ref<Image>> coolTimeDim, images;  // images: the tabs of village and fight
    Ref<Node> MacroErrorPopUp;

    void OutputMacroButtonClick(int number);
    void OnMacroButtonClick(int number);  // opens the keyboard to change that line
    void OnChangeMacroGroup(bool lobby);
    void OnOffErrorPopup();
    bool chattingOn = false;  // opened from the chat's window, which opens again afterwards

    void Show() override;
    void OnBack() override;
    void OnDestroyed() override;
    void OnFrame() override;

private:
    void UpdateText();
    int editedMacroIndex = 0;
    std::shared_ptr<TextPrompt> keyboard;
};
