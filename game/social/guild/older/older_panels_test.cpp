// The older guild panels can do what the newer ones do.
#include "engine/data/Base64.h"
#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "engine/draw/Picture.h"
#include "engine/ui/Input.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/items/rewards/Reward.h"
#include "game/social/guild/older/GuildScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/social/Guilds.h"
#include "tests/Playing.h"

using namespace Hands;

struct OlderGuildPanels : Playing {
    sandbox::Guild Own() {
        auto guild = sandbox::Guilds::Of(servers.store, Character());
        return guild ? guild->first : sandbox::Guild{};
    }
    void Agree() {
        WaitToSee("YesButton");
        Tap("YesButton");
    }
    void Hear(const std::string& words) {  // checks that the player reads this message, and closes it
        WaitFor(words, [&] {
            auto panel = Node::FindActive("DynamicErrorPanel");
            return panel && std::ranges::any_of(panel->GetAllInChildren<Text>(), [&](auto& text) {
                       return text->text.find(words) != std::string::npos;
                   });
        });
        Tap("OkayButton");
    }
};

TEST_F(OlderGuildPanels, AFounderGivesSharesAndOpensTheGuildToAll) {
    Play();
    auto me = Character();
    me.gold = 50'000;
    me.level = 20;
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), me);
    UIScreenManager::Instance()->Show("NoGuildPanel");
    WaitToSee("Row0/First");
    Tap("NoGuildPanel/Tab2");
    Tap("m_GuildNameField");
    Input::Type("Snug");
    Tap("createView/Join");  // players then join only if the master lets them in
    Tap("Create");
    Hear("Your new guild is ready!");
    WaitToSee("GuildPanel/Row0/First");
    std::int64_t gold = Character().gold;

    Tap("GuildPanel/Main");
    Tap("amountField");
    Input::Type("1000");
    Tap("GuildFundDonate/Pay");
    Hear("The guild says thanks!");
    EXPECT_EQ(Own().gold, 1'000);
    EXPECT_EQ(Character().gold, gold - 1'000);
    Tap("GuildFundDonate/CloseButton");
    Tap("GuildPanel/Funds");
    Tap("amountField");
    Input::Type("5000");
    WaitFor("no more than there is", [] { return Node::FindActive("amountField")->Get<InputField>()->text == "1000"; });
    Tap("GuildFundDistribution/Pay");
    Hear("gold has been shared");
    EXPECT_EQ(Own().gold, 0);
    EXPECT_EQ(Character().gold, gold);
    Tap("GuildFundDistribution/CloseButton");

    EXPECT_NE(Own().joinType, 1);
    Tap("GuildPanel/JoinWay");
    WaitFor("the open door", [&] { return Own().joinType == 1; });

    Tap("GuildPanel/Leave");
    Agree();
    Hear("You've left the guild.");
    EXPECT_EQ(Own().id, 0);
    EXPECT_EQ(GameInformation::GuildNames, "");
}

TEST_F(OlderGuildPanels, WhoJoinsMayReadButNotLead) {
    Play();
    UIScreenManager::Instance()->Show("NoGuildPanel");
    WaitToSee("Row0/First");
    Tap("Row0/First");
    Hear("You've joined the guild!");
    WaitToSee("GuildPanel/Row0/First");
    auto matching = Node::FindTagged("Player")->Add<GuildMatching>();
    Loop::Run(2);
    EXPECT_TRUE(matching->view);
    EXPECT_NE(Own().id, 0);
    EXPECT_EQ(GameInformation::GuildID, Own().id) << "the newer panels know it, too";
    Tap("GuildPanel/Mode3");
    Hear("Your guild rank doesn't allow this.");
    Tap("GuildPanel/Tab1");
    WaitFor("news of joining", [] {
        auto row = Node::FindActive("GuildPanel/Row0/Title");
        return row && row->Get<Text>()->text.starts_with("New member");
    });
}

TEST_F(OlderGuildPanels, AMasterTakesSomebodyInAndLooksForAllies) {
    PlayAs("rich");
    auto own = Own();
    own.waiting = {{1, "Fledgling"}};
    sandbox::Guilds::Save(servers.store, own);
    sandbox::SamplePlayers::CreateAccount(servers.store, sandbox::SamplePlayers::DeviceIdOf("newcomer"));
    auto shows = [](const std::string& name) {
        auto panel = UIScreenManager::Instance()->Open<GuildScreenController>("GuildPanel");
        return panel && panel->nameText->text == name;
    };
    UIScreenManager::Instance()->Show("GuildPanel");
    WaitToSee("GuildPanel/Row0/First");
    Tap("GuildPanel/Tab2");
    WaitToSee("GuildPanel/Row0/Second");
    Tap("GuildPanel/Row0/First");
    Hear("Fledgling is now a member.");
    auto newest = sandbox::Players::FindByName(servers.store, "Fledgling");
    EXPECT_EQ(sandbox::Guilds::Of(servers.store, *newest)->first.id, own.id);

    auto jewels = std::make_shared<std::vector<int>>();
    auto ask = [](TaskOf<Answer> asked, std::shared_ptr<std::vector<int>> counts) -> Task {
        Answer answer = co_await std::move(asked);
        counts->push_back(answer ? answer.data["inventoryAccessoryInfo"].Count() : -1);
    };
    auto rich = sandbox::Players::FindByName(servers.store, GameInformation::FinalUsername);
    auto belongings = sandbox::Belongings::Of(servers.store, *rich);
    auto worn = std::ranges::count_if(belongings.accessories, [](auto& one) { return one.place && !one.holder; });
    auto& area = ServerFunction::Guild();
    Wait(ask(area.LoadInfomation(0, 0, GameInformation::FinalUsername), jewels));
    Wait(ask(area.OrherCompanionData(0, GameInformation::UserIDRandNumber, GameInformation::CharacterPlayer), jewels));
    ASSERT_EQ(jewels->size(), 2u);
    EXPECT_EQ(jewels->at(0), worn);
    EXPECT_GE(jewels->at(1), 0);

    Tap("searchField");
    Input::Type("Nobody");
    Tap("GuildPanel/Search");
    Hear("There's no guild by that name.");
    EXPECT_TRUE(shows(own.name));
    Tap("searchField");
    Input::Type("Night Owls");
    Tap("GuildPanel/Search");
    WaitFor("the other guild", [&] { return shows("Night Owls"); });
    EXPECT_FALSE(Node::FindActive("GuildPanel/Leave") || Node::FindActive("GuildPanel/Tab1"));
    Tap("GuildPanel/Main");
    Hear("Your alliance request has been sent.");
    Tap("GuildPanel/CloseButton");
    WaitFor("the own guild", [&] { return shows(own.name); });

    // The player now becomes the other guild's master, reads the offer and accepts it.
    for (auto& guild : servers.store.All<sandbox::Guild>())
        if (guild.name == "Night Owls") sandbox::Guilds::Join(servers.store, guild, *rich, sandbox::Guilds::Master);
    RestartGame();
    ContinueWithCharacter();
    UIScreenManager::Instance()->Show("GuildPanel");
    WaitToSee("GuildPanel/Row0/First");
    auto first = [&] {
        auto title = Node::FindActive("GuildPanel/Row0/Title");
        return title && title->Get<Text>()->text == own.name;
    };
    Tap("GuildPanel/Tab3");
    WaitFor("who asks", first);
    Tap("GuildPanel/Row0/First");
    Hear("Your guilds are now allies!");
    Tap("GuildPanel/Tab4");
    WaitFor("the ally", first);
}

TEST_F(OlderGuildPanels, WhoIsPutOutHearsItAndIsInNoGuild) {
    PlayAs("rich");
    UIScreenManager::Instance()->Show("GuildPanel");
    WaitToSee("GuildPanel/Row0/First");
    auto tell = [&] {
        sandbox::Json line;
        line["sender"] = "SystemGuild_" + GameInformation::GuildNames;
        line["chat"] = "It's been kicked out.";
        line["reciever"] = "0@";
        line["timest"] = "2026-12-24 10:00:00";
        servers.events.FindGuest(GameInformation::FinalUsername)->Emit(GameInformation::currentChannel, line);
        Loop::Run(60);
    };
    tell();  // another member was put out
    EXPECT_FALSE(GameInformation::GuildNames.empty());
    sandbox::Guilds::Leave(servers.store, *sandbox::Players::FindByName(servers.store, GameInformation::FinalUsername));
    tell();
    WaitFor("the end of it", [] { return GameInformation::GuildNames.empty() && !Node::FindActive("GuildPanel"); });
}

TEST_F(OlderGuildPanels, EmblemsAreNumbersOrPicturesOfAnySort) {
    auto name = [](const std::string& data) { return OlderGuild::Emblem(data).Name(); };
    EXPECT_EQ(name("3"), "guildEmblem_3");
    EXPECT_EQ(name("no picture"), "guildEmblem_0");
    auto drawn = [](int width) {
        std::string path = Files::DataPath("emblem.png");
        Picture(width, 4).SavePng(path);
        return ToBase64(Files::Read(path).value());
    };
    EXPECT_EQ(OlderGuild::Emblem(drawn(8))->size.x, 8);
    EXPECT_EQ(name(drawn(600)), "guildEmblem_0");
}

TEST_F(OlderGuildPanels, EachBandOfAttendanceTurnsItsCardAndTheButtonTellsTheDay) {
    PlayAs("rich");
    std::string key = std::to_string(GameInformation::CharacterPlayer), first = key + "First attendance";
    constexpr int noDay = 32;
    Settings::SetInt(key + "AttendanceButton", 0);
    Settings::SetInt(first, noDay);
    UIScreenManager::Instance()->Show("GuildPanel");
    Hear("Checked in.");
    EXPECT_NE(Settings::GetInt(first), noDay) << "it is told once a day";
    auto look = [] { return Node::FindActive("GuildPanel/Attendance")->Get<Image>()->sprite.Name(); };
    WaitFor("the green button", [&] { return look() == "button_green"; });
    Settings::SetInt(key + "AttendanceButton", ServerNow().Day());
    UIScreenManager::Redraw();
    WaitFor("the grey button", [&] { return look() == "button_grey"; });

    Tap("GuildPanel/AttendanceHelp");
    WaitToSee("Attendance Guide/Row6");
    EXPECT_FALSE(Node::FindActive("ExplanationWindow"));
    Tap("Attendance Guide/Row6");
    auto card = Node::FindActive("ExplanationWindow");
    ASSERT_TRUE(card);
    EXPECT_EQ(card->Get<ExplanationView>()->StaminaText->text, "x 100");
    EXPECT_GT(card->LocalRotation().y, 0);
    WaitFor("the card's face", [&] { return card->LocalRotation().y == 0; });
}

TEST_F(OlderGuildPanels, TheHeapOfGoldGrowsWithAttendance) {
    PlayAs("rich");
    UIScreenManager::Instance()->Show("GuildPanel");
    WaitToSee("GuildPanel/Row0/Title");
    int stamina = GameInformation::PlayerStamina;
    Tap("GuildPanel/Attendance");
    WaitToSee("RewardPanel");
    EXPECT_EQ(GameInformation::PlayerStamina, stamina + 5);
    EXPECT_EQ(Node::FindActive("staminaValueLabel")->Get<Text>()->text, std::to_string(stamina + 5) + "/50");
    EXPECT_EQ(GameInformation::PlayerGold(), Character().gold);
    UIScreenManager::Instance()->ForceHide("RewardPanel");
    Loop::Run(3);
    for (auto [there, heap] :
         {std::pair(28, "gold1"), {27, "gold2"}, {20, "gold2"}, {11, "gold3"}, {10, "gold04"}, {0, "Gold"}}) {
        GuildScreenController::guild.attendeesYesterday = there;
        ShowRewards({{.kind = Reward::Stamina, .count = 5}, {.kind = Reward::Gold, .count = 5}}, "RewardPanel");
        WaitToSee("RewardPanel");
        Loop::Run(3);
        auto cells = Node::FindActive("RewardPanel")->GetAllInChildren<ItemSlot>();
        ASSERT_EQ(cells.Count(), 2);
        EXPECT_EQ(cells[1]->itemImage->sprite.Name(), heap) << there;
        EXPECT_EQ(cells[0]->itemImage->sprite.Name(), "StaminaIcon");
        UIScreenManager::Instance()->ForceHide("RewardPanel");
        Loop::Run(3);
    }
}
