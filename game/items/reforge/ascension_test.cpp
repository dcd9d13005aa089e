// From the village to the ascension of a finished piece, by each way that leads there.
#include "engine/ui/Controls.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/items/Things_test.h"
#include "game/items/reforge/BlacksmithFusionScreen.h"

using namespace Hands;

struct ToAscension : WithThings {
    int sword = 0;
    void SetUp() override {
        WithThings::SetUp();
        // The sword is of level 100; `full` is the experience that it needs for an ascension.
        constexpr int eclipseSword = 191, full = 700;
        Own([&](sandbox::Character& character, sandbox::Belongings& own) {
            character.gold = 2'000'000'000;
            own.pieces = {NewPiece(eclipseSword, 7, 7)};
            own.pieces[0].place = 1;
            own.pieces[0].experience = full;
            sword = own.pieces[0].id;
            for (int kind = 671; kind <= 686; kind++)
                own.materials.push_back(sandbox::Belongings::New<sandbox::Owned>(servers.store, kind, 0, 999));
        });
    }
    void PressWords(const char* panel, const char* words) {
        Loop::Run(20);
        for (auto& button : Screens().GetActiveScreen(panel)->node->GetAllInChildren<Button>())
            if (auto text = button->node->GetInChildren<Text>(); text && text->text == Localization::Localize(words))
                return Input::Tap(button->node);
        FAIL() << "nothing is called " << words;
    }
    Ref<BlacksmithFusionScreen> Bench() {
        WaitToSee("BlacksmithAscensionPanel");
        Loop::Run(20);
        return Screens().Open<BlacksmithFusionScreen>("BlacksmithAscensionPanel");
    }
    void TakeRecommended() {
        Press("NominationPanel/Window/Rows/Row0");
        Loop::Run(3);
    }
};

TEST_F(ToAscension, APieceOfLevel100GoesOnByEachWay) {
    Press("growupButton");
    Loop::Run(60);
    Press("Growth6");
    auto bench = Bench();
    TakeRecommended();
    EXPECT_EQ(bench->mainSlot->thing.Id(), sword);
    Press("BlacksmithAscensionPanel/Window/CloseButton");
    Loop::Run(20);
    EXPECT_EQ(Screens().GetActiveScreenList().Count(), 1) << "only the village is left";

    Screens().CallScreen("LobbyHUDPanel", "OnReinforceButtonClick");
    WaitToSee("BlacksmithPanel");
    for (const char* entry : {"Weapons and armour", "Tier equipment", "Ascension"})
        PressWords("BlacksmithPanel", entry);
    bench = Bench();
    TakeRecommended();
    EXPECT_EQ(bench->mainSlot->thing.Id(), sword);
    Press("BlacksmithAscensionPanel/Window/CloseButton");
    Loop::Run(20);
    Press("BlacksmithPanel/MenuPanel/BackButton");
    Press("BlacksmithPanel/MenuPanel/BackButton");
    Press("BlacksmithPanel/MenuPanel/BackButton");
    Loop::Run(20);
    EXPECT_EQ(Screens().GetActiveScreenList().Count(), 1);

    OpenBag();
    TapThing(sword);
    PressWords("ItemDetailWindowPanel", "Ascension");
    bench = Bench();
    EXPECT_EQ(bench->mainSlot->thing.Id(), sword);
    bench->ChooseStone(5);
    WaitFor("the preview", [&] { return bool(bench->resultSlot->thing); });
    sandbox::Deal::forcedLuck = 1;
    GameInformation::PlayerLevel = 100;
    Press("BlacksmithAscensionPanel/Window/startButton");
    WaitToSee("close");  // nobody asks about the new level, as the sword stays on
    Press("close");
    EXPECT_EQ(Thing::Find(ItemSlot::Weapon, sword).Name(), "Starfall Sword");
    EXPECT_TRUE(Thing::Find(ItemSlot::Weapon, sword).IsWorn());
    EXPECT_EQ(Piece(sword)->place, 1);
}

TEST_F(ToAscension, WhoCannotPutTheNewPieceOnYetIsAskedBefore) {
    Own([](auto&, sandbox::Belongings& own) { own.pieces[0].place = 0; });
    OpenBag();
    TapThing(sword);
    PressWords("ItemDetailWindowPanel", "Ascension");
    auto bench = Bench();
    bench->ChooseStone(5);
    WaitFor("the preview", [&] { return bool(bench->resultSlot->thing); });
    GameInformation::PlayerLevel = 100;
    Press("BlacksmithAscensionPanel/Window/startButton");
    EXPECT_EQ(Message(), "You'll need to be level 110 to equip the new item. Continue anyway?");
    Press("NoButton");
    EXPECT_EQ(Thing::Find(ItemSlot::Weapon, sword).Name(), "Eclipse Sword");
}
