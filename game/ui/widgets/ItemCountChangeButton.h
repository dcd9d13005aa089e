// A plus or minus button beside a number. While it is held down, it goes on by itself, faster and faster.
#pragma once
#include "engine/core/ClassInfo.h"
#include "engine/ui/Control.h"
#include "game/core/Game.h"

class ItemCountChangeButton : public Control {
public:
    struct Condition {
        int changeValue = 0;
        float interval = 0;             // seconds between two steps
        float conditionChangeTime = 0;  // after so many seconds of holding the button, the next condition is used
    };
    Ref<Text> targetText;
    Condition basicCondition;
    List<Condition> conditions;
    std::function<void(int)> CountChangeAction;
    std::function<void()> MaxCountOverAction;  // called when the player tries to go past the largest number

    void SetMaxMinCount(int max, int min) {
        maxCount = max;
        minCount = min;
    }
    void CancelClicking() { isClicking = false; }
    void ChangeCount();

    int HandledEvents() const override { return Down | Up; }
    void OnDown(Pointer&) override;
    void OnUp(Pointer&) override { isClicking = false; }
    int minCount = 1, maxCount = 0;

private:
    Task CheckTime();
    Condition condition;
    int curCondition = 0;
    bool isClicking = false;
    float time = 0, deltaTime = 0;
};
