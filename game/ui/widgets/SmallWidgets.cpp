#include "game/ui/widgets/SmallWidgets.h"

#include "engine/core/Time.h"
#include "engine/sound/AudioSource.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/ScrollView.h"
#include "engine/world/Shape.h"
#include "game/core/sound/SoundManager.h"

FIELDS(AutoFade, Component, minAlpha, maxAlpha, delta, image)
FIELDS(DimBackground, Component, background, dialogue, label, back, colback)
FIELDS(Back, Component, back)
FIELDS(Warning_Ok, Component, OkButton, anchorWarning, OkAudio, worldMapScrollView)
FIELDS(SystemMessage, Component)
FIELDS(UseableBlockerScreen, ActiveScreen)
FIELDS(StatusScreen, Component, m_followTrans)
FIELDS(BasicScrollEventReceiver, Component)
RECORD(BarImage, LeftBar, RightBar)
CALLS(DimBackground, OnClick)
CALLS(Back, OnClick)
CALLS(Warning_Ok, OnClick)

void AutoFade::OnFirstFrame() {
    image->color = {1, 1, 1, minAlpha};
    deltaPrime = delta;
}
void AutoFade::OnFrame() {
    if (!growupOpen || !growupOpen()) return;
    image->color = {1, 1, 1, alpha};
    alpha += deltaPrime * Time::delta;
    if (alpha >= maxAlpha)
        alpha = maxAlpha, deltaPrime = -delta;
    else if (alpha <= minAlpha)
        alpha = minAlpha, deltaPrime = delta;
}

void DimBackground::OnClick() {
    if (node != background) return;
    for (auto& part : {background, dialogue, label}) part->SetActive(false);
    colback->SetEnabled(true);
}

void Back::OnClick() {
    if (node != back) return;
    SoundManager::PlaySFX("ButtonTap");
}

void Warning_Ok::OnClick() {
    if (node != OkButton) return;
    worldMapScrollView->horizontal = true;
    anchorWarning->SetActive(false);
    OkAudio->Get<AudioSource>()->Play();
}

void StatusScreen::OnFixed() { node->SetPosition({m_followTrans->Position().x, node->Position().y, 0}); }

void BasicScrollEventReceiver::OnCreated() {
    auto scroll = node->Get<ScrollView>();
    if (!scroll) return;
    auto tell = [this](bool pressed, auto list) {
        return [this, pressed, list] {
            isPressed = pressed;
            for (auto& action : std::vector(this->*list)) action();
        };
    };
    scroll->onDragBegin.Add(tell(true, &BasicScrollEventReceiver::beginEventList));
    scroll->onDragEnd.Add(tell(false, &BasicScrollEventReceiver::endEventList));
}

void BarImage::SetFillAmount(float amount) {
    LeftBar->type = ImageType::Filled, LeftBar->fillMethod = FillMethod::Horizontal;
    LeftBar->fillOrigin = 0, RightBar->fillOrigin = 1;
    LeftBar->SetFillAmount(amount);
    RightBar->SetFillAmount(amount);
}
