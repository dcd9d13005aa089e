// The character's stats are upgraded in the village, and each upgrade is paid once.
#include "engine/ui/Graphics.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/flow/reinforce/CharacterReinforceScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Reinforcement.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"

using namespace Hands;

struct Reinforce : Playing {
    void TearDown() override {
        sandbox::Reinforcement::chance = 60;
        Playing::TearDown();
    }
    // Enters the village with gold, diamonds and Stardust for upgrades.
    void PlayRich() {
        SignInAsGuest();
        MakeCharacter("Marigold");
        WaitForScene("Lobby");
        auto account = servers.store.All<sandbox::Account>().at(0);
        auto character = Character();
        character.level = 12;
        character.gold = 50000;
        character.gems = 21000;
        character.stamina = 50;
        sandbox::Players::Save(servers.store, account, character);
        auto things = sandbox::Belongings::Of(servers.store, character);
        sandbox::Belongings::Add(servers.store, things.materials, 610, 5);
        things.Save(servers.store, character);
        Tap("settingsButton");
        Tap("Account");
        Tap("Characters");
        Tap("YesButton");
        WaitForScene("CharacterSelect");
        Tap("StartButton");
        WaitForScene("Lobby");
        Loop::Run(30);
    }
    Ref<CharacterReinforceScreen> Screen() {
        return UIScreenManager::Instance()->Open<CharacterReinforceScreen>("CharacterReinforceScreen");
    }
    static std::string Slot(const char* path) {
        return std::string("/UiRoot/CharacterReinforceScreen/Window/SlotObjs/") + path + "/";
    }
    static std::string TextOf(const char* path) { return Node::FindActive(path)->Get<Text>()->text; }
};

TEST_F(Reinforce, GoldMaterialAndDiamondsRaiseTheCharacter) {
    PlayRich();
    UIScreenManager::Instance()->Show("CharacterReinforceScreen");
    double attack = GameInformation::AttackMax;
    TapOverSlowLine(Slot("First/slots/icon_attack") + "Prices/upButton");
    WaitFor("the level", [&] { return Screen()->GetSlot(0)->statLevelLabel->text == "Level 1"; });
    EXPECT_EQ(GameInformation::PlayerGold(), 46000);
    EXPECT_GT(GameInformation::AttackMax, attack);
    EXPECT_EQ(Screen()->GetSlot(0)->statUpPrice->text, "8,000 Gold");

    std::string health = TextOf("playerMaxHPLabel");
    Tap("Grade3");
    Tap(Slot("Third/slots_3/icon_hp") + "Prices/upButton");
    WaitFor("the level", [&] { return Screen()->slots_3[2]->statLevelLabel->text == "Level 1"; });
    EXPECT_NE(TextOf("playerMaxHPLabel"), health) << "the village's bar shows it at once";
    Loop::Run(30);
    Tap(Slot("Third/slots_3/icon_hp") + "Prices/upButton");  // one Stardust is left, but the upgrade needs four
    Tap("OkayButton");

    Tap("Grade2");
    Tap("unlockUpgradeButton");
    Tap("Buy");
    WaitFor("the second grade", [] { return GameInformation::UnlockReinforce2; });
    EXPECT_EQ(GameInformation::PlayerGem(), 1000);
    sandbox::Reinforcement::chance = 0;
    Tap(Slot("Second/slots_2/icon_mp") + "Prices/upButtonDia");
    Tap("YesButton");
    Tap("OkayButton");
    EXPECT_EQ(TextOf("remainLimitedProductText"), "Failed tries : <color=yellow>1</color>");
    EXPECT_EQ(GameInformation::PlayerGem(), 950);
    sandbox::Reinforcement::chance = 100;
    Tap(Slot("Second/slots_2/icon_mp") + "Prices/upButtonDia");
    Tap("YesButton");
    Input::Press("Escape", 2);  // the back key does not skip the result of an upgrade that is paid for
    WaitToSee("successPanel");
    EXPECT_EQ(TextOf("afterValueText"), "1");
    Tap("Okay");
    EXPECT_EQ(Screen()->slots_2[3]->statLevelLabel->text, "Level 1");
    EXPECT_TRUE(GameInformation::ExistGiftForUsedDia) << "for so many diamonds";
}

TEST_F(Reinforce, APaidLevelCountsAlsoWhenTheScreenIsClosedBeforeTheAnswer) {
    PlayRich();
    UIScreenManager::Instance()->Show("CharacterReinforceScreen");
    WaitToSee("icon_attack");
    Screen()->OnStatUpButtonClick(1, 1);
    Screen()->OnBackButtonClick();
    WaitFor("the purse", [] { return GameInformation::PlayerGold() == 46000; });
    EXPECT_EQ(GameInformation::ReinforceDataList[0].statLevel, 1);
}

TEST_F(Reinforce, ADoubleTapBuysOneLevelAndAnotherStatCanBeRaisedAtOnce) {
    PlayRich();
    UIScreenManager::Instance()->Show("CharacterReinforceScreen");
    const std::string attack = Slot("First/slots/icon_attack") + "Prices/upButton";
    const std::string defense = Slot("First/slots/icon_defense") + "Prices/upButton";
    auto level = [](int stat) { return GameInformation::ReinforceDataList[stat].statLevel; };
    for (int bought : {1, 2}) {
        Tap(attack);
        WaitFor("the level", [&] { return level(0) == bought; });
        Input::Tap(attack);
        Input::Tap(defense);
        Loop::Run(60);
        EXPECT_EQ(level(0), bought) << "the second half of a double tap would pay a higher price";
        EXPECT_EQ(level(1), bought) << "its price has not changed";
    }
}

TEST_F(Reinforce, ALostAnswerIsPaidOnce) {
    PlayRich();
    UIScreenManager::Instance()->Show("CharacterReinforceScreen");
    servers.game.injectedFaults = {{"Character_UpgradeStat", sandbox::Fault::CutShort}};
    Tap(Slot("First/slots/icon_attack") + "Prices/upButton");
    WaitFor("the level", [&] { return Screen()->GetSlot(0)->statLevelLabel->text == "Level 1"; });
    EXPECT_EQ(Character().reinforced.at(0), 1);
    EXPECT_EQ(Character().gold, 46000);
}
