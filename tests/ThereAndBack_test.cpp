// Every way out of the village and home again, by tapping. Each is taken twice, because something that the first time
// has left behind may show only in the second.
#include "engine/ui/Controls.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Look.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Stage.h"
#include "game/flow/hub/companions/Pet_LobbyControlEvent.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/social/chat/ChatUI.h"
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"

using namespace Hands;

struct ThereAndBack : Playing {
    // Returns what a player sees and hears in the village, and how often.
    static std::map<std::string, int> Village() {
        std::map<std::string, int> seen;
        for (auto& screen : UIScreenManager::Instance()->GetActiveScreenList()) seen["open: " + screen->ScreenName()]++;
        for (const char* panel : {"LobbyHUDPanel", "ChatHUDPanel"})
            for (auto& button : Node::FindActive(panel)->GetAllInChildren<Button>())
                if (button->node->Active()) seen[std::string(panel) + "/" + button->node->name]++;
        for (auto& companion : Node::FindComponents<Pet_LobbyControlEvent>())
            seen["companion " + std::to_string(companion->petItemID)]++;
        for (auto& sound : Node::FindComponents<SoundState>())
            if (auto& source = *sound->m_audioSource; source.IsPlaying() && source.loop) seen[source.clip->name]++;
        seen["in " + RoomClient::Game().GetRoom()->name + ", talks in " + GameInformation::currentChannel]++;
        seen["holds " + GameInformation::SwordAtlasName()]++;
        seen["speed"] = int(100 * Time::scale);
        seen["repeats"] = GameInformation::isAutoRepeat;
        seen["in a raid team"] = int(GameInformation::BossteamState);
        return seen;
    }
    // Taps these buttons, and answers each question with yes. "see NAME" waits for a widget without a tap.
    static void Go(const List<const char*>& taps) {
        std::string from;
        for (auto* tap : taps) {
            if (std::string_view(tap).starts_with("see ")) {
                WaitToSee(tap + 4);
                continue;
            }
            WaitFor(tap, [&] {  // the button may still wait for its price
                auto seen = Node::FindActive(tap);
                auto button = seen ? seen->Get<Button>() : Ref<Button>();
                return seen && (!button || button->interactable);
            });
            from = Scenes::Active();
            Tap(tap);
        }
        WaitFor("the way out by " + std::string(taps.back()), [&] {
            if (Node::FindActive("YesButton")) Tap("YesButton");
            return Scenes::Active() != from;
        });
    }
};

TEST_F(ThereAndBack, TheVillageIsAsItWas) {
    struct Way {
        List<const char*> there;
        const char* scene;
        List<const char*> back = {"ForestHUDPanel/Pause", "PausePanel/Leave", "PausePanel/Go"};
    };
    const Way ways[] = {
        {{"Adventure"}, "WorldMap", {"WorldMapHUDPanel/Back"}},
        {{"Adventure", "Stage0", "startObject"}, "Forest"},
        {{"showHUDToggle", "Forward"}, "Forest"},
        {{"Dungeons", "DungeonSelectPanel/event_daily", "DailyDungeonStartPanel/Start"}, "Forest"},
        {{"Dungeons", "DungeonSelectPanel/armoury", "EquipmentDungeonStartPanel/Start"}, "Forest"},
        {{"Dungeons", "DungeonSelectPanel/chaosgate", "ChaosGateStartPanel/Start"}, "Forest"},
        {{"Dungeons", "DungeonSelectPanel/party_dungeon"}, "Lobby", {"CooperativeButtons/Village"}},
        {{"showHUDToggle", "Despair", "towerStartButton"}, "Forest"},
        {{"showHUDToggle", "Territory", "OccupationPanel/OccStage(Clone)", "stageEnterBtn"}, "Forest"},
        {{"showHUDToggle", "Tower"}, "BattleTower"},
        {{"showHUDToggle", "Boss raid", "see Gate1/count", "Gate1/button"}, "BossRaid"},
        {{"showHUDToggle", "Boss raid", "BossRaidRoomListPanel/Team", "createButton", "BossRaidCreateTeam/Create",
          "BossRaidMatchingPanel/startButton"},
         "ForestBoss"},
        {{"showHUDToggle", "Arena"}, "ArenaLobby", {"BackButton"}},
        {{"showHUDToggle", "Arena", "yellowBanner", "Match"}, "ArenaField"},
        {{"showHUDToggle", "Duels", "aiVsAiButton", "Row1/Challenge", "Start"}, "Duel", {"PVPEndPanel/Village"}},
        {{"showHUDToggle", "Mine", "PortalPanel/Mine"}, "Mine", {"Work/Village"}},
        {{"showHUDToggle", "Mine", "PortalPanel/Jungle"}, "Mine", {"Work/Village"}},
        {{"settingsButton", "SettingsPanel/Account", "SettingsPanel/Characters"}, "CharacterSelect", {"StartButton"}}};
    PlayAs("traveller");
    constexpr int atEase = 60;
    Loop::Run(atEase);
    auto before = Village();
    for (int time : {1, 2})
        for (auto& way : ways) {
            SCOPED_TRACE(way.there.back() + std::string(", time ") + std::to_string(time));
            Go(way.there);
            WaitForScene(way.scene);
            Go(way.back);
            WaitForVillage();
            Loop::Run(atEase);
            // The chat's buttons are back only when its server has answered.
            Loop::RunUntil([&] { return Village() == before; }, 10);
            EXPECT_EQ(Village(), before);
        }
}

TEST_F(ThereAndBack, WhoGoesToTheMineFromTheTemplesHallHasLeftIt) {
    PlayAs("traveller");
    std::string village = RoomClient::Game().GetRoom()->name;
    Go({"Dungeons", "DungeonSelectPanel/party_dungeon"});
    WaitForVillage();
    ASSERT_NE(RoomClient::Game().GetRoom()->name, village);
    Tap("questButton");
    WaitToSee("QuestScreenPanel");
    constexpr int mining = 10;
    UIScreenManager::Instance()->CallScreen("QuestScreenPanel", "OnGoButtonClick", {mining});
    Go({"PortalPanel/Mine"});
    WaitForScene("Mine");
    WaitFor("the talk", [] { return ChatUI::Instance().DefaultTab() == ChatUI::Normal; });
    Go({"Work/Village"});
    WaitForVillage();
    EXPECT_EQ(RoomClient::Game().GetRoom()->name, village);
}

TEST_F(ThereAndBack, ACompanionsNewPlaceIsKeptOnTheWayToTheCharacters) {  // the panel of companions is still open
    PlayAs("rich");
    UIScreenManager::Instance()->Show("CompanionPVEEquipPanel");
    Loop::Run(60);
    std::string before = CompanionTeam::LineUpText();
    Tap("Position");
    std::string chosen = CompanionTeam::LineUpText();
    ASSERT_NE(chosen, before);
    Go({"settingsButton", "Account", "Characters"});
    WaitForCharacterSelect();
    Tap("StartButton");
    WaitForVillage();
    Wait(CompanionTeam::Load());
    EXPECT_EQ(CompanionTeam::LineUpText(), chosen);
}
