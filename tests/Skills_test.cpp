// The panel of skills: learning, equipping and resetting them, and what the server stores of it.
#include "engine/net/Http.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/ScrollView.h"
#include "engine/world/HitBoxTrack.h"
#include "game/battle/buffs/BlessedPotionManager.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/battle/skills/Skill.h"
#include "game/battle/skills/SkillNames.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/skills/SkillsScreen.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/Ways.h"
#include "game/items/buying/Need.h"
#include "game/items/inventory/Selling.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using Status = SkillsItem::SkillStatus;

struct SkillPanels : Playing {
    SkillsDataHandler& skills = SkillsDataHandler::Instance();
    Ref<SkillsScreen> screen;

    void SetUp() override {
        Playing::SetUp();
        PlayAs("rich");
        auto character = Character();
        auto things = sandbox::Belongings::Of(servers.store, character);
        things.skills = {{1, 1, 1}, {2, 1, 2}, {8, 3}};
        things.Save(servers.store, character);
        UIScreenManager::Instance()->Show("SkillsPanel");
        screen = UIScreenManager::Instance()->Open<SkillsScreen>("SkillsPanel");
        WaitFor("the skills", [&] { return skills.isFirstLoadSkillsInventory && skills.Find(1)->isTouched; });
        Loop::Run(30);
    }
    // Returns the name of the skill's cell in the list.
    std::string Cell(int id) {
        for (auto& slot : screen->allSkillsSlotList)
            if (slot->slotdata.skillItemData->skillID == id) return slot->node->name;
        return "";
    }
    void Choose(int id) {
        std::string cell = Cell(id);
        float rows = 7, row = float(Node::FindActive(cell)->SiblingIndex() / 2);
        screen->BattleSkillScrollView->SetNormalizedPosition({0, 1 - row / rows});
        Tap(cell);
        WaitFor("what it does", [&] { return screen->Selected()->isTouched; });
        Loop::Run(30);
    }
    void Learn(int id) {
        Choose(id);
        Tap("confirmButton");
        WaitToSee("SkillNoticePanel");
        Tap("yesButton");
    }
    int SlotOf(int id) {
        for (auto& skill : sandbox::Belongings::Of(servers.store, Character()).skills)
            if (skill.id == id) return skill.slot;
        return -1;
    }
};

TEST_F(SkillPanels, AreLearntForPointsOnceTheirConditionIsMet) {
    int points = skills.playerAvailableSP;
    auto skill = skills.Find(1);
    int level = skill->skillLevel;
    Learn(1);
    WaitFor("the level", [&] { return skill->skillLevel == level + 1 && skill->isTouched; });
    Loop::Run(30);
    EXPECT_LT(skills.playerAvailableSP, points);
    EXPECT_EQ(Character().skillPoints, skills.playerAvailableSP);
    EXPECT_EQ(screen->availableSPValueLabel->text, std::to_string(skills.playerAvailableSP));

    double attack = GameInformation::AttackMax;
    int power = skills.Find(8)->skillLevel;
    Learn(8);  // a passive skill
    WaitFor("the strength",
            [&] { return skills.Find(8)->skillLevel == power + 1 && GameInformation::AttackMax > attack; });

    Learn(4);
    WaitFor("the speed", [&] {
        auto things = sandbox::Belongings::Of(servers.store, Character());
        return GameInformation::PlayerMovementSpeed == float(things.RunSpeed());
    });

    auto shown = [&](int id) { return Node::FindActive(Cell(id) + "/skillLevelLabel")->Get<Text>()->text; };
    EXPECT_NE(shown(6), "") << "one sees which can be learnt";
    EXPECT_EQ(shown(16), "");
    ASSERT_EQ(skills.Find(16)->skillLevel, 0);
    Choose(16);  // needs another skill first
    Tap("confirmButton");
    EXPECT_EQ(Message(), SkillNames::GetCondition(16));
    EXPECT_FALSE(Node::FindActive("SkillNoticePanel")) << "nobody is asked for what cannot be";
}

TEST_F(SkillPanels, TwoThatAreTappedQuicklyBothTellTheirNumbers) {
    auto untouched = [&](int id) {
        skills.Find(id)->isTouched = false;
        return Cell(id);
    };
    std::string one = untouched(1), other = untouched(2);
    Tap(one);
    Tap(other);
    WaitFor("both", [&] { return skills.Find(1)->isTouched && skills.Find(2)->isTouched; });
}

TEST_F(SkillPanels, SayThatTheyWaitForWhatASkillDoes) {
    skills.Find(1)->isTouched = false;
    TapOverSlowLine(Cell(1));
    WaitFor("the sign's end", [&] { return skills.Find(1)->isTouched && !Connecting::IsAnyActive(); });
}

TEST_F(SkillPanels, AreNotLearntBeforeTheirPriceIsKnown) {
    servers.game.injectedFaults = {{"renew_Skills_Stats", sandbox::Fault::Slow}};
    Tap("EtcSkillTabImage");
    Tap("Craft1");
    auto canLearn = [] { return Node::FindActive("confirmButton")->Get<Button>()->interactable; };
    Loop::Run(10);
    EXPECT_FALSE(canLearn());
    WaitFor("the price", canLearn);

    Tap("BattleSkillTabImage");
    Choose(1);
    servers.game.injectedFaults = {{"renew_Skills_Stats", sandbox::Fault::Slow}};
    Tap("confirmButton");
    Tap("yesButton");
    WaitFor("the level", [&] { return screen->Selected()->skillLevel == 2; });
    Loop::Run(10);
    EXPECT_FALSE(canLearn()) << "the next one may cost more";
    WaitFor("its price", canLearn);
}

TEST_F(SkillPanels, SayWhichOtherSkillIsNeededByItsName) {
    for (auto [skill, needed] : {std::pair(6, 1),
                                 {7, 2},
                                 {9, 7},
                                 {10, 18},
                                 {11, 8},
                                 {12, 9},
                                 {13, 11},
                                 {15, 12},
                                 {16, 10},
                                 {18, 6},
                                 {102, 101},
                                 {103, 102},
                                 {105, 104},
                                 {106, 105}})
        for (auto& text : {SkillNames::GetCondition(skill), SkillNames::Get_Short_Condition(skill)})
            EXPECT_NE(text.find(Localization::Localize(skills.Find(needed)->skillName)), text.npos) << text;
}

TEST_F(SkillPanels, StrikeAsOftenAsTheirDetailsSay) {
    constexpr int each = 2;  // the details of such skills name the damage of each blow
    int told = 0;
    for (auto& slot : skills.AllSkillsSlotList) {
        auto& skill = *slot.skillItemData;
        if (skill.skillAttackMethod != each) continue;
        int blows = 0;
        for (auto& box : Templates::Find(skill.skillName + " Skill")->GetAllInChildren<HitBoxTrack>(true))
            blows += box->windows.Count();
        EXPECT_EQ(skill.skillAttackCount, blows) << skill.skillName;
        told++;
    }
    EXPECT_GT(told, 0);
}

TEST_F(SkillPanels, CraftsGiveWhatTheirDetailsSay) {
    for (int craft : {104, 105, 106, 108}) skills.Find(craft)->skillLevel = 3;
    auto promised = [&](int craft) {
        Wait(ServerFunction::Skill().Skill_Data(3, craft, 3));
        return double(skills.Find(craft)->currentProductionSkillValue) / 100;
    };
    EXPECT_EQ(PriceWithSmithSkill(1000), std::llrint(1000 * (1 - promised(104))));
    EXPECT_EQ(Selling::PriceWithTradingSkill(1000), std::llrint(1000 * (1 + promised(108))));
    EXPECT_NEAR(ChanceWithSmithSkill(Improving, .5), .5 * (1 + promised(105)), 1e-6);
    EXPECT_NEAR(ChanceWithSmithSkill(Fusing, .5), .5 * (1 + promised(106)), 1e-6);
    EXPECT_EQ(ChanceWithSmithSkill(Fusing, 1), 1);
}

TEST_F(SkillPanels, WhatIsTakenAlongIsThereNextTime) {
    auto& places = skills.EquippedSkillsSlotList;
    int first = places[0].skillItemData->skillID;
    ASSERT_GT(first, 0);
    EXPECT_FALSE(screen->leftArrow->interactable);  // the first page of two
    Tap("At1");                                     // takes the skill out of its slot
    Loop::Run(60);
    EXPECT_EQ(skills.Find(first)->skillStatus, Status::UNEQUIPPED);
    if (places[2].skillSlotState == SkillsSlotData::SlotState::FULL) {
        Tap("At3");
        Loop::Run(60);
    }
    Tap("At3");  // this slot waits for the next skill that is chosen
    Loop::Run(60);
    ASSERT_EQ(screen->nSelectSlotIndex, 2);
    Choose(first);
    Tap("equipButton");
    Loop::Run(30);
    EXPECT_EQ(places[2].skillItemData->skillID, first);
    EXPECT_FALSE(screen->SkillInfo->node->Active());
    screen->OnBackButtonClick();
    WaitFor("the server", [&] { return SlotOf(first) == 3; });
}

TEST_F(SkillPanels, OneThatIsPutAwayStaysSoOnTheWayToTheCharacters) {
    int first = skills.EquippedSkillsSlotList[0].skillItemData->skillID;
    Tap("At1");
    Loop::Run(60);
    LeavePlay::Go(LeavePlay::To::Characters);
    WaitForScene("CharacterSelect");
    EXPECT_EQ(SlotOf(first), 0);
}

TEST_F(SkillPanels, OneThatIsPutAwayWhileAClearIsStillReportedStaysSo) {
    int first = skills.EquippedSkillsSlotList[0].skillItemData->skillID;
    screen->OnBackButtonClick();
    Tap("Adventure");
    WaitForScene("WorldMap");
    Tap("Stage0");
    Tap("startObject");
    WaitForScene("Forest");
    WaitForWave();
    ScopedValue patience(HttpTimeouts::defaultTotalSeconds, 1);
    servers.game.injectedFaults = {{"renew_StageClear_Achievements", sandbox::Fault::Silence, 200, "", 1000}};
    GameInformation::monsterNeedTokill = 0;
    WaitToSee("StageClearPanel");
    Ways::To("WorldMap");
    WaitForScene("WorldMap");
    UIScreenManager::Instance()->Show("SkillsPanel");
    Tap("SkillsPanel/At1");
    EXPECT_GT(SlotOf(first), 0);
    servers.game.injectedFaults.clear();
    int& asked = servers.game.asked["Achievement/Part2/renew_StageClear_Achievements"];
    WaitFor("the clear", [&, lost = asked] { return asked > lost && WWWUtility::CoroutineCount == 0; });
    UIScreenManager::Instance()->Open<SkillsScreen>("SkillsPanel")->OnBackButtonClick();
    WaitFor("the server", [&] { return SlotOf(first) == 0; });
}

TEST_F(SkillPanels, AllPointsComeBackForDiamonds) {
    int gems = GameInformation::PlayerGem(), points = skills.playerAvailableSP;
    double attack = GameInformation::AttackMax;
    Tap("resetButton");
    WaitToSee("SkillsDiscardPanel");
    Tap("yesButton");
    WaitFor("the points", [&] { return skills.playerAvailableSP > points && skills.isFirstLoadSkillsInventory; });
    EXPECT_EQ(GameInformation::PlayerGem(), gems - 10);
    EXPECT_EQ(skills.Find(1)->skillLevel, 0);
    EXPECT_EQ(skills.Find(1)->skillStatus, Status::AVAILABLE);
    EXPECT_EQ(skills.EquippedSkillsSlotList[0].skillSlotState, SkillsSlotData::SlotState::EMPTY);
    EXPECT_EQ(GameInformation::SkillAdditionalAttack, 0);
    EXPECT_LT(GameInformation::AttackMax, attack) << "hard training is forgotten, too";
}

TEST_F(SkillPanels, ABlessedPotionStrengthensForAnHour) {
    auto character = Character();
    auto things = sandbox::Belongings::Of(servers.store, character);
    std::erase_if(things.potions, [](auto& potion) { return potion.kind == 350; });
    sandbox::Belongings::Add(servers.store, things.potions, 350, 1);
    things.Save(servers.store, character);
    auto& buffs = BuffManager::Instance();
    auto left = [&] {
        for (auto& buff : buffs.Buffs())
            if (buff.BuffId == 350) return buff.Duration;
        return 0.;
    };
    double before = left();
    ASSERT_GT(before, 3000) << "one runs already";
    Wait([]() -> Task { co_await BlessedPotionManager::UsePotion(350, "Blessed Potion(Gold)"); }());
    EXPECT_NEAR(left(), before + 3600, 60);
    EXPECT_GT(buffs.GetValueOfBuffType(BuffType::GOLDUP), 0);
    buffs.RemoveBuff(350, false, false);
    Wait([]() -> Task { co_await BlessedPotionManager::UsePotion(350, "Blessed Potion(Gold)"); }());
    EXPECT_FALSE(buffs.HasBuff(350)) << "there was only one";
}
