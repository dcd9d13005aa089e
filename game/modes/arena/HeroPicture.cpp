#include "game/modes/arena/HeroPicture.h"

#include "engine/skeleton/SkeletonAnimation.h"

Outfit PlainOutfit(int gender) {
    std::string sex = gender ? "female" : "male";
    return {.gender = gender,
            .weapon = "Training Sword",
            .shirt = sex + "BasicShirt",
            .shorts = sex + "BasicShort",
            .gloves = sex + "BasicGloves",
            .boots = sex + "BasicBoots"};
}

void ShowHero(Node& around, Outfit outfit) {
    outfit.title = "";  // there is no room above the head
    for (bool woman : {false, true}) {
        Ref<Node> figure = around.FindInTree(woman ? "Heroine" : "Hero");
        figure->SetActive(woman == bool(outfit.gender));
        if (woman == bool(outfit.gender)) outfit.Wear(figure->Get<SkeletonAnimation>());
    }
}
