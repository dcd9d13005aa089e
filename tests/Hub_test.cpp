// The village with others in it.
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/multiplayer/PhotonNetworkMovement.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"
#include "tests/World.h"

using namespace Hands;

struct Hub : World {
    RoomClient other;  // somebody else's game, as the room service sees it
    int pollOther = 0;
    void SetUp() override {
        World::SetUp();
        SignInAsGuest();
        MakeCharacter("Marigold");
        WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
        pollOther = Loop::On(Loop::Phase::Deliver, [this] { other.Poll(); });
        other.SetServer(GameSettings::Get("server.rooms"));
        other.SetLocalName("Bramble");
        other.Connect("0.1");
        WaitFor("the lobby", [&] { return other.GetState() == RoomClient::State::Lobby; });
    }
    void TearDown() override {
        Loop::Off(pollOther);
        World::TearDown();
    }
    void Join() {
        other.JoinOrCreate(RoomClient::Game().GetRoom()->name, {});
        WaitFor("the room", [&] { return other.GetRoom() != nullptr; });
    }
};

TEST_F(Hub, TheGatheringPlaceIsAnnouncedOnceAtLevelTen) {
    auto appear = [](int level) {
        GameInformation::PlayerLevel = level;
        Node::FindComponent<PlayerSpawner_Photon>()->SpawnMultiplayer();
        Loop::Run(2);
        return UIScreenManager::Instance()->IsVisible("DynamicErrorPanel");
    };
    EXPECT_FALSE(appear(9));
    EXPECT_TRUE(appear(10));
    Tap("OkayButton");
    EXPECT_FALSE(appear(11));
}

TEST_F(Hub, ThePlayerIsSeenAgainAfterComingBack) {
    WWWUtility::ReturnToCharacterScreen();  // the server was given up
    WaitForScene("CharacterSelect");
    WaitForCharacters();
    Tap("StartButton");
    WaitForScene("Lobby");
    WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    Ref<Node> seen;
    other.onShown = [&](NetworkView& view, const std::string&) {
        if (!view.IsMine()) seen = view.node;
    };
    Join();
    WaitFor("the character in the other's game", [&] { return bool(seen); });
    Input::Press("Right", 60);
    WaitFor("the walk to be seen",
            [&] { return std::fabs(seen->Position().x - Node::FindTagged("Player")->Position().x) < .3f; });
}

TEST_F(Hub, PlayersWalkAndSeeEachOther) {
    Ref<Node> seen;  // the own character in the other's game
    other.onShown = [&](NetworkView& view, const std::string&) {
        if (!view.IsMine()) seen = view.node;
    };
    Join();
    WaitFor("the character in the other's game", [&] { return bool(seen); });
    EXPECT_EQ(seen->GetInChildren<Text>(true)->text, "Marigold");

    Ref<Node> own = Node::FindTagged("Player");
    float before = own->Position().x;
    Input::Press("Right", 60);
    EXPECT_GT(own->Position().x, before + 2);
    WaitFor("the walk to be seen", [&] { return std::fabs(seen->Position().x - own->Position().x) < .3f; });

    other.Instantiate("PlayerMaleLobby", {12, -2.7f, 0});
    auto isHere = [] {  // in this game; the list also holds what the other's game, in this process too, shows
        for (auto& [actor, node] : GameInformation::PlayerGameObjectList)
            if (node->Get<PhotonNetworkMovement>()->playerName == "Bramble") return true;
        return false;
    };
    WaitFor("the other", isHere);
    other.Leave();
    WaitFor("the other to be gone", [&] { return !isHere(); });
}

TEST_F(Hub, ThePortalLeadsToTheWorldMapOnceAWeaponIsWorn) {
    Ref<Node> own = Node::FindTagged("Player");
    auto& weapon = EquipmentDataHandlerVer2::Instance().weaponSlot.equipSlotStatus;
    auto before = std::exchange(weapon, EquipmentSlotData::SlotStatus::EMPTY);
    own->SetPosition({31.5f, -2.7f, 0});
    Input::Press("Right", 60);
    EXPECT_EQ(Message(), "You can't go to the world map with no weapon equipped!");
    Tap("OkayButton");
    weapon = EquipmentSlotData::SlotStatus::EQUIPPED;
    Input::Press("Left", 60);
    Input::Press("Right", 60);
    WaitForScene("WorldMap");
    weapon = before;
}

TEST_F(Hub, SettingsAreKeptAndThePlayerComesBackWithAnotherCharacter) {
    Tap("settingsButton");
    Tap("Partyinvite");
    Tap("Potions");
    Tap("254");
    Settings::Save();
    Settings::Reload();  // as after a restart
    PlayerSaveData::playerSaveData = {};
    PlayerSaveData::Load();
    EXPECT_TRUE(PlayerSaveData::playerSaveData.PartyNoApply);
    EXPECT_EQ(Settings::GetInt("GameInformation.potHp"), 254);

    Tap("Account");
    Tap("Characters");
    WaitForScene("CharacterSelect");
    EXPECT_EQ(Node::FindActive("characterName")->Get<Text>()->text, "Marigold");
    EXPECT_TRUE(Node::FindActive("Stats")) << "the character's stats are known now";
    Tap("/UiRoot/Right");
    MakeCharacter("Rowan");
    WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    EXPECT_EQ(GameInformation::FinalUsername, "Rowan");

    Tap("settingsButton");
    Tap("Account");
    Tap("LogOut");
    WaitForScene("TitleScreenVersion2");
    SignInAsGuest();
    EXPECT_EQ(Scenes::Active(), "CharacterSelect");
}

TEST_F(Hub, EveryButtonOpensOrTellsAndTheBackKeyAsks) {
    for (const char* button : {"Shop", "Skills", "Bag", "settingsButton"}) {
        Tap(button);
        Loop::Run(20);
        if (Node::FindActive("OkayButton")) Tap("OkayButton");
        UIScreenManager::Instance()->AllBack();
        Loop::Run(20);
    }
    Input::Press("Escape");
    Tap("NoButton");
    Loop::Run(30);
    EXPECT_FALSE(Loop::HasQuit());
}
