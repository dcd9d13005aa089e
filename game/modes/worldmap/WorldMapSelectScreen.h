// All maps at once, to jump to one that is open.
#pragma once
#include "engine/ui/Control.h"
#include "game/core/Game.h"

class WorldMapSelectScreen : public Control {
public:
    Ref<Node> BtnParent, NoticePanel;
    Ref<Node> pattern;          // the button that is copied for each map
    int LastWorldMap = 1;       // number of the newest map that may be chosen
    bool m_bMapSelect = false;  // whether this list is open

    void OnStageButtonClick(int map);
    void NoticePanelEnable() { NoticePanel->SetActive(true); }
    void OnBack() { NoticePanel->SetActive(false); }
    void Close() { node->SetActive(false); }

    void OnEnabled() override;
    void OnDisabled() override { m_bMapSelect = false; }
    int HandledEvents() const override { return Click; }
    void OnClick(Pointer& pointer) override {  // a tap beside the window closes it
        if (pointer.pressed == node) Close();
    }

private:
    void MakeMapButtons();
    void ShowMapStates();
    Task ScrollToCurrentMap();
};
