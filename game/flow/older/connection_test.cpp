// When the server does not answer: what stops meanwhile, and how the player goes on.
#include "game/flow/older/Connection.h"

#include "engine/ui/Graphics.h"
#include "game/core/state/Display.h"
#include "game/core/state/Stage.h"
#include "game/flow/DatabaseChecker.h"
#include "game/net/WWWUtility.h"
#include "game/net/older/WWW.h"
#include "tests/Playing.h"

using namespace GameInformation;
using namespace Hands;
using Connection = Playing;

TEST_F(Connection, StopsOnceItWasThereAndComesBackByTheBox) {
    auto& flags = DatabaseChecker::Instance();
    flags = {};
    NetworkChecker::ErrorOnServer();
    EXPECT_FALSE(DatabaseChecker::HasStoppedConnecting()) << "nobody has been connected";

    SignInAsGuest();
    auto box = Node::Create("box")->Add<ConnectionErrorScreen>();
    box->panel = Node::Create("panel")->Add<Image>();
    box->OnReconnectButtonClick();
    NetworkChecker::ErrorOnServer();
    EXPECT_TRUE(DatabaseChecker::HasStoppedConnecting());
    Tap("/UiRoot/Right");
    EXPECT_EQ(CharacterPlayer, 0) << "the arrows wait";

    BattleLoading = true;
    box->panel->node->SetActive(true);
    box->OnReconnectButtonClick();
    EXPECT_FALSE(DatabaseChecker::HasStoppedConnecting());
    EXPECT_FALSE(box->panel->node->IsActiveIgnoringParents());
    EXPECT_TRUE(std::exchange(ConnectionErrorScreen::ReconnectBattleLoading, false));
    BattleLoading = false;
    Tap("/UiRoot/Right");
    EXPECT_EQ(CharacterPlayer, 1);
}

TEST_F(Connection, WhoWaitsTooLongGoesBackOneStep) {
    Play();
    auto timer = ErrorTimer::Get();
    timer->ErrorStart(1);
    timer->ErrorStop();
    Loop::Run(90);
    EXPECT_EQ(Scenes::Active(), "Lobby");
    timer->ErrorStart(1);
    EXPECT_TRUE(timer->IsDone());
    WaitForScene("LoadingScreen");
    ErrorTimer::Get()->ErrorStart(.1f);
    WaitForScene("CharacterSelect");
    WaitForCharacterSelect();
    Tap("StartButton");
    WaitForScene("Lobby");
}

TEST_F(Connection, PlainRequestsKeepAListOfTheirFields) {
    WWWForm form;
    form.AddField("uuid", "abc");
    form.AddField("chargen", 2);
    EXPECT_EQ(form.LogData, "ValueName: uuid, value(string) :abc\nValueName: chargen, value(int) :2\n");
    WWW post(WWWUtility::Url("Check/Check_Event_Reward"), form);
    WaitFor("the answer", [&] { return post.isDone(); });
    EXPECT_EQ(post.error(), "");
    EXPECT_NE(post.text().find("Check_Event_Reward"), std::string::npos);

    SignInAsGuest();
    // The form is given as text, which is sent unchanged.
    WWW bytes(WWWUtility::Url("Login/ServerList"), "uuid=" + userUniqueID + "&cCode=0");
    WaitFor("the servers", [&] { return bytes.isDone(); });
    EXPECT_NE(bytes.text().find("Lantern Hill"), std::string::npos) << bytes.text();
}
