#include "game/Demo.h"

#include <filesystem>

#include "engine/core/Loop.h"
#include "engine/data/Json.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/Hands.h"
#include "game/core/Game.h"
#include "game/core/Settings.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"

using namespace Hands;

static int pictures = 0;
static std::string folder;

static void SavePicture(const std::string& name) {
    std::string number = std::to_string(++pictures);
    SceneView::Capture(folder + "/" + (number.size() < 2 ? "0" : "") + number + "-" + name + ".png");
}

static void WatchFight() {  // until the reward is there
    auto hasFallen = [] { return bool(Node::FindActive("Revive")); };
    Loop::Run(150);
    SavePicture("fight");
    WaitFor("the first monsters' end", [&] { return GameInformation::monsterNeedTokill < 4 || hasFallen(); });
    SavePicture("fight");
    WaitFor("the clear", [&] { return Node::FindActive("clearTimeValue") || hasFallen(); });
    if (hasFallen()) Fail("The character fell in the first stage.");
    Loop::Run(60);
    SavePicture("clear");
    WaitFor("the reward", [] { return bool(Node::FindActive("buttonContainer")); });
    SavePicture("reward");
}

// Wins the first stage by auto play.
static void WinAStage() {
    Tap("Adventure");
    WaitToSee("Stage0");
    SavePicture("worldmap");
    Tap("Stage0");
    Tap("startObject");
    WaitForScene("Forest");
    WaitToSee("autoPlayOnButton");
    Tap("autoPlayOnButton");
    WatchFight();
    Tap("Village");
    WaitForScene("Lobby");
}

// Signs in as the traveller, a sample player whom the local servers always have. Returns the id with which the room
// service checks his name.
static std::string SignInAsTraveller() {
    std::string phone = "traveller";
    phone.resize(32, '0');
    auto request = Http::Post(WWWUtility::Url("Login/renew_PlayerLogin"), {{"emailid", phone}, {"acctype", "Guest"}});
    WaitFor("the traveller's account", [&] { return request->Done(); });
    return JSONNode::Parse(request->Answer().body)["login"]["uuID"].AsText();
}

static void SignIn() {
    WaitToSee("Accept");
    // A comic is shown while the first downloads run.
    if (Node::FindActive("Comic")) {
        SavePicture("comic");
        Tap("Comic");
    }
    SavePicture("terms");
    Tap("m_Login_Toggle");
    Tap("Accept");
    Loop::Run(40);
    SavePicture("title");
    SignInAsGuest();
}

static void MakeFirstCharacter() {
    Tap("/UiRoot/Right");
    Tap("/UiRoot/Custom/Hair/Right");
    Loop::Run(30);
    SavePicture("characters");
    MakeCharacter("Marigold");
}

static void ArriveInVillage() {
    WaitForScene("LoadingScreen");
    Loop::Run(90);
    SavePicture("loading");
    WaitFor("the own character in the village", [] { return bool(Node::FindTagged("Player")); });
    SavePicture("arrival");  // drawing it can take so long that the room service removes this player from the room
    Loop::Run(60);
    Tap("Skip");  // skips all of the guide's first words
    WaitToSee("SkipGuide");
    SavePicture("guide");
    Tap("SkipGuide");
    Tap("YesButton");
    WaitFor("the room", [] { return RoomClient::Game().GetRoom() && Node::FindTagged("Player"); });
}

// Lets another player come into the village. His game draws nothing.
static void BringFriend(RoomClient& friendly) {
    friendly.SetServer(GameSettings::Get("server.rooms"));
    friendly.SetLocalName("Redstart", SignInAsTraveller());
    friendly.Local().props = {{"PlayerLevel", 45}};
    friendly.Connect("0.1");
    WaitFor("the lobby", [&] { return friendly.GetState() == RoomClient::State::Lobby; });
    friendly.make = [](const std::string&) { return Node::Create("unseen"); };
    friendly.JoinOrCreate(RoomClient::Game().GetRoom()->name, {});
    WaitFor("a friend in the village", [&] { return friendly.GetRoom() != nullptr; });
}

// Shows the friend beside the player's character, and lets him say hello.
static void ShowFriend(RoomClient& friendly) {
    Input::Press("Left", 50);
    const Vec3 beside = Node::FindTagged("Player")->Position() + Vec3{4.6f, 0, 0};
    auto character = friendly.Instantiate("PlayerMaleLobby", beside)->Get<NetworkView>();
    const Outfit outfit{.viewID = character->id,
                        .weapon = "Thunder Sword",
                        .shirt = "Thunder Shirt",
                        .shorts = "Orchard Trousers",
                        .gloves = "Orchard Gloves",
                        .boots = "Orchard Boots",
                        .hair = 2};
    friendly.Call(character, "ChangeEquipmentRPC_", RoomTarget::OthersBuffered, {outfit.Text()});
    Loop::Run(60);
    friendly.Call(character, "SendChatBubbleMessage", RoomTarget::Others, {"Hello!"});
}

static void GreetFriend() {
    Tap("movementHUDToggle");
    SavePicture("emotes");
    Tap("emote_greeting");
    Loop::Run(30);
    SavePicture("village");
}

static void LookAtFriend() {
    for (auto& [actor, character] : GameInformation::PlayerGameObjectList) Input::Tap(character->Find("TapFigure"));
    WaitToSee("LobbyPlayerPanel");
    SavePicture("player");
    Tap("InfoButton");
    WaitToSee("EquipmentPanel");
    WaitForAnswers();
    SavePicture("details");
    UIScreenManager::Instance()->AllBack();
}

static void ShowMenu() {
    Tap("showHUDToggle");
    Loop::Run(10);
    SavePicture("menu");
}

bool Demo::Play(const std::string& into) {
    folder = into;
    pictures = 0;
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    picture = folder + "/stuck.png";  // saved if a step is never reached
    return Guard("Playing by itself", [] {
        SignIn();
        MakeFirstCharacter();
        ArriveInVillage();
        RoomClient friendly;  // another player, who is polled in each frame like this one
        const int poll = Loop::On(Loop::Phase::Receive, [&] { friendly.Poll(); });
        BringFriend(friendly);
        ShowFriend(friendly);
        GreetFriend();
        LookAtFriend();
        ShowMenu();
        Loop::Off(poll);
        WinAStage();
    });
}
