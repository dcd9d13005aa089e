// Parts of older lists and books of companions. No panel uses them any more.
#pragma once
#include "engine/core/ClassInfo.h"
#include "engine/ui/Controls.h"
#include "engine/ui/ScrollView.h"
#include "game/core/Game.h"

class CompanionRelocator : public Component {  // a button that leads to a stage
public:
    int stageAvail = 0;  // the stage's number, from 0
    void OnGoButtonClick();
};

class ColliderScroll : public Component {  // puts a widget that enters it behind the last one of the list
public:
    Ref<Node> lastElement;
    void OnTriggerEnter(Shape& other) override;
};

class CompanionCollectionScrollv2 : public Component {  // glides from page to page
public:
    Ref<Node> leftLerpObject;  // stands where the next page's left end is
    Ref<Button> prevButton, nextButton;
    float decelerationRate = 5;

    void NextScreen();
    void PreviousScreen();
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    void FinishPageScroll();
    Ref<ScrollView> view;
    Vec2 target;
    bool isScrollingToPage = false;
};
