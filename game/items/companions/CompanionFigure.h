// A companion on a panel: its figure, the sign of its class, and its numbers in words.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/items/companions/PetItem.h"

struct CompanionFigure {
    // Looks as in the village, unless there is an object of its own, "Hearth FoxInventory". Without a name it goes.
    static Ref<SkeletonAnimation> Show(Node& spawner, const std::string& petName,
                                       const char* templateSuffix = "Inventory");
    static Sprite ClassIcon(const std::string& petType);
    static std::string ClassName(const std::string& petType);
    static std::string SkillText(const std::string& petName);
    static std::string StrengthenText(const PetItem& pet);  // "+3", "Max"; not at all: ""
    static void ShowStars(const List<Ref<Node>>& stars, int grade);

    struct Line {
        std::string name, value;
    };
    static List<Line> Numbers(const PetItem& pet);  // with all that it wears and has learnt
};
