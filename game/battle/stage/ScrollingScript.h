// The ground and its backdrop: five rows of five tiles, from far to near. In an ordinary stage they have no end.
#pragma once
#include "game/core/Game.h"

class ScrollingScript : public Component {
public:
    struct Rows {  // of tiles, from left to right
        List<Ref<Node>> BackLayer, ThirdLayer, SecondLayer, FirstLayer, FrontLayer;
        struct Area {
            Ref<Node> node;
            int number;
        };
        List<Area> DetectLayerNumber;  // the areas add themselves, see `MapNumberObject`
    } layer;
    float value = 31;  // how wide a tile is
    // The scene's rows. Each row's first child holds five figures that move along with the tiles; its other children
    // are the tiles.
    Ref<Node> BackLayer, ThirdLayer, SecondLayer, FirstLayer, FrontLayer;

    static Ref<ScrollingScript> Instance() { return instance; }
    static void DisableAreaTriggers();  // after a fight: areas no longer report who is in them
    void OnCreated() override;
    void OnFrame() override;

private:
    void Roll(bool toTheRight);
    static inline Ref<ScrollingScript> instance;
};
