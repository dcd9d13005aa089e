// What shines on a figure: its aura, the title above its head, the glow of strong weapons and armour.
#pragma once
#include "game/core/Game.h"

// An aura or a title: a node of its own below the figure that wears it. The settings can hide all auras and all titles.
class FigureLight : public Component {
public:
    enum Kind { Aura, Title } kind = Aura;
    static void Wear(Ref<SkeletonAnimation> figure, Kind kind, const std::string& name);  // an empty name takes it off
    static void ApplyVisibilitySettings();  // shows or hides all auras and titles, as the settings say

    void OnFrame() override;  // follows the figure's direction and drawing order
};

struct Glow {
    enum Place { Weapon, Shirt, Boots };
    // An empty name ends the glow.
    static void Wear(Ref<SkeletonAnimation> figure, Place place, std::string_view pieceName);
};
