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
        List<Area> DetectLayerNumber;  // each tells of itself
    } layer;
    float value = 31;  // how wide a tile is
    // Of the scene: each holds an object with five figures that go along with the tiles, then the tiles.
    Ref<Node> BackLayer, ThirdLayer, SecondLayer, FirstLayer, FrontLayer;

    static Ref<ScrollingScript> Instance() { return instance; }
    static void DisableAreas();  // the fight is over: nobody is anywhere any more
    void OnCreated() override;
    void OnFrame() override;

private:
    void Roll(bool toTheRight);
    static inline Ref<ScrollingScript> instance;
};
