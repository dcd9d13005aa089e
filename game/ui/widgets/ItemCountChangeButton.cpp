#include "game/ui/widgets/ItemCountChangeButton.h"

#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"

using Condition = ItemCountChangeButton::Condition;
RECORD(Condition, changeValue, interval, conditionChangeTime)
FIELDS(ItemCountChangeButton, Control, targetText, basicCondition, conditions, minCount, maxCount)

void ItemCountChangeButton::OnDown(Pointer&) {
    isClicking = true;
    SoundManager::PlaySFX("ButtonTap");
    time = deltaTime = 0;
    curCondition = 0;
    condition = basicCondition;
    ChangeCount();
    StopTasks("CheckTime");
    StartTask(CheckTime());
}

void ItemCountChangeButton::ChangeCount() {
    if (minCount >= maxCount) return;
    int current = std::atoi(targetText->text.c_str()), next = current + condition.changeValue;
    if (current == maxCount && next > maxCount) {
        isClicking = false;
        if (MaxCountOverAction) MaxCountOverAction();
        return;
    }
    if (current == minCount && next < minCount)
        next = maxCount;  // down from the smallest: the largest
    else
        next = std::clamp(next, minCount, maxCount);
    targetText->text = std::to_string(next);
    if (CountChangeAction) CountChangeAction(next);
}

Task ItemCountChangeButton::CheckTime() {
    while (isClicking) {
        deltaTime += Time::delta;  // since the last step
        time += Time::delta;       // since the button went down
        if (deltaTime > condition.interval) {
            ChangeCount();
            deltaTime = 0;
        }
        if (time > condition.conditionChangeTime && curCondition < conditions.Count()) {
            condition = conditions[curCondition];
            curCondition++;
        }
        co_await NextFrame();
    }
}
