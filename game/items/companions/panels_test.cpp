// The panels about companions: list, team, accessories, strengthening, evolution, runes and the book.
#include "engine/ui/Graphics.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Stage.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/items/Things_test.h"
#include "game/items/blacksmith/NominationScreen.h"
#include "game/items/companions/CompanionDetailScreen.h"
#include "game/items/companions/CompanionInventoryScreen.h"
#include "game/items/companions/CompanionPVEEquipScreen.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/growth/CollectionScreen.h"
#include "game/items/growth/CompanionReinforceScreen.h"
#include "game/items/growth/CompanionStrengthenScreen.h"
#include "game/items/slots/PlaceSlots.h"
#include "game/net/CharacterData.h"
#include "game/ui/PanelEntrances.h"
#include "sandbox/items/Catalogue.h"

using namespace Hands;
using sandbox::Catalogue;
using sandbox::OwnedCompanion;

struct Keeping : WithThings {
    int first = 0, other = 0, third = 0;

    OwnedCompanion NewCompanion(int grade, int upgrade = 0) {
        for (auto& kind : Catalogue::Companions())
            if (kind.grade == grade) {
                auto one = sandbox::Belongings::New<OwnedCompanion>(servers.store, kind.id);
                one.upgrade = upgrade;
                one.raised = {0, 0, 0, 0};
                return one;
            }
        return {};
    }
    void Have(std::vector<OwnedCompanion> companions) {
        auto number = [&](std::size_t place) { return place < companions.size() ? companions[place].id : 0; };
        first = number(0);
        other = number(1);
        third = number(2);
        Own([&](auto& character, sandbox::Belongings& own) {
            character.gold = 1'000'000;
            own.companions = companions;
            for (auto& accessory : own.accessories)
                if (accessory.holder) accessory.holder = accessory.place = 0;
        });
        PetPVEEquipmentDataHandler::Instance().InitializePetEquipSlotList();
        CompanionTeam::savedLineUp.clear();
        Wait(PetInventoryDataHandler::Instance().LoadCompanionInventoryData());
    }
    const OwnedCompanion* Companion(int id) {
        static sandbox::Belongings own;
        own = Owned();
        for (auto& one : own.companions)
            if (one.id == id) return &one;
        return nullptr;
    }
    void OpenDetails() {
        Press("Companions");
        WaitToSee("CompanionDetailPanel");
        WaitToSee("CompanionInventoryPanel");
        Loop::Run(3);
    }
    void TapCompanion(int id) {
        int place = PetInventoryDataHandler::Instance().Find(id)->slotIndex + 1;
        Press("CompanionInventoryPanel/Window/Page/PetSlot" + std::to_string(place));
        Loop::Run(3);
    }
    void OpenStrengthening() {
        Press("CompanionDetailPanel/Window/buttons/strengthenButton");
        WaitToSee("CompanionStrengthenPanel");
    }
    void ChooseForStrengthening() {  // chooses `first`, and both others as its materials
        OpenDetails();
        TapCompanion(first);
        OpenStrengthening();
        TapCompanion(other);
        TapCompanion(third);
    }
    // Skips the light effect, waits for the result, and closes it.
    void PassResults(const char* panel, const char* button) {
        WaitFor(panel, [&] { return Screens().IsVisible(panel); });
        WaitFor("the end of the show", [&] {
            Screens().CallScreen(panel, "Skip");
            auto end = Node::FindActive(button);
            return bool(end);
        });
        Press(button);
    }
};

TEST_F(Keeping, WhoJoinsTheTeamStandsInTheVillageAndIsStillThereLater) {
    Have({NewCompanion(3), NewCompanion(2)});
    OpenDetails();
    Press("TeamTab");
    WaitToSee("CompanionPVEEquipPanel");
    TapCompanion(other);
    TapCompanion(first);
    Press("CompanionPVEEquipPanel/Team/Places/Place1/Position");
    Loop::Run(30);
    TapCompanion(other);  // the companion leaves the team again; its place stays free
    Loop::Run(10);
    Input::Tap(Node::FindActive("PetSlot2"));  // a double tap does not bring it back
    Loop::Run(3);
    // Closes all panels, as when a party's leader takes his members to the map.
    Screens().AllBack();
    WaitFor("the server's team", [&] { return Companion(first)->place == 2; });
    EXPECT_EQ(Companion(other)->place, 0);
    EXPECT_EQ(Companion(first)->position, 2);
    EXPECT_FALSE(Screens().IsVisible("CompanionInventoryPanel"));
    EXPECT_EQ(LobbyGenerator::instance->petLobbyEquipped.size(), 1u);

    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    PetPVEEquipmentDataHandler::Instance().InitializePetEquipSlotList();
    sandbox::Json entry;
    Owned().EntryDataToJson(entry, Character());
    CharacterData::Read("EquippedCompanions", JSONNode::Parse(entry.Text()));
    EXPECT_EQ(team[0].petItemData->itemID, 0);
    EXPECT_EQ(team[1].petItemData->itemID, first) << "on entering play";
    Wait(CompanionTeam::Load());
    EXPECT_EQ(team[0].petItemData->itemID, 0);
    EXPECT_EQ(team[1].petItemData->itemID, first) << "and after each stage";
    EXPECT_EQ(team[1].petItemData, PetInventoryDataHandler::Instance().Find(first)) << "with all that it wears";
    float strip = team[1].petItemData->petMinusMovementDistance;
    EXPECT_EQ(strip, GameInformation::PetMinusMovementDistance[1]) << "as when it came into this position";
    Wait(PetInventoryDataHandler::Instance().LoadCompanionInventoryData());
    EXPECT_EQ(team[1].petItemData->petMinusMovementDistance, strip);
    EXPECT_TRUE(CompanionTeam::Join(other));
    EXPECT_EQ(team[0].petItemData->itemID, other);
    constexpr int attack = 11;
    for (int i : {0, 1}) team[i].petItemData->petBuff = attack;
    BuffManager::Instance().AddBuff(attack, false);
    CompanionTeam::Leave(other);
    EXPECT_EQ(team[0].petItemData->itemID, first) << "elsewhere the others close up";
    EXPECT_TRUE(BuffManager::Instance().HasBuff(attack)) << "the other one gives it, too";
    CompanionTeam::Leave(first);
    EXPECT_FALSE(BuffManager::Instance().HasBuff(attack));

    for (const char* section : {"EquippedCompanions", "EquippedCompanions_Accssorys"})
        CharacterData::Read(section, JSONNode::Parse(entry.Text()));
    CompanionTeam::NextPosition(*team[1].petItemData);
    int position = team[1].petItemData->petPositionIndex;
    CompanionTeam::Leave(first);
    CompanionTeam::Join(first);
    EXPECT_EQ(team[0].petItemData->petPositionIndex, position) << "out and in again";
}

TEST_F(Keeping, TheTeamTellsWhatTheLastOneThatJoinedCanDo) {
    Have({NewCompanion(3), NewCompanion(2)});
    OpenDetails();
    Press("TeamTab");
    WaitToSee("CompanionPVEEquipPanel");
    auto team = Screens().Open<CompanionPVEEquipScreen>("CompanionPVEEquipPanel");
    EXPECT_FALSE(team->petNameLevelLabel->node->Active()) << "nobody is in the team";
    for (int id : {first, other}) {
        TapCompanion(id);
        auto pet = PetInventoryDataHandler::Instance().Find(id);
        int stars = 0;
        for (auto& star : team->petGradeList) stars += star->Active();
        EXPECT_EQ(stars, id == first ? 3 : 2);
        EXPECT_EQ(team->petNameLevelLabel->text, pet->petName);
        EXPECT_EQ(team->skillName->text, pet->petSkillName);
        EXPECT_NEAR(std::stod(team->hpValueLabel->text), pet->MaxHP(), 1);
        EXPECT_EQ(team->petSpawner->ChildCount(), 1);
        for (auto& told : {team->damageValueLabel, team->defValuveLabel, team->critRateValueLabel,
                           team->critDamageMultiplierValueLabel, team->skillDescriptionLabel})
            EXPECT_TRUE(told->node->Active() && !told->text.empty()) << told->node->name;
        EXPECT_TRUE(team->skillIconSprite->sprite);
    }
}

TEST_F(Keeping, WhatAnothersCompanionWearsCanBeReadWhileAFingerRestsOnIt) {
    Have({NewCompanion(3), NewCompanion(2)});
    OpenDetails();
    auto details = Screens().Open<CompanionDetailScreen>("CompanionDetailPanel");
    auto ring = Shared<AccessoryItem>::New();
    ring->ItemName = "Ring of the Burrow";
    ring->AccessoryType = 3;
    ring->MainOption = {0, 12, 3, AccessoryItem::AccessoryOption::Main};
    ring->SubOptions = {{6, 4, 3, AccessoryItem::AccessoryOption::Sub}};
    ring->unlimitOptionGrade = AccessoryItem::UnlimitOptionGrade::Rare;
    ring->UnlimitedOptions = ring->SubOptions;
    ViewedPlayer::Begin({"1", "0", "Wren"});
    auto place = details->accessorySlots[1];
    place->Show(Thing::Of(ring));
    Pointer finger;
    place->OnDown(finger);
    EXPECT_TRUE(details->EquipmentDetailObj->IsActiveIgnoringParents());
    std::string words = details->EquipmentDetailObj->Find("Words")->Get<Text>()->text;
    EXPECT_NE(words.find("Dodge"), words.npos) << words;
    EXPECT_NE(words.find("[Rare]"), words.npos) << words;
    place->OnUp(finger);
    EXPECT_FALSE(details->EquipmentDetailObj->IsActiveIgnoringParents());
    ViewedPlayer::End();
}

TEST_F(Keeping, AnothersCompanionsLieBesideTheOwnOnes) {
    Have({NewCompanion(3), NewCompanion(2)});
    ViewedPlayer::Begin({"-1", "-1", "Emberly"});  // a character that the local server invented
    auto& theirs = PetInventoryDataHandler::ForOtherPlayer().petInventorySlotArray;
    servers.game.injectedFaults = {{"renew_Companion_Inventory", sandbox::Fault::Slow},
                                   {"renew_Ally_Equipped", sandbox::Fault::Slow}};
    auto runner = CoroutineHandler::Instance();  // the own companions are loaded at the same time
    runner->RunCoroutine(PetInventoryDataHandler::LoadCompanionInventoryData());
    runner->RunCoroutine(CompanionTeam::Load());
    Wait(CompanionTeam::Load(ViewedPlayer::who));
    EXPECT_TRUE(PetPVEEquipmentDataHandler::Instance().petOtherEquipSlotArray[0].petItemData->itemID);
    Wait(PetInventoryDataHandler::LoadCompanionInventoryData(ViewedPlayer::who));
    ASSERT_FALSE(theirs.empty());
    auto& member = PetPVEEquipmentDataHandler::Instance().petOtherEquipSlotArray[0].petItemData;
    EXPECT_EQ(member, PetInventoryDataHandler::ForOtherPlayer().Find(member->itemID)) << "with one strength";
    for (const char* panel : {"CompanionInventoryPanel", "CompanionPVEEquipPanel"}) Screens().Show(panel);
    Loop::Run(3);
    EXPECT_FALSE(Node::FindActive("CompanionPVEEquipPanel/Team/field/You")) << "the own face is not among them";
    Press("CompanionInventoryPanel/Window/Page/PetSlot1");
    WaitToSee("CompanionDetailPanel");
    EXPECT_EQ(CompanionDetailScreen::selected, theirs[0]->itemID);
    EXPECT_EQ(PetPVEEquipmentDataHandler::Instance().petEquipSlotArray[0].petItemData->itemID, 0);
    Screens().GetActiveScreen("CompanionDetailPanel")->OnBack();
    EXPECT_TRUE(Screens().IsVisible("CompanionInventoryPanel") && Screens().IsVisible("CompanionPVEEquipPanel"));
    Screens().GetActiveScreen("CompanionPVEEquipPanel")->OnBack();
    EXPECT_FALSE(ViewedPlayer::who);
    EXPECT_TRUE(PetInventoryDataHandler::Shown().Find(first));
}

TEST_F(Keeping, ATeamThatWasNotSavedIsToldAgain) {
    Have({NewCompanion(3), NewCompanion(2)});
    OpenDetails();
    Press("TeamTab");
    WaitToSee("CompanionPVEEquipPanel");
    Refuse("renew_Saving_Player_Companion_Inventory_Status", "SavePlayerCompanionStatus");
    TapCompanion(first);
    Screens().GetActiveScreen("CompanionPVEEquipPanel")->OnBack();
    Message();
    Tap("OkayButton");
    EXPECT_EQ(Companion(first)->place, 0);
    // The list is loaded again, and the team stays as chosen.
    PetInventoryDataHandler::Instance().isFirstLoadPetInventory = false;
    OpenDetails();
    Press("TeamTab");
    WaitToSee("CompanionPVEEquipPanel");
    Screens().GetActiveScreen("CompanionPVEEquipPanel")->OnBack();
    WaitFor("the server's team", [&] { return Companion(first)->place == 1; });
}

TEST_F(Keeping, WhatTheServerDoesNotKnowEndsWithTheNextLoad) {
    Have({NewCompanion(3), NewCompanion(2)});
    constexpr int attack = 11;
    PetInventoryDataHandler::Instance().Find(first)->petBuff = attack;
    CompanionTeam::Join(first);
    EXPECT_TRUE(BuffManager::Instance().HasBuff(attack));
    Wait(CompanionTeam::Load());
    EXPECT_EQ(PetPVEEquipmentDataHandler::Instance().petEquipSlotArray[0].petItemData->itemID, 0);
    EXPECT_FALSE(BuffManager::Instance().HasBuff(attack));
    EXPECT_TRUE(LobbyGenerator::instance->petLobbyEquipped.empty());
}

TEST_F(Keeping, AnAccessoryIsWornOnceTheServerHasIt) {
    Have({NewCompanion(3), NewCompanion(2)});
    int ring = 0;
    Own([&](auto&, sandbox::Belongings& own) {
        for (auto& kind : Catalogue::Accessories())
            if (kind.type == 3 && !ring) {
                own.accessories = {sandbox::Belongings::New<sandbox::OwnedAccessory>(servers.store, kind.id)};
                ring = own.accessories[0].id;
            }
    });
    OpenDetails();
    Press("CompanionDetailPanel/Window/Wear/Ring1Place");
    WaitToSee("InventorySystemPanel");
    EXPECT_FALSE(Node::FindActive("strengthenButton")) << "its list is covered by the bag";
    auto worn = [&] {
        auto& data = CompanionDetailScreen::Selected()->Ring1Data;
        return data ? Thing::Of(data).Id() : 0;
    };
    Refuse("renew_Saving_Companion_Equipment_Inventory_Status", "SaveCompanionAccessoryEquipment");
    TapThing(ring);
    WaitToSee("ItemDetailWindowPanel");
    EXPECT_EQ(worn(), 0) << "a look at it comes first";
    Press("equipButton");
    Message();
    Tap("OkayButton");
    EXPECT_EQ(worn(), 0) << "refused";
    Press("equipButton");
    WaitFor("the ring on the companion", [&] { return worn() == ring; });
    EXPECT_EQ(Owned().accessories[0].holder, CompanionDetailScreen::selected);

    Press("CompanionDetailPanel/Window/Wear/Ring1Place");
    WaitToSee("CompanionAccessoryItemDetailPanel");
    Loop::Run(3);
    Own([](auto&, sandbox::Belongings& own) { own.accessories.clear(); });  // as when a charm breaks it
    Wait(PetInventoryDataHandler::Instance().LoadCompanionInventoryData());
    UIScreenManager::Redraw();
    Loop::Run(3);
    EXPECT_FALSE(Screens().IsVisible("CompanionAccessoryItemDetailPanel"));
}

TEST_F(Keeping, EachCompanionThatIsUsedUpIsATryOfItsOwn) {
    Have({NewCompanion(3), NewCompanion(2), NewCompanion(1)});
    OpenDetails();
    TapCompanion(first);
    for (auto [material, succeeds] : {std::pair(third, false), {other, true}}) {
        sandbox::Deal::forcedLuck = succeeds ? 1 : -1;
        OpenStrengthening();
        TapCompanion(material);
        auto gold = Character().gold;
        Press("StrengthenButton");
        PassResults("CompanionStrengthenResultPanel", "close");
        WaitFor("the end of the work", [this, material = material] { return !Companion(material); });
        EXPECT_EQ(Companion(first)->upgrade, succeeds);
        EXPECT_NEAR(CompanionDetailScreen::Selected()->petCritRate, succeeds ? 5.05 : 5, .001) << "as foretold";
        EXPECT_EQ(Character().gold, gold - CompanionStrengthenScreen::GetStrengthenGold(3, 0));
        Screens().GetActiveScreen("CompanionStrengthenPanel")->OnBack();
    }
}

TEST_F(Keeping, ThePriceCountsEachTry) {
    struct {
        int material, fate;
        const char* what;
    } cases[] = {{2, 1, "sure, and dearer after each success"}, {1, -1, "what fails is paid for as well"}};
    for (auto& [material, fate, what] : cases) {
        Have({NewCompanion(2, fate < 0 ? 4 : 0), NewCompanion(material), NewCompanion(material)});
        sandbox::Deal::forcedLuck = fate;
        ChooseForStrengthening();
        std::string price = Node::FindActive("CompanionStrengthenPanel")->FindInTree("goldLabel")->Get<Text>()->text;
        auto gold = Character().gold;
        Press("StrengthenButton");
        PassResults("CompanionStrengthenResultPanel", "close");
        EXPECT_EQ(price, Format("{0:n0}", gold - Character().gold)) << what;
        Screens().AllBack();
        Loop::Run(30);
    }
}

TEST_F(Keeping, StrengtheningIsReadAlikeOnAllPanels) {
    Have({NewCompanion(3, 2)});
    OpenDetails();
    OpenStrengthening();
    Press("oneTouchButton");
    WaitToSee("OneTouchMaxUIPanel/Window/confirm/Text");
    EXPECT_EQ(Node::FindActive("OneTouchMaxUIPanel/Window/confirm/Text")->Get<Text>()->text, "Strengthen");
    Screens().Back(1);
    Screens().Back(1);
    Screens().Show("CompanionReinforceScreen");
    // Its details show the same. A whole number would stay the same over many levels.
    WaitFor("its critical rate", [] {
        auto& values = Screens().Open<CompanionReinforceScreen>("CompanionReinforceScreen")->values;
        return values[3]->text == "5.1%";
    });
}

TEST_F(Keeping, WhoIsUsedUpMayStandOnAnyPage) {
    std::vector<OwnedCompanion> many{NewCompanion(3)};
    for (int i = 0; i < 9; i++) many.push_back(NewCompanion(2));
    Have(many);
    OpenDetails();
    OpenStrengthening();
    Press("rightArrowButton");
    Loop::Run(5);
    Press("CompanionInventoryPanel/Window/Page/PetSlot1");
    Loop::Run(5);
    auto chance = Node::FindActive("/UiRoot/CompanionStrengthenPanel")->FindInTree("Chance")->Get<Text>();
    EXPECT_EQ(chance->text, "50%");
    EXPECT_EQ(CompanionDetailScreen::selected, first);
}

TEST_F(Keeping, AmongEqualsWhoHasLearntLeastIsUsedUpFirst) {
    std::vector<OwnedCompanion> many{NewCompanion(3)};
    for (int i = 0; i < 9; i++) many.push_back(NewCompanion(2));
    many[1].level = 9;
    for (std::size_t i : {7u, 8u, 9u}) many[i].level = 20;  // the best three, which are kept for the team
    Have(many);
    sandbox::Deal::forcedLuck = 1;
    OpenDetails();
    OpenStrengthening();
    Press("autoButton");
    Press("StrengthenButton");
    WaitFor("the end of the work", [&] { return !Companion(third); });
    EXPECT_TRUE(Companion(other));
}

TEST_F(Keeping, AutoTakesNobodyInVain) {
    auto chosen = [] {
        std::string chances;
        auto bench = Screens().Open<CompanionStrengthenScreen>("CompanionStrengthenPanel");
        for (auto& label : bench->petStrengthenProbabilityList) chances += label->text;
        return chances;
    };
    std::vector<OwnedCompanion> many{NewCompanion(3, 3)};
    for (int i = 0; i < 5; i++) many.push_back(NewCompanion(2));
    many[5].level = 9;
    Have(many);  // the team is empty: the best three of the five are kept for it
    OpenDetails();
    OpenStrengthening();
    Press("autoButton");
    EXPECT_EQ(chosen(), "50%50%");
    Press("StrengthenButton");
    PassResults("CompanionStrengthenResultPanel", "close");
    EXPECT_TRUE(Companion(many[5].id));
    Screens().AllBack();

    many = {NewCompanion(2, 3)};
    for (int i = 0; i < 8; i++) many.push_back(NewCompanion(2));
    Have(many);
    OpenDetails();
    OpenStrengthening();
    Press("autoButton");
    EXPECT_EQ(chosen(), "100%100%") << "two steps are left";
    Screens().AllBack();

    Have({NewCompanion(2), NewCompanion(2)});
    OpenDetails();
    OpenStrengthening();
    Press("autoButton");
    EXPECT_TRUE(Message().starts_with("Your team has room"));
    Tap("OkayButton");
    Screens().AllBack();

    PlayerSaveData::playerSaveData.init();
    // The button that picks companions to sell also keeps enough of them for the team.
    for (int spare : {0, 1}) {
        many.clear();
        for (int i = 0; i < PetPVEEquipmentDataHandler::teamSize + spare; i++) many.push_back(NewCompanion(1));
        Have(many);
        OpenDetails();
        Press("CompanionDetailPanel/Window/buttons/sellButton");
        Press("AutoPick");
        Loop::Run(3);
        EXPECT_EQ(bool(Node::FindActive("DynamicErrorPanel")), !spare) << "there is nobody to sell";
        if (!spare) Tap("OkayButton");
        Screens().AllBack();
        Loop::Run(20);
    }
}

TEST_F(Keeping, AtTheHighestTheQuestionLeadsToEvolution) {
    Have({NewCompanion(2, 4), NewCompanion(2), NewCompanion(2)});
    sandbox::Deal::forcedLuck = 1;
    ChooseForStrengthening();
    Press("StrengthenButton");
    WaitToSee("DynamicErrorPanel");
    EXPECT_EQ(Message(), "It can't get any stronger.");
    Tap("OkayButton");
    EXPECT_TRUE(Companion(third)) << "not used up in vain";
    PassResults("CompanionStrengthenResultPanel", "close");
    WaitToSee("DynamicYesNoConfirmationPanel");
    Press("YesButton");
    WaitToSee("CompanionEvolvePanel");
    EXPECT_FALSE(Screens().IsVisible("CompanionStrengthenPanel"));
}

TEST_F(Keeping, TwoAlikeBecomeOneOfTheNextGradeOrStayAsTheyAre) {
    constexpr int full = 5;
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    struct {
        int grade;
        bool succeeds, isInTeam, hasOtherRaisedStats;
    } cases[] = {{1, true, true, false}, {2, true, false, true}, {3, false, false, false}};
    for (auto& [grade, succeeds, isInTeam, hasOtherRaisedStats] : cases) {
        auto material = NewCompanion(grade, full);
        material.raised = {hasOtherRaisedStats, 0, 0, 0};
        Have({NewCompanion(grade, full), material, NewCompanion(4)});
        sandbox::Deal::forcedLuck = succeeds ? 1 : -1;
        CompanionTeam::Join(first);
        CompanionTeam::Join(third);
        if (!isInTeam) CompanionTeam::Leave(first, CompanionTeam::Gap::Keep);
        OpenDetails();
        TapCompanion(first);
        Press("rightArrowButton");  // that page is empty
        Press("CompanionDetailPanel/Window/buttons/evolveButton");
        WaitToSee("CompanionEvolvePanel");
        EXPECT_EQ(Node::FindActive("EvolveButton")->Get<Image>()->sprite.Name(), "button_grey");
        auto isPale = [](int id) {
            return BenchScreen::IsUnusableForOpenPanels(Thing::Of(PetInventoryDataHandler::Instance().Find(id)));
        };
        EXPECT_TRUE(isPale(third) && !isPale(first) && !isPale(other));
        TapCompanion(other);
        // The question warns that the raised stats of the companion that is used up are lost.
        if (hasOtherRaisedStats) Press("YesButton");
        Press("EvolveButton");
        WaitFor("the light", [] { return bool(Node::FindActive("CompanionEvolveConfirmPanel")); });
        EXPECT_TRUE(Screens().IsVisible("CompanionEvolvePanel")) << "what lies behind the light tells nothing";
        PassResults("CompanionEvolveConfirmPanel", "closeButton");
        if (succeeds) {
            EXPECT_FALSE(Companion(first) || Companion(other));
            ASSERT_EQ(Owned().companions.size(), 2u);
            EXPECT_EQ(int(CompanionDetailScreen::Selected()->petGrade), grade + 1);
            int placeOfThird = isInTeam ? 0 : 1;
            EXPECT_EQ(team[placeOfThird].petItemData->itemID, third) << "who leaves the team makes room, nobody else";
        } else
            EXPECT_TRUE(Companion(first) && Companion(other));
        Screens().AllBack();
        Loop::Run(20);
    }
}

// A party's leader can take the player to the map at any time, also while an answer is on its way.
TEST_F(Keeping, OnTheMapOnlyTheOwnCompanionsAreLeft) {
    constexpr int full = 5;
    Have({NewCompanion(1, full), NewCompanion(1, full), NewCompanion(4)});
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    CompanionTeam::Join(first);
    CompanionTeam::Join(third);
    sandbox::Deal::forcedLuck = 1;
    OpenDetails();
    TapCompanion(first);
    Press("CompanionDetailPanel/Window/buttons/evolveButton");
    WaitToSee("CompanionEvolvePanel");
    TapCompanion(other);
    servers.game.injectedFaults = {{"renew_Evolving_Companion2", sandbox::Fault::Slow}};
    Press("EvolveButton");
    EXPECT_TRUE(PetInventoryDataHandler::Instance().Find(first)) << "the answer is on its way";
    Screens().AllBack();
    Loop::Run(3);
    ViewedPlayer::Begin({"-1", "-1", "Emberly"});
    Wait(PetInventoryDataHandler::LoadCompanionInventoryData(ViewedPlayer::who));
    Screens().Show("CompanionInventoryPanel");
    EXPECT_FALSE(PetInventoryDataHandler::Shown().Find(third));
    Screens().CallScreen("LobbyHUDPanel", "OnWorldMapButtonClick");
    WaitForScene("WorldMap");
    Loop::Run(30);
    EXPECT_FALSE(ViewedPlayer::who);
    EXPECT_TRUE(PetInventoryDataHandler::Shown().Find(third));
    WaitFor("the evolved one to leave the team", [&] { return team[0].petItemData->itemID == third; });
    EXPECT_FALSE(Companion(first));
}

TEST_F(Keeping, WhatASoldCompanionWoreLiesInTheBagAgain) {
    Have({NewCompanion(3), NewCompanion(2)});
    int amulet = 0;
    Own([&](auto&, sandbox::Belongings& own) {
        for (auto& one : own.accessories)
            if (Catalogue::Find(Catalogue::Accessories(), one.kind)->type == 4 && !std::exchange(amulet, one.id)) {
                one.holder = other;
                one.place = 1;
            }
    });
    Wait(PetInventoryDataHandler::Instance().LoadCompanionInventoryData());
    OpenDetails();
    Screens().CallScreen("CompanionInventoryPanel", "ShowBundleSellScreen");
    TapCompanion(other);
    Press("YesButton");
    Loop::Run(3);
    std::int64_t gold = Character().gold,
                 price = std::atoll(Node::FindActive("sell_amount_text")->Get<Text>()->text.c_str());
    EXPECT_GT(price, 0);
    Press("sell_button");
    WaitToSee("resultOfSell");
    EXPECT_EQ(Character().gold, gold + price);
    auto jewels = InventoryDataHandler::Instance().Things(ItemSlot::Accessory);
    EXPECT_TRUE(std::ranges::any_of(jewels, [&](auto& one) { return one.Id() == amulet; }));
    Screens().Back(1);
    Loop::Run(3);
    EXPECT_FALSE(Node::FindActive("sell_button"));
    EXPECT_TRUE(Node::FindActive("CompanionDetailPanel")) << "the way back ends the sale, not more";
}

TEST_F(Keeping, ASevenStarCompanionIsNotSoldUnasked) {
    Have({NewCompanion(7), NewCompanion(6)});
    OpenDetails();
    Press("CompanionDetailPanel/Window/buttons/sellButton");
    TapCompanion(other);
    EXPECT_FALSE(Node::FindActive("YesButton"));
    std::string price = Node::FindActive("sell_amount_text")->Get<Text>()->text;
    TapCompanion(first);
    EXPECT_TRUE(Message().ends_with(": 7-star\nYou'll lose all this. Continue?")) << Message();
    Press("NoButton");
    Loop::Run(3);
    EXPECT_EQ(Node::FindActive("sell_amount_text")->Get<Text>()->text, price);
}

TEST_F(Keeping, WhoWeakensMonstersIsASupporterToo) {
    Have({sandbox::Belongings::New<OwnedCompanion>(servers.store, 411)});
    auto rows = BestCompanions([](auto&) { return true; });
    EXPECT_EQ(rows.back().label, "Support");
    EXPECT_EQ(rows.back().thing.Id(), first);
}

TEST_F(Keeping, WhoIsShownAfterASaleStandsOnTheOpenPage) {
    std::vector<OwnedCompanion> many;
    for (int i = 0; i < 11; i++) many.push_back(NewCompanion(i < 9 ? 3 : 1));
    Have(many);
    OpenDetails();
    Press("rightArrowButton");
    Loop::Run(5);
    EXPECT_EQ(CompanionDetailScreen::selected, many[9].id);
    Press("CompanionDetailPanel/Window/buttons/sellButton");
    Press("CompanionInventoryPanel/Window/Page/PetSlot1");
    Press("sell_button");
    WaitToSee("resultOfSell");
    Screens().Back(1);
    WaitToSee("CompanionDetailPanel");
    Loop::Run(5);
    EXPECT_FALSE(Companion(many[9].id));
    EXPECT_EQ(CompanionDetailScreen::selected, many[10].id);
    EXPECT_EQ(Screens().Open<CompanionInventoryScreen>("CompanionInventoryPanel")->pageCounter, 2)
        << "the next ones to sell are there, too";
}

TEST_F(Keeping, RunesInALineGiveMore) {
    constexpr int rune = 747;  // the lowest rune for attack
    Have({NewCompanion(5), NewCompanion(2)});
    Own([&](auto& character, sandbox::Belongings& own) {
        character.gems = 1000;
        own.materials = {sandbox::Belongings::New<sandbox::Owned>(servers.store, rune),
                         sandbox::Belongings::New<sandbox::Owned>(servers.store, rune + 1)};
        own.materials[0].count = 4;
    });
    Screens().Show("CompanionRuneScreen");
    auto places = [&] {
        auto runes = Companion(first)->runes;
        runes.resize(27);  // the list is empty until the first rune is set
        return runes;
    };
    auto pet = [&] { return PetInventoryDataHandler::Instance().Find(first); };
    WaitFor("the board", [] { return Node::FindActive("Place0") && !Node::FindActive("Place0/lockImage"); });
    Loop::Run(60);
    std::string cell = "/UiRoot/CompanionRuneScreen/Runes/runeList/List/Rune_Attack1";
    auto at = [](const std::string& widget) {
        auto place = SceneView::NodeToScreenTransform(*Node::FindActive(widget));
        return Vec2{place.x, place.y};
    };
    Input::Swipe(at(cell) + Vec2{50, -50}, at("Place0"));  // drags the rune to the first place
    WaitFor("the first rune", [&] { return places()[0] == rune; });
    Loop::Run(60);
    Hands::Tap(cell);
    Press("Place2");
    WaitFor("the second rune", [&] { return places()[2] == rune; });
    WaitForAnswers();
    Input::Swipe(at(cell) + Vec2{50, -50}, at("Place1"));  // this place is locked
    WaitToSee("DynamicYesNoConfirmationPanel");
    Press("NoButton");
    EXPECT_EQ(Node::FindActive("/UiRoot/CompanionRuneScreen")->FindInTree("runeName")->Get<Text>()->text, "")
        << "or it would go into the next place that is opened";
    EXPECT_EQ(pet()->petRuneAttack2, 0);
    Hands::Tap(cell);
    Press("Place1");  // this place is locked
    WaitToSee("DynamicYesNoConfirmationPanel");
    Press("YesButton");
    WaitFor("the place and the rune in it", [&] { return places()[1] == rune; });
    WaitFor("what a line gives", [&] { return pet()->petRuneAttack2 > 0; });
    Own([&](auto&, sandbox::Belongings& own) { own.companions[0].place = 1; });
    PetInventoryDataHandler::Instance().isFirstLoadPetInventory = false;
    Wait(CompanionTeam::Load());
    const PetItem& member = *PetPVEEquipmentDataHandler::Instance().petEquipSlotArray[0].petItemData;
    EXPECT_GT(member.petRuneAttack2, 0) << "also in the team, though its answer doesn't tell it";
    EXPECT_EQ(Character().gems, 900);
    Loop::Run(60);
    Hands::Tap("/UiRoot/CompanionRuneScreen/Runes/runeList/List/Rune_Attack2");
    Press("Place2");
    Press("setButton");
    WaitFor("the better one", [&] { return places()[2] == rune + 1; });
    EXPECT_EQ(Owned().OwnedCount(rune), 2) << "the other comes back";
    Loop::Run(60);
    Hands::Tap(cell);
    Press("Place0");
    std::string told = Node::FindActive("RuneInformationPanel/Window/runeDescriptionText")->Get<Text>()->text;
    EXPECT_NE(told.find("Uses up"), told.npos) << "it may be lost for nothing: " << told;
}

TEST_F(Keeping, TheBestRuneIsSetOnlyAfterAYes) {
    constexpr int best = 752;
    Have({NewCompanion(5)});
    Own([&](auto&, sandbox::Belongings& own) {
        own.materials = {sandbox::Belongings::New<sandbox::Owned>(servers.store, best)};
    });
    Screens().Show("CompanionRuneScreen");
    WaitFor("the board", [] { return Node::FindActive("Place0") && !Node::FindActive("Place0/lockImage"); });
    auto at = [](const std::string& widget) {
        auto place = SceneView::NodeToScreenTransform(*Node::FindActive(widget));
        return Vec2{place.x, place.y} + Vec2{50, -50};
    };
    for (const char* answer : {"NoButton", "YesButton"}) {
        Loop::Run(60);
        EXPECT_EQ(Owned().OwnedCount(best), 1);
        Input::Swipe(at("/UiRoot/CompanionRuneScreen/Runes/runeList/List/Rune_Attack6"), at("Place0"));
        WaitToSee("DynamicYesNoConfirmationPanel");
        Press(answer);
    }
    WaitFor("the rune", [&] { return Companion(first)->runes.size() && Companion(first)->runes[0] == best; });
}

TEST_F(Keeping, ARuneThatGoesOutAndComesBackToItsLikeIsCombined) {
    constexpr int rune = 747;
    Have({NewCompanion(5)});
    Own([&](auto&, sandbox::Belongings& own) {
        own.materials = {sandbox::Belongings::New<sandbox::Owned>(servers.store, rune, 0, 6)};
    });
    Screens().Show("CompanionRuneScreen");
    WaitFor("the board", [] { return Node::FindActive("Place0") && !Node::FindActive("Place0/lockImage"); });
    Loop::Run(60);
    auto cell = SceneView::NodeToScreenTransform(
        *Node::FindActive("/UiRoot/CompanionRuneScreen/Runes/runeList/List/Rune_Attack1"));
    Vec2 at = Vec2{cell.x, cell.y} + Vec2{50, -50};
    auto swing = [&](float far) {
        using enum TouchEvent::Phase;
        for (auto [phase, way] : {std::pair(Begin, 0.f), {Move, .2f}, {Move, 1.f}, {Move, 0.f}, {End, 0.f}}) {
            ScreenEvents events;
            events.touches.push_back({0, phase, at - Vec2{far * way, 0}});
            Input::ProcessEvents(events);
            Loop::Step();
        }
        Input::ProcessEvents({});
        Loop::Run(60);
    };
    sandbox::Deal::forcedLuck = 1;
    swing(40);
    EXPECT_EQ(Owned().OwnedCount(rune), 6) << "it had hardly moved";
    swing(400);
    WaitFor("the better one", [&] { return Owned().OwnedCount(rune + 1) == 1; });
    EXPECT_EQ(Owned().OwnedCount(rune), 4);
    Loop::Run(60);
    Press("Rune_Attack1");
    for (int better : {2, 3}) {
        Press("combineButton");
        WaitFor("one more", [&] { return Owned().OwnedCount(rune + 1) == better; });
        Loop::Run(60);
    }
    EXPECT_EQ(Owned().OwnedCount(rune), 0) << "the same kind goes on, not the new one";
}

TEST_F(Keeping, WhoOnlySupportsBearsNoRunesForAttack) {
    auto singer = sandbox::Belongings::New<OwnedCompanion>(servers.store, 418);
    Have({singer, NewCompanion(5)});
    PetInventoryDataHandler::Instance().Clear();  // the list is also empty after another player's companions were shown
    Screens().CallScreen("LobbyHUDPanel", "OnCompanionReinforceClick");
    WaitToSee("SelectCompanionGrowthPanel");
    Press("SelectCompanionGrowthPanel/Window/Runes");
    auto shows = [](const std::string& group) {
        return bool(Node::FindActive("/UiRoot/CompanionRuneScreen/Window/Groups/Group" + group));
    };
    Loop::Run(30);
    EXPECT_FALSE(shows("0"));
    EXPECT_TRUE(shows("1"));
    Press("CompanionRuneScreen/Runes/bearerList/List/" + PetInventoryDataHandler::Instance().Find(other)->petName);
    Loop::Run(5);
    EXPECT_TRUE(shows("0"));
}

TEST_F(Keeping, OneWayBackClosesAllAboutTheArenasTeam) {
    PanelEntrances::Press("CompanionPVPEquipPanel");
    WaitToSee("BackPVPCompanionPanel");
    Screens().Back(1);
    Loop::Run(3);
    for (const char* panel : {"BackPVPCompanionPanel", "CompanionPVPEquipPanel", "CompanionInventoryPanel"})
        EXPECT_FALSE(Screens().IsVisible(panel)) << panel;
}

TEST_F(Keeping, TheBookIsDrawnOn) {
    Screens().Show("CollectionPanel");
    auto first = [] {
        return Node::FindActive("/UiRoot/CollectionPanel/Cards/Card0/companionName")->Get<Text>()->text;
    };
    WaitFor("the book", [&] { return Node::FindActive("Card4") && !first().empty(); });
    std::string second = Node::FindActive("/UiRoot/CollectionPanel/Cards/Card1/companionName")->Get<Text>()->text;
    Input::Swipe(SceneView::MiddleOnScreen(*Node::FindActive("Card2")),
                 SceneView::MiddleOnScreen(*Node::FindActive("Card1")));
    Loop::Run(5);
    EXPECT_EQ(first(), second);
}

TEST_F(Keeping, FromThePreviewsOneComesToEitherBook) {
    for (const char* preview : {"CompanionSkillPreviewPanel", "PlayerSkillPreviewPanel"})
        for (auto [tab, book] :
             {std::pair{"PremiumButton", "CollectionPremiumPanel"}, std::pair{"CollectionButton", "CollectionPanel"}}) {
            Screens().Show("CollectionPanel");
            Screens().Show(preview);
            Loop::Run(5);
            Press(std::string(preview) + "/Books/" + tab);
            WaitForAnswers();
            EXPECT_TRUE(Screens().IsVisible(book));
            EXPECT_FALSE(Screens().IsVisible(preview));
            Screens().Back(1);
            Loop::Run(5);
            EXPECT_FALSE(Screens().IsVisible("CollectionPanel")) << "one way back for both";
        }
}

TEST(CompanionTeam, EachTakesItsOwnGainsAndJewelsOnEnteringPlay) {
    auto& handler = PetPVEEquipmentDataHandler::Instance();
    handler.InitializePetEquipSlotList();
    PetItem &first = *handler.petEquipSlotArray[0].petItemData, &second = *handler.petEquipSlotArray[1].petItemData;
    first.itemID = 7;
    second.itemID = 5;
    JSONNode all = JSONNode::Parse(R"({
        "companionUpgradeStatData": [{"CompanionID":5,"ATK":3},{"CompanionID":7,"ATK":4},{"CompanionID":5,"ATK":9}],
        "EquippedCompanions_Accssorys": [{"CompanionID":5,"InventoryAccessoryNum":1},
                                         {"CompanionID":5,"InventoryAccessoryNum":3}]})");
    for (const char* section : {"companionUpgradeStatData", "EquippedCompanions_Accssorys"})
        CharacterData::Read(section, all);
    EXPECT_EQ(first.petBonusAttack, 4);
    EXPECT_EQ(second.petBonusAttack, 3);
    EXPECT_FALSE(first.AmuletData);
    EXPECT_TRUE(second.AmuletData && second.Ring2Data && !second.Ring1Data);
    handler.InitializePetEquipSlotList();
}

TEST(CompanionTeam, AnOpponentsJewelsAreListedByCompanionOrByPlace) {
    for (std::string worn :
         {R"([{"CompanionID":5,"InventoryAccessoryNum":1}])", R"([[],[{"InventoryAccessoryNum":1}]])"}) {
        List<PetEquipmentSlotData> team;
        for (int id : {7, 5}) {
            team.Add({.petItemData = Shared<PetItem>::New()});
            team.back().petItemData->itemID = id;
        }
        CompanionTeam::ReadOpponentTeam(team, JSONNode::Parse("{\"EquippedCompanions_Accssorys\":" + worn + "}"));
        EXPECT_FALSE(team[0].petItemData->AmuletData) << worn;
        EXPECT_TRUE(team[1].petItemData->AmuletData) << worn;
    }
}

TEST(CompanionTeam, WhoFindsTheOwnPositionFullStandsInTheSameRow) {
    auto& list = PetInventoryDataHandler::Instance().petInventorySlotArray;
    auto& teams = PetPVEEquipmentDataHandler::Instance();
    for (auto [usual, other] : {std::pair(1, 2), {2, 1}, {3, 4}, {4, 3}}) {
        teams.InitializePetEquipSlotList();
        list.clear();
        for (int id = 1; id <= 3; id++) {
            list.Add(std::make_shared<PetItem>());
            list.back()->itemID = id;
            list.back()->petPositionIndex = usual;
            EXPECT_TRUE(CompanionTeam::Join(id));
        }
        EXPECT_EQ(list[1]->petPositionIndex, usual) << "two stand together";
        EXPECT_EQ(list[2]->petPositionIndex, other);
    }
    list.clear();
    teams.InitializePetEquipSlotList();
}

TEST(CompanionBook, TheGreatestComeFirstAmongThemThoseThatAreThere) {
    auto& list = PetInventoryDataHandler::Instance().petInventorySlotArray;
    for (const char* name : {"E", "C", "C"}) {
        list.Add(std::make_shared<PetItem>());
        list.back()->itemID = list.Count();
        list.back()->petName = name;
    }
    auto book = CollectionScreen::Read(JSONNode::Parse(
        R"({"Pet_Name":"A,B,C,D,E","Pet_Grade":"3,3,3,7,3","Value":"12,0,0,0,0","Navigation":"1,1,1,4,1",
            "Pet_type":"1,2,3,4,5","Main":"D,D","Required":"A,B","Gemstone":"Moon Stone,X","Required_EvoStone_Count":"30,1"})"));
    std::string order;
    for (auto& one : book) order += one.name;
    EXPECT_EQ(order, "DCEAB");
    EXPECT_EQ(book[0].required, "A");
    EXPECT_EQ(book[0].stones, 30);
    EXPECT_EQ(book[1].owned, 2);

    std::string premium;
    for (auto& one : CollectionScreen::ReadPremiumCompanions("A,B,C+5,6,4+12,15.0.3")) premium += one.name;
    EXPECT_EQ(premium, "CBA");
    EXPECT_EQ(CollectionScreen::ReadPremiumCompanions("A,B+5,6+12,15.0")[1].stages, (List<int>{12, 15}));
    EXPECT_EQ(CollectionScreen::ReadOlderFormat("A,B+3,3+12,15.0+1.1+B+A+Moon Stone+30+0+1.2")[1].required, "A");
    list.clear();
}
