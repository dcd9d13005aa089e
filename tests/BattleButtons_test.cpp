// The buttons of a fight, pressed as a player does: potions, skills, and buttons that cannot be used now.
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/battle/buffs/BuffUI.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerController.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/TopNotification.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"

using namespace Hands;
using namespace GameInformation;

struct BattleButtons : Playing {
    void SetUp() override {
        Playing::SetUp();
        PlayAs("rich");
        Scenes::Load("WorldMap");
        WaitForScene("WorldMap");
        Tap("Stage0");
        Tap("startObject");
        WaitForScene("Forest");
        WaitForWave();
    }
    sandbox::Owned Potion(int kind) {
        for (auto& potion : sandbox::Belongings::Of(servers.store, Character()).potions)
            if (potion.kind == kind) return potion;
        return {.count = 0};
    }
    static std::string Notice() {
        auto panel = Node::FindActive("topNotificationPanel");
        return panel ? panel->GetInChildren<Text>()->text : "";
    }
};

TEST_F(BattleButtons, TheLastPotionMakesRoomForTheSortThatTheSettingsName) {
    PotionSlotData& slot = EquipmentDataHandlerVer2::Instance().potionSlotOne;
    int last = slot.itemData->itemID, next = 0;
    for (auto& potion : InventoryDataHandler::Instance().itemInventorySlot)
        if (potion->effectType == Item::EffectType::HPREGEN && potion->itemID != last) next = potion->equipmentId;
    ASSERT_GT(next, 0);
    EquipPotHp = next;
    slot.itemData->itemCount = 1;
    CurHp = 1;
    Tap("Potion1");
    EXPECT_GT(CurHp, 1);
    WaitFor("the next sort", [&] { return slot.itemData->itemID == next && Potion(next).place == 1; });
    EXPECT_GT(slot.pause, 0) << "it goes on cooling down";
    EXPECT_EQ(Potion(last).count, 0);
    EquipPotHp = 0;
}

TEST_F(BattleButtons, AnotherSortHealsNobodyAndEndsNoPause) {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    int first = worn.potionSlotOne.itemData->itemID;
    CurMp = 1;
    Tap("Potion2");
    CurHp = std::floor(MaxHp / 3);
    worn.potionSlotOne.pause = 200;
    float mana = worn.potionSlotTwo.pause;
    EXPECT_GT(mana, 0);
    Tap("HPpotionBtn");
    Tap("HPpotionContent/Choice");
    WaitFor("the other sort", [&] { return worn.potionSlotOne.itemData->itemID != first; });
    Loop::Run(30);
    EXPECT_LT(CurHp, MaxHp) << "companions may help a little, but nobody is whole at once";
    EXPECT_GT(worn.potionSlotOne.pause, 150);
    EXPECT_GT(worn.potionSlotTwo.pause, 0);
}

// Returns the pairs of buttons that overlap on the screen, so that one tap could press both. The stick's area counts as
// a button.
static List<std::string> OverlappingButtons() {
    std::vector<Node*> places{Node::FindActive("JoystickArea").Get()};
    for (auto& button : Node::FindComponents<Button>()) places.push_back(button->node.Get());
    for (auto& toggle : Node::FindComponents<Toggle>()) places.push_back(toggle->node.Get());
    auto isWithin = [](Node* inner, const Node* outer) {
        for (Ref<Node> at = inner; at; at = at->Parent())
            if (at.Get() == outer) return true;
        return false;
    };
    auto place = [](Node* node) {
        constexpr float touching = 1;
        Vec2 middle = SceneView::MiddleOnScreen(*node), half = node->Size() * .5f - Vec2{touching, touching};
        return Box{middle.x - half.x, middle.y - half.y, middle.x + half.x, middle.y + half.y};
    };
    List<std::string> met;
    for (auto* one : places)
        for (auto* other : places)
            if (one < other && place(one).Overlaps(place(other)) && !isWithin(one, other) && !isWithin(other, one))
                met.Add(one->name + " and " + other->name);
    return met;
}

TEST_F(BattleButtons, LieApartFromEachOtherTheTalkAndTheStick) {
    EXPECT_TRUE(Node::FindActive("ChatHUDPanel/line") && Node::FindActive("Potion2"));
    EXPECT_EQ(OverlappingButtons(), List<std::string>());
    Tap("HPpotionBtn");
    WaitToSee("HPpotionContent/Choice");
    EXPECT_EQ(OverlappingButtons(), List<std::string>());
}

TEST_F(Playing, InARaidNoButtonMeetsAnother) {
    PlayAs("rich");
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitToSee("Gate5/count");
    Tap("Gate5/button");
    WaitForScene("BossRaid");
    WaitToSee("damageGraphButton");
    WaitFor("the fight", [] { return SceneView::IsTappable(*Node::FindActive("Attack")); });
    EXPECT_EQ(OverlappingButtons(), List<std::string>());
}

TEST_F(BattleButtons, ASkillCostsManaAndWaits) {
    auto player = PlayerController::playerController();
    std::string skill = player->controllerScreen->SkillNameOnButton(0);
    float whole = std::exchange(MaxMp, 1);  // so that mana from companions cannot pay for the skill
    CurMp = 0;
    Tap("/UiRoot/ControllerPanel/Buttons/Skill1/Picture");
    EXPECT_EQ(Notice(), "You don't have enough mana.");
    EXPECT_FALSE(player->controllerScreen->isUseSkill);
    CurMp = MaxMp = whole;
    Tap("/UiRoot/ControllerPanel/Buttons/Skill1/Picture");
    EXPECT_EQ(player->player->AnimationName(), "[Skill] " + skill);
    EXPECT_LT(CurMp, MaxMp);
}

TEST_F(BattleButtons, NewsCoverNoBuff) {
    TopNotificationManager::ShowText("Bramble has left the party.");
    Loop::Run(2);
    Ref<Node> news = Node::FindActive("topNotificationPanel");
    auto buffs = Node::FindComponents<BuffIcon>();
    EXPECT_GT(buffs.Count(), 3);
    for (auto& buff : buffs) {
        Vec2 apart = SceneView::MiddleOnScreen(*news) - SceneView::MiddleOnScreen(*buff->node);
        Vec2 half = (news->Size() + buff->node->Size()) * .5f;
        EXPECT_TRUE(std::abs(apart.x) >= half.x || std::abs(apart.y) >= half.y);
    }
}

TEST_F(BattleButtons, NewsDoNotLieOverAPause) {
    TopNotificationManager::ShowText("Bramble has left the party.");
    Loop::Run(2);
    EXPECT_NE(Notice(), "");
    Tap("ForestHUDPanel/Pause");
    WaitToSee("PausePanel");
    EXPECT_EQ(Notice(), "");
    TopNotificationManager::ShowText("Bramble has left the party.");
    EXPECT_TRUE(Loop::RunUntil([] { return Notice().empty(); }, 8)) << "though time stands still";
}
