// The village with another player in it.
#include "engine/net/events/EventClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/SceneView.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Look.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/Greetings.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/Portal.h"
#include "game/flow/settings/SettingsScreen.h"
#include "game/items/Thing.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Players.h"
#include "tests/ScopedChanges.h"
#include "tests/World.h"

using namespace GameInformation;
using namespace Hands;

struct Hub : World {
    RoomClient other;  // another player's connection to the room service
    int pollOther = 0;
    void SetUp() override {
        World::SetUp();
        SignInAsGuest();
        MakeCharacter("Marigold");
        WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
        pollOther = Loop::On(Loop::Phase::Receive, [this] { other.Poll(); });
        other.SetServer(GameSettings::Get("server.rooms"));
        other.SetLocalName("Bramble");
        other.make = RoomClient::Game().make;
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
        Ways::To("Lobby");
        WaitForScene("LoadingScreen");
        WaitForScene("Lobby");
        WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
        Loop::Run(60);
        return UIScreenManager::Instance()->IsVisible("DynamicErrorPanel");
    };
    Greetings::isEnabled = true;
    EXPECT_FALSE(appear(9));
    EXPECT_TRUE(appear(10));
    Tap("OkayButton");
    EXPECT_FALSE(appear(11));
    Greetings::isEnabled = false;
}

TEST_F(Hub, TheCompanionWalksAlongAndOthersSeeIt) {
    Ref<Node> seen;
    other.onInstantiated = [&](NetworkView& view, const std::string& pattern) {
        if (!view.IsMine() && pattern == "Hearth FoxLobby") seen = view.node;
    };
    Join();
    WaitFor("the companion in the other's game", [&] { return bool(seen); });
    ASSERT_EQ(LobbyGenerator::instance->petLobbyEquipped.size(), 1u);
    Ref<Node> pet = LobbyGenerator::instance->petLobbyEquipped[0], own = Node::FindTagged("Player");
    EXPECT_EQ(pet->name, "GdHearth FoxLobby(Clone)");
    auto distance = [&] { return std::fabs(pet->Position().x - own->Position().x); };
    WaitFor("the companion beside the player", [&] { return distance() > 2 && distance() < 4.7f; });
    Input::Press("Right", 120);
    WaitFor("the companion to follow", [&] { return distance() < 4.7f; });
    WaitFor("the others to see it", [&] { return std::fabs(seen->Position().x - pet->Position().x) < .5f; });

    const Values nameInData{std::string("Storm Heron")};  // as older versions of this game tell it
    for (auto id : {other.Instantiate("Storm HeronLobby", {})->Get<NetworkView>()->id,
                    other.Instantiate("CompanionLobby", {}, {}, nameInData)->Get<NetworkView>()->id}) {
        WaitFor("the other's companion", [&] { return bool(RoomClient::Game().FindView(id)); });
        Ref<Node> others = RoomClient::Game().FindView(id)->node;
        EXPECT_EQ(others->name, "MdStorm HeronLobby(Clone)");
        EXPECT_EQ(others->GetInChildren<SkeletonAnimation>()->skeleton, "Storm HeronLobby");
    }
}

TEST_F(Hub, ThePlayerIsSeenAgainAfterComingBack) {
    WWWUtility::ReturnToCharacterScreen();  // as when the server does not answer any more
    WaitForScene("CharacterSelect");
    WaitForCharacterSelect();
    TapOverSlowLine("StartButton");
    WaitForScene("Lobby");
    WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    Ref<Node> seen;
    other.onInstantiated = [&](NetworkView& view, const std::string& pattern) {
        if (!view.IsMine() && pattern == "PlayerMaleLobby") seen = view.node;
    };
    Join();
    WaitFor("the character in the other's game", [&] { return bool(seen); });
    Input::Press("Right", 60);
    WaitFor("the walk to be seen",
            [&] { return std::fabs(seen->Position().x - Node::FindTagged("Player")->Position().x) < .3f; });

    GameInformation::SetSwordAtlasName("Pickaxe");  // as in the mine, where characters hold a pickaxe
    Ways::To("Lobby");
    WaitForScene("LoadingScreen");
    WaitForScene("Lobby");
    WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    EXPECT_EQ(GameInformation::SwordAtlasName(), EquipmentDataHandlerVer2::Instance().weaponSlot.Worn().Name());
}

TEST_F(Hub, PlayersWalkAndSeeEachOther) {
    Ref<Node> seen;  // this player's character in the other player's game
    other.onInstantiated = [&](NetworkView& view, const std::string& pattern) {
        if (!view.IsMine() && pattern == "PlayerMaleLobby") seen = view.node;
    };
    Join();
    WaitFor("the character in the other's game", [&] { return bool(seen); });
    EXPECT_EQ(seen->GetInChildren<Text>(true)->text, "Marigold");

    Ref<Node> own = Node::FindTagged("Player");
    float before = own->Position().x;
    Input::Press("Right", 60);
    EXPECT_GT(own->Position().x, before + 2);
    WaitFor("the walk to be seen", [&] { return std::fabs(seen->Position().x - own->Position().x) < .3f; });

    own->SetPosition(own->Position() + Vec3{15, 0, 0});  // as far as he walks while a line is interrupted
    Loop::Run(2 * 60);
    EXPECT_NEAR(seen->Position().x, own->Position().x, .3f) << "at walking pace it would take 3 s";

    other.Instantiate("PlayerMaleLobby", {12, -2.7f, 0});
    // `PlayerGameObjectList` holds the characters of both players' games, as both run in this process.
    auto isHere = [] {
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
    EXPECT_EQ(Message(), "Equip a weapon before you go on.");
    Tap("OkayButton");
    weapon = EquipmentSlotData::SlotStatus::EQUIPPED;
    Input::Press("Left", 60);
    Input::Press("Right", 60);
    WaitForScene("WorldMap");
    weapon = before;
    Tap("/UiRoot/WorldMapHUDPanel/Back");
    WaitForScene("Lobby");
}

TEST_F(Hub, ALineThatBreaksOnTheWayOutHoldsNobodyBack) {
    Portal::PartyCheckAndGoToWorld();
    RoomClient::Game().Disconnect();
    WaitForScene("WorldMap");
}

// Starts the game again: only what the phone has stored remains.
static void StartAgain() {
    Settings::Save();
    Settings::Reload();
    PlayerSaveData::playerSaveData = {};
    AutoHPPotionIsOn = AutoMPPotionIsOn = false;
    AutoHPPotionValue = AutoMPPotionValue = BackgroundMusic = SoundEffects = 0;
    EquipPotHp = EquipPotMp = 0;
    RoomClient::Game().Disconnect();
    Scenes::Load("TitleScreenVersion2");
    WaitForScene("TitleScreenVersion2");
    SignInAsGuest();
    Tap("StartButton");
    WaitForScene("Lobby");
    Loop::Run(60);
}

TEST_F(Hub, EverySettingIsFoundAgainAfterARestart) {
    constexpr const char *options[] = {"Partyinvite", "Titleinvite", "CompanionSkillCutin",
                                       "Aurainvite",  "Shadow1",     "PushMessage2"},
                         *potions[] = {"hpToggle", "mpToggle"};
    auto is = [](const char* name) { return Node::FindActive(name)->Get<Toggle>()->isOn; };
    // The panel over the village has bars with these names, too.
    const std::string drinkAt = "/UiRoot/SettingsPanel/Window/pages/PotionPage/";
    auto at = [](const std::string& name) { return Node::FindActive(name)->Get<Slider>()->value; };
    std::map<std::string, bool> before;
    Tap("settingsButton");
    // a tap on the middle of a bar sets it to one half
    Tap("bgmSlider");
    Tap("sfxSlider");
    for (auto option : options) {
        before[option] = is(option);
        Tap(option);
    }
    Tap("Potions");
    float unused = at(drinkAt + "hpSlider");
    Tap(drinkAt + "hpSlider");
    EXPECT_EQ(at(drinkAt + "hpSlider"), unused) << "nothing is drunk by itself yet";
    for (auto potion : potions) {
        before[potion] = is(potion);
        Tap(potion);
    }
    Tap(drinkAt + "hpSlider");
    Tap(drinkAt + "mpSlider");
    Tap("254");
    Tap("353");
    Tap("255");  // changes nothing: the chosen potion has to be deselected first
    Tap("CloseButton");
    StartAgain();

    Tap("settingsButton");
    WaitToSee("bgmSlider");
    for (auto option : options) EXPECT_NE(is(option), before[option]) << option;
    EXPECT_NEAR(at("bgmSlider"), .5f, .05f);
    EXPECT_NEAR(at("sfxSlider"), .5f, .05f);
    EXPECT_EQ(Node::FindActive("bgmPercentage")->Get<Text>()->text, "50%");
    Tap("Potions");
    for (auto potion : potions) EXPECT_NE(is(potion), before[potion]) << potion;
    EXPECT_NEAR(at(drinkAt + "hpSlider"), .5f, .05f);
    EXPECT_EQ(Node::FindActive("mpPercentage")->Get<Text>()->text, "45% MP");
    for (const char* potion : {"254", "353"})
        EXPECT_TRUE(Node::FindActive(potion)->Find("Chosen")->IsActiveIgnoringParents());
    EXPECT_FALSE(Node::FindActive("255")->Find("Chosen")->IsActiveIgnoringParents());
    EquipPotHp = 99999;  // a potion of an earlier build, which no longer exists
    Tap("255");
    EXPECT_TRUE(Node::FindActive("255")->Find("Chosen")->IsActiveIgnoringParents());
}

TEST_F(Hub, ThePlayerComesBackWithAnotherCharacter) {
    auto& drink = *EquipmentDataHandlerVer2::Instance().potionSlotOne.itemData;
    drink.SetCount(drink.itemCount - 3);
    int left = drink.itemCount;
    // Whether the server has sent the party's state. If it came later, it would overwrite the state that is set below.
    static bool isTold;
    isTold = false;
    WaitFor("the link", [this] { return servers.events.FindGuest("Marigold") != nullptr; });
    EventClient::Game().On("PARTY_DATA", [](auto&) { isTold = true; });
    EventClient::Game().Emit("PARTY_DATA", "{}");
    WaitFor("the party's state", [] { return isTold; });
    Tap("settingsButton");
    Tap("Account");
    PartyLink::partyState = PartyState::MEMBER;
    {
        ScopedValue count(PartyLink::memberCount, [] { return 2; });
        Tap("Characters");
        EXPECT_NE(Message().find("leave your party"), std::string::npos);
        Tap("NoButton");
        Loop::Run(20);
    }
    PartyLink::partyState = PartyState::NONE;
    Tap("Characters");
    Tap("YesButton");
    WaitForScene("CharacterSelect");
    EXPECT_EQ(Node::FindActive("characterName")->Get<Text>()->text, "Marigold");
    EXPECT_TRUE(Node::FindActive("Stats")) << "the character's stats are known now";
    Tap("StartButton");
    WaitForScene("Lobby");
    EXPECT_EQ(EquipmentDataHandlerVer2::Instance().potionSlotOne.itemData->itemCount, left);
    Loop::Run(30);
    Tap("settingsButton");
    Tap("Account");
    Tap("Characters");
    Tap("YesButton");
    WaitForScene("CharacterSelect");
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

TEST_F(Hub, TheAccountIsLinkedPaidAndDeleted) {
    Tap("settingsButton");
    Tap("Account");
    Tap("Wallet");
    WaitFor("the points", [] { return Node::FindActive("pesoValue")->Get<Text>()->text == "0 RP (0 PHP)"; });
    Tap("Account");
    Tap("Link");
    EXPECT_EQ(Message(), Localization::Localize("Google Play connection failed."));
    Tap("OkayButton");
    for (auto& [code, message] : std::map<int, std::string>{{-303, "Your account is already linked."},
                                                            {-300, "Something went wrong. Please try again."},
                                                            {1, "Your account is now linked!"}}) {
        servers.game.injectedFaults.push_back({.path = "ChangeAccount",
                                               .body = R"({"ChangeAccount": {"uuID": ")" +
                                                       GameInformation::userUniqueID + R"(", "retCode": )" +
                                                       std::to_string(code) + "}}"});
        CoroutineHandler::Instance()->RunCoroutine(SettingsScreen::AccountChangeLogin("ivy", "Ivy", "ivy@example.org"));
        EXPECT_EQ(Message(), Localization::Localize(message));
        EXPECT_EQ(GameInformation::loginType == LoginType::Google, code == 1);
        Tap("OkayButton");
        Loop::Run(20);
    }

    Tap("m_pInputField");
    Node::FindActive("m_pInputField")->Get<InputField>()->SetText("lantern 7");
    EXPECT_EQ(Node::FindActive("m_pInputField")->Get<InputField>()->text, "LANTERN 7");
    Tap("SendCoupon");
    EXPECT_EQ(Message(), Localization::Localize("Wrong Number.\\nPlease check number"));
    Tap("OkayButton");
    Loop::Run(20);

    Tap("DeleteAccount");
    Ref<InputField> field = Node::FindActive("m_inputField")->Get<InputField>();
    field->SetText("delete account");
    Tap("Ok");
    EXPECT_EQ(Message(), Localization::Localize("String is not same"));
    Tap("OkayButton");
    field->SetText(Account_Delete::AccountDeleteText());
    Tap("Ok");
    // The server deletes the account, but its answer is lost.
    servers.game.injectedFaults = {{"DeleteAccount", sandbox::Fault::CutShort}};
    Tap("YesButton");
    WaitFor("the end", [] { return Loop::HasQuit(); });
    EXPECT_TRUE(servers.store.All<sandbox::Account>().empty());
}

TEST_F(Hub, TheGuideLeadsThroughThePortal) {
    GameInformation::Tutorial_ID = 1;
    Node::FindActive("Portal SkeletonData")->Get<Portal>()->OnFirstFrame();
    GameInformation::Tutorial_ID = GameInformation::completedTutorialId;  // the portal keeps the value that it has read
    Node::FindTagged("Player")->SetPosition({31.5f, -2.7f, 0});
    auto& weapon = EquipmentDataHandlerVer2::Instance().weaponSlot.equipSlotStatus;
    auto before = std::exchange(weapon, EquipmentSlotData::SlotStatus::EMPTY);
    Input::Press("Right", 60);
    WaitForScene("WorldMap");
    weapon = before;
}

TEST_F(Hub, ATapInTheListOfChannelsLeadsToAnotherOne) {
    std::string before = RoomClient::Game().GetRoom()->name;
    UIScreenManager::Instance()->Show("ChannelSelectPanel");
    WaitToSee("Row2");
    Loop::Run(30);
    EXPECT_FALSE(Node::FindActive("Row0")->Get<Button>()->interactable) << "the player is there already";
    Tap("Row2");
    Tap("YesButton");
    WaitFor("the other channel", [&] {
        auto room = RoomClient::Game().GetRoom();
        return room && room->name != before;
    });
    EXPECT_EQ(RoomClient::Game().GetRoom()->name.back(), '3');
}

TEST_F(Hub, EveryButtonOpensOrTellsAndTheBackKeyAsks) {
    auto hud = UIScreenManager::Instance()->GetActiveScreen("LobbyHUDPanel");
    auto openMenu = [] {
        if (!Node::FindActive("hudContainer")) {
            Tap("showHUDToggle");
            Loop::Run(20);
        }
    };
    int tapped = 0;
    auto leaves = [](const std::string& name) {
        return name == "Adventure" || name == "Arena" || name == "Tower" || name.ends_with("Shade");
    };
    for (auto& button : hud->node->GetAllInChildren<Button>(true)) {
        bool ofHints = button->node->name.starts_with("Gro");  // growupButton has opened them in the menu's place
        if (!ofHints) openMenu();
        if (!button->node->Active() || !button->interactable || leaves(button->node->name)) continue;
        SCOPED_TRACE(button->node->name);
        if (!SceneView::IsTappable(*button->node)) Tap("showHUDToggle");  // closes the menu, which covers it
        Input::Tap(button->node);
        WaitForAnswers();
        for (const char* answer : {"OkayButton", "NoButton"})
            if (Node::FindActive(answer)) Tap(answer);
        UIScreenManager::Instance()->AllBack();
        WaitForAnswers();
        ASSERT_EQ(Scenes::Active(), "Lobby");
        tapped++;
    }
    EXPECT_GT(tapped, 30);
    openMenu();
    UIScreenManager::Instance()->Show("BossRaidRoomListPanel");
    UIScreenManager::Instance()->Show("BossRaidRewardInfoPanel");
    Loop::Run(20);
    for (const char* panel : {"BossRaidRewardInfoPanel", "BossRaidRoomListPanel"}) {
        EXPECT_TRUE(UIScreenManager::Instance()->IsVisible(panel));
        Input::Press("Escape");
        Loop::Run(20);
        EXPECT_FALSE(UIScreenManager::Instance()->IsVisible(panel));
        EXPECT_FALSE(Node::FindActive("NoButton")) << "something else was open";
    }
    Input::Press("Escape");
    Loop::Run(20);
    EXPECT_FALSE(Node::FindActive("NoButton")) << "it folds the list first";
    Input::Press("Escape");
    Tap("NoButton");
    Loop::Run(30);
    EXPECT_FALSE(Loop::HasQuit());
}
