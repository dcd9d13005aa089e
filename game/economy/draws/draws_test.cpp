// Draws, from the button in the village to the last card.
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/economy/draws/DrawScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"
#include "tests/Playing.h"

using namespace Hands;
using sandbox::Fault;

TEST_F(Playing, TenCompanionsAreTurnedOneByOneAndPaidOnce) {
    constexpr int companions = 3;  // the row of this draw
    PlayAs("rich");
    auto own = [&] { return sandbox::Belongings::Of(servers.store, Character()).companions.size(); };
    std::size_t before = own();
    auto tickets = [&] { return sandbox::Belongings::Of(servers.store, Character()).OwnedCount(854); };
    int held = tickets();
    Tap("showHUDToggle");
    Tap("Draws");
    WaitToSee("Row3");
    Loop::Run(20);
    servers.game.injectedFaults = {{"gachaProcess", Fault::CutShort}};  // the answer is lost once
    Ref<Node> draw = Node::FindActive("Row" + std::to_string(companions))->FindInTree("Draw1");
    Input::Tap(draw);
    Tap("YesButton");
    WaitToSee("okButton");
    EXPECT_EQ(own(), before + 10);
    EXPECT_EQ(tickets(), held - 10);       // tickets are used before diamonds
    UIScreenManager::Instance()->Back(1);  // the back key does nothing before the last card is turned
    Loop::Run(120);
    EXPECT_TRUE(Node::FindActive("DrawPanel"));
    Tap("okButton");
    WaitFor("all cards", [] { return !Node::FindActive("okButton"); });
    WaitToSee("okButton");
    UIScreenManager::Instance()->Back(1);
    WaitFor("the draws again", [] { return !Node::FindActive("DrawPanel"); });
    EXPECT_EQ(own(), before + 10);
    errors.clear();
}

TEST_F(Playing, WhoIsTooYoungForADrawIsSoldNoGoldForIt) {
    sandbox::Protocol::isStrict = false;  // only the local servers limit draws
    Play();
    Tap("showHUDToggle");
    Tap("Draws");
    WaitToSee("Row0/Draw1");
    Loop::Run(20);
    Input::Tap("Row0/Draw1");
    EXPECT_EQ(Message(), Localization::Localize("Available from level 10 or higher."));
}

TEST_F(Playing, WhereDrawsNeedNoLevelBeginnersPayAndDraw) {
    Play();
    GameInformation::SetPlayerGold(1'000'000);
    Tap("showHUDToggle");
    Tap("Draws");
    WaitToSee("Row0/Draw0");
    Loop::Run(20);
    Input::Tap("Row0/Draw0");
    WaitToSee("YesButton");  // the question whether to pay
}

TEST_F(Playing, ADrawThatFindsNoRoomIsFree) {
    PlayAs("rich");
    auto own = sandbox::Belongings::Of(servers.store, Character());
    own.Places(sandbox::CompanionBag) = int(own.companions.size()) + 9;
    own.Save(servers.store, Character());
    int tickets = own.OwnedCount(854);
    Tap("showHUDToggle");
    Tap("Draws");
    WaitToSee("Row3/Draw1");
    Loop::Run(20);
    Input::Tap("Row3/Draw1");
    Tap("YesButton");
    WaitToSee("DynamicYesPopUpPanel");
    Loop::Run(60);
    EXPECT_FALSE(Node::FindActive("DrawPanel"));
    auto after = sandbox::Belongings::Of(servers.store, Character());
    EXPECT_EQ(after.OwnedCount(854), tickets);
    EXPECT_EQ(after.companions.size(), own.companions.size());
}

TEST_F(Playing, FiveWeaponsForWhoHasPlayedAYearCostMillionsAndAreAskedForFirst) {
    sandbox::Protocol::isStrict = false;  // only the local servers tell upgrades of drawn gear and the day's limit
    PlayAs("rich");
    std::int64_t gold = Character().gold;
    Tap("showHUDToggle");
    Tap("Draws");
    WaitToSee("Row0/Draw1");
    Loop::Run(20);
    Input::Tap("Row0/Draw1");
    WaitToSee("NoButton");
    auto popup = Node::FindActive("DynamicYesNoConfirmationPanel");
    std::string question = popup->FindInTree("messageLabel")->Get<Text>()->text;
    Tap("NoButton");
    Loop::Run(60);
    EXPECT_EQ(Character().gold, gold);
    Input::Tap("Row0/Draw1");
    Tap("YesButton");
    WaitFor("five swords", [&] { return Character().gold < gold; });
    std::int64_t paid = gold - Character().gold;
    EXPECT_GT(paid, 1'000'000);
    EXPECT_LT(paid, 100'000'000);
    EXPECT_NE(question.find(Format("{0:n0} Gold", paid)), question.npos) << question << " " << paid;
    WaitToSee("okButton");

    auto pieces = sandbox::Belongings::Of(servers.store, Character()).pieces;
    auto cards = Node::FindActive("DrawPanel/cards")->GetAllInChildren<ItemSlot>(true);
    ASSERT_EQ(cards.Count(), 5);
    for (int i = 0; i < 5; i++) {
        auto& piece = pieces[pieces.size() - 5 + std::size_t(i)];
        bool isFull = piece.upgrade == sandbox::Belongings::MaxUpgrades(piece);
        EXPECT_EQ(cards[i]->itemUpgradeText->text, isFull          ? "Max"
                                                   : piece.upgrade ? "+" + std::to_string(piece.upgrade)
                                                                   : "");
    }
    Tap("okButton");
    WaitFor("all cards", [] { return !Node::FindActive("okButton"); });
    Tap("okButton");
    WaitFor("the draws again", [] { return !Node::FindActive("DrawPanel"); });
    Loop::Run(20);
    Input::Tap("Row1/Draw0");  // armour shares the day's limit with swords
    EXPECT_EQ(Message(), "Not enough draws left today.");
    Tap("OkayButton");
    DateTime::SetClock([midnight = DateTime::Now().Date().AddDays(1), since = Time::RealSecondsSinceStart()] {
        return midnight.AddSeconds(Time::RealSecondsSinceStart() - since);
    });
    WaitFor("the new day", [] { return Node::FindActive("leftText")->Get<Text>()->text.empty(); });
    Input::Tap("Row1/Draw0");
    WaitToSee("NoButton");
}

TEST_F(Playing, AFollowersReelStopsAtWhatTheBagThenHolds) {
    PlayAs("rich");
    auto costumes = [&] { return sandbox::Belongings::Of(servers.store, Character()).costumes; };
    auto before = costumes().size();
    Tap("showHUDToggle");
    Tap("Draws");
    WaitToSee("Row4/Draw0");
    Loop::Run(20);
    Input::Tap("Row4/Draw0");
    Tap("YesButton");
    WaitToSee("DrawPanel/reels");
    UIScreenManager::Instance()->Back(1);  // the back key does nothing while a reel turns
    WaitToSee("okButton");
    ASSERT_EQ(costumes().size(), before + 1);
    auto* kind = sandbox::Catalogue::Find(sandbox::Catalogue::Costumes(), costumes().back().kind);
    EXPECT_EQ(Node::FindActive("DrawPanel/reels")->FindInTree("nameText")->Get<Text>()->text, kind->name);
    Tap("okButton");
    WaitFor("the draws again", [] { return !Node::FindActive("DrawPanel"); });
}

TEST_F(Playing, InTheMineItsOwnSoundsReturnAfterADraw) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Mine");
    Tap("PortalPanel/Mine");
    WaitForScene("Mine");
    auto plays = [](std::string_view name) { return bool(MemoryPool_Sound::Instance()->FindItem(name)); };
    WaitFor("the mine's sounds", [&] { return plays(AudioNames::CaveSFX); });
    ShowDrawResults({Reward::Of(Reward::InventoryNumbers, ItemSlot::Material, "Moon Stone", 1)});
    WaitToSee("okButton");
    EXPECT_FALSE(plays(AudioNames::CaveSFX));
    Tap("okButton");
    WaitFor("the card", [] { return !Node::FindActive("okButton"); });
    Tap("okButton");
    WaitFor("the mine again", [] { return !Node::FindActive("DrawPanel"); });
    EXPECT_TRUE(plays(AudioNames::CaveSFX));
    EXPECT_FALSE(plays(AudioNames::BGM_FULL_GACHA));
}
