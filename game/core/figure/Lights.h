// What shines about a figure: its aura, the title above its head, the glow of strong pieces.
#pragma once
#include "game/core/Game.h"

// A figure of its own below the one that it belongs to; the player may have hidden all of its kind.
class FigureLight : public Component {
public:
    enum Kind { Aura, Title } kind = Aura;
    static void Wear(Ref<SkeletonAnimation> figure, Kind kind, const std::string& name);  // none: takes it off
    static void ApplyVisibilitySettings();                                                // as the settings say now

    void OnFrame() override;  // looks and stands as its figure does
};

struct Glow {
    enum Place { Weapon, Shirt, Boots };
    static void Wear(Ref<SkeletonAnimation> figure, Place place, std::string_view pieceName);  // none: it goes out
};
