#include "game/core/Game.h"
#include "game/core/sound/SoundManager.h"

class Merchant_Warning : public Component {  // a warning that is closed by its own button
public:
    Ref<Node> OkButton, warning;
    void OnClick();
};
FIELDS(Merchant_Warning, Component, OkButton, warning)
CALLS(Merchant_Warning, OnClick)

void Merchant_Warning::OnClick() {
    if (node != OkButton) return;
    SoundManager::PlayButtonTapSFX();
    warning->SetActive(false);
}
