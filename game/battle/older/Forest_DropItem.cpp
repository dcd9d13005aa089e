// A coin that was dropped flies off, on one of five paths to the left or right.
#include "engine/world/ClipPlayer.h"
#include "game/battle/rules/Chance.h"
#include "game/core/Game.h"

class Forest_DropItem : public Component {
public:
    Ref<Node> goldPos;           // the place that coins fly to
    bool isStartGoldUp = false;  // it has landed and may be picked up

    void OnFirstFrame() override {
        goldPos = Node::FindActive("GoldEndPoint");
        MoveCoin();
    }
    void MoveCoin() { StartTask(StartToMove()); }

private:
    Task StartToMove() {
        constexpr int ways = 5;
        float side = Chance::RandomInt(0, 1) ? -1.f : 1.f;
        node->Parent()->SetLocalScale({side, 1, 1});
        node->Get<ClipPlayer>()->Play("GoldMove" + std::to_string(Chance::RandomInt(1, ways)));
        co_await Seconds(2);
        isStartGoldUp = true;
    }
};
FIELDS(Forest_DropItem, Component, isStartGoldUp)
CALLS(Forest_DropItem, MoveCoin)
