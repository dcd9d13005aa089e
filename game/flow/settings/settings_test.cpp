// Using a coupon's code in the settings.
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/social/Mails.h"
#include "tests/Playing.h"

using namespace Hands;

TEST_F(Playing, ACouponBringsALetterOnceToEachCharacter) {
    std::string left;  // the field's text afterwards
    auto use = [&](const char* number) {
        Tap("settingsButton");
        Tap("Account");
        Tap("m_pInputField");
        Input::Type(number);
        Tap("SendCoupon");
        std::string said = Message();
        Tap("OkayButton");
        left = Node::FindActive("m_pInputField")->Get<InputField>()->text;
        UIScreenManager::Instance()->AllBack();
        Loop::Run(30);
        return said;
    };
    auto letters = [&] { return sandbox::Mails::In(servers.store, Character(), false).size(); };
    Play();
    auto before = letters();
    EXPECT_EQ(use("lanterns"), "That code doesn't work.\nPlease check it.");
    EXPECT_EQ(left, "LANTERNS") << "it can be put right";
    EXPECT_EQ(use("lantern "), "Done! Check your mail.");  // phones' keyboards add a space after a word
    EXPECT_EQ(left, "") << "the next number would stand behind it";
    EXPECT_EQ(letters(), before + 1);
    constexpr const char* used = "This code has already been used.";
    EXPECT_EQ(use("LANTERN"), used);
    Tap("settingsButton");
    Tap("Account");
    Tap("Characters");
    Tap("YesButton");
    WaitForScene("CharacterSelect");
    Tap("/UiRoot/Right");
    MakeCharacter("Rowan");
    WaitForVillage();
    EXPECT_EQ(use("lantern"), "Done! Check your mail.") << "the first letter to this one named it, too";
}
