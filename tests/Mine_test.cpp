// From the village into the mine, where players dig for ore side by side, and back.
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/battle/hud/Potions.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Look.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/flow/hub/Landmarks.h"
#include "game/items/Thing.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/mine/MineHUDPanel.h"
#include "game/modes/mine/ProductionBase.h"
#include "game/modes/mine/ProductionEffects.h"
#include "game/modes/mine/ProductionManager.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/net/Ask.h"
#include "game/social/chat/ChatUI.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"
#include "sandbox/social/Guilds.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace GameInformation;
using namespace Hands;

struct MineOfThePlayers : Playing {
    void TearDown() override {
        sandbox::Deal::forcedLuck = 0;
        Playing::TearDown();
    }
    static void Enter(const char* place) {
        Tap("showHUDToggle");
        Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Mine");
        Choose(place);
    }
    static void Choose(const char* place) {
        Tap(std::string("PortalPanel/") + place);
        WaitForScene("Mine");
        WaitFor("the own character at work", [] { return ProductionManager::Get()->production != nullptr; });
        WaitFor("the price of the work", [] { return ProductionManager::Get()->MpConsumption > 0; });
    }
    static void Wait(float seconds) { Loop::Run(int(seconds * 60)); }
    int CountOwned(int kind) {
        auto account = servers.store.All<sandbox::Account>().at(0);
        return sandbox::Belongings::Of(servers.store, *sandbox::Players::Find(servers.store, account, account.place))
            .OwnedCount(kind);
    }
    static std::string Item() { return ProductionManager::Get()->production->m_ItemImage->sprite.Name(); }
};

TEST_F(MineOfThePlayers, OreAppearsOverTheHeadAndLiesInTheBag) {
    constexpr int ironOre = 357;
    PlayAs("rich");
    std::string village = RoomClient::Game().GetRoom()->name;
    int before = CountOwned(ironOre);
    sandbox::Deal::forcedLuck = 1;
    for (int steps = 0; steps < 200 && !Node::FindActive("PortalPanel"); steps++) Input::Press("Left", 6);
    Choose("Mine");
    EXPECT_EQ(RoomClient::Game().GetRoom()->name, "0:MineChannel1");
    float mana = CurMp;
    Tap("Work/Start");
    Input::Tap("Work/Start");  // the second half of a double tap does not stop the work
    Wait(2);
    WaitFor("the find", [] { return Item() == "Iron Ore"; });
    EXPECT_EQ(CountOwned(ironOre), before + 1);
    EXPECT_LT(CurMp, mana);
    Wait(5);
    Tap("Work/Start");
    EXPECT_FALSE(ProductionManager::Get()->production->IsRunning());
    Tap("Work/Village");
    WaitForVillage();
    EXPECT_EQ(RoomClient::Game().GetRoom()->name, village);
    EXPECT_EQ(CurMp, MaxMp);
}

TEST_F(MineOfThePlayers, WhoStopsAtOnceSeesWhatLiesInHisBag) {
    constexpr int ironOre = 357;
    PlayAs("rich");
    sandbox::Deal::forcedLuck = 1;
    Enter("Mine");
    auto& work = *ProductionManager::Get()->production;
    for (const bool isAnswered : {true, false}) {  // whether the server has answered when he stops
        SCOPED_TRACE(isAnswered);
        const int before = CountOwned(ironOre);
        const float mana = CurMp;
        if (!isAnswered) servers.game.injectedFaults = {{"renew_GetMiningResourceData", sandbox::Fault::Slow}};
        Tap("Work/Start");
        Loop::Run(20);  // a double tap does not stop the work
        if (isAnswered) WaitFor("the answer", [mana] { return CurMp < mana; });
        Input::Tap("Work/Start");
        EXPECT_FALSE(work.IsRunning());
        WaitFor("the find", [&] { return work.panel->Active() && Item() == "Iron Ore"; });
        EXPECT_EQ(CountOwned(ironOre), before + 1);
        WaitFor("its end", [&] { return !work.panel->Active(); });
        Wait(5);  // so soon after a stop, the work can't begin again
        EXPECT_FALSE(work.panel->Active()) << "it is shown once";
    }
}

TEST_F(MineOfThePlayers, WhoComesBackToTheGameSeesWhatHeHasFoundAndWorksOn) {
    PlayAs("rich");
    sandbox::Deal::forcedLuck = 1;
    Enter("Mine");
    auto& work = *ProductionManager::Get()->production;
    const float mana = CurMp;
    Tap("Work/Start");
    WaitFor("the answer", [mana] { return CurMp < mana; });
    Loop::SetPaused(true);  // a call comes in
    Loop::SetPaused(false);
    Wait(.5f);
    EXPECT_EQ(Item(), "Iron Ore");
    WaitFor("the work", [&] { return work.IsRunning(); });
    Wait(2.5f);
    EXPECT_TRUE(Item().starts_with("pickax_") && work.m_ItemImage->color.a == 1) << Item();
}

TEST_F(MineOfThePlayers, WhoDeclinesAtTheCaveStandsStill) {
    PlayAs("rich");
    Input::Press("Left", 400);  // the key is released while the window is open
    WaitToSee("PortalPanel");
    Input::Press("Escape");
    WaitFor("the village", [] { return !Node::FindActive("PortalPanel"); });
    float place = Node::FindTagged("Player")->Position().x;
    Loop::Run(60);
    EXPECT_NEAR(Node::FindTagged("Player")->Position().x, place, .1);
}

TEST_F(MineOfThePlayers, ManaRunsOutAndAPotionBringsMore) {
    PlayAs("rich");
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["today/mana"] = int(MaxMp) - int(MaxMp) / 20 - 5;  // enough mana for one piece of work
    counters.Save(servers.store, Character());
    AutoMPPotionIsOn = false;
    Enter("Jungle");
    EXPECT_EQ(RoomClient::Game().GetRoom()->name, "0:JungleChannel1");
    auto& place = *ProductionManager::Get();
    Tap("Work/Start");
    WaitFor("the notice", [&] { return place.MpNotificationWindow->IsActiveIgnoringParents(); });
    EXPECT_FALSE(place.production->IsRunning());
    int potions = place.MpPotions();
    ASSERT_GT(potions, 1);
    Tap("Work/potionSlotTwo");
    WaitFor("work to go on", [&] { return place.production->IsRunning(); });
    WaitFor("one potion less", [&] { return place.MpPotions() == potions - 1; });
    Tap("Work/Start");
    EXPECT_FALSE(place.production->IsRunning());
    Wait(6);
    EXPECT_FALSE(place.production->IsRunning()) << "the player has ended it";
}

TEST_F(MineOfThePlayers, WhoWaitsForPotionsGoesOnByHimself) {
    // `small` is a kind of mana potion; a piece of work needs three of them. `atHand` is the slot for mana potions.
    constexpr int small = 257, atHand = 2;
    sandbox::SamplePlayers::CreateAccount(servers.store, sandbox::SamplePlayers::DeviceIdOf("rich"));
    auto own = sandbox::Belongings::Of(servers.store, Character());
    for (auto& potion : own.potions)
        if (potion.kind == small || potion.place == atHand) potion.place = potion.kind == small ? atHand : 0;
    own.Save(servers.store, Character());
    PlayAs("rich");
    Enter("Mine");
    auto& place = *ProductionManager::Get();
    auto says = [] { return Node::FindActive("Work/Start/label")->Get<Text>()->text; };
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["today/mana"] = int(MaxMp);
    counters.Save(servers.store, Character());
    CurMp = 0;
    AutoMPPotionIsOn = true;
    constexpr float pause = 60;
    Potions::EquippedSlot(1).pause = pause;  // as if he had just drunk a potion
    Tap("Work/Start");
    WaitFor("the notice", [&] { return place.MpNotificationWindow->IsActiveIgnoringParents(); });
    auto notice = place.MpNotificationWindow->GetInChildren<Text>(true);
    std::string told = notice->text;
    auto seconds = [](const std::string& words) {
        return std::atof(words.c_str() + words.find_first_of("0123456789"));
    };
    ASSERT_NE(told.find_first_of("0123456789"), told.npos) << told;
    double since = Time::now, left = seconds(told);
    Loop::Run(2);
    EXPECT_EQ(says(), "Stop");
    WaitFor("the notice to count down", [&] { return notice->text != told; });
    EXPECT_GE(seconds(notice->text), left - 2);
    WaitFor("the work", [&] { return place.production->IsRunning(); });
    EXPECT_NEAR(Time::now - since, left, 5) << told;

    // Stops the work. Below, the player also taps while he waits for a potion, which ends the wait.
    Tap("Work/Start");
    CurMp = 0;
    Potions::EquippedSlot(1).pause = pause;
    Wait(6);
    counters["today/mana"] = int(MaxMp);
    counters.Save(servers.store, Character());
    Tap("Work/Start");
    WaitFor("the rest", [&] { return place.WillResumeWork(); });
    Tap("Work/Start");
    Loop::Run(2);
    EXPECT_EQ(says(), "Work");
    Wait(pause / 3);
    EXPECT_FALSE(place.production->IsRunning());
}

TEST_F(MineOfThePlayers, AfterTheLastPotionComesOneThatIsEnoughForWork) {
    constexpr int atHand = 2;
    sandbox::SamplePlayers::CreateAccount(servers.store, sandbox::SamplePlayers::DeviceIdOf("rich"));
    auto own = sandbox::Belongings::Of(servers.store, Character());
    for (auto& potion : own.potions)
        if (potion.place == atHand) potion.count = 1;
    own.Save(servers.store, Character());
    PlayAs("rich");
    Enter("Mine");
    std::string first = Potions::EquippedSlot(1).itemData->itemName;
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["today/mana"] = int(MaxMp);
    counters.Save(servers.store, Character());
    CurMp = 1;
    Tap("Work/potionSlotTwo");
    WaitFor("the free place", [] { return !Potions::EquippedSlot(1).HasPotions(); });
    CurMp = 1;
    Tap("Work/potionSlotTwo");
    WaitFor("another sort", [] { return Potions::EquippedSlot(1).HasPotions(); });
    EXPECT_NE(Potions::EquippedSlot(1).itemData->itemName, first);
    EXPECT_GE(Potions::Gives(1, Potions::EquippedSlot(1).itemData->itemName), ProductionManager::Get()->MpConsumption);
}

TEST_F(MineOfThePlayers, WhoStopsDrinksNothingAndANewDayBringsMana) {
    PlayAs("rich");
    auto tire = [&](int left) {
        auto counters = sandbox::Counters::Of(servers.store, Character());
        counters["today/mana"] = int(MaxMp) - left;
        counters.Save(servers.store, Character());
    };
    tire(int(MaxMp) / 20 + 5);  // enough mana for one piece of work
    AutoMPPotionIsOn = false;
    Enter("Mine");
    auto& place = *ProductionManager::Get();
    int potions = place.MpPotions();
    Tap("Work/Start");
    WaitFor("the last piece", [&] { return CurMp < place.MpConsumption; });
    Wait(.5f);
    Input::Tap("Work/Start");
    EXPECT_FALSE(place.production->IsRunning());
    Wait(6);
    EXPECT_EQ(place.MpPotions(), potions);

    DateTime::SetClock([start = DateTime::Of(2026, 12, 25, 1), since = Time::RealSecondsSinceStart()] {
        return start.AddSeconds(Time::RealSecondsSinceStart() - since);
    });
    for (const char* button : {"Work/potionSlotTwo", "Work/Start"}) {
        CurMp = 0;
        Tap(button);
        WaitFor("mana", [] { return CurMp > MaxMp / 2; });
    }
    WaitFor("the work", [&] { return place.production->IsRunning(); });
    EXPECT_EQ(place.MpPotions(), potions);
}

TEST_F(MineOfThePlayers, APotionGivesAsMuchAsInAFight) {
    constexpr int atHand = 2;
    PlayAs("rich");
    int drunk = 0;
    for (auto& kind : sandbox::Catalogue::Potions()) {
        if (kind.effect != std::string("MPREGEN")) continue;
        auto own = sandbox::Belongings::Of(servers.store, Character());
        for (auto& potion : own.potions) potion.place = potion.kind == kind.id ? atHand : 0;
        own.Save(servers.store, Character());
        auto counters = sandbox::Counters::Of(servers.store, Character());
        counters["today/mana"] = 1000000;
        counters.Save(servers.store, Character());
        Playing::Wait([](const char* name) -> Task {
            Answer answer = co_await Ask({"ItemData/renew_UseMpPotion", "UseMpPotion", {{"slot", "2"}}});
            double most = answer.data["MaxMp"].AsDouble();
            MaxMp = float(most);
            EXPECT_NEAR(answer.data["Mp"].AsDouble(), std::min(most, Potions::Gives(1, name)), 1) << name;
        }(kind.name));
        drunk++;
    }
    EXPECT_GT(drunk, 3);
}

TEST_F(MineOfThePlayers, WhoTapsTwiceWithoutManaDrinksAndWorks) {
    PlayAs("rich");
    Enter("Mine");
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["today/mana"] = int(MaxMp);
    counters.Save(servers.store, Character());
    CurMp = 0;
    AutoMPPotionIsOn = false;
    // The first answer is cut short, so the game has to ask again.
    servers.game.injectedFaults = {{"renew_UseMpPotion", sandbox::Fault::CutShort}};
    Tap("Work/Start");
    Wait(.5f);
    if (!Node::FindActive("LoadingWindowPanel2")) Input::Tap("Work/Start");
    WaitFor("the work", [] { return ProductionManager::Get()->production->IsRunning(); });
    Wait(2);
    EXPECT_TRUE(ProductionManager::Get()->production->IsRunning());
}

TEST_F(MineOfThePlayers, AFindThatComesLateIsShownOnceAndAFullBagEndsTheWork) {
    constexpr int ironOre = 357;
    PlayAs("rich");
    sandbox::Deal::forcedLuck = 1;
    Enter("Mine");
    int before = CountOwned(ironOre);
    servers.game.injectedFaults = {{"renew_GetMiningResourceData", sandbox::Fault::CutShort, 200, "", 3}};
    auto& work = *ProductionManager::Get()->production;
    Tap("Work/Start");
    Wait(5);
    EXPECT_EQ(Item().substr(0, 6), "pickax") << "nothing is shown that nobody has told";
    WaitFor("the find", [] { return Item() == "Iron Ore"; });
    EXPECT_EQ(CountOwned(ironOre), before + 1);

    sandbox::Belongings own = sandbox::Belongings::Of(servers.store, Character());
    std::erase_if(own.materials, [](auto& one) { return one.kind == ironOre; });
    own.Places(sandbox::MaterialBag) = own.Filled(sandbox::MaterialBag);
    own.Save(servers.store, Character());
    EXPECT_EQ(Message(), "Materials bag is full.");
    EXPECT_FALSE(work.IsRunning());
    EXPECT_EQ(MaxMp - CurMp, sandbox::Counters::Of(servers.store, Character())["today/mana"]);
}

TEST_F(MineOfThePlayers, WhoIsInAPartyLeavesItForTheMine) {
    PlayAs("rich");
    PartyManager::Instance().EmitCreate("Foxes", 0, 0, "", 5);
    WaitFor("the party", [] { return PartyLink::partyState == PartyState::MASTER; });
    UIScreenManager::Instance()->AllBack();
    Tap("showHUDToggle");
    Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Mine");
    Tap("PortalPanel/Mine");  // without a question, as the party has no other members
    WaitForScene("Mine");
    EXPECT_EQ(PartyLink::partyState, PartyState::NONE);
}

TEST_F(MineOfThePlayers, OthersSeeTheWork) {
    PlayAs("rich");
    Enter("Mine");
    RoomClient other;
    Ref<Node> seen;
    ScopedFrameHook polls([&] { other.Poll(); });
    other.SetServer(GameSettings::Get("server.rooms"));
    other.SetLocalName("Bramble");
    other.onInstantiated = [&](NetworkView& view, const std::string& pattern) {
        if (pattern.starts_with("Player")) seen = view.node;
    };
    other.Connect("0.1");
    WaitFor("the lobby", [&] { return other.GetState() == RoomClient::State::Lobby; });
    other.JoinOrCreate(RoomClient::Game().GetRoom()->name, {});
    WaitFor("the worker in the other's game", [&] { return seen && seen->Active(); });
    Loop::Step();
    auto work = seen->GetInChildren<ProductionBase>(true);
    EXPECT_FALSE(work->panel->IsActiveIgnoringParents());
    sandbox::Deal::forcedLuck = 1;
    Tap("Work/Start");
    WaitFor("the gauge", [&] { return work->panel->Active() && work->gauge->FillAmount() > .3f; });
    EXPECT_EQ(work->m_ItemImage->sprite.Name().substr(0, 6), "pickax");
    WaitFor("the find", [&] { return work->m_ItemImage->sprite.Name() == "Iron Ore"; });
}

TEST_F(MineOfThePlayers, WorkGoesOnWhenTheLineIsBack) {
    PlayAs("rich");
    Enter("Mine");
    Tap("Work/Start");
    Wait(1);
    std::string room = RoomClient::Game().GetRoom()->name;
    RoomClient::Game().Disconnect();
    WaitFor("the loss", [] { return !RoomClient::Game().GetRoom(); });
    WaitFor("the mine again", [] { return RoomClient::Game().GetRoom() && ProductionManager::Get()->production; });
    EXPECT_EQ(RoomClient::Game().GetRoom()->name, room);
    WaitFor("the work", [] { return ProductionManager::Get()->production->IsRunning(); });
    EXPECT_EQ(Node::FindComponents<ProductionBase>().size(), 1u);
}

TEST_F(MineOfThePlayers, AnotherChannelIsAnotherMineAndAnotherVillage) {
    PlayAs("rich");
    Enter("Mine");
    Tap("Work/Start");
    Tap("ChannelsButton");
    WaitToSee("Row2");
    WaitFor("oneself in the first mine", [] {
        auto players = Node::FindActive("Row0/Players");
        return players && players->Get<Text>()->text.starts_with("1 ");
    });
    Tap("Row2");
    Tap("YesButton");
    auto isIn = [](const char* name) {
        auto room = RoomClient::Game().GetRoom();
        return room && room->name == name;
    };
    WaitFor("the other mine", [&] { return isIn("0:MineChannel3") && Node::FindTagged("Player"); });
    WaitFor("the own character there", [] { return ProductionManager::Get() && ProductionManager::Get()->production; });
    EXPECT_FALSE(ProductionManager::Get()->production->IsRunning());
    Wait(1);
    Tap("Work/Village");
    WaitForVillage();
    EXPECT_TRUE(isIn("0:Channel3"));
}

TEST_F(MineOfThePlayers, WhoLeavesForHisCharactersFindsEverythingNewAgain) {
    PlayAs("rich");
    Enter("Jungle");
    Tap("Work/Start");
    Wait(1);
    Tap("settingsButton");
    Tap("Account");
    Tap("Characters");
    Tap("YesButton");
    WaitForScene("CharacterSelect");
    Tap("StartButton");
    WaitForVillage();
    EXPECT_EQ(RoomClient::Game().GetRoom()->name, "0:Channel1");
    Enter("Mine");
    EXPECT_FALSE(ProductionManager::Get()->production->IsRunning());
}

TEST_F(MineOfThePlayers, EveryButtonOpensOrTellsAndWorkGoesOn) {
    PlayAs("rich");
    Enter("Mine");
    Tap("Work/Start");
    int tapped = 0;
    for (auto& button : UIScreenManager::Instance()->GetActiveScreen("MinePanel")->node->GetAllInChildren<Button>()) {
        if (button->node->name == "Village" || button->node->name == "Start") continue;
        SCOPED_TRACE(button->node->name);
        WaitToSee(button->node->name);
        Input::Tap(button->node);
        Wait(.5f);
        EXPECT_GT(UIScreenManager::Instance()->GetActiveScreenList().Count(), 1);
        if (Node::FindActive("OkayButton")) Tap("OkayButton");
        UIScreenManager::Instance()->AllBack();
        Wait(.5f);
        ASSERT_EQ(Scenes::Active(), "Mine");
        tapped++;
    }
    EXPECT_GT(tapped, 5);
    EXPECT_TRUE(ProductionManager::Get()->production->IsRunning());
    auto tip = Templates::Find("MineTipWindow")->Copy(UIScreenManager::Instance()->GetActiveScreen("MinePanel")->node);
    for (bool never : {true, false}) {
        Tap("Never");
        EXPECT_EQ(tip->FindInTree("m_pNeverCheck")->IsActiveIgnoringParents(), never);
    }
    Tap("Window/CloseButton");
    EXPECT_FALSE(tip->IsActiveIgnoringParents());
    EXPECT_NE(SwordAtlasName().find("pickaxe"), std::string::npos) << "the bag gives the sword back";
}

TEST_F(MineOfThePlayers, WhatLastsEndsWithTheWork) {
    PlayAs("rich");
    Enter("Mine");
    Tap("Work/Start");
    auto work = ProductionManager::Get()->production->node->Get<MiningProduction>();
    TaskHandle rocks = work->StartTask(work->NewRotate());
    ProductionEffects::EffectStart(ProductionEffects::JUNGLE_IDLE, true, {});
    Wait(3);
    EXPECT_TRUE(rocks.Running());
    EXPECT_TRUE(Node::FindActive("MineGrass(Clone)"));
    ProductionEffects::EffectStop(ProductionEffects::JUNGLE_IDLE);
    EXPECT_FALSE(Node::FindActive("MineGrass(Clone)"));
    Tap("Work/Start");
    Loop::Run(2);
    EXPECT_FALSE(rocks.Running());
}

TEST_F(MineOfThePlayers, ARareFindIsToldToTheChannel) {
    PlayAs("rich");
    Enter("Mine");
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["today/rare finds"] = 1;
    counters.Save(servers.store, Character());
    servers.game.injectedFaults = {{"renew_GetMiningResourceData", sandbox::Fault::None, 200,
                                    R"({"GetMiningResource":{"retCode":1,"Data":360,"MaxMp":900,"Mp":900}})"}};
    Tap("Work/Start");
    WaitFor("the notice", [] {
        return std::ranges::any_of(ChatUI::Instance().Lines(ChatUI::Normal), [](auto& line) {
            return line.Message.find("Meteorite") != std::string::npos &&
                   line.Message.find(FinalUsername) != std::string::npos;
        });
    });
}

TEST_F(MineOfThePlayers, FromThereOneGetsToTheWorldMapButNotToTheSmith) {
    PlayAs("rich");
    Enter("Jungle");
    EXPECT_FALSE(GoTo(Landmark::Smith));
    EXPECT_EQ(Message(), Localization::Localize("It's only available in the lobby."));
    Tap("OkayButton");
    EXPECT_TRUE(GoTo(Landmark::WorldMap));
    WaitForScene("WorldMap");
    EXPECT_EQ(currentChannel, "0:Channel1") << "whose talk is heard there";
    EXPECT_EQ(SwordAtlasName(), EquipmentDataHandlerVer2::Instance().weaponSlot.Worn().Name()) << "no tool";
}

TEST_F(MineOfThePlayers, AnAnswerThatCannotBeReadShutsNobodyOut) {
    PlayAs("rich");
    servers.game.injectedFaults = {{"renew_GetLevel", sandbox::Fault::None, 200, "<html>"}};
    Tap("showHUDToggle");
    Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Mine");
    Tap("PortalPanel/Mine");
    WaitForScene("Mine");
    Tap("OkayButton");
    errors.clear();
    // the price is asked for again, and the second answer is damaged, too
    Tap("Work/Start");
    Tap("OkayButton");
    WaitFor("the price of the work", [] { return ProductionManager::Get()->MpConsumption > 0; });
    Tap("Work/Start");
    EXPECT_TRUE(ProductionManager::Get()->production->IsRunning());
}
