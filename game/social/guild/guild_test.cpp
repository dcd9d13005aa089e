// Guilds, opened with the village's button: the player's own, and others.
#include "engine/net/rooms/RoomClient.h"
#include "engine/net/rooms/RoomWire.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/battle/buffs/BuffUI.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/net/WWWUtility.h"
#include "game/social/guild/GuildMainScreen.h"
#include "game/social/guild/older/GuildManageScreen.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/social/Guilds.h"
#include "tests/Playing.h"
#include "tests/TradePartner.h"

using namespace Hands;
using namespace GameInformation;

constexpr const char *informationTab = "GuildMainPanel/Tab0", *newsTab = "GuildMainPanel/Tab1",
                     *questsTab = "GuildMainPanel/Tab2", *applicationsTab = "GuildMainPanel/Tab3";

struct GuildPanels : Playing {
    static Ref<GuildMainScreen> Main() { return UIScreenManager::Instance()->Open<GuildMainScreen>("GuildMainPanel"); }
    static bool Loaded() { return Main() && Main()->guild.id; }
    void Open(const char* panel) {
        if (!Node::FindActive("hudContainer")) Tap("showHUDToggle");
        Tap("Guild");
        WaitToSee(panel);
    }
    void Agree() {
        WaitToSee("YesButton");
        Tap("YesButton");
    }
    void Hear(const std::string& words) {  // checks that the player reads this message, and closes it
        WaitToSee("DynamicErrorPanel");
        EXPECT_TRUE(Reads(Localization::Localize(words))) << words;
        Tap("OkayButton");
    }
    static bool Reads(const std::string& words) {
        for (auto& text : Node::FindActive("DynamicErrorPanel")->GetAllInChildren<Text>())
            if (text->text.find(words) != std::string::npos) return true;
        return false;
    }
    sandbox::Guild Own() { return sandbox::Guilds::Of(servers.store, Character())->first; }
    void Give(std::int64_t gold, int gems) {
        auto me = Character();
        me.gold += gold;
        me.gems += gems;
        me.level = std::max(me.level, 20);  // below it nobody may give diamonds
        me.days = 2;                        // on the first day, attendance brings a guild nothing
        sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), me);
    }
};

struct NewsOfGuilds : GuildPanels {  // only the local servers tell at once what others do
    NewsOfGuilds() { sandbox::Protocol::isStrict = false; }
};

TEST_F(GuildPanels, AFoundersGuildAttendsAndBuysABuffAndEndsWithHim) {
    Play();
    Give(10'000, 2'000);
    Open("GuildListPanel");
    WaitToSee("Row2");  // the guilds that exist in every local world
    Tap("createButton");
    WaitToSee("GuildCreatePanel");
    Tap("GuildCreatePanel/guildNameText");
    Input::Type("Snug ");  // a phone's keyboard adds the blank; the game must remove it
    Tap("Found");
    Agree();
    Hear("Your new guild is ready!");
    WaitFor("the own guild", Loaded);
    EXPECT_EQ(GuildID, Own().id);
    EXPECT_EQ(GuildGrade, GUILD_GRADE::MASTER);
    EXPECT_EQ(Main()->guild.members.Count(), 1);

    Tap("guildAttendenceButton");
    WaitToSee("ObtainPanel");
    Tap("ObtainPanel/Confirm");
    WaitFor("the point", [&] { return Loaded() && Main()->guild.points == 10; });
    Tap("guildAttendenceButton");
    Hear("Already checked in today.");

    Tap("guildDonateButton");
    for (const char* key : {"Key1", "Key0", "Give"}) Tap(key);
    Agree();
    Hear("The guild thanks you for the diamonds.");
    WaitFor("diamonds", [&] { return Loaded() && Main()->guild.diamonds == 1'000; });
    double before = AttackMax;
    Tap("guildBuffShopButton");
    WaitToSee("GuildPopupPanel");
    Tap("Row0/Buy");
    WaitToSee("GuildBuffLevelupPopupPanel");
    Tap("WithDiamonds");
    WaitFor("the first level", [&] { return Own().buffs[0] == 1 && Main()->guild.buffs[0].level == 1; });
    EXPECT_EQ(Main()->guild.diamonds, 500);
    EXPECT_TRUE(BuffManager::Instance().HasBuff(10001));
    WaitFor("the end of its picture", [] { return !Node::FindActive("GuildBuffLevelupPopupPanel"); });
    WaitFor("more attack", [&] { return AttackMax > before; });
    double stronger = AttackMax;
    RestartGame();
    ContinueWithCharacter();
    EXPECT_DOUBLE_EQ(AttackMax, stronger) << "signed in again";
    Pointer finger;
    auto icon = Node::FindActive("Buff")->Get<BuffIcon>();
    icon->OnDown(finger);
    icon->OnUp(finger);
    Loop::Run(60);
    EXPECT_EQ(Node::FindActive("descriptionUI/text")->Get<Text>()->text, "Guild attack +2%") << "a short tap is enough";
    WaitFor("the end of its words", [] { return !Node::FindActive("descriptionUI"); });
    Open("GuildMainPanel");
    WaitFor("the own guild", Loaded);

    Tap("guildQuitButton");
    Agree();
    Hear("You've left the guild.");
    EXPECT_EQ(GuildID, 0);
    EXPECT_FALSE(sandbox::Guilds::Of(servers.store, Character()));
    EXPECT_FALSE(BuffManager::Instance().HasBuff(10001));
}

TEST_F(GuildPanels, WhoPlaysOnPastMidnightAttendsAgain) {
    PlayAs("rich");
    for (int day : {24, 25}) {
        DateTime::SetClock([start = DateTime::Of(2026, 12, day, 1), since = Time::RealSecondsSinceStart()] {
            return start.AddSeconds(Time::RealSecondsSinceStart() - since);
        });
        Open("GuildMainPanel");
        WaitFor("the guild", Loaded);
        Tap("guildAttendenceButton");
        WaitToSee("ObtainPanel");
        Tap("ObtainPanel/Confirm");
        WaitFor("its end", [] { return !UIScreenManager::working; });
        Tap("GuildMainPanel/CloseButton");
    }
}

TEST_F(GuildPanels, ATakenNameIsRefusedAndALostAnswerFoundsOnce) {
    Play();
    Give(20'000, 0);
    std::int64_t before = Character().gold;
    Open("GuildListPanel");
    WaitToSee("Row2");
    Tap("createButton");
    WaitToSee("GuildCreatePanel");
    Tap("GuildCreatePanel/guildNameText");
    Input::Type(servers.store.All<sandbox::Guild>().at(0).name);
    Tap("Found");
    Agree();
    Hear("This guild name is already taken.");
    EXPECT_EQ(Character().gold, before);
    Tap("GuildCreatePanel/guildNameText");
    Input::Type("s");
    servers.game.injectedFaults = {{"guildCreate", sandbox::Fault::CutShort}};
    Tap("Found");
    Agree();
    Hear("Your new guild is ready!");
    WaitFor("the own guild", Loaded);
    EXPECT_EQ(Character().gold, before - 5'000);
}

TEST_F(GuildPanels, AMasterLetsInPromotesAndPutsOut) {
    PlayAs("rich");
    for (auto& guild : servers.store.All<sandbox::Guild>())
        EXPECT_EQ(sandbox::Guilds::MembersOf(servers.store, guild).at(0).role, sandbox::Guilds::Master) << guild.name;
    Open("GuildMainPanel");
    WaitFor("the guild", Loaded);
    int members = Main()->guild.members.Count();
    Tap(applicationsTab);
    WaitToSee("Row0/Accept");
    sandbox::Protocol::isStrict = false;  // only the local servers send this news
    Tap("Row0/Accept");
    Agree();
    Hear("The guild has a new member!");
    WaitFor("the news of it", [] {
        auto strip = Node::FindActive("topNotificationPanel/message");
        return strip && strip->Get<Text>()->text.ends_with(" has joined the guild.");
    });
    sandbox::Protocol::isStrict = true;
    Tap(informationTab);
    WaitFor("one more", [&] { return Main()->guild.members.Count() == members + 1; });

    auto change = [&](const char* button, const char* words) {
        Tap("guildSettingButton");
        WaitToSee("GuildSettingPanel/Row1");
        std::string name = Main()->guild.members[1].name;
        Tap("GuildSettingPanel/Row1");
        WaitToSee(button);
        Tap(button);
        Agree();
        Hear(words);
        WaitFor("the way back", [] { return !Node::FindActive("GuildSettingPanel") && Node::FindActive("Tab0"); });
        return name;
    };
    std::string name = change("increaseGradeTabButton", "You've been promoted.");
    EXPECT_EQ(Main()->guild.members[1].grade, GUILD_GRADE::SUBMASTER);
    EXPECT_EQ(Main()->guild.members[1].name, name);
    change("banishTabButton", "You've been deported.");
    EXPECT_EQ(Main()->guild.members.Count(), members);
    for (auto& member : Main()->guild.members) EXPECT_NE(member.name, name);
}

TEST_F(GuildPanels, AMemberReadsNewsAndWhoWasPutOutOrLetInSeesSoInTheNextWindow) {
    Play();
    Open("GuildListPanel");
    WaitToSee("Row0");
    Tap("Row0/Join");
    Agree();
    Hear("You've joined the guild!");
    WaitFor("the guild joined", [] { return Loaded() && Main()->guild.IsOwnGuild(); });
    EXPECT_GT(Main()->guild.members.Count(), 5);
    Tap(newsTab);
    WaitFor("its news", [] { return Loaded() && Node::FindActive("Row0/Title"); });
    Tap(questsTab);
    WaitFor("its quests", [] { return Loaded() && Node::FindActive("Row0/Progress"); });
    Tap("GuildMainPanel/CloseButton");

    sandbox::Guilds::Leave(servers.store, Character());
    Open("GuildListPanel");
    EXPECT_EQ(GuildID, 0);
    Tap("GuildListPanel/CloseButton");

    auto guild = servers.store.All<sandbox::Guild>().at(1);
    sandbox::Guilds::Join(servers.store, guild, Character());  // as an officer does who accepts an application
    Open("GuildListPanel");
    Hear("You've joined the guild!");
    WaitFor("the own guild", [&] { return Loaded() && GuildID == guild.id; });
}

TEST_F(NewsOfGuilds, WhoIsLetInOrPutOutSeesItInTheOpenWindow) {
    Play();
    Open("GuildListPanel");
    WaitToSee("Row0/Join");
    auto guild = servers.store.All<sandbox::Guild>().at(0);
    auto tell = [&] { servers.events.FindGuest("Marigold")->Emit("GUILD_MEMBER", sandbox::Json()); };
    WaitFor("the event server", [&] { return servers.events.FindGuest("Marigold"); });
    sandbox::Guilds::Join(servers.store, guild, Character());
    tell();
    WaitFor("the guild", [&] { return GuildID == guild.id && !Node::FindActive("Row0/Join"); });
    EXPECT_EQ(GetPropAs<std::string>(RoomClient::Game().Local().props, "GuildName"), guild.name) << "others read it";
    Tap("GuildListPanel/CloseButton");
    Open("GuildMainPanel");
    WaitFor("its window", Loaded);
    Tap("guildBuffShopButton");
    WaitToSee("GuildPopupPanel");
    sandbox::Guilds::Leave(servers.store, Character());
    tell();
    WaitFor("none", [] { return GuildID == 0 && Node::FindActive("Row0/Join"); });
    EXPECT_FALSE(Node::FindActive("GuildPopupPanel")) << "it was about that guild";

    sandbox::Guilds::Join(servers.store, guild, Character());
    tell();
    WaitFor("the guild again", [&] { return GuildID == guild.id && !Node::FindActive("Row0/Join"); });
    Tap("GuildListPanel/CloseButton");
    Open("GuildMainPanel");
    WaitFor("its window", Loaded);
    Tap(questsTab);
    WaitToSee("Row0/Progress");
    sandbox::Guilds::Leave(servers.store, Character());
    tell();
    WaitFor("none", [] { return GuildID == 0 && Node::FindActive("Row0/Join"); });
    EXPECT_FALSE(Node::FindActive("DynamicErrorPanel")) << "its quests were asked for";
}

TEST_F(NewsOfGuilds, OfficersKeepWhatOthersHaveChangedAndSeeItAtOnce) {
    PlayAs("rich");
    TradePartner second(servers);
    bool heard = false;
    second.link.On("GUILD_CHANGED", [&](const JSONNode&) { heard = true; });
    Open("GuildMainPanel");
    WaitFor("the guild", Loaded);
    Tap("guildSettingButton");
    WaitToSee("GuildSettingPanel/Row1");
    auto guild = Own();
    guild.introduce = "Cake on Sundays.";
    guild.emblem = "guildEmblem_7";
    sandbox::Guilds::Save(servers.store, guild);
    Tap("GuildSettingPanel/JoinType");
    Tap("GuildSettingPanel/Save");
    Hear("It's been modified.");
    EXPECT_EQ(Own().joinType, 1);
    EXPECT_EQ(Own().introduce, "Cake on Sundays.");
    EXPECT_EQ(Own().emblem, "guildEmblem_7");
    WaitFor("the word to the others", [&] { return heard; });

    guild.emblem = "guildEmblem_9";
    sandbox::Guilds::Save(servers.store, guild);
    Tap("guildDescriptionText");
    Input::Type("Tea");
    servers.events.FindGuest(Character().name)->Emit("GUILD_CHANGED", sandbox::Json());
    WaitFor("the new emblem", [] {
        EXPECT_FALSE(Connecting::IsAnyActive()) << "it keeps the player from what he does";
        return Main()->guild.emblemName == "guildEmblem_9";
    });
    Tap("guildDescriptionSettingButton");
    Hear("It's been modified.");
    EXPECT_EQ(Own().emblem, "guildEmblem_9");
    EXPECT_TRUE(Own().introduce.ends_with("Tea")) << "it was being written";
}

TEST_F(GuildPanels, OfTwoOfficersWhoAnswerAnApplicationTheSecondHearsOfTheFirst) {
    PlayAs("rich");
    Open("GuildMainPanel");
    WaitFor("the guild", Loaded);
    Tap(applicationsTab);
    WaitToSee("Row0/Accept");
    Tap("Row0/Accept");
    auto guild = Own();
    guild.waiting.clear();
    sandbox::Guilds::Save(servers.store, guild);
    Agree();
    Hear("This application has already been answered.");
    WaitFor("the list without it", [] { return !Node::FindActive("Row0/Accept"); });
}

TEST_F(NewsOfGuilds, WhoIsPutOutHearsIt) {
    PlayAs("rich");
    TradePartner second(servers);
    bool heard = false;
    second.link.On("GUILD_MEMBER", [&](const JSONNode&) { heard = true; });
    Open("GuildMainPanel");
    WaitFor("the guild", Loaded);
    ASSERT_EQ(Main()->guild.members[1].name, second.name);
    Tap("guildSettingButton");
    WaitToSee("GuildSettingPanel/Row1");
    Tap("GuildSettingPanel/Row1");
    WaitToSee("banishTabButton");
    Tap("banishTabButton");
    Agree();
    WaitFor("the word", [&] { return heard; });
}

TEST_F(NewsOfGuilds, WhoAsksOrInvitesHearsANo) {
    PlayAs("rich");
    TradePartner other(servers);
    std::string heard;
    other.link.On("GUILD_REFUSED", [&](const JSONNode& by) { heard = by["name"].AsText(); });
    auto character = *sandbox::Players::FindByName(servers.store, other.name);
    sandbox::Guilds::Leave(servers.store, character);
    auto guild = Own();
    guild.waiting = {{1, other.name}};
    guild.invited = {other.name};
    sandbox::Guilds::Save(servers.store, guild);
    Open("GuildMainPanel");
    WaitFor("the guild", Loaded);
    Tap(applicationsTab);
    Tap("Row0/Reject");
    Agree();
    WaitFor("the guild's no", [&] { return heard == guild.name; });

    auto account = *sandbox::SamplePlayers::CreateAccount(servers.store, sandbox::SamplePlayers::DeviceIdOf("second"));
    CoroutineHandler::Instance()->RunCoroutine(
        WWWUtility::Post("Guild/guildInvitation", {{"uuid", sandbox::Players::NewUuid(servers.store, account)},
                                                   {"guildId", std::to_string(guild.id)},
                                                   {"invitationChoice", "1"}}));
    WaitFor("his no", [&] {
        auto words = Node::FindActive("topNotificationPanel/message");
        return words && words->Get<Text>()->text == other.name + " has declined.";
    });
}

TEST_F(NewsOfGuilds, WhoseLeaderIsDeletedHearsIt) {
    PlayAs("rich");
    TradePartner second(servers);
    bool heard = false;
    second.link.On("GUILD_MEMBER", [&](const JSONNode&) { heard = true; });
    CoroutineHandler::Instance()->RunCoroutine(WWWUtility::Post(
        "DeleteCharacter/renew_DeleteChar", {{"uuid", GameInformation::userUniqueID}, {"chargen", "0"}}));
    WaitFor("the word", [&] { return heard; });
}

TEST_F(GuildPanels, WhoTapsOrJoinsAGuildThatHasEndedMeanwhileReadsSoAndSeesTheOthers) {
    Play();
    Open("GuildListPanel");
    WaitToSee("Row2/Join");
    auto guilds = servers.store.All<sandbox::Guild>();
    auto end = [&](const sandbox::Guild& guild) {
        for (auto& member : sandbox::Guilds::MembersOf(servers.store, guild))
            if (auto one = sandbox::Players::FindByName(servers.store, member.name))
                sandbox::Guilds::Leave(servers.store, *one);
        sandbox::Guilds::Dissolve(servers.store, guild);
    };
    auto seesOthers = [&](const sandbox::Guild& first) {
        Hear("The guild does not exist.");
        WaitFor("the others", [&] {
            auto name = Node::FindActive("GuildListPanel/Row0/Name");
            return !Node::FindActive("GuildMainPanel") && name && name->Get<Text>()->text == first.name;
        });
    };
    end(guilds[0]);
    Tap("GuildListPanel/Row0");
    seesOthers(guilds[1]);
    end(guilds[1]);
    Tap("GuildListPanel/Row0/Join");
    Agree();
    seesOthers(guilds[2]);
    Tap("GuildListPanel/Row0");
    WaitFor("the guild", Loaded);
    end(guilds[2]);
    Tap("guildJoinButton");
    Agree();
    Hear("The guild does not exist.");
    WaitFor("its window's end", [] { return !Node::FindActive("GuildMainPanel"); });
    EXPECT_FALSE(Node::FindActive("DynamicErrorPanel")) << "it is said once";
}

TEST_F(NewsOfGuilds, WhoHasAppliedReadsSoUntilTheGuildAnswers) {
    Play();
    auto guild = servers.store.All<sandbox::Guild>().at(0);
    guild.joinType = 0;
    sandbox::Guilds::Save(servers.store, guild);
    auto saysSo = [] { return Node::FindActive("Row0/Applied") && !Node::FindActive("Row0/Join"); };
    auto offersIt = [] { return Node::FindActive("Row0/Join") && !Node::FindActive("Row0/Applied"); };
    Open("GuildListPanel");
    Tap("Row0/Join");
    Agree();
    Hear("Guild registration is complete.");
    WaitFor("the application", saysSo);
    EXPECT_TRUE(Node::FindActive("Row1/Join"));
    Tap("GuildListPanel/Row0");
    WaitFor("the guild", Loaded);
    EXPECT_FALSE(Node::FindActive("guildJoinButton"));
    Tap("GuildMainPanel/CloseButton");
    Tap("GuildListPanel/CloseButton");
    Open("GuildListPanel");
    WaitFor("the application, in a new panel", saysSo);

    sandbox::Guilds::Save(servers.store, guild);  // an officer has refused
    sandbox::Json by;
    by["name"] = guild.name;
    WaitFor("the event server", [&] { return servers.events.FindGuest("Marigold"); });
    servers.events.FindGuest("Marigold")->Emit("GUILD_REFUSED", by);
    WaitFor("the offer", offersIt);
    Tap("GuildListPanel/Row0");
    WaitFor("the guild", Loaded);
    Tap("guildJoinButton");
    Agree();
    Hear("Applied for a registration.");
    WaitFor("the application, in both panels", [&] { return !Node::FindActive("guildJoinButton") && saysSo(); });

    RestartGame();
    SignInAsGuest();
    Tap("/UiRoot/Right");
    MakeCharacter("Rowan");
    WaitForVillage();
    Open("GuildListPanel");
    WaitFor("the offer to another character", offersIt);
}

TEST_F(GuildPanels, AnInvitationLiesInTheListUntilAnswered) {
    Play();
    auto guild = servers.store.All<sandbox::Guild>().at(0);
    guild.invited = {"Marigold"};
    sandbox::Guilds::Save(servers.store, guild);
    Open("GuildListPanel");
    WaitToSee("Row0");
    Tap("GuildListPanel/Tab1");
    WaitToSee("Row0/Accept");
    Tap("Row0/Accept");
    Agree();
    WaitFor("the guild", [&] { return Loaded() && GuildID == guild.id; });
    EXPECT_TRUE(Own().invited.empty());
    EXPECT_EQ(GetPropAs<std::string>(RoomClient::Game().Local().props, "GuildName"), guild.name) << "others read it";
}

TEST_F(GuildPanels, AnInvitationOverTheVillageLeadsToItsList) {
    Play();
    auto guild = servers.store.All<sandbox::Guild>().at(0);
    guild.invited = {"Marigold"};
    sandbox::Guilds::Save(servers.store, guild);
    WaitFor("the event server", [&] { return servers.events.FindGuest("Marigold"); });
    engine::JsonValue told;
    told["retCode"] = 1;
    told["inviteName"] = "Thimble";
    told["guildName"] = guild.name;
    UIScreenManager::Instance()->Show("DynamicYesPopUpPanel");
    servers.events.FindGuest("Marigold")->Emit("GUILD_INVITE", told);
    WaitToSee("GuildInvitation");
    Loop::Run(60 * 8);
    Tap("DynamicYesPopUpPanel/Window/CloseButton");  // the invitation's time did not run while this panel covered it
    Tap("GuildInvitation/Accept");
    WaitToSee("GuildListPanel");
    EXPECT_FALSE(Node::FindActive("GuildInvitation"));
    WaitToSee("Row0/Decline");
    Tap("Row0/Decline");
    Agree();
    WaitToSee("emptyText");
    EXPECT_EQ(GuildID, 0);
}

TEST_F(GuildPanels, TheGridHasAPlaceForEachMember) {
    Play();
    auto grid = UIScreenManager::Instance()->Show("GuildManagePanel").As<GuildManageScreen>();
    EXPECT_EQ(grid->info_members_slots.Count(), 100);
    EXPECT_EQ(grid->info_members_slot_root->Size().y, 104 + 100 * 90);
    grid->guild_members_num = 12;
    grid->SetActiveMemberSlots();
    EXPECT_FALSE(grid->info_members_slots[12]->IsActiveIgnoringParents());
}
