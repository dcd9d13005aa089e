#include "game/modes/arena/HeroPicture.h"

#include "engine/skeleton/SkeletonAnimation.h"

void ShowHero(Node& around, Outfit outfit) {
    outfit.title = "";  // there is no room above the head
    for (bool woman : {false, true}) {
        Ref<Node> figure = around.FindInTree(woman ? "Heroine" : "Hero");
        figure->SetActive(woman == bool(outfit.gender));
        if (woman == bool(outfit.gender)) outfit.Wear(figure->Get<SkeletonAnimation>());
    }
}
