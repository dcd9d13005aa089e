#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Records.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/modes/duel/DuelScreens.h"
#include "game/modes/duel/PVP_Generator.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"

using namespace Hands;

TEST(Duels, TheClockShowsWholeSeconds) {
    struct {
        float left;
        const char* words;
    } cases[] = {{60, "1:00"}, {59.2f, "1:00"}, {9.3f, "0:10"}, {.4f, "0:01"}, {0, "0:00"}};
    for (auto& [left, words] : cases) EXPECT_EQ(PVP_BattleTimer::Words(left), words);
}

TEST(Duels, ASkillThatWasCastMakesRoomForTheNextReadyOne) {
    PVP_SkillControlEvent bar;
    bar.SetSkills({{"Bash", 4}, {"Charge", 4}, {"Madness", 4}, {"Blade Rain", 4}, {"Fatal Slash", 4}});
    EXPECT_EQ(bar.placedSkills[0], "Bash");
    bar.SkillCooldownStart("Fatal Slash");  // this skill has no slot on the bar
    bar.SkillCooldownStart("Bash");
    bar.AdvanceCooldowns(1);
    EXPECT_EQ(bar.placedSkills[0], "Fatal Slash");
    bar.SkillCooldownStart("Charge");
    EXPECT_FLOAT_EQ(bar.Shade(1), .75f);  // Bash is the next skill that will be ready
    bar.AdvanceCooldowns(3);
    EXPECT_EQ(bar.placedSkills[1], "Bash");
}

struct Duelling : Playing {
    void Challenge(const char* kind) {
        WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
        Tap("showHUDToggle");
        Tap("Duels");
        Tap(kind);
        WaitToSee("Row3");
        Tap("Row1/Challenge");
        WaitToSee("Start");
        Tap("Start");
        WaitForScene("Duel");
    }
};

TEST_F(Duelling, AllThreeKindsFightThemselvesToAWinnerWhosePointsStay) {
    PlayAs("rich");
    int before = 1200;  // everybody begins with them; the servers tell them only after a duel
    for (const char* kind : {"aiVsAiButton", "companionBrawlButton", "pvpButton"}) {
        SCOPED_TRACE(kind);
        Challenge(kind);
        patience = 120;
        WaitToSee("PVPEndPanel");
        int points = ParseInt(GameInformation::PlayerReputationPoints);
        EXPECT_EQ(points - before, Node::FindActive("clearedBanner") ? 10 : -10);
        before = points;
        Tap("Village");
        WaitForScene("Lobby");
        EXPECT_EQ(GameInformation::PlayerReputationPoints, std::to_string(points));
    }
}

TEST_F(Duelling, AHeroAndACompanionWhoHaveChosenEachOtherStrike) {
    PlayAs("rich");
    Challenge("pvpButton");
    Loop::Run(2);
    PVP_Controller *hero = nullptr, *companion = nullptr;
    for (auto& one : PVP_Generator::Instance()->fighters)
        if (one->side == 1 && one->kind == PVP_Controller::TeamFighter)
            hero = one.Get();
        else if (one->side == 2 && one->kind == PVP_Controller::Companion && !companion)
            companion = one.Get();
        else
            one->node->Destroy();
    companion->shoots = false;
    // The hero likes to stand 2 units from his target, the companion 1.6.
    companion->node->SetPosition(hero->node->Position() + Vec3{1.8f, 0, 0});
    double before = hero->hp + companion->hp;
    patience = 10;
    WaitFor("a blow", [&] { return hero->hp + companion->hp < before; });
}

TEST_F(Duelling, WhenTheTimeIsOverOneReadsHowItStood) {
    sandbox::Protocol::isStrict = false;  // only the local servers count a duel that was left
    PlayAs("rich");
    Challenge("pvpButton");
    Loop::Run(300);
    Input::Press("Escape");
    EXPECT_EQ(Message(), "Quit the game? It'll count as a loss.");
    Node::FindActive("UiRoot")->Get<PVP_BattleTimer>()->timer = .5f;
    WaitToSee("PVPEndPanel");
    std::string verdict = Node::FindActive("PVPEndPanel/verdict")->Get<Text>()->text;
    EXPECT_TRUE(verdict.starts_with("Time's up!  ") && verdict.find(" : ") != verdict.npos) << verdict;
    EXPECT_FALSE(Node::FindActive("messageLabel")) << "leaving no longer counts as a loss";
    Input::Press("Escape");
    EXPECT_EQ(Message(), "Quit the game?");
    Input::Press("Escape");
    sandbox::Protocol::isStrict = true;
    Tap("PVPEndPanel/Again");
    WaitFor("the next duel", [] { return !Node::FindActive("PVPEndPanel") && PVP_Generator::Instance(); });
    Loop::Run(300);
    Input::Press("Escape");
    EXPECT_EQ(Message(), "Quit the game?");
}

TEST_F(Duelling, OneGoesBackStepByStepToTheVillageAndItsMusic) {
    PlayAs("rich");
    WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    Tap("showHUDToggle");
    Tap("Duels");
    Tap("aiVsAiButton");
    WaitToSee("Row1/Challenge");
    Tap("AiVsAiPanel/BackBar/BackButton");
    Loop::Run(30);
    EXPECT_FALSE(Node::FindActive("AiVsAiPanel"));
    Tap("ArenaPanel/BackBar/BackButton");
    EXPECT_FALSE(Node::FindActive("ArenaPanel"));
    EXPECT_TRUE(SoundManager::IsPlaying("BGM2Lobby"));
    for (const char* panel : {"ArenaPanel", "ChaosGateStartPanel", "DailyDungeonStartPanel"}) {
        SCOPED_TRACE(panel);
        PanelEntrances::Press(panel);
        WaitToSee(panel);
        EXPECT_FALSE(SoundManager::IsPlaying("BGM2Lobby"));
        UIScreenManager::Instance()->AllBack();  // the game does this when a button leads to another place
        Loop::Run(30);
        EXPECT_TRUE(SoundManager::IsPlaying("BGM2Lobby"));
    }
}

TEST_F(Duelling, WhoeverIsThereByChanceIsOnlyLookedAt) {
    PlayAs("rich");
    ArenaScreen::isFromAchievementTeamBattleMode = true;
    UIScreenManager::Instance()->Show("ArenaPanel");
    WaitToSee("Row3/Challenge");
    UIScreenManager::Instance()->CallScreen("TeamBattlePanel", "GetPlayersInfo");
    WaitFor("others", [] { return !Node::FindActive("Row3/Challenge"); });
    EXPECT_GT(Node::FindActive("Row3/Level")->Get<Text>()->text.size(), 3u);
    EXPECT_GT(ParseInt(Node::FindActive("Row3/Attack")->Get<Text>()->text), 0);
}

TEST_F(Duelling, WhoLacksACompanionIsToldAndLedToTheTeam) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("Duels");
    Tap("companionBrawlButton");
    WaitToSee("Row3");
    auto companions = [] { return Duelist::Own().companions.Count(); };
    ASSERT_EQ(companions(), 4);
    auto first = [] { return Node::FindActive("Row0/Name")->Get<Text>()->text; };
    std::string before = first();
    Tap("Team");
    WaitToSee("CompanionPVEEquipPanel");
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    Tap("CompanionInventoryPanel/Window/Page/PetSlot" + std::to_string(team[0].petItemData->slotIndex + 1));
    WaitFor("three of them", [&] { return companions() == 3; });
    UIScreenManager::Instance()->Back(1);
    WaitFor("opponents for this team", [&] { return Node::FindActive("Row0/Name") && first() != before; });
    int weak = 0;  // companions of level 1: there is one, as one slot of the player's team is empty
    for (const char* pet : {"Row0/Pet0", "Row0/Pet1", "Row0/Pet2", "Row0/Pet3"})
        weak += Node::FindActive(pet)->FindInTree("Level")->Get<Text>()->text.ends_with(" 1");
    EXPECT_EQ(weak, 1);
    Tap("Row1/Challenge");
    EXPECT_EQ(Message(), "Put four companions in your team first.");
    Tap("OkayButton");
    EXPECT_TRUE(Node::FindActive("Row1/Challenge"));
}

TEST_F(Duelling, OnceACutLineIsBackTheListLoadsAndNoWindowStays) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("Duels");
    Tap("pvpButton");
    WaitToSee("Row3");
    auto first = [] { return Node::FindActive("Row0/Name")->Get<Text>()->text; };
    // How many connections are cut. One request can use up several, as it also tries each connection that was kept
    // open.
    for (int cuts : {8, 0}) {
        std::string before = first();
        servers.game.injectedFaults = {{"FourOpponent_TeamBattle", sandbox::Fault::Close, 200, "", cuts}};
        GameInformation::PlayerRank = "of yesterday";
        Tap("Refresh");
        if (cuts) WaitToSee("LoadingWindowPanel2");
        WaitFor("others", [&] { return Node::FindActive("Row0/Name") && first() != before; });
        EXPECT_GT(ParseInt(Node::FindActive("rankValueLabel")->Get<Text>()->text), 0);
        WaitFor("the sign's end", [] { return !Node::FindActive("LoadingWindowPanel2"); });
        EXPECT_FALSE(Node::FindActive("messageLabel"));
    }
}

TEST_F(Duelling, CompanionsOfBothSidesGetThroughEachOthersArmour) {
    PlayAs("traveller");
    Tap("showHUDToggle");
    Tap("Duels");
    Tap("companionBrawlButton");
    WaitToSee("Row3");
    Tap("Row0/Challenge");
    WaitToSee("Start");
    for (auto& own : Duelist::Own().companions)
        for (auto& foe : PVPDataHandler::opponent.companions)
            EXPECT_TRUE(own.attackMin > foe.defense && foe.attackMin > own.defense) << own.name << ", " << foe.name;
}
