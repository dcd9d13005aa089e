// A shade behind a mission's result: a tap on it leads straight back to the map.
#include "engine/ui/Control.h"
#include "game/core/Game.h"

class Mission_Background : public Component {
public:
    Ref<Node> dimBackground;
    void OnClick() {
        if (node == dimBackground) Scenes::Load("WorldMap");
    }
};
FIELDS(Mission_Background, Component, dimBackground)
CALLS(Mission_Background, OnClick)
