// Going to every scene through the loading scene, and back when something fails on the way.
#include "game/flow/Ways.h"

#include <sstream>

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/figure/SkinMerge.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Look.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Towers.h"
#include "game/events/EventItemInventoryDataHandler.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/settings/SettingsScreen.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/duel/PVP_Generator.h"
#include "game/net/CharacterData.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/social/Guilds.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace GameInformation;
using namespace Hands;

struct Roads : Playing {
    void Fail(const char* script, const char* answer) {
        servers.game.injectedFaults.push_back({script, {}, 200, answer});
    }
};

TEST_F(Roads, EachDestinationHasItsOwn) {
    Play();
    struct Way {
        const char *scene, *map;
        ForestType type = ForestType::NONE;
    };
    for (const Way& way : {Way{"WorldMap", ""},
                           {"Forest", "Battle", ForestType::FOREST},
                           {"CooperativeForest", "Battle", ForestType::TEMPLE},
                           {"BossRaid", "Battle", ForestType::BOSSRAID},
                           {"BattleTower", "Battle", ForestType::BATTLETOWER},
                           {"ForestBoss", "Battle"},
                           {"Mine", "Lobby"},
                           {"Varov Avaz2", "Lobby"},
                           {"ArenaField", "Lobby"}}) {
        StageAvailable = 1;
        Ways::To(way.scene, way.type);
        WaitForScene("LoadingScreen");
        WaitForScene(way.scene);
        EXPECT_EQ(SceneName, way.scene);
        EXPECT_EQ(forestType, way.type);
        EXPECT_EQ(CurMap, way.map) << way.scene;
        if (SceneName == "Mine") EXPECT_EQ(SwordAtlasNameNoCostume(), "swordsman_Atlas_pickaxe1");
    }
    Ways::To("ArenaLobby");
    WaitForScene("ArenaLobby");
    Scenes::Load("LoadingScreen");
    WaitForScene("LoadingScreen");
    WaitForScene("Lobby");
    Ways::To("Intro");
    WaitForScene("Intro");
}

// The room service does not answer for a while, as when a phone changes networks; the game server does.
struct SilentRooms : Playing {
    double until = 0;
    void SetUp() override {
        Playing::SetUp();
        Loop::Off(poll);
        poll = Loop::On(Loop::Phase::Receive, [this] {
            servers.web.Poll(0);
            servers.events.Poll();
            if (Time::RealSecondsSinceStart() >= until) servers.rooms.Poll();
        });
    }
    void BeSilent() { until = Time::RealSecondsSinceStart() + 12; }
};

TEST_F(SilentRooms, EveryWayArrivesAndIsPaidOnce) {
    PlayAs("rich");
    using Home = void (*)();
    Home leave = LeaveStage::Now;
    struct Way {
        List<const char*> taps;
        const char *scene, *paid;
        Home home;
    };
    const char* stamina = "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina";
    const Way ways[] = {
        {{"Dungeons", "DungeonSelectPanel/armoury", "EquipmentDungeonStartPanel/Start"},
         "Forest",
         "EquipmentDungeon/equipmentDungeonUseItem",
         leave},
        {{"Dungeons", "DungeonSelectPanel/event_daily", "DailyDungeonStartPanel/Start"},
         "Forest",
         "DayDungen/DayDungen_UseTicket",
         leave},
        {{"Dungeons", "DungeonSelectPanel/chaosgate", "ChaosGateStartPanel/Start"}, "Forest", stamina, leave},
        {{"showHUDToggle", "Forward", "YesButton"}, "Forest", stamina, leave},
        {{"showHUDToggle", "Despair", "towerStartButton"}, "Forest", "", leave},
        {{"showHUDToggle", "Tower"}, "BattleTower", "", leave},
        {{"showHUDToggle", "Boss raid", "Gate1/button"}, "BossRaid", "", leave},
        {{"showHUDToggle", "Duels", "aiVsAiButton", "Row1/Challenge", "Start"},
         "Duel",
         "",
         PVP_Generator::ReturnToVillage},
        {{"showHUDToggle", "Arena"}, "ArenaLobby", "", ArenaHandler::ToLobby},
        {{"Adventure"},
         "WorldMap",
         "",
         [] { UIScreenManager::Instance()->CallScreen("WorldMapHUDPanel", "BackToLobby"); }},
        {{"showHUDToggle", "Mine", "PortalPanel/Mine"}, "Mine", "", [] { Tap("Work/Village"); }}};
    for (auto& way : ways) {
        SCOPED_TRACE(way.taps.back());
        for (int i = 0; i + 1 < way.taps.Count(); i++) Tap(way.taps[i]);
        WaitToSee(way.taps.back());
        servers.game.asked.clear();
        BeSilent();
        Vec2 button = SceneView::MiddleOnScreen(*Node::FindActive(way.taps.back()));
        for (int i = 0; i < 3 && Node::FindActive(way.taps.back()); i++) {
            Input::TapAt(button);
            Loop::Run(3);
        }
        WaitForScene(way.scene);
        EXPECT_LT(Time::RealSecondsSinceStart(), until);
        if (*way.paid) EXPECT_EQ(servers.game.asked[way.paid], 1);
        until = 0;
        WaitFor("the place itself", [] { return !Node::FindActive("LoadingWindowPanel"); });
        Loop::Run(60);
        BeSilent();
        way.home();
        WaitForScene("Lobby");
        EXPECT_LT(Time::RealSecondsSinceStart(), until);
        WaitForVillage();
        EXPECT_EQ(errors, List<std::string>());
    }
}

TEST_F(SilentRooms, WhoWaitsForThemAtAFightMayGoHome) {
    constexpr const char* question = "DynamicYesNoConfirmationPanel";
    PlayAs("rich");
    for (List<const char*> taps : {List<const char*>{"Tower"}, {"Boss raid", "Gate1/button"}}) {
        Tap("showHUDToggle");
        for (auto* tap : taps) Tap(tap);
        until = Time::RealSecondsSinceStart() + 1000;
        std::string scene = taps.Count() > 1 ? "BossRaid" : "BattleTower";
        WaitForScene(scene);
        Loop::Run(240);
        Input::Press("Escape", 2);
        Tap("YesButton");
        WaitForScene("Lobby");
        until = 0;
        WaitForVillage();

        Tap("showHUDToggle");
        for (auto* tap : taps) Tap(tap);
        until = Time::RealSecondsSinceStart() + 1000;
        WaitForScene(scene);
        WaitToSee(question);  // the game opens the question by itself
        Tap("NoButton");
        until = 0;
        WaitForWave();
        until = Time::RealSecondsSinceStart() + 1000;  // the rooms fall silent again, in the middle of the fight
        WaitFor("the loss", [] { return Here::Waiting(); });
        WaitToSee(question);
        until = 0;
        WaitFor("the fight", [] { return !Here::Waiting(); });
        Loop::Run(5);
        EXPECT_FALSE(Node::FindActive(question));
        LeaveStage::Now();
        WaitForVillage();
    }
}

TEST_F(Roads, AnErrorAtAnyStepLeadsBackWithItsMessage) {
    constexpr const char* unreadable = "Couldn't load your character. Please try again.";
    struct Step {
        const char *script, *answer, *message;
    };
    static constexpr Step steps[] = {
        {"renew_LoadPlayerCharacterStatus", R"({"loadCharacter":{"retCode":-2}})", ""},
        {"renew_LoadPlayerCharacterStatus", R"({"loadCha)", unreadable},
        {"renew_Add_New_Player_Character", R"({"addNewPlayerCharacter":{"retCode":0}})", ""},
        {"renew_ProcessAttendanceComp", R"({"ProcessAttendance":{"retCode":-2}})", ""},
        {"renew_Character_Basic_Info", R"({"Character_Basic_Info":{"retCode":1,"Character_Basic_Stat":3}})",
         unreadable},
        {"renew_Companion_Inventory", R"({"Companion_Inventory":{"retCode":-2}})", ""}};
    SignInAsGuest();
    for (auto& step : steps) Fail(step.script, step.answer);
    for (auto& step : steps) {
        if (&step == &steps[0])
            MakeCharacter("Marigold");
        else
            Tap("StartButton");
        WaitForScene("LoadingScreen");
        WaitForScene("CharacterSelect");
        std::string message = Message();
        EXPECT_FALSE(message.empty()) << step.script;
        if (*step.message) EXPECT_EQ(message, step.message) << step.script;
        EXPECT_EQ(InventoryDataHandler::Instance().firstLoadWeapon, false);
        Tap("OkayButton");
    }
    Tap("StartButton");
    WaitForScene("Lobby");
    errors.clear();
}

TEST_F(Roads, NoAnswerAboutShopOrBadgesClosesTheVillage) {
    Play();
    for (const char* script : {"Login/LobbyCheck", "renew_ItemMall_IAP_Pack", "IAP_Fixed_term_Pack"})
        for (const char* answer : {"{", "[]", R"({"x":{"retCode":-2}})", R"({"x":{"retCode":1}})", ""}) {
            SCOPED_TRACE(std::string(script) + " " + answer);
            int asAskedAgain = *answer ? 2 : 1000;  // how often the server gives this answer; 1000: always
            servers.game.injectedFaults = {{script, {}, *answer ? 200 : 500, answer, asAskedAgain}};
            Ways::To("Lobby");
            WaitForScene("LoadingScreen");
            WaitForVillage();
            EXPECT_LT(servers.game.injectedFaults[0].times, asAskedAgain);
        }
    errors.clear();
}

TEST_F(Roads, WhoMustLeaveReadsItAtAnyStepAndOkEndsTheGame) {
    struct Step {
        const char *script, *root;
    };
    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    LeavePlay::Go(LeavePlay::To::Characters);
    WaitForScene("CharacterSelect");
    WaitForCharacterSelect();
    for (const Step& step : {Step{"renew_LoadPlayerCharacterStatus", "loadCharacter"},
                             {"renew_ProcessAttendanceComp", "ProcessAttendance"},
                             {"renew_Character_Basic_Info", "Character_Basic_Info"},
                             {"renew_Companion_Inventory", "Companion_Inventory"}})
        for (int code : {-5, -13}) {
            SCOPED_TRACE(step.script + std::to_string(code));
            std::string answer = std::string("{\"") + step.root + "\":{\"retCode\":" + std::to_string(code) + "}}";
            Fail(step.script, answer.c_str());
            Tap("StartButton");
            WaitForScene("LoadingScreen");
            WaitForScene("CharacterSelect");
            EXPECT_NE(Message(), "Couldn't load your character. Please try again.");
            auto popup = UIScreenManager::Instance()->Open<DynamicErrorScreen>("DynamicErrorPanel");
            EXPECT_TRUE(std::exchange(popup->Game_Out, false));
            Tap("OkayButton");
            servers.game.injectedFaults.clear();
            Loop::Run(5);
        }
    auto account = servers.store.All<sandbox::Account>().at(0);
    for (int i = 0; i < 2; i++) sandbox::Players::NewUuid(servers.store, account);  // another phone signs in
    Tap("StartButton");
    EXPECT_EQ(Message(), "This account is now in use somewhere else.\nPlease restart the game.");
    Tap("OkayButton");
    EXPECT_TRUE(Loop::RunUntil([] { return Loop::HasQuit(); }, 1));
    errors.clear();
}

TEST_F(Roads, AConnectionLostHalfWayLeadsBackAndNothingGoesOn) {
    servers.game.injectedFaults.push_back({"renew_ProcessAttendanceComp", sandbox::Fault::Close, 200, "", 1000});
    int before = std::exchange(WWWUtility::patience, 5);
    SignInAsGuest();
    MakeCharacter("Marigold");
    EXPECT_EQ(Message(), "The server isn't responding. We'll take you back to your characters.");
    Loop::Run(600);
    EXPECT_EQ(Scenes::Active(), "LoadingScreen");
    EXPECT_EQ(servers.game.asked["LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info"], 0);
    WWWUtility::patience = before;
    servers.game.injectedFaults.clear();
    Tap("OkayButton");
    WaitForScene("CharacterSelect");
    Tap("StartButton");
    WaitForScene("Lobby");
}

// All state of the character in play as one text, to compare two characters.
static std::string Everything() {
    std::string all;
    auto tell = [&](const char* name, const auto& value) {
        std::ostringstream text;
        text << name << ' ' << value << '\n';
        all += text.str();
    };
    auto filled = [](auto& bag) {
        return std::count_if(bag.begin(), bag.end(), [](auto& item) { return item->itemID != 0; });
    };
    auto& bags = InventoryDataHandler::Instance();
    auto& worn = EquipmentDataHandlerVer2::Instance();
    tell("weapons", filled(bags.weaponInventorySlot));
    tell("armor", filled(bags.armorInventorySlot));
    tell("materials", filled(bags.materialInventorySlot));
    tell("costumes", filled(bags.armorCostumeInventorySlot));
    tell("accessories", filled(bags.accessoryItemSlot));
    tell("necklace", int(worn.necklaceSlot.equipSlotStatus));
    tell("shirt costume", int(worn.shirtCostumeSlot.equipSlotStatus));
    tell("sword costume", CostumeSwordAtlasName);
    for (auto& slot : PetPVEEquipmentDataHandler::Instance().petEquipSlotArray)
        tell("along", slot.petItemData->petName);
    auto& skills = SkillsDataHandler::Instance();
    for (auto* list : {&skills.AllSkillsSlotList, &skills.ProductionSkillsSlotList, &skills.EquippedSkillsSlotList})
        for (auto& slot : *list) {
            auto& skill = *slot.skillItemData;
            tell("skill", skill.skillName + " " + ToText(skill.skillLevel) + " " + ToText(int(skill.skillStatus)) +
                              " " + ToText(skill.passiveEffectRate) + " " + ToText(int(slot.skillSlotState)));
        }
    tell("bonuses", SkillAdditionalAttack + SkillAdditionalHP + SkillAdditionalDefense);
    tell("gold", PlayerGold());
    tell("stars", StageStarAcount);
    tell("stage", ChangeStageAvail);
    tell("power", AttackMax);
    tell("guild", GuildNames);
    tell("rank", GuildPoition);
    tell("guild buff", GuildBuff);
    tell("party", PartyID);
    tell("tower", DespairTowerCurStage);
    tell("charged", rewardData.point);
    tell("garnet", playerGarnet);
    tell("coins", EventItemInventoryDataHandler::Instance().FindExchangeItemCount());
    tell("buff", BuffManager::Instance().GetValueOfBuffType(BuffType::GOLDUP));
    tell("skills loaded", skills.isFirstLoadSkillsInventory);
    tell("offers", adLevelPopUpList.Count());
    tell("offer", adLevelEvnetId + ToText(buyCount));
    tell("known companions", CompanionCount);
    tell("badges", SkillAlarmCheck + InventoryAlarmCheck + CompanionAlarmCheck + companionGrowupAlarmCheck);
    tell("worn options", TierOptionDataHandler::Instance().GetActiveOption(TierOptionType(1), 1));
    tell("channel", ChannelNumber);
    tell("together", toCooperativeLobby);
    return all;
}

TEST_F(Roads, NothingOfTheFirstCharacterIsLeftInTheSecond) {
    Play();
    std::string fresh = Everything();
    auto& store = servers.store;
    sandbox::Guilds::Found(store, "Lantern Keepers", Character());
    sandbox::Buffs::Give(store, Character(), 350, 5000);
    auto counters = sandbox::Counters::Of(store, Character());
    counters["tower"] = 7;
    counters["charged"] = 120;
    counters.Save(store, Character());
    sandbox::Belongings::Much(store).Save(store, Character());
    WWWUtility::ReturnToCharacterScreen();
    WaitForScene("CharacterSelect");
    WaitForCharacterSelect();
    Tap("StartButton");
    WaitForScene("Lobby");
    EXPECT_EQ(GuildNames, "Lantern Keepers");
    EXPECT_NE(Everything(), fresh);
    PartyID = "7";
    buyCount = 2;
    adLevelEvnetId = "spring";
    adLevelPopUpList.Add({.ID = "old"});
    SkillAlarmCheck = InventoryAlarmCheck = CompanionAlarmCheck = companionGrowupAlarmCheck = true;
    CompanionCount = 9;
    ChannelNumber = 4;
    toCooperativeLobby = true;
    auto& skills = SkillsDataHandler::Instance();
    skills.isFirstLoadSkillsInventory = true;
    skills.AllSkillsSlotList[3].skillItemData->skillLevel = 7;

    WWWUtility::ReturnToCharacterScreen();
    WaitForScene("CharacterSelect");
    WaitForCharacterSelect();
    Tap("/UiRoot/Right");
    // The entry into play fails halfway.
    Fail("renew_Companion_Inventory", R"({"Companion_Inventory":{"retCode":-2}})");
    MakeCharacter("Rowan");
    Message();
    Tap("OkayButton");
    Tap("StartButton");
    WaitForScene("Lobby");
    EXPECT_EQ(FinalUsername, "Rowan");
    EXPECT_EQ(Everything(), fresh);
}

TEST_F(Roads, TheSelectionShowsWhoWasInPlayAndNobodyElse) {
    Play();
    CharacterLook& look = CharacterLook::Of(0);
    int level = PlayerLevel;
    std::string sword = look.sword;
    double attack = std::round((AttackMin + AttackMax) / 2);
    auto back = [] {
        WaitForScene("CharacterSelect");
        WaitForCharacterSelect();
    };

    look.hair = 2;
    PlayerLevel = 12;
    UIScreenManager::Instance()->Show("SettingsPanel");
    UIScreenManager::Instance()->Open<SettingsScreen>("SettingsPanel")->OnReturnToCharSelectButtonClick();
    back();
    EXPECT_EQ(look.level, 12);
    EXPECT_EQ(look.hair, 2) << "the panel for new characters has not touched it";
    EXPECT_GT(attack, 0);
    EXPECT_EQ(CharSelAtk[0], attack) << "the same however often one returns";

    // A failed entry into play does not change what the selection shows.
    Fail("renew_Character_Basic_Info", R"({"Character_Basic_Info":{"retCode":-2}})");
    PlayerLevel = 0;
    Tap("StartButton");
    WaitForScene("LoadingScreen");
    back();
    Message();
    Tap("OkayButton");
    EXPECT_EQ(look.level, 12);

    // Another account's characters take nothing over from this one's.
    Tap("StartButton");
    WaitForScene("Lobby");
    EXPECT_EQ(PlayerLevel, level);
    EXPECT_EQ(SwordAtlasNameNoCostume(), sword);
    look.shirtEffect = look.bootsEffect = "glow";
    LeavePlay::Go(LeavePlay::To::Title);
    WaitForScene("TitleScreenVersion2");
    Files::Write(Files::DataPath("device.id"), std::string(32, '7'));
    SignInAsGuest();
    EXPECT_EQ(look.name + look.shirtEffect, "");
    EXPECT_NE(look.bootsEffect, "glow");
    EXPECT_EQ(look.hair, 0);
    errors.clear();
}

TEST_F(Roads, TheSelectionSaysTheSameBeforeAndAfterPlay) {
    Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf("rich"));
    SignInAsGuest();
    WaitToSee("Stats");
    double health = CharSelHp[0], defense = CharSelDef[0];
    int mana = CharSelMp[0];
    Tap("StartButton");
    WaitForScene("Lobby");
    LeavePlay::Go(LeavePlay::To::Characters);
    WaitForScene("CharacterSelect");
    WaitForCharacterSelect();
    EXPECT_EQ(CharSelHp[0], health);
    EXPECT_EQ(CharSelDef[0], defense);
    EXPECT_EQ(CharSelMp[0], mana);
}

TEST_F(Roads, TrousersAreTheSameOnesAfterPlay) {
    Play();
    constexpr int festivalTrousers = 1102;
    auto account = servers.store.All<sandbox::Account>().at(0);
    auto marigold = Character();
    auto belongings = sandbox::Belongings::Of(servers.store, marigold);
    belongings.costumes.push_back(sandbox::Belongings::New<sandbox::OwnedCostume>(servers.store, festivalTrousers, 1));
    belongings.Save(servers.store, marigold);
    belongings.Dress(marigold);
    sandbox::Players::Save(servers.store, account, marigold);
    for (int time = 0; time < 2; time++) {  // in the second round the character has worn them in play
        LeavePlay::Go(LeavePlay::To::Characters);
        WaitForScene("CharacterSelect");
        WaitFor("what the server says", [] { return WWWUtility::CoroutineCount == 0; });
        Outfit shown = CharacterLook::Of(0).AsOutfit();
        EXPECT_EQ(shown.shorts, "Festival Trousers");
        EXPECT_FALSE(SkinMerge::IsCostume(shown.lowerCostume)) << shown.lowerCostume;
        WaitForCharacterSelect();
        Tap("StartButton");
        WaitForScene("Lobby");
    }
}

TEST_F(Roads, PlayTimeCountsOnce) {
    Play();
    Loop::Run(60 * 30);
    // The server counts the time, but its first answer is lost.
    servers.game.injectedFaults = {{"TotalPlayTime", sandbox::Fault::CutShort}};
    for (int time = 0; time < 2; time++) {
        LeavePlay::Go(LeavePlay::To::Characters);
        WaitForScene("CharacterSelect");
        WaitForCharacterSelect();
        Tap("StartButton");
        WaitForScene("Lobby");
    }
    EXPECT_GE(Character().playTime, 30);
    EXPECT_LT(Character().playTime, 45);
}

TEST_F(Roads, WhoPlaysIsOnlineAndTimeGoesToWhoHasPlayed) {
    Play();
    Loop::Run(60 * 30);
    WWWUtility::ReturnToCharacterScreen();  // without telling the server
    WaitForScene("CharacterSelect");
    WaitForCharacterSelect();
    Tap("/UiRoot/Right");
    MakeCharacter("Thistle");
    WaitForScene("Lobby");
    auto account = servers.store.All<sandbox::Account>().at(0);
    auto first = *sandbox::Players::Find(servers.store, account, 0), second = Character();
    EXPECT_EQ(second.name, "Thistle");
    EXPECT_GE(first.playTime, 30);
    EXPECT_EQ(second.playTime, 0);
    EXPECT_TRUE(second.location.starts_with("Lobby")) << second.location;
}

TEST_F(Roads, ASecondWayOutOnlyEndsTheReportsOfTheFirst) {
    Play();
    servers.game.injectedFaults.push_back({"renew_UpdatePlayerStatusOffline", sandbox::Fault::Silence, 200, "", 1000});
    LeavePlay::Go(LeavePlay::To::Characters);
    Loop::Run(60 * 3);
    EXPECT_EQ(Scenes::Active(), "Lobby") << "the server is being told";
    std::string armor = CharacterLook::Of(0).shirt;
    WWWUtility::ReturnToCharacterScreen();
    WWWUtility::ReturnToCharacterScreen();
    WaitForScene("CharacterSelect");
    EXPECT_EQ(CharacterLook::Of(0).shirt, armor);
    servers.game.injectedFaults.clear();
}

TEST_F(Roads, WhoIsCalledElsewhereAsTheBarBeginsOrEndsFollows) {
    Play();
    for (bool ends : {false, true}) {
        bool isCalled = false;
        ScopedFrameHook calls([&] {
            auto& loading = timerLoadingScreen::instance;
            constexpr float nearlyThere = 600;
            if (isCalled || !loading || (ends && loading->Newloading->AnchoredPosition().x < nearlyThere)) return;
            isCalled = true;
            loading->m_bLoaindgBarComplete = ends;
            Ways::To("WorldMap");
        });
        Ways::To("Lobby");
        WaitFor("a place", [&] { return isCalled && Scenes::Active() != "LoadingScreen"; });
        EXPECT_EQ(Scenes::Active(), "WorldMap") << ends;
    }
}

TEST_F(Roads, AStageThatIsRefusedLeadsBackAndSaysWhy) {
    Play();
    Fail("renew_midSpawn_Monster", R"({"monsterlist":{"retCode":-2}})");
    StageAvailable = 1;
    Ways::To("Forest", ForestType::FOREST);
    WaitForScene("LoadingScreen");
    WaitForScene("Lobby");
    EXPECT_EQ(Message(), "Something went wrong. Please try again.");
    errors.clear();
}
