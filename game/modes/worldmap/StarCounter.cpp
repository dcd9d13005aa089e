#include "game/modes/worldmap/StarCounter.h"

#include "engine/ui/Graphics.h"
#include "game/core/state/Stage.h"
#include "game/ui/DynamicErrorScreen.h"

FIELDS(StarCounter, Component, StarCountText)
CALLS(StarCounter, StarRewordAction)

void StarCounter::OnFrame() {
    constexpr int starsOfAMap = 45, starsOfFirstHalf = 22;
    int stars = GameInformation::StageStarAcount;
    if (stars >= NextStageStarNumber) {
        rewordStarNumber = NextStageStarNumber;
        const bool isMapComplete = rewordStarNumber % starsOfAMap == 0;
        NextStageStarNumber += isMapComplete ? starsOfFirstHalf : starsOfAMap - starsOfFirstHalf;
    }
    StarCountText->text = std::to_string(stars) + " / " + std::to_string(NextStageStarNumber);
}

void StarCounter::StarRewordAction() { DynamicErrorScreen::Say("not_yet_available_text."); }
