// Four short lines for the village and four for fights, each said with one tap. The phone keeps them.
#pragma once
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/ui/ActiveScreen.h"

struct ChatingMacroGroup {
    List<std::string> LobbyMacro, BattleMacro;
};

struct MacroString {
    enum CharStatus { LOBBY, BATTLE };
    static inline CharStatus status = LOBBY;  // the group that can be said now
    static constexpr int count = 4, maxLetters = 50;
    static constexpr double coolTime = 5;

    static ChatingMacroGroup& ChatingMacro();  // the lines that the phone stores; at first the defaults of the edition
    static List<std::string>& AtHand() {
        return status == LOBBY ? ChatingMacro().LobbyMacro : ChatingMacro().BattleMacro;
    }
    static void Save();
    static void Say(int number);  // does nothing until the cool time is over
    static float Left();          // the rest of the cool time: 1 to 0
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
