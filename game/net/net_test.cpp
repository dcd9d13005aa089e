#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/Start.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/core/Settings.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/text/Localization.h"
#include "game/net/ErrorCodes.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/net/older/BugMail.h"
#include "game/social/guild/older/Guild.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/UIScreenManager.h"

struct ServerWords : testing::Test {
    void SetUp() override {
        GameStart::Prepare();
        Node::Create("Screens")->Add<UIScreenManager>();
    }
    void TearDown() override { Loop::Reset(); }
    Ref<ActiveScreen> Open(const char* panel) { return UIScreenManager::Instance()->GetActiveScreen(panel); }
};

TEST_F(ServerWords, ACodeIsToldOnceAndAFullBagByItsName) {
    struct {
        int code;
        const char *panel, *text;
    } cases[] = {{-16, "DynamicErrorPanel", "Insufficient Gold."},
                 {-44, "DynamicErrorPanel", "Inventory slots are full!"},
                 {-21, "DynamicYesPopUpPanel", "Inventory slots are full!"},
                 {-41, "DynamicYesPopUpPanel", "Consumables bag is full."}};
    for (auto& [code, panel, text] : cases) {
        ErrorCodes::ErrorString(code);
        auto popup = Open(panel);
        ASSERT_TRUE(popup) << code;
        bool said = false;
        for (auto& label : popup->node->GetAllInChildren<Text>(true)) said |= label->text == text;
        EXPECT_TRUE(said) << code;
        UIScreenManager::Instance()->ForceHide(panel);
        Loop::Run(2);
    }
    EXPECT_EQ(ErrorCodes::ErrorString(1), "");
    EXPECT_FALSE(Open("DynamicErrorPanel"));
}

TEST_F(ServerWords, OnlyABagWithoutAFreeSlotIsCalledFull) {
    struct {
        std::array<int, 5> freeSlots;
        const char *words, *bags, *others;
    } cases[] = {{{0, 2, 9, 9, 9}, "Inventory slots are full!", ">Weapons<", "Your bag is almost full."},
                 {{9, 1, 9, 3, 9}, "Your bag is almost full.", ">Armor, Material<", ""}};
    for (auto& [freeSlots, words, bags, others] : cases) {
        ASSERT_TRUE(DropSystemScreen::WarnOfFullBags(freeSlots, ""));
        std::string text = Open("DynamicYesPopUpPanel").As<DynamicYesPopUpScreen>()->messageLabel->text;
        EXPECT_TRUE(text.starts_with(words)) << text;
        EXPECT_NE(text.find(bags), text.npos) << text;
        EXPECT_NE(text.find(others), text.npos) << text;
        UIScreenManager::Instance()->ForceHide("DynamicYesPopUpPanel");
        Loop::Run(2);
    }
    EXPECT_FALSE(DropSystemScreen::WarnOfFullBags({9, 9, 9, 9, 9}, ""));
}

TEST_F(ServerWords, APlainAnswerIsCheckedForGapsAndWarnings) {
    struct {
        List<std::string> data;
        const char* told;
    } cases[] = {{{"12", "3"}, ""}, {{"<br />", ""}, "ErrorCode : 7"}, {{"12", "<br />"}, "ErrorCode : 7_2"}};
    for (auto& [data, told] : cases) {
        EXPECT_EQ(ErrorCheck::EchoErrorCheck("7", data), *told != 0) << told;
        auto popup = Open("DynamicErrorPanel").As<DynamicErrorScreen>();
        EXPECT_EQ(popup ? popup->messageLabel->text : "", told);
    }
}

TEST_F(ServerWords, WhoeverSignedInElsewhereCanOnlyLeave) {
    ErrorCodes::ErrorString(-16);
    ErrorCodes::ErrorString(-13);  // replaces the text of the open message
    ErrorCodes::ErrorString(-17);  // does not replace it
    auto popup = Open("DynamicErrorPanel").As<DynamicErrorScreen>();
    EXPECT_EQ(popup->messageLabel->text.substr(0, 24), "Duplicate login detected");
    popup->OnOkayButtonClick();
    Loop::Step();
    EXPECT_TRUE(Loop::HasQuit());
}

TEST(Requests, AreTaggedByKeyAndData) {
    std::string order, shift = GameSettings::Get("request.shift"), before = GameSettings::Get("request.order");
    for (int i = 31; i >= 0; i--) order += std::to_string(i) + " ";
    GameSettings::Set("request.order", order);
    GameSettings::Set("request.shift", "3");
    // "ab": 97 + 2 * 98 = 293; 293 ^ 293 >> 3 = 257; the bits of 257 + 1 in reverse
    EXPECT_EQ(CEncryption::createEncode("ab", 1), 0x40800000);
    EXPECT_EQ(CEncryption::createEncode("", 1), std::int32_t(0x80000000));
    GameSettings::Set("request.order", before);
    GameSettings::Set("request.shift", shift);
}

TEST(Requests, SayHowLongAgoSomebodyWasThere) {
    DateTime::SetClock([] { return DateTime::Of(2024, 3, 1, 12); });
    serverTimeOffset = {};  // another test may have set it
    std::pair<const char*, const char*> cases[] = {{"2024-03-01 11:15:30", "44 minutes ago"},
                                                   {"2024-03-01 02:00:00", "10 hours ago"},
                                                   {"2024-02-23 11:00:00", "7 days ago"},
                                                   {"2024-02-22 11:00:00", "1 weeks ago"},
                                                   {"2023-12-25 00:00:00", "2 months ago"}};
    for (auto& [date, ago] : cases) EXPECT_EQ(Guild_Instance::DateCalculation(date), std::string("LastLogin : ") + ago);
    DateTime::SetClock({});
}

TEST_F(ServerWords, AMailAboutAFaultIsReadyToBeFilledIn) {
    std::string opened;
    auto before = SetLogWatcher([&](bool, std::string_view line) {
        opened += line;
        return false;
    });
    BugMail::SendEmail("a+b & c");
    SetLogWatcher(before);
    EXPECT_NE(opened.find("mailto:bugs@community.example?subject=Bug%20report&body=Please%20fill"), opened.npos)
        << opened;
    EXPECT_NE(opened.find("ErrorMessage%20%3A%20a%2Bb%20%26%20c%0A"), opened.npos) << opened;
}
