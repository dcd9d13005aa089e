// The scene "ArenaLobby": opens its panels, shows gold and diamonds above them, and reconnects if the connection is
// lost.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/core/Game.h"

class ArenaUIManager : public Component {
public:
    static Ref<ArenaUIManager> Instance() { return instance; }
    Ref<Text> goldText, diaText;
    Ref<Node> playerCurrency;

    void Show(const std::string& _name);
    void SetPlayerCurrency();
    void GotoLobby();
    void OnCreated() override { instance = this; }
    void OnFirstFrame() override { SetPlayerCurrency(); }
    void OnFrame() override;

private:
    static inline Ref<ArenaUIManager> instance;
};
