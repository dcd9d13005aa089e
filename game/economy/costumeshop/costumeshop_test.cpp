// The costume shop: what its tabs offer, and how the figure looks in it.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/Settings.h"
#include "game/core/text/Localization.h"
#include "game/economy/costumeshop/CostumStore.h"
#include "game/economy/store/IAP.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"

using namespace Hands;

using CostumeShop = Playing;

TEST_F(CostumeShop, AreTriedOnPieceByPiece) {
    Play();
    sandbox::Belongings own = sandbox::Belongings::Of(servers.store, Character());
    // Two parts of the swan costume, and a festival shirt.
    for (int kind : {875, 876, 1101}) own.costumes.push_back({{.kind = kind}});
    own.Save(servers.store, Character());
    IAP_Instance::g_firstLoad = false;
    UIScreenManager::Instance()->Show("CostumPanel");
    auto store = UIScreenManager::Instance()->Open<CostumStore>("CostumPanel");
    std::string owned = Localization::Localize("Purchase completed.");
    WaitFor("what is sold", [&] { return store->costumPreviews[3]->priceText->text == owned; });
    EXPECT_EQ(store->pageText->text, "1/2");
    std::vector<std::string> names;
    for (auto& card : store->costumPreviews) names.push_back(card->ProductName->text);
    EXPECT_EQ(names, (std::vector<std::string>{"Festival Set", "Angel Set", "Captain Set", "Swan Set"}));
    Tap("Right");
    EXPECT_EQ(store->pageText->text, "2/2");
    EXPECT_TRUE(Node::FindActive("Card0"));
    EXPECT_FALSE(store->Right->interactable);
    store->MenuButton(int(CostumeMenu::Hair));  // as if two fingers tapped at once
    store->OnClickLeftCostume();
    EXPECT_TRUE(store->pageText->text.starts_with("1/")) << store->pageText->text;
    std::string address = GameSettings::Get("server.game");
    GameSettings::Set("server.game", "http://us.example");
    Tap("Tab2");
    GameSettings::Set("server.game", address);
    EXPECT_EQ(store->costumPreviews[0]->priceText->text, "Exist");
    auto pictures = [&] {
        auto& figure = GameInformation::CharacterPlayer ? store->PreviewFeMale : store->PreviewMale;
        std::vector<Sprite> all;
        for (int slot = 0; slot < int(figure->State()->data->slots.size()); slot++) {
            auto part = figure->State()->GetAttachment(slot);
            all.push_back(part ? part->sprite : Sprite());
        }
        return all;
    };
    auto tryOn = [&](const char* tab, const char* card) {
        Tap(tab);
        Tap(card);
        return pictures();
    };
    auto first = tryOn("Tab2", "Card0"), second = tryOn("Tab2", "Card1");
    auto shirt = std::mismatch(first.begin(), first.end(), second.begin()).first - first.begin();
    ASSERT_LT(std::size_t(shirt), first.size()) << "another shirt, another picture";
    for (const char* tab : {"Tab1", "Tab3"}) {  // a hat, then trousers
        auto before = pictures(), after = tryOn(tab, "Card0");
        EXPECT_NE(after, before);
        EXPECT_EQ(after[std::size_t(shirt)], second[std::size_t(shirt)]) << tab;
    }
    Tap("Reset");
    EXPECT_NE(pictures()[std::size_t(shirt)], second[std::size_t(shirt)]);
}
