#include "game/events/older/Games.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"

FIELDS(RulletGame, Component, RulletSlotList, buttonGroup)
CALLS(RulletGame, RulletStart)
FIELDS(EventRoulette, Component, wheel, rollingButton, initSpeed, brakeSpeed)
CALLS(EventRoulette, Roll)
FIELDS(LadderRidingView, Component, DescriptionText, CautionText, Select_Tab_Group, Reword_Tab_Group, Col_Parent,
       Col_Line)
CALLS(LadderRidingView, SetColLine)

static Sprite Gem() { return Sprites::Find("currencybundle", "Gem"); }

// --- Lamps

void RulletGame::OnFirstFrame() {
    for (Node* slot : RulletSlotList->Children()) slot->Child(1)->Child(0)->Get<Image>()->sprite = Gem();
}
void RulletGame::buttonSetup(bool bButton) {
    for (auto& button : buttonGroup) button->interactable = bButton;
}
Task RulletGame::RulletSpeedAcceleration() {
    constexpr int rounds = 6;
    constexpr float shortest = .05f, faster = .9f;
    buttonSetup(false);
    int slots = RulletSlotList->ChildCount();
    float delay = 1;
    for (int step = 0; step < rounds * slots; step++) {
        if (delay > shortest) delay *= faster;
        Ref<Node> lamp = RulletSlotList->Child(step % slots)->Child(0);
        lamp->SetActive(true);
        co_await Seconds(delay);
        lamp->SetActive(false);
    }
    buttonSetup(true);
}

// --- The wheel

void EventRoulette::Roll() {
    rolling = true;
    currentTime = 1;
    currentSpeed = initSpeed;
}
void EventRoulette::OnFrame() {
    rollingButton->interactable = !rolling;
    if (!rolling) return;
    currentTime -= Time::delta;
    if (currentTime <= 0) currentSpeed -= brakeSpeed * Time::delta;
    wheel->SetLocalRotation({0, 0, wheel->LocalRotation().z - currentSpeed * Time::delta});
    rolling = currentSpeed > 0;
}

// --- The ladder

void LadderRidingView::OnFirstFrame() {
    auto text = [](const char* title, const char* sign, const char* words) {
        return Format("{0}{1} : {2}", Localization::Localize(title), sign, Localization::Localize(words));
    };
    DescriptionText->text = text("Description", "", "A completed mission can be selected to ride the ladder.");
    CautionText->text = text("Caution", "!", "You cannot select unless the mission is completed.");
    for (Node* place : Reword_Tab_Group->Children()) place->Child(0)->Child(0)->Get<Image>()->sprite = Gem();
}

void LadderRidingView::SetColLine() {
    constexpr float startX = -33.64f;
    constexpr float startY = 43.5f;
    constexpr float wide = 16.5f;
    constexpr float high = 20;
    while (Col_Parent->ChildCount()) Col_Parent->Child(0)->DestroyNow();
    for (int h = 0; h < nAxisY; h++)
        for (int w = 0; w < nAxisX; w++) {
            bool isFree = w == 0 || !arLadder[w - 1][h];
            arLadder[w][h] = isFree && Random(0, 1);
            if (!arLadder[w][h]) continue;
            Ref<Node> rung = Col_Line->Copy(Col_Parent);
            rung->SetAnchoredPosition({startX + wide * float(w), startY - high * float(h)});
            rung->SetActive(true);
        }
}
