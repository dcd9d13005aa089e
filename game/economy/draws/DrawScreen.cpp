#include "game/economy/draws/DrawScreen.h"

#include "engine/world/ClipPlayer.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/rewards/ItemMallItemCard.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DrawScreen, ActiveScreen, light, cards, card, okButton, okButtonText)
CALLS(DrawScreen, OnClickOkButton)

constexpr const char* panel = "DrawPanel";

static Task Present(List<Reward> results) {
    auto screen = UIScreenManager::Instance()->Show(panel).As<DrawScreen>();
    if (!screen) co_return;
    screen->StartTask(screen->Play(std::move(results)));
    co_await Until([screen] { return !screen; });
}
TaskHandle ShowDraw(List<Reward> results) {
    return CoroutineHandler::Instance()->RunCoroutine(Present(std::move(results)));
}

Task DrawScreen::Play(List<Reward> results) {
    constexpr float dealing = 1.5f, between = .08f;
    if (auto playing = MemoryPool_Sound::Instance()->FindItem("BGM")) music = playing->clip;
    SoundManager::StopBGM();
    SoundManager::PlayBGM(AudioNames::BGM_FULL_GACHA);
    SoundManager::PlaySFX(AudioNames::ADVANCING_SFX);
    co_await Seconds(dealing);
    light->SetActive(false);
    for (auto& result : results) {
        Ref<Node> copy = card->Copy(cards);
        auto one = copy->Get<ItemMallItemCard>();
        one->Show(result);
        copy->Get<Button>()->onClick.Add([this, one] { Turn(one, true); });
        copy->SetActive(true);
        all.Add(one);
        co_await Seconds(between);
    }
    okButtonText->text = Localization::Localize(all.Count() > 1 ? "Open All" : "Open");
    okButton->node->SetActive(true);
}

void DrawScreen::Turn(Ref<ItemMallItemCard> one, bool sound) {
    if (!one->back->ActiveSelf()) return;
    one->Open(sound);
    if (++opened == all.Count()) StartTask(ChangeToOkButton());
}

Task DrawScreen::ChangeToOkButton() {
    constexpr float toLook = 1;
    okButton->node->SetActive(false);
    co_await Seconds(toLook);
    isDone = true;
    okButtonText->text = Localization::Localize("OK");
    okButton->node->SetActive(true);
}

void DrawScreen::OnClickOkButton() {
    if (isDone) return ActiveScreen::OnBack();
    SoundManager::PlaySFX(AudioNames::CARD_TURNS);
    for (auto& one : all) Turn(one, false);
}
void DrawScreen::OnBack() {
    if (okButton->node->ActiveSelf()) OnClickOkButton();
}

void DrawScreen::OnDestroyed() {
    if (music && !Scenes::IsChanging()) SoundManager::StopBGM(), SoundManager::PlayBGM(music);
    ActiveScreen::OnDestroyed();
}
