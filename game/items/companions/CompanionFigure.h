// What panels show of a companion: its figure, its class, and its values as texts.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/items/companions/PetItem.h"

struct CompanionFigure {
    // Shows the companion as in the village, or as its own template says, such as "Hearth FoxInventory". An empty name
    // removes the figure.
    static Ref<SkeletonAnimation> Show(Node& spawner, const std::string& petName,
                                       const char* templateSuffix = "Inventory");
    static Sprite ClassIcon(const std::string& petType);
    static std::string ClassName(const std::string& petType);
    static std::string SkillText(const std::string& petName);
    static std::string StrengthenLevelText(const PetItem& pet);  // "+3", or "Max"; "" if it was never strengthened
    static void ShowStars(const List<Ref<Node>>& stars, int grade);

    struct Line {
        std::string name, value;
    };
    static List<Line> Numbers(const PetItem& pet);  // its values, with accessories, raised stats and runes
};
