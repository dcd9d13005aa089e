// An endless strip of six rewards: one that leaves it at one side comes in again at the other.
#include "engine/world/Shape.h"
#include "game/core/Game.h"

class WorldMapStartLootCollider : public Component {
public:
    Ref<Node> scrollContent;

    void OnTriggerEnter(Shape& other) override {
        const std::string& edge = other.node->name;
        if (edge == "rightCollider1" || edge == "rightCollider2") Turn(0, last, 1);
        if (edge == "leftCollider1" || edge == "leftCollider2") Turn(last, 0, -1);
    }

private:
    static constexpr int last = 5;
    void Turn(int from, int beside, float side) {
        constexpr float apart = 120;
        Ref<Node> cell = scrollContent->Child(from);
        Vec3 at = scrollContent->Child(beside)->LocalPosition();
        cell->SetLocalPosition({at.x + side * apart, at.y, at.z});
        cell->SetSiblingIndex(beside);
    }
};
FIELDS(WorldMapStartLootCollider, Component, scrollContent)
