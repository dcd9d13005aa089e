// Parts of the game that nothing opens any more still work.
#include "engine/core/Time.h"
#include "game/core/state/Stage.h"
#include "game/items/Things_test.h"
#include "game/items/detail/ItemDetailWindowScreen.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/older/CompanionCarousel.h"
#include "game/items/older/GemQuestions.h"
#include "game/items/older/OlderBag.h"
#include "game/items/older/OlderNotices.h"
#include "game/ui/DynamicErrorScreen.h"

using namespace Hands;

struct OlderThings : WithThings {
    void Hear(const std::string& words) {  // waits for a message with these words, and closes it
        WaitFor(words, [&] {
            auto popup = Screens().Open<DynamicErrorScreen>("DynamicErrorPanel");
            return popup && popup->messageLabel->text.find(words) != std::string::npos;
        });
        Press("OkayButton");
        Loop::Run(20);
    }
    template <class Question>
    Ref<Question> Open(const std::string& panel) {
        return Screens().Show(panel).As<Question>();
    }
};

TEST_F(OlderThings, QuestionsAboutASocketTellWhatTheServerSays) {
    constexpr int ruby = 511, fragment = 272;
    int sword = OpenSwordForGems(fragment);

    Refuse("Unlock_Equipment_GemstoneSlot", "UnlockGemstoneSlot", -47);
    Open<UnlockConfirmationScreen>("UnlockConfirmationPanel");
    Press("UnlockConfirmationPanel/Window/Yes");
    Hear("You're missing something for this.");
    EXPECT_TRUE(Piece(sword)->gems.empty());
    EXPECT_FALSE(Screens().IsVisible("UnlockConfirmationPanel"));

    Open<UnlockConfirmationScreen>("UnlockConfirmationPanel");
    Press("UnlockConfirmationPanel/Window/Yes");
    Hear("unlocked");
    ASSERT_EQ(Piece(sword)->gems.size(), 1u);

    auto add = Open<AddGemStoneConfirmationScreen>("AddGemStoneConfirmationPanel");
    add->gemStoneID = ruby;
    add->gemStoneFragmentID = fragment;
    Press("AddGemStoneConfirmationPanel/Window/Yes");
    Hear("added");
    EXPECT_EQ(Piece(sword)->gems[0].kind, ruby);
    int gem = Piece(sword)->gems[0].id;

    Open<UpgradeGemstoneConfirmationScreen>("UpgradeGemstoneConfirmationPanel")->gemStoneID = gem;
    Press("UpgradeGemstoneConfirmationPanel/Window/Yes");
    Hear("upgraded");
    EXPECT_EQ(Piece(sword)->gems[0].level, 1);

    int diamonds = GameInformation::PlayerGem();
    for (int has : {19, std::max(diamonds, 20)}) {
        GameInformation::SetPlayerGem(has);
        Open<GemStoneRemovalConfirmationScreen>("GemStoneRemovalConfirmationPanel")->gemStoneID = gem;
        Press("GemStoneRemovalConfirmationPanel/Window/Yes");
        Hear(has < 20 ? "have enough diamonds" : "removed");
        EXPECT_EQ(Piece(sword)->gems[0].kind, has < 20 ? ruby : 0);
    }
}

TEST_F(OlderThings, AButtonLeadsToItsStageOnceThatIsOpen) {
    EXPECT_TRUE(OlderBag::GetLobbySkeletonAnimation());
    auto button = Node::Create()->Add<CompanionRelocator>();
    button->stageAvail = GameInformation::ChangeStageAvail + 1;
    button->OnGoButtonClick();
    Hear("reached that stage");
    button->stageAvail--;
    button->OnGoButtonClick();
    WaitToSee("WorldMapHUDPanel");
    EXPECT_EQ(GameInformation::StageAvailable, GameInformation::ChangeStageAvail);
}

struct OlderParts : testing::Test {
    void TearDown() override { Loop::Reset(); }
};

TEST_F(OlderParts, APageGlidesInAndTheFirstGoesBehindTheLast) {
    auto list = Node::Create("List"), content = Node::Create("Content", list), next = Node::Create("Next");
    list->SetRect({});
    content->SetRect({.sizeDelta = {3000, 100}});
    for (int i = 0; i < 5; i++) Node::Create(std::to_string(i), content)->SetLocalPosition({i * 366.9f, 0, 0});
    next->SetLocalPosition({-366.9f, 0, 0});
    auto view = list->Add<ScrollView>();
    view->content = content;
    view->horizontal = true;
    view->vertical = false;
    view->elasticity = 0;
    view->inertia = false;
    auto glide = list->Add<CompanionCollectionScrollv2>();
    glide->leftLerpObject = next;
    Loop::Run(2);
    glide->NextScreen();
    Loop::Run(5);
    EXPECT_EQ(content->Child(0)->name, "0") << "it is still on its way";
    Loop::Run(200);
    EXPECT_EQ(content->Child(0)->name, "1");
    EXPECT_EQ(content->Child(4)->name, "0");
    EXPECT_NEAR(content->Child(4)->LocalPosition().x, 5 * 366.9f, .01f);
}

TEST_F(OlderParts, NoticesGoWithTheirButtonAndTheirTime) {
    auto holder = Node::Create();
    auto button = Node::Create();
    auto crafts = Node::Create();
    auto smith = Node::Create();
    auto notice = holder->Add<UiGenerator>();
    notice->craftButtonOn = button;
    notice->craftNoticeWindow = crafts;
    holder->Add<BlakSmith_Notice3>()->notice3 = smith;
    BlakSmith_Notice3::fadetimer = .5f;
    Loop::Run(5);
    EXPECT_TRUE(crafts->IsActiveIgnoringParents() && smith->IsActiveIgnoringParents());
    button->SetActive(false);
    Loop::Run(60);
    EXPECT_FALSE(crafts->IsActiveIgnoringParents() || smith->IsActiveIgnoringParents());
}

TEST_F(OlderParts, FragmentsGrewWithStarsAndLevels) {
    auto& tables = InventoryDataHandler::Instance();
    auto levels = tables.createAndinsertGemstoneRequiredLevel, needed = tables.createAndinsertGemstoneFragRequired;
    tables.createAndinsertGemstoneRequiredLevel = {"1", "2"};
    tables.createAndinsertGemstoneFragRequired = {"10", "20"};
    WeaponItem sword;
    sword.itemGrade = ItemGrade::THREESTAR;
    EXPECT_EQ(OlderBag::GetFragmentValue(sword, 2), 22);
    EXPECT_EQ(OlderBag::GetFragmentValue(sword, 3), 0);
    EXPECT_EQ(OlderBag::GetFragmentValueV2(sword, 3), 14) << "rounded at each step";
    tables.createAndinsertGemstoneRequiredLevel = levels;
    tables.createAndinsertGemstoneFragRequired = needed;
}

TEST_F(OlderParts, AConsumableTakesThePlaceOfAnother) {
    auto& bag = InventoryDataHandler::Instance().itemInventorySlot;
    auto before = bag;
    bag = {Shared<Item>::New(), Shared<Item>::New()};
    auto potion = Shared<Item>::New();
    for (int place : {-1, 2, 1}) OlderBag::AddItemItem(place, potion);
    EXPECT_EQ(bag.Count(), 2);
    EXPECT_TRUE(bag[1] == potion && !(bag[0] == potion));
    bag = before;
}

TEST_F(OlderParts, ExtraLinesAreWrittenForTheLog) {
    TierOptionDataHandler options;
    EXPECT_EQ(options.ToString(), "");
    options.AddItem(1, 500, 2);
    options.AddOption(1, 500, {.index = 1, .level = 3, .value = .5f, .type = 8, .optionName = "Luck"});
    std::string all =
        "All Option\n\nInventoryType : 1, InventoryId : 500, AddOptionCount : 2\n"
        "index : 1, kind : 0, type : 8, name : Luck, level : 3, value : 0.5";
    EXPECT_EQ(options.ToString(), all);
    options.EquipItem(1, 500);
    EXPECT_EQ(options.ToString(), all + "\n\nactive Option\n\nKind : 0, Type : 8, Value : 0.5");
}
