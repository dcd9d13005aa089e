// A stage with two players. This game leads; the other player's is a bare client that says what games say to each
// other.
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/multiplayer/party/PartyManager.h"
#include "tests/Playing.h"

using namespace Hands;
using namespace GameInformation;

namespace {

struct Witness : Component, Networked {  // of one object in the other player's game
    Values state;
    bool fallen = false;
    int cleared = -1;
    void ReadStream(StreamReader& reader) override {
        state.clear();
        for (Value next = reader.Next(); next.index(); next = reader.Next()) state.push_back(next);
    }
    void UpdateMonsterDying(int, float) { fallen = true; }
    void PartyStageClear(int stage, int) { cleared = stage; }
};
FIELDS(Witness, Component)
OWNER_CALLS(Witness, UpdateMonsterDying, PartyStageClear)

}  // namespace

struct StageTogether : Playing {
    RoomClient other;
    int pollOther = 0;
    std::map<int, Ref<NetworkView>> monsters;
    Ref<Witness> character;

    void SetUp() override {
        Playing::SetUp();
        pollOther = Loop::On(Loop::Phase::Deliver, [this] { other.Poll(); });
        other.SetServer(GameSettings::Get("server.rooms"));
        other.SetLocalName("Bramble");
        other.make = sandbox::MakeBare<Witness>;
        other.onShown = [this](NetworkView& view, const std::string& pattern) {
            if (pattern.starts_with("Player"))
                character = view.node->Get<Witness>();
            else if (!view.owner)
                monsters[view.id] = &view;
        };
    }
    void TearDown() override {
        Loop::Off(pollOther);
        Here::room.clear();
        PartyLink::partyState = PartyState::NONE;
        Playing::TearDown();
    }
    static void Join(RoomClient& client) {
        client.Connect("0.1");
        WaitFor("the lobby", [&] { return client.GetState() == RoomClient::State::Lobby; });
        client.JoinOrCreate(Here::room, {});
        WaitFor("the party's room", [&] { return client.GetRoom() != nullptr; });
    }
};

TEST_F(StageTogether, AGuestsBlowsCountAndBothSeeTheEnd) {
    Play();
    Here::room = "7_stage_1";
    PartyManager::Instance().EmitCreate("Foxes", 0, 0, "", 5);
    WaitFor("the party", [] { return PartyLink::partyState == PartyState::MASTER; });
    StageAvailable = 0;
    ChangeToScene(EToScene::FOREST);
    RoomClient::Game().Disconnect();
    Scenes::Load("LoadingScreen");
    WaitForScene("Forest");
    WaitFor("the party's room", [] { return !Here::Waiting(); });
    Join(other);
    WaitFor("the character and its monsters", [&] { return character && !monsters.empty(); });
    CurHp = MaxHp = 1e6;
    int all = monsterNeedTokill, fallen = 0;
    EXPECT_GT(all, 1);
    for (int i = 0; i < 3000 && monsterNeedTokill > 0; i++) {
        for (auto& [id, monster] : monsters)
            if (monster && !monster->node->Get<Witness>()->fallen && i % 20 == 0)
                other.Call(monster, "EnemyTakeDamage", RoomTarget::Master, {1e7, 2, 0, id});
        Loop::Step();
        for (auto& [id, monster] : monsters)
            fallen += monster && std::exchange(monster->node->Get<Witness>()->fallen, false);
    }
    EXPECT_EQ(monsterNeedTokill, 0);
    EXPECT_GE(fallen, all);
    WaitFor("the other's game to hear of the clear", [&] { return character->cleared == StageAvailable; });
    EXPECT_TRUE(GeneratorParent::forestGenerator->isIncreaseExp);
}
