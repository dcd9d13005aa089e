// From the village to a stage and back, with the server that keeps stamina and stages.
#include "engine/ui/Controls.h"
#include "game/battle/rules/Here.h"
#include "game/core/records/PartyState.h"
#include "game/core/stage/MapManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/worldmap/WorldMapInventoryScreen.h"
#include "game/modes/worldmap/WorldMapPhoton.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/battle/stage/PartyStart.h"
#include "sandbox/flow/ServerTime.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace GameInformation;

struct WorldMap : Playing {
    void Enter() {
        Hands::Tap("Adventure");
        Hands::WaitForScene("WorldMap");
        Hands::WaitToSee("Stage0");
    }
    bool Sees(const char* panel) { return UIScreenManager::Instance()->IsVisible(panel); }
};

TEST_F(WorldMap, ANewcomerEntersTheOnlyOpenStageForItsStamina) {
    PlayAs("newcomer");
    Enter();
    EXPECT_EQ(WorldMapStage::Instance()->mapNumber, 1);
    Hands::Tap("MapsButton");
    Hands::Tap("Map2");
    Hands::Tap("NoticePanel");  // a tap on the message itself closes nothing
    Hands::Tap("CloseNotice");
    Hands::Tap("CloseMaps");
    Hands::Tap("Stage1");
    Hands::WaitToSee("WorldMapNoticePanel");  // the notice that says why the stage is closed
    Hands::Tap("OkButton");
    Hands::Tap("Stage0");
    Hands::WaitToSee("WorldMapStartPanel");
    EXPECT_EQ(PlayerRequiredStamina, 1);
    Vec2 reward = SceneView::MiddleOnScreen(*Node::FindActive("Loot1"));
    Input::ProcessEvents({.touches = {{.at = reward}}});
    Loop::Run(2);
    EXPECT_EQ(Node::FindActive("infoWindow")->Find("titleText")->Get<Text>()->text, "Training Sword");
    Input::ProcessEvents({.touches = {{.phase = TouchEvent::Phase::End, .at = reward}}});
    Loop::Run(2);
    EXPECT_FALSE(Node::FindActive("infoWindow"));
    Hands::Tap("startObject");
    Hands::WaitForScene("LoadingScreen");
    EXPECT_EQ(PlayerStamina, 49);
    EXPECT_EQ(Character().stamina, 49);
    EXPECT_EQ(map, "Map1");
    Hands::WaitForScene("Forest");
}

TEST_F(WorldMap, WhoseBagIsNearlyFullHearsBeforeThatNothingRepeats) {
    PlayAs("rich");
    Enter();
    Hands::Tap("Stage0");
    Hands::WaitToSee("AutoRepeatObject");
    Hands::Tap("repeatValue");
    Hands::WaitToSee("DynamicYesPopUpPanel");
    EXPECT_NE(Node::FindActive("messageLabel")->Get<Text>()->text.find("Material"), std::string::npos);
    Hands::Tap("DynamicYesPopUpPanel/Window/CloseButton");
    Hands::Tap("WorldMapStartPanel/Window/CloseButton");
    Hands::Tap("Stage1");  // repeating is still switched on
    Hands::WaitToSee("DynamicYesPopUpPanel");
}

TEST_F(WorldMap, TheFigureStaysOnItsStageWhileItsMapIsAskedForAgain) {  // as when the player joins a party
    PlayAs("traveller");
    Enter();
    auto map = WorldMapStage::Instance();
    map->StageChange(55);
    EXPECT_EQ(map->avatar->Parent()->name, "Stage6");
    map->StageChange(54);
    EXPECT_EQ(map->avatar->Parent()->name, "Stage0");
}

TEST_F(WorldMap, WhoLeadsAPartyKeepsTheCostumeOn) {
    PlayAs("rich");
    WaitForPartyState();
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    Hands::WaitToSee("PartyInfoPanel");
    UIScreenManager::Instance()->AllBack();
    Hands::Tap("Adventure");
    Hands::WaitForScene("WorldMap");
    Hands::WaitFor("the party's map", [] { return bool(Node::FindComponent<WorldMapPhoton>()); });
    Loop::Run(30);
    auto& figure = WorldMapStage::Instance()->avatar;
    EXPECT_TRUE(figure->Child(CharacterPlayer)->Find("Aura"));
}

TEST_F(WorldMap, TheFirstLessonTakesOutTheMagicPotionWhereverItLies) {
    PlayAs("newcomer");
    auto& bag = InventoryDataHandler::Instance().itemInventorySlot;
    auto magic = [&] {
        return std::ranges::find(bag, Item::EffectType::MPREGEN, [](auto& one) { return one->effectType; });
    };
    for (bool isLesson : {false, true}) {
        SCOPED_TRACE(isLesson);
        Wait(InventoryDataHandler::Instance().LoadInventoryData(InventoryDataHandler::everything));
        ASSERT_NE(magic(), bag.end());
        std::rotate(bag.begin(), magic(), bag.end());  // as if all potions for health were used up
        Tutorial_ID = !isLesson;
        UIScreenManager::Instance()->Show("WorldMapStartPanel");
        EXPECT_EQ((*magic())->itemStatus == Item::ItemStatus::EQUIPPED, !isLesson);
        EXPECT_EQ(EquipmentDataHandlerVer2::Instance().potionSlotTwo.HasPotions(), !isLesson);
        UIScreenManager::Instance()->ForceHide("WorldMapStartPanel");
    }
}

TEST_F(WorldMap, ARefusalLeavesEverythingAsItWas) {
    PlayAs("newcomer");
    Enter();
    Hands::Tap("Stage0");
    Hands::WaitToSee("WorldMapStartPanel");
    auto character = Character();
    // The server knows that all stamina is used up, the game does not.
    character.stamina = 0;
    character.staminaAt = sandbox::ServerTime();
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), character);
    Hands::Tap("startObject");
    Hands::WaitToSee("DynamicErrorPanel");
    Hands::Tap("OkayButton");
    Loop::Run(30);
    EXPECT_EQ(Scenes::Active(), "WorldMap");
    EXPECT_TRUE(
        UIScreenManager::Instance()->Open<WorldMapStartScreen>("WorldMapStartPanel")->startObject->interactable);
    PlayerStamina = 0;
    PlayerStardust = 0;
    Hands::Tap("startObject");  // now the game knows it, too
    Hands::WaitToSee("DynamicYesPopUpPanel");
    Hands::Tap("Get");
    Hands::WaitToSee("ItemMallPanel");  // the shop, which sells stamina
    EXPECT_EQ(Scenes::Active(), "WorldMap");
}

TEST_F(WorldMap, TheBackKeyClosesANoticeBeforeTheMaps) {
    PlayAs("newcomer");
    Enter();
    Hands::Tap("MapsButton");
    Hands::Tap("Map2");
    Hands::WaitToSee("Maps/NoticePanel");
    for (bool open : {true, false}) {
        Input::Press("Escape", 2);
        EXPECT_FALSE(Node::FindActive("Maps/NoticePanel"));
        EXPECT_EQ(bool(Node::FindActive("Maps")), open);
    }
}

TEST_F(WorldMap, StardustMakesUpForStamina) {
    PlayAs("rich");
    Enter();
    Hands::Tap("Stage3");
    Hands::WaitToSee("WorldMapStartPanel");
    auto character = Character();
    character.stamina = PlayerStamina = 1;
    character.staminaAt = sandbox::ServerTime();
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), character);
    auto repeats = [] { return Node::FindActive("AutoRepeatObject")->Get<Toggle>()->interactable; };
    EXPECT_TRUE(repeats());
    // as after each purchase
    UIScreenManager::Redraw();
    Loop::Run(2);
    EXPECT_FALSE(repeats()) << "it is not enough for two";
    int before = PlayerStardust;
    Hands::Tap("startObject");
    Hands::WaitToSee("DynamicYesNoConfirmationPanel");
    Input::Press("Escape");  // the back key means no
    Loop::Run(2);
    Hands::Tap("startObject");
    Hands::Tap("YesButton");
    Hands::WaitForScene("LoadingScreen");
    EXPECT_EQ(PlayerStardust, before - 2);
    EXPECT_EQ(PlayerStamina, 0);
}

TEST_F(WorldMap, WhatIsLeftForOneRepeatIsEnough) {
    PlayAs("rich");
    Enter();
    auto character = Character();
    character.stamina = PlayerStamina = 2 * 3;
    character.staminaAt = sandbox::ServerTime();
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), character);
    Hands::Tap("Stage3");
    Hands::Tap("AutoRepeatObject");
    // The message that the bag is nearly full is closed.
    Hands::WaitToSee("DynamicYesPopUpPanel");
    Input::Press("Escape");
    Loop::Run(10);
    EXPECT_TRUE(isAutoRepeat);
    Hands::Tap("startObject");
    Hands::WaitForScene("Forest");
    EXPECT_EQ(PlayerStamina, 3);
    EXPECT_TRUE(isAutoRepeat);
}

TEST_F(WorldMap, ARunOffersItToo) {
    PlayAs("rich");
    PlayerStamina = 1;
    Hands::Tap("showHUDToggle");
    Hands::Tap("Forward");
    Hands::Tap("YesButton");
    EXPECT_NE(Message().find("Stardust"), std::string::npos) << Message();
    Hands::Tap("YesButton");
    Hands::WaitForScene("Forest");
}

TEST_F(WorldMap, APartyPaysTogetherAndIsCalledIntoItsRoom) {
    PlayAs("newcomer");
    Enter();
    const std::string own = FinalUsername, friendOf = "Rosemary";
    auto account = servers.store.All<sandbox::Account>().at(0);
    auto other = Character();
    other.name = friendOf;
    other.number++;
    other.stamina = 0;
    other.staminaAt = sandbox::ServerTime();
    servers.store.Put(friendOf, other);
    servers.store.Put(friendOf, sandbox::NameOwner{friendOf});
    ScopedValue paying(sandbox::PartyStart::members, [=](auto&, auto&) { return std::vector{own, friendOf}; });
    std::string room;
    std::map<std::string, int> left;
    WaitForPartyState();
    PartyLink::partyState = PartyState::MASTER;
    PartyLink::partyName = "Foxes";
    ScopedValue members(PartyLink::members, [=] { return std::vector<std::string>{own, friendOf}; });
    ScopedValue start(PartyLink::EmitStartStage,
                      [&](const std::string& name, const std::map<std::string, int>& stamina) {
                          room = name;
                          left = stamina;
                      });
    Hands::Tap("Stage0");
    Hands::WaitToSee("WorldMapStartPanel");
    Hands::Tap("startObject");
    Hands::WaitToSee("DynamicErrorPanel");  // somebody lacks stamina
    Hands::Tap("OkayButton");
    EXPECT_EQ(Character().stamina, 50) << "nobody has paid";

    other.stamina = 5;
    servers.store.Put(friendOf, other);
    Hands::Tap("startObject");
    WorldMapStartScreen::WorldMapStartFunction();  // as an impatient second tap does
    Hands::WaitFor("the call to the others", [&] { return !room.empty(); });
    Loop::Run(60);
    EXPECT_EQ(room, "Foxes_stage_0");
    EXPECT_EQ(left, (std::map<std::string, int>{{own, 49}, {friendOf, 4}}));
    EXPECT_TRUE(Here::IsRoomMaster());
    PartyLink::partyState = PartyState::NONE;
    Here::room.clear();
}

TEST_F(WorldMap, WhoGoesAlongIsKept) {
    PlayAs("rich");
    Enter();
    Hands::Tap("Stage3");
    Hands::Tap("ChooseCompanions");
    Hands::WaitToSee("WorldMapInventoryPanel");
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    int first = team[0].petItemData->itemID, second = team[1].petItemData->itemID;
    Hands::Tap(team[0].petItemData->petName);
    EXPECT_EQ(team[0].petItemData->itemID, second);  // the companions behind the first one move up by one slot
    EXPECT_FALSE(CompanionTeam::Join(0));
    EXPECT_TRUE(CompanionTeam::Join(first));
    EXPECT_EQ(team[3].petItemData->itemID, first);
    std::string chosen = CompanionTeam::LineUpText();
    servers.game.injectedFaults = {{"renew_Saving_Player_Companion", sandbox::Fault::Slow}};
    UIScreenManager::Instance()->GetActiveScreen("WorldMapInventoryPanel")->OnBack();
    Hands::Tap("ChoosePotions");  // while the team is still being saved
    Wait(CompanionTeam::WaitUntilSaved());
    Loop::Run(2);
    EXPECT_TRUE(Node::FindActive("WorldMapInventoryPanel"));
    auto& potion = EquipmentDataHandlerVer2::Instance().potionSlotOne;
    auto& other = EquipmentDataHandlerVer2::Instance().potionSlotTwo;
    const std::string name = potion.itemData->itemName;
    TapOverSlowLine(name);
    Hands::WaitFor("the potion's end", [&] { return !potion.HasPotions(); });
    Input::Tap(name);
    Input::Tap(other.itemData->itemName);
    Hands::WaitForAnswers();
    EXPECT_FALSE(potion.HasPotions()) << "an impatient second tap undoes nothing";
    EXPECT_FALSE(other.HasPotions()) << "it can be left behind at once";
    PetPVEEquipmentDataHandler::Instance().InitializePetEquipSlotList();
    Wait(CompanionTeam::Load());
    EXPECT_EQ(CompanionTeam::LineUpText(), chosen);
}

TEST_F(WorldMap, FriendsAreInvitedFromTheSameList) {
    PlayAs("rich");
    WorldMapInventoryScreen::Choose(WorldMapInventoryScreen::Friends);
    Hands::WaitFor("the friends", [] { return bool(Node::FindActive("Row0")); });
    Hands::Tap("Row0/Invite");
    Hands::WaitToSee("DynamicErrorPanel");  // the message that the friend is not here
}

TEST(WorldMapArt, LaterMapsLieInEarlierLands) {
    for (auto [number, art] :
         {std::pair{4, 4}, {95, 95}, {96, 26}, {165, 95}, {166, 66}, {195, 95}, {196, 46}, {235, 85}})
        EXPECT_EQ(MapManager::ArtNumberOfMap(number), art);
    for (auto& [art, bundle] : std::initializer_list<std::pair<int, const char*>>{{4, "worldmapbundle"},
                                                                                  {5, "worldmap5to9bundle"},
                                                                                  {13, "stagemapbundle"},
                                                                                  {29, "stagemap26to29bundle"},
                                                                                  {32, "stagemap30to32bundle"},
                                                                                  {33, "stagemap33to36bundle"},
                                                                                  {50, "stagemap49to52bundle"},
                                                                                  {95, "stagemap93to96bundle"}})
        EXPECT_EQ(MapManager::GetMapBundleURL(art), bundle);
}
