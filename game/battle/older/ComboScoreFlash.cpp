// The combo counter of some scenes: its count, its text, and the seconds until it ends.
#include "engine/core/Time.h"
#include "game/core/Game.h"

class HUDText : public Component {};  // marks the object that shows the counter
FIELDS(HUDText, Component)

class HUDRoot : public Component {
public:
    static inline Ref<Node> go;
    void OnCreated() override { go = node; }
};
FIELDS(HUDRoot, Component)

class ComboScoreFlash : public Component {
public:
    int combo = 0;
    List<std::string> comboStatus;
    float comboCoolDown = 0;  // seconds until the combo ends
    Ref<HUDText> mText;

    void OnFirstFrame() override {
        if (auto shown = Node::FindActive("sComboFlashHUD")) mText = shown->Get<HUDText>();
    }
    void OnFrame() override { comboCoolDown = std::max(comboCoolDown - Time::delta, 0.f); }
};
FIELDS(ComboScoreFlash, Component, combo, comboStatus, comboCoolDown)
