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

// Wins the first stage by auto play, up to its reward.
static void WinAStage() {
    Tap("Adventure");
    WaitToSee("Stage0");
    SavePicture("worldmap");
    Tap("Stage0");
    Tap("startObject");
    WaitForScene("Forest");
    WaitToSee("autoPlayOnButton");
    Tap("autoPlayOnButton");
    Loop::Run(150);
    SavePicture("fight");
    auto fallen = [] { return bool(Node::FindActive("Revive")); };
    auto won = [] { return bool(Node::FindActive("buttonContainer")); };
    WaitFor("the first monsters' end", [&] { return GameInformation::monsterNeedTokill < 4 || fallen(); });
    SavePicture("fight");
    WaitFor("the clear", [&] { return Node::FindActive("clearTimeValue") || fallen(); });
    if (fallen()) Fail("The character fell in the first stage.");
    Loop::Run(60);
    SavePicture("clear");
    WaitFor("the reward", won);
    SavePicture("reward");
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

bool Demo::Play(const std::string& into) {
    folder = into;
    pictures = 0;
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    picture = folder + "/stuck.png";
    return Guard("Playing by itself", [] {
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
        Tap("/UiRoot/Right");
        Tap("/UiRoot/Custom/Hair/Right");
        Loop::Run(30);
        SavePicture("characters");
        MakeCharacter("Marigold");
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
        RoomClient friendly;  // another player joins
        friendly.SetServer(GameSettings::Get("server.rooms"));
        friendly.SetLocalName("Redstart", SignInAsTraveller());
        friendly.Local().props = {{"PlayerLevel", 45}};
        friendly.Connect("0.1");
        int poll = Loop::On(Loop::Phase::Receive, [&] { friendly.Poll(); });
        WaitFor("the lobby", [&] { return friendly.GetState() == RoomClient::State::Lobby; });
        // the other player's game draws nothing
        friendly.make = [](const std::string&) { return Node::Create("unseen"); };
        friendly.JoinOrCreate(RoomClient::Game().GetRoom()->name, {});
        WaitFor("a friend in the village", [&] { return friendly.GetRoom() != nullptr; });
        Input::Press("Left", 50);
        Vec3 beside = Node::FindTagged("Player")->Position() + Vec3{4.6f, 0, 0};
        Ref<Node> friendSelf = friendly.Instantiate("PlayerMaleLobby", beside);
        Outfit outfit{.viewID = friendSelf->Get<NetworkView>()->id,
                      .weapon = "Thunder Sword",
                      .shirt = "Thunder Shirt",
                      .shorts = "Orchard Trousers",
                      .gloves = "Orchard Gloves",
                      .boots = "Orchard Boots",
                      .hair = 2};
        friendly.Call(friendSelf->Get<NetworkView>(), "ChangeEquipmentRPC_", RoomTarget::OthersBuffered,
                      {outfit.Text()});
        Loop::Run(60);
        friendly.Call(friendSelf->Get<NetworkView>(), "SendChatBubbleMessage", RoomTarget::Others, {"Hello!"});
        Tap("movementHUDToggle");
        SavePicture("emotes");
        Tap("emote_greeting");
        Loop::Run(30);
        SavePicture("village");
        for (auto& [actor, character] : GameInformation::PlayerGameObjectList) Input::Tap(character->Find("TapFigure"));
        WaitToSee("LobbyPlayerPanel");
        SavePicture("player");
        Tap("InfoButton");
        WaitToSee("EquipmentPanel");
        WaitForAnswers();
        SavePicture("details");
        UIScreenManager::Instance()->AllBack();
        Tap("showHUDToggle");
        Loop::Run(10);
        SavePicture("menu");
        Loop::Off(poll);
        WinAStage();
    });
}
