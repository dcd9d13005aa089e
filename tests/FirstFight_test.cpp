// A stage from the world map to its reward, fought by hand and on auto play.
#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Input.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/battle/results/StageClearScreen.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/flow/hub/Portal.h"
#include "game/items/Thing.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"

using namespace Hands;
using namespace GameInformation;

struct FirstFight : Playing {
    void Enter() {
        Play();
        Portal::PartyCheckAndGoToWorld();
        WaitForScene("WorldMap");
        Tap("Stage0");
        Tap("startObject");
        WaitForWave();
    }
    static void WaitForWave() {
        WaitForScene("Forest");
        Hands::WaitForWave();
    }
    void SetStamina(int stamina) {
        auto character = Character();
        character.stamina = PlayerStamina = stamina;
        character.staminaAt = sandbox::ServerTime();
        sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), character);
    }
    static ForestGenerator& Driver() { return *GeneratorParent::forestGenerator; }
    void WinOnAutoPlay(double health = 1) {  // `health`: the share of his health that the character keeps
        SetisAutoPlay(true);
        for (int i = 0; i < 600 && monsterNeedTokill > 0; i++) {
            CurHp = MaxHp * health;
            Loop::Run(10);
        }
        SetisAutoPlay(false);
        WaitFor("the clear", [] { return Driver().isIncreaseExp; });
    }
};

TEST_F(FirstFight, ASpeedThatOneIsTooYoungForStaysChosenForAnother) {
    Play();
    SetForestSpeedMultiplier(SpeedType::X2);
    Portal::PartyCheckAndGoToWorld();
    WaitForScene("WorldMap");
    Tap("Stage0");
    Tap("startObject");
    WaitForWave();
    EXPECT_EQ(ForestSpeedMultiplier(), SpeedType::X1);
    PlayerLevel = 45;
    EXPECT_EQ(ForestSpeedMultiplier(), SpeedType::X2);
}

TEST_F(FirstFight, AStageIsWonByStickAndButton) {
    Enter();
    EXPECT_GT(monsterNeedTokill, 1);
    BuffManager::Instance().AddBuff(350, 3600, false);
    EXPECT_TRUE(Node::FindActive("Buff")) << "what strengthens the character shows in a fight";
    auto player = PlayerController::playerController();
    ASSERT_TRUE(player);
    Ref<Node> monster = Driver().AllEnemyPool[0];
    auto gap = [&] { return std::abs(monster->Position().x - player->parent->Position().x); };
    float before = gap();
    Input::Press("Right", 30);
    EXPECT_LT(gap(), before - 1) << "the stick moves the character";
    CurHp = MaxHp = 1e6;  // so that the character does not fall
    for (int i = 0; i < 4000 && monsterNeedTokill > 0; i++) {
        if (Driver().AllEnemyPool.empty()) {
            Loop::Run(5);
            continue;
        }
        float way = Driver().AllEnemyPool[0]->Position().x - player->parent->Position().x;
        if (std::abs(way) > 2.5f || (way > 0) != player->player->flipX)
            Input::Press(way > 0 ? "Right" : "Left", 5);
        else {
            Tap("Attack");
            Loop::Run(10);
        }
    }
    EXPECT_EQ(monsterNeedTokill, 0);
    WaitFor("the clear", [] { return Driver().isIncreaseExp; });
    EXPECT_GT(ClearTime[0], 0);
}

TEST_F(FirstFight, WhatAStageGivesIsInTheBagAndOpensTheNext) {
    Enter();
    auto own = [&] { return sandbox::Belongings::Of(servers.store, Character()).pieces.size(); };
    std::size_t before = own();
    double purse = double(playerGold);
    double experience = std::exchange(ExperienceAdditional[0], 45508.4e6);
    Tap("autoPlayOnButton");
    WinOnAutoPlay(.6);
    WaitFor("the ways on", [] { return bool(Node::FindActive("buttonContainer")); });
    EXPECT_TRUE(SoundManager::IsPlaying("BGMDropResult"));
    auto screens = UIScreenManager::Instance();
    auto clear = screens->Open<StageClearScreen>("StageClearPanel");
    auto millions = [](const Ref<Text>& shown) { return std::stod(shown->text); };
    EXPECT_EQ(millions(clear->StageExpValue) + millions(clear->BonusExpValue), millions(clear->TotalExpValue));
    ExperienceAdditional[0] = experience;
    double rank = ToDoubleOr0(screens->Open<StageClearScreen>("StageClearPanel")->goldLootValue->text), shown = rank;
    for (auto& drop : screens->Open<DropSystemScreen>("DropSystemPanel")->droppableItems)
        if (drop.assetType == DropItem::Currency) shown += double(drop.itemCount);
    EXPECT_LE(rank, 55) << "it was won with wounds";
    EXPECT_NEAR(double(playerGold) - purse, shown, .06 * shown) << "newcomers get a little more than both panels show";
    EXPECT_EQ(own(), before + 1) << "the first sword is sure";
    EXPECT_EQ(
        screens->Open<DropSystemScreen>("DropSystemPanel")->droppableItemList[1]->FindInTree("Name")->Get<Text>()->text,
        "Training Sword");
    EXPECT_EQ(Character().stage, 1);
    EXPECT_EQ(PlayerLevel, Character().level);
    EXPECT_EQ(GetPropAs<int>(RoomClient::Game().Local().props, "PlayerLevel"), PlayerLevel) << "friends read it there";
    EXPECT_EQ(playerGold, Character().gold);
    Tap("Bag");
    WaitFor("the new sword in the bag", [] {
        auto& weapons = InventoryDataHandler::Instance().weaponInventorySlot;
        return weapons.Count() > 1 && weapons[1]->slotState == WeaponItem::SlotState::FULL;
    });
    auto go = [&](const char* material, int source, const char* panel) {
        ShowMaterialSources(material);
        WaitToSee("RequirementNavPanel");
        for (auto& row : screens->Open<RequirementNavScreen>("RequirementNavPanel")->itemRequirementSlots)
            if (row->node->IsActiveIgnoringParents() && row->source.type == source) row->OnGoButtonClick();
        WaitToSee(panel);
    };
    go("Moon Stone", Source::Merchant, "MerchantPanel");  // as a tap on an empty slot for this stone does
    screens->Back(1);
    go("Weapon Transcendental Stone", Source::Extraction, "ItemExtractionPanel");
    go("Weapon fragment", Source::Dismantling, "InventorySystemPanel");
    EXPECT_FALSE(screens->IsVisible("ItemExtractionPanel"));
    EXPECT_TRUE(screens->IsVisible("DropSystemPanel")) << "it alone leads out of here";
    Tap("backButton");
    Source{Source::Stage, 3}.Go("Moon Stone");
    EXPECT_EQ(Message(), "You haven't reached that stage yet.");
    Tap("OkayButton");
    int stamina = Character().stamina;
    Source{Source::Stage, 2}.Go("Moon Stone");
    Tap("startObject");  // the next stage's panel opens by itself on the map
    WaitForWave();
    EXPECT_EQ(StageAvailable, 1);
    EXPECT_EQ(Character().stamina, stamina - 1);
}

TEST_F(FirstFight, ThePotionThatIsDrunkUpIsInNoBagEvenIfTheStageIsLeft) {
    Enter();
    PotionSlotData& slot = EquipmentDataHandlerVer2::Instance().potionSlotOne;
    int last = slot.itemData->itemID;
    ASSERT_TRUE(slot.HasPotions());
    slot.itemData->itemCount = 1;
    CurHp = 1;
    Tap("Potion1");
    EXPECT_GT(CurHp, 1);
    Loop::Run(60);
    LeaveStage::Now();
    WaitForVillage();
    for (auto& potion : InventoryDataHandler::Instance().Things(ItemSlot::Consumable)) EXPECT_NE(potion.Id(), last);
    EXPECT_FALSE(slot.HasPotions());
}

TEST_F(FirstFight, ARunGoesFromStageToStageUntilStaminaEnds) {
    Play();
    SetStamina(2);
    Scenes::Load("WorldMap");
    WaitForScene("WorldMap");
    Tap("AutoButton");
    Tap("YesButton");
    for (int stage : {0, 1}) {
        WaitForWave();
        EXPECT_EQ(StageAvailable, stage);
        CurHp = MaxHp = 1e7;
        WinOnAutoPlay();
        WaitFor("the end of the stage", [] { return Scenes::Active() != "Forest"; });
    }
    WaitForScene("Lobby");
    WaitToSee("DynamicYesPopUpPanel");  // the message that says why the run has ended
    EXPECT_FALSE(IsCharging);
    EXPECT_EQ(Character().stage, 2);
    EXPECT_EQ(Character().stamina, 0);
}

TEST_F(FirstFight, ARunDoesNotBeginWithAFullBag) {
    Play();
    Scenes::Load("WorldMap");
    WaitForScene("WorldMap");
    int stamina = Character().stamina;
    Armor_UnlockInventory_Count = InventoryDataHandler::Instance().Things(ItemSlot::Armor).Count();
    Tap("AutoButton");
    Tap("YesButton");
    WaitToSee("DynamicYesPopUpPanel");  // the message that says which bag is full
    Loop::Run(60);
    EXPECT_EQ(Scenes::Active(), "WorldMap");
    EXPECT_FALSE(IsCharging);
    EXPECT_EQ(Character().stamina, stamina);
}

TEST_F(FirstFight, ARunEndsBeforeAMapThatCostsMoreThanIsLeft) {
    constexpr int lastOfTheFirstMap = 14;
    PlayAs("traveller");
    SetStamina(2);
    PlayerRequiredStamina = 1;
    StageAvailable = lastOfTheFirstMap;
    IsCharging = isAutoRepeat = true;
    renewForest::enterChosenStage();
    WaitForWave();
    monsterNeedTokill = 0;
    WaitForScene("Lobby");
    EXPECT_TRUE(Message().starts_with("You don't have enough stamina."));
    EXPECT_EQ(Character().stamina, 1);
}

TEST_F(FirstFight, ARunEndsWithAFallWhileABetterSwordLiesInTheBag) {
    constexpr int trainingSword = 1;
    Enter();
    auto own = sandbox::Belongings::Of(servers.store, Character());
    own.pieces.push_back(sandbox::Belongings::New<sandbox::OwnedPiece>(servers.store, trainingSword));
    own.pieces.back().strength *= 2;
    own.Save(servers.store, Character());
    // As when a stage is played again: the game will load the bag anew.
    InventoryDataHandler::Instance().firstLoadWeapon = false;
    IsCharging = isAutoRepeat = true;
    CurHp = 0;
    Driver().GameOver();
    WaitForScene("Lobby");
    EXPECT_TRUE(Message().starts_with("You have better gear in your bag. Put it on first.")) << Message();
    EXPECT_FALSE(IsCharging);
    Tap("OkayButton");  // this message offers no purchase, because none would help
}

TEST_F(FirstFight, ARunThatMayNotGoOnAfterAFallEndsInTheVillage) {
    Enter();
    IsCharging = true;
    Refuse("renew_Character_UseStamina", "CharacterUseStamina");
    CurHp = 0;
    Driver().GameOver();
    monsterNeedTokill = 0;  // the last monster dies of poison
    Loop::Run(3);
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("StageClearPanel")) << "the run is on its way elsewhere";
    WaitForScene("Lobby");
    WaitToSee("DynamicErrorPanel");  // the message that says why the run could not go on
    EXPECT_FALSE(IsCharging);
}

TEST_F(FirstFight, PoisonMayWinAStageAfterThePlayerHasFallen) {
    Enter();
    CurHp = 1;
    WaitToSee("GameOverPanel/Revive");
    monsterNeedTokill = Driver().AllEnemyPool.Count();  // so that no wave follows
    for (auto& monster : List(Driver().AllEnemyPool)) monster->GetInChildren<EnemyInfo>()->EnemyTakeDamage(1e6, 0, 0);
    Loop::Run(2);
    EXPECT_FALSE(Node::FindActive("GameOverPanel/Revive")) << "nobody pays now, though the last one still falls";
    EXPECT_FALSE(Driver().isIncreaseExp);
    auto screens = UIScreenManager::Instance();
    WaitFor("the clear", [&] { return screens->IsVisible("StageClearPanel") || (Driver().CountComboHit(), false); });
    EXPECT_FALSE(screens->IsVisible("GameOverPanel"));
    EXPECT_FALSE(screens->IsVisible("ComboPanel")) << "it would lie over the stars";
    WaitToSee("rankD");
    WaitToSee("buttonContainer");
    EXPECT_EQ(Character().stage, 1);
}

TEST_F(FirstFight, AGameThatIsKilledAsTheLastMonsterCountsHasWonAllTheSame) {
    constexpr int framesLater[] = {1, 12, 60};
    Play();
    for (int stage = 0; stage < int(std::size(framesLater)); stage++) {
        Scenes::Load("WorldMap");
        WaitForScene("WorldMap");
        Tap("Stage" + std::to_string(stage));
        Tap("startObject");
        WaitForWave();
        MaxHp = 1e6;
        WinOnAutoPlay();
        Loop::Run(framesLater[stage]);
        RestartGame();
        ContinueWithCharacter();
        EXPECT_EQ(Character().stage, stage + 1) << framesLater[stage] << " frames later";
        EXPECT_EQ(StageAvailable, stage + 1);
    }
}

TEST_F(FirstFight, AMapsBossLeadsHomeUnlessOneLooksIntoABag) {
    constexpr int bossOfTheFirstMap = 14, longer = 8 * 60;
    PlayAs("traveller");
    for (bool looks : {false, true}) {
        StageAvailable = bossOfTheFirstMap;
        renewForest::enterChosenStage();
        WaitForWave();
        monsterNeedTokill = 0;
        WaitToSee("buttonContainer");
        if (looks) {
            Tap("Skills");
            WaitToSee("SkillsPanel");
            Loop::Run(longer);
            EXPECT_TRUE(UIScreenManager::Instance()->IsVisible("SkillsPanel"));
            Tap("backButton");
            Tap("Village");
        }
        WaitForVillage();
    }
}

TEST_F(FirstFight, TheBackKeyClosesWhatLiesOverAReward) {
    Enter();
    monsterNeedTokill = 0;
    WaitToSee("buttonContainer");
    auto open = [] { return UIScreenManager::Instance()->GetActiveScreenList()[0]->ScreenName(); };
    for (const char* button : {"Bag", "Skills", "Companions", "Shop"}) {
        SCOPED_TRACE(button);
        Tap(button);
        WaitFor("its panel", [&] { return open() != "DropSystemPanel"; });
        WaitForAnswers();
        Input::Press("Escape", 30);
        EXPECT_EQ(open(), "DropSystemPanel");
    }
    Input::Press("Escape", 30);
    EXPECT_EQ(open(), "DynamicYesNoConfirmationPanel");
}

TEST_F(FirstFight, AMapsBossLeadsHomeOnceAllThatLiesOverTheResultsIsRead) {
    constexpr int bossOfTheFirstMap = 14, longer = 8 * 60;
    PlayAs("traveller");
    StageAvailable = bossOfTheFirstMap;
    renewForest::enterChosenStage();
    WaitForWave();
    monsterNeedTokill = 0;
    WaitToSee("StageClearPanel");
    DynamicErrorScreen::Say("You can buy triple speed in the shop.");  // it is still open when the results come
    WaitToSee("DropSystemPanel");
    WaitToSee("buttonContainer");
    Loop::Run(longer);
    EXPECT_TRUE(UIScreenManager::Instance()->IsVisible("DynamicErrorPanel"));
    ASSERT_TRUE(DropSystemScreen::WarnOfFullBags({}, "Anything that doesn't fit will be lost."));
    Loop::Run(longer);
    EXPECT_TRUE(UIScreenManager::Instance()->IsVisible("DynamicYesPopUpPanel"));
    Tap("DynamicYesPopUpPanel/Window/CloseButton");
    Tap("OkayButton");
    WaitForVillage();
}

TEST_F(FirstFight, WhoeverIsRefusedTheRewardStillGetsAway) {
    Enter();
    IsCharging = isAutoRepeat = true;
    Refuse("renew_DropZone", "DropZone");
    WinOnAutoPlay();
    Tap("OkayButton");
    WaitToSee("stageClearButtonContainer");
    Tap("Village");
    WaitForScene("Lobby");
    EXPECT_FALSE(IsCharging || isAutoRepeat) << "a run ends with it";
}

TEST_F(FirstFight, AClearThatIsRefusedTakesNothingAway) {
    Enter();
    Refuse("renew_StageClear_Achievements", "StageClear");
    WinOnAutoPlay();
    Tap("OkayButton");
    WaitToSee("buttonContainer");
    EXPECT_EQ(playerGold, Character().gold);
    EXPECT_EQ(PlayerLevel, Character().level);
    errors.clear();  // the refusal is also logged as an error
}

TEST_F(FirstFight, ARewardThatCannotBeReadLeadsToTheVillage) {
    Enter();
    IsCharging = isAutoRepeat = true;
    servers.game.injectedFaults = {{"renew_DropZone", sandbox::Fault::None, 200, "{}", 2}};
    WinOnAutoPlay();
    Tap("OkayButton");
    WaitForScene("Lobby");
    EXPECT_FALSE(IsCharging || isAutoRepeat) << "or the next stage went on with the run";
    EXPECT_EQ(servers.game.asked["Error/GamePlayerErrorStatus"], 1) << "such an answer is reported";
}

TEST_F(FirstFight, WhoFallsGetsUpForDiamondsAndPausesStandStill) {
    Enter();
    // "Speed0" opens a message: triple speed has to be bought.
    constexpr const char* windows[][2] = {{"Speed0", "OkayButton"}, {"Pause", "Resume"}};
    for (auto [opens, closes] : windows) {
        SCOPED_TRACE(opens);
        Tap(opens);
        Loop::Run(5);
        Vec3 monster = Driver().AllEnemyPool[0]->Position();
        Loop::Run(60);
        EXPECT_EQ(Driver().AllEnemyPool[0]->Position(), monster);
        Tap(closes);
        Loop::Run(60);
        EXPECT_NE(Driver().AllEnemyPool[0]->Position(), monster);
    }

    CurHp = 1;
    Refuse("renew_Revive", "Revive", -2);
    Tap("Revive");
    Tap("OkayButton");
    EXPECT_LT(CurHp, 1) << "whoever is refused stays down";
    int gems = std::exchange(playerGem, 0);
    // The shop opens over the question.
    Tap("Revive");
    Tap("DynamicYesPopUpPanel/Get");
    Tap("ItemMallPanel/CloseButton");
    playerGem = gems;
    Loop::Run(3);
    EXPECT_GT(Time::scale, 0) << "companions fight on";
    servers.game.injectedFaults = {{"renew_Revive", sandbox::Fault::Slow}};
    Tap("Revive");
    Loop::Step();
    EXPECT_EQ(Time::scale, 0) << "or they might win what is paid for";
    WaitFor("standing again", [] { return CurHp == MaxHp; });
    EXPECT_EQ(playerGem, 5) << "whoever is new can afford it twice";
    EXPECT_EQ(Character().gems, 5);
    Loop::Run(120);
    float x = PlayerController::playerController()->parent->Position().x;
    Input::Press("Left", 150);  // long enough for some steps between two hits
    EXPECT_LT(PlayerController::playerController()->parent->Position().x, x) << "the player acts again";

    Tap("Pause");
    Tap("Leave");
    Input::Press("Escape", 2);
    EXPECT_TRUE(Driver().isPause) << "the back key only takes the question away";
    Input::Press("Escape", 2);
    EXPECT_FALSE(Driver().isPause);
    Input::Press("Escape", 30);
    auto question = UIScreenManager::Instance()->GetActiveScreen("DynamicYesNoConfirmationPanel");
    EXPECT_EQ(question->node->LocalScale().x, 1) << "a question opens wholly though time stands still";
    Tap("NoButton");
    Tap("Pause");
    Tap("Leave");
    Tap("Go");
    WaitForScene("Lobby");
    EXPECT_EQ(Time::scale, 1);
}
