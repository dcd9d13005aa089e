#include "game/multiplayer/pools/PhotonObjectPool.h"
#include "tests/World.h"

TEST(ObjectPool, WhoLeavesMakesRoomForTheNextOfTheSameKind) {
    auto before = std::exchange(RoomClient::Game().make, [](const std::string& name) { return Node::Create(name); });
    PhotonObjectPool pool;
    auto make = [&](const char* pattern) { return pool.Instantiate(pattern, {1, 2, 0}, {}, {}); };
    Ref<Node> first = make("PlayerMaleBossRaid"), second = make("PlayerMaleBossRaid"), monster = make("Demon");
    EXPECT_EQ(first->name, "OtherPlayerMaleBossRaid");
    EXPECT_NE(first, second);
    pool.Destroy(second);
    pool.Destroy(monster);
    EXPECT_FALSE(second->IsActiveIgnoringParents());
    EXPECT_NE(make("PlayerFemaleBossRaid"), second);
    EXPECT_EQ(make("PlayerMaleBossRaid"), second);
    Loop::Run(1);
    EXPECT_FALSE(monster);
    RoomClient::Game().make = before;
}
