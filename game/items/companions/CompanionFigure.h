// What panels show of a companion: its figure, its class, and its values as texts.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/items/companions/PetItem.h"

struct CompanionFigure {
    // Shows a companion's figure in `spawner`, as a copy of the template whose name is `petName` with `templateSuffix`,
    // such as "Hearth FoxInventory". An empty name removes the figure. Returns an empty Ref if there is no such
    // template.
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
    static constexpr int basicCritDamage = 125;     // in percent; panels show it together with `PetItem::CritDamage`
    static List<Line> Numbers(const PetItem& pet);  // the companion's stats, with accessories, raised stats and runes
};
