// The intro: a monster strikes the player's character down, and a guardian gives her last strength for it.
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

// A sheet of pictures, shown with its object. The last five are never seen.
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
            for (int i = 0; i < unseen; i++) sprites.Add(sprites.back());  // here all are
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

struct Deed {
    float from, to;
    const char *man, *woman = man;
    float mansPace = 1, womansPace = 1;
};
constexpr Deed deeds[] = {{0, 5.7, "[Story] Running"},
                          {5.7, 6.2, "[Story] Running Break"},
                          {6.2, 9, "[Storyl] crouch idle", "[Storyl] crouch"},
                          {9, 10.6, "[Storyl] crouch idle2", "[Storyl] crouch"},
                          {10.6, 22, "[Story] Idle1"},
                          {24.68, 28.4, "[Story] Walking Backwards"},
                          {28.4, 31.6, "[Story] Idle1"},
                          {32.1, 32.5, "[Story] Running"},
                          {32.5, 33.8, "[Story] Jumping Slash Skill", "[Story] Jumping Slash Skill", 1.15, 1.5},
                          {33.8, 42, "[Story] Knocked out"},
                          {45.7, 49.8, "[Story] Breathing3"},
                          {49.8, 50.5, "[Story] Knocked out"},
                          {195.75, 220, "[Story] Being Healed", "[Story] Being Healed2"}};

class IntroCharacter : public Component {
public:
    Ref<Node> Dust;
    void OnFirstFrame() override {
        for (Node* model : node->Children()) model->SetActive(model->SiblingIndex() == CharacterPlayer);
        body = node->Child(CharacterPlayer)->Get<SkeletonAnimation>();
        Outfit::Own().Wear(body);
    }
    void OnFrame() override {
        constexpr float gone = 205.405, dusty = 34.18851, clear = 35.43;
        constexpr float fall = 33.8, fallAgain = 49.8, healed = 195.75;
        time += Time::delta;
        bool man = CharacterPlayer == 0;
        for (auto& deed : deeds)
            if (time >= deed.from && time < deed.to) {
                body->timeScale = man ? deed.mansPace : deed.womansPace;
                body->loop = deed.from != fall && deed.from != fallAgain && deed.from != healed;
                body->SetAnimationName(man ? deed.man : deed.woman);
            }
        Dust->SetActive(time >= dusty && time < clear);
        if (time >= gone) body->node->SetActive(false);
    }

private:
    Ref<SkeletonAnimation> body;
    float time = 0;
};
FIELDS(IntroCharacter, Component, Dust)

// --- The guardian, and who is driven away

class IntroGuardianAnimation : public Component {
public:
    Ref<SkeletonAnimation> Skill_anim, Disapper_anim, Monster;
    Ref<Node> Dust;
    void OnFirstFrame() override { body = node->Get<SkeletonAnimation>(), body->color.a = 0; }
    void OnFrame() override;
    void IntroSetAnimation(const std::string& aniName);
    void GuadianSkillEffect(float x);

private:
    void MoveMonster();
    Ref<SkeletonAnimation> body;
    float time = 0, begun = 0;
    std::size_t next = 0, nextOfMonster = 0;
    bool hasGiven = false;
};
FIELDS(IntroGuardianAnimation, Component, Skill_anim, Disapper_anim, Monster, Dust)

void IntroGuardianAnimation::IntroSetAnimation(const std::string& aniName) {
    begun = time;
    body->loop = aniName == "Idle" || (aniName == "Walking" && time >= 21.7f);
    body->timeScale = 1;
    body->SetAnimationName(aniName);
    bool summons = aniName == "Skill Cast New", strikes = aniName == "Run" && time >= 110;
    if (!summons && !strikes) return;
    Skill_anim->node->SetActive(true);
    Skill_anim->timeScale = summons ? .8f : 1;
    Skill_anim->SetAnimationName(summons ? "Sword Summon" : "Sword Skill_attack");
}

// Light where somebody goes, or is given strength.
void IntroGuardianAnimation::GuadianSkillEffect(float x) {
    Disapper_anim->node->SetAnchoredPosition({x, Disapper_anim->node->AnchoredPosition().y});
    Disapper_anim->node->SetActive(true);
    Disapper_anim->SetAnimationName(""), Disapper_anim->SetAnimationName("animation");
}

void IntroGuardianAnimation::MoveMonster() {
    static constexpr std::pair<float, const char*> deeds[] = {{33.2, "Attack1"}, {49.7, "Hit1"},  {108, "Attack2"},
                                                              {118.9, "Hit1"},   {126.2, "Hit1"}, {138.1, "Stun"}};
    constexpr float goes = 150.5;
    if (!Monster->node->ActiveSelf()) return;
    if (time >= goes) {
        GuadianSkillEffect(Monster->node->AnchoredPosition().x);
        return Monster->node->SetActive(false);
    }
    if (nextOfMonster < std::size(deeds) && time >= deeds[nextOfMonster].first) {
        Monster->loop = false;
        Monster->SetAnimationName(deeds[nextOfMonster++].second);
    } else if (!Monster->Plays("Idle") && Monster->Ended())
        Monster->loop = true, Monster->SetAnimationName("Idle");
}

void IntroGuardianAnimation::OnFrame() {
    static constexpr std::pair<float, const char*> deeds[] = {
        {48.5, "Walking"}, {53, "Idle"},  {112.4, "Skill Cast New"}, {114.4, "Run"}, {118.2, "Hit-cinematic"},
        {118.9, "Hit3"},   {126, "Idle"}, {164.6, "Receiving"},      {178, "Idle"},  {207.5, "Dying"}};
    constexpr float turns = 160.5, gives = 196.7732, dies = 3;
    time += Time::delta;
    MoveMonster();
    body->flipX = time < turns;
    if (time >= gives && !std::exchange(hasGiven, true)) GuadianSkillEffect(-180);
    if (Disapper_anim->node->ActiveSelf() && Disapper_anim->Ended()) Disapper_anim->node->SetActive(false);
    if (next < std::size(deeds) && time >= deeds[next].first) {
        body->color.a = 1;
        IntroSetAnimation(deeds[next++].second);
    }
    float since = time - begun;
    if (Skill_anim->node->ActiveSelf() && Skill_anim->Plays("Sword Skill_attack") && Skill_anim->Ended())
        Skill_anim->node->SetActive(false);
    if (Skill_anim->Plays("Sword Summon") && since >= 1.2f) Skill_anim->timeScale = 1;
    Dust->SetActive(body->Plays("Hit-cinematic") ? since >= .4f : body->Plays("Hit3") && since < 1.1f);
    if (body->Plays("Hit3") && since >= 1.1f) body->timeScale = 0;  // holds its pose
    if (body->Plays("Receiving") && since >= 1) body->timeScale = .5f;
    if (!body->Plays("Dying") || since < dies) return;
    LeaveIntro();
    SetEnabled(false);
}

// --- Ways out

class Intro_Skip : public Component {
public:
    void OnClick() {
        if (DatabaseChecker::Stops()) return;  // the intro goes on
        isFromGameSettings = true;
        LeaveIntro();
        Skip::SaveScene();
    }
};
FIELDS(Intro_Skip, Component)
CALLS(Intro_Skip, OnClick)

class Introduction : public Component {
public:
    void OnFrame() override {
        if (!Input::BackPressed()) return;
        constexpr const char* question = "DynamicYesNoConfirmationPanel";
        if (UIScreenManager::Instance()->IsVisible(question)) return UIScreenManager::Instance()->ForceHide(question);
        DynamicYesNoConfirmationScreen::AskToLeave();
    }
};
FIELDS(Introduction, Component)
