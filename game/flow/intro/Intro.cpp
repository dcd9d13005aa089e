// The intro: a monster strikes the player's character down, and a guardian heals it with her last strength. The clip in
// intro.ui moves all figures. This file plays the motions of the player's character, and leaves the intro.
#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/flow/DatabaseChecker.h"
#include "game/flow/Ways.h"
#include "game/flow/signin/AccountFiles.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static void LeaveIntro() {
    DoIntro = 1;
    Ways::To("Lobby");
    g_eAccountLoading = EBitAccountLoading::LOAD;
}

// Plays a list of pictures when its object appears, except the last five.
class IntroSprite : public Component {
public:
    List<Sprite> sprites;
    bool AnimationLoop = false;
    void OnEnabled() override { StartTask(AnimationTest()); }

private:
    Task AnimationTest() {
        constexpr int unseen = 5;
        if (sprites.empty()) {
            sprites = Sprites::Sheet("", "IntroDust");
            // The last five of the list are never shown, so five copies are added to the pictures of the sheet.
            for (int i = 0; i < unseen; i++) sprites.Add(sprites.back());
        }
        auto picture = node->Get<Image>();
        do
            for (int i = 0; i < sprites.Count() - unseen; i++) {
                picture->sprite = sprites[i];
                co_await Seconds(.1);
            }
        while (AnimationLoop);
        node->SetActive(false);
    }
};
FIELDS(IntroSprite, Component, sprites, AnimationLoop)

// --- The player's character

enum HowOften { Once, Repeated };
struct Deed {
    float from, to;  // seconds since the scene began
    HowOften plays;
    const char *man, *woman = man;
    float manSpeed = 1, womanSpeed = 1;
};
constexpr Deed deeds[] = {
    {0, 5.7, Repeated, "[Story] Running"},
    {5.7, 6.2, Repeated, "[Story] Running Break"},
    {6.2, 9, Repeated, "[Storyl] crouch idle", "[Storyl] crouch"},
    {9, 10.6, Repeated, "[Storyl] crouch idle2", "[Storyl] crouch"},
    {10.6, 22, Repeated, "[Story] Idle1"},
    {24.68, 28.4, Repeated, "[Story] Walking Backwards"},
    {28.4, 31.6, Repeated, "[Story] Idle1"},
    {32.1, 32.5, Repeated, "[Story] Running"},
    {32.5, 33.8, Repeated, "[Story] Jumping Slash Skill", "[Story] Jumping Slash Skill", 1.15, 1.5},
    {33.8, 42, Once, "[Story] Knocked out"},
    {45.7, 49.8, Repeated, "[Story] Breathing3"},
    {49.8, 50.5, Once, "[Story] Knocked out"},
    {195.75, 220, Once, "[Story] Being Healed", "[Story] Being Healed2"}};

class IntroCharacter : public Component {
public:
    Ref<Node> Dust;
    void OnFirstFrame() override {
        for (Node* model : node->Children()) model->SetActive(model->SiblingIndex() == CharacterPlayer);
        body = node->Child(CharacterPlayer)->Get<SkeletonAnimation>();
        Outfit::Own().Wear(body);
    }
    void OnFrame() override {
        constexpr float dustRises = 34.18851, dustSettles = 35.43, leaves = 205.405;  // seconds
        time += Time::delta;
        bool man = CharacterPlayer == 0;
        for (auto& deed : deeds)
            if (time >= deed.from && time < deed.to) {
                body->timeScale = man ? deed.manSpeed : deed.womanSpeed;
                body->loop = deed.plays == Repeated;
                body->SetAnimationName(man ? deed.man : deed.woman);
            }
        Dust->SetActive(time >= dustRises && time < dustSettles);
        if (time >= leaves) body->node->SetActive(false);
    }

private:
    Ref<SkeletonAnimation> body;
    float time = 0;
};
FIELDS(IntroCharacter, Component, Dust)

// --- Leaving the intro

class Intro_Skip : public Component {
public:
    void OnClick() {
        if (DatabaseChecker::HasStoppedConnecting()) return;  // the connection is lost: the intro goes on
        isFromGameSettings = true;
        LeaveIntro();
        Skip::SaveScene();
    }
};
FIELDS(Intro_Skip, Component)
CALLS(Intro_Skip, OnClick)

class Introduction : public Component {
public:
    void End() { LeaveIntro(); }  // called when the clip is over
    // Hides the figures' own shadows: the clip has some that stay on the ground in a leap.
    void OnFirstFrame() override {
        for (auto& figure : node->GetAllInChildren<SkeletonAnimation>(true))
            if (SkeletonState* state = figure->State())
                if (int shadow = state->data->FindSlot("shadow"); shadow >= 0) state->SetSlotColor(shadow, Clear);
    }
    void OnFrame() override {
        if (!Input::BackPressed()) return;
        constexpr const char* question = "DynamicYesNoConfirmationPanel";
        if (UIScreenManager::Instance()->IsVisible(question)) return UIScreenManager::Instance()->ForceHide(question);
        DynamicYesNoConfirmationScreen::AskToLeave();
    }
};
FIELDS(Introduction, Component)
CALLS(Introduction, End)
