#include "game/core/reports/PlayerLocation.h"

#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

FIELDS(PlayerLocation, Component)

static void TellScene() {
    JsonValue about;
    about["scene"] = Scenes::Active();
    about["name"] = FinalUsername;
    EventClient::Game().Emit("scene", about.Text());
}

Ref<PlayerLocation> PlayerLocation::Instance() {
    if (!instance) {
        instance = Node::Create("(Instance) PlayerLocation")->Add<PlayerLocation>();
        Scenes::OnLoaded([](const std::string& scene) { instance->OnSceneLoaded(scene); }, instance);
        // Called on each new connection: the server does not know the scene then.
        auto again = [](const JSONNode&) {
            if (instance->m_alreadyRun) TellScene();
        };
        EventClient::Game().On("YOUR_NAME", again, instance);
    }
    return instance;
}

void PlayerLocation::Init() {
    if (!m_alreadyRun && TutorialDone()) StartTask(CheckTimeToSend());
}

void PlayerLocation::OnDisabled() {
    StopAllTasks();
    m_alreadyRun = false;
}

std::string PlayerLocation::Where() {
    constexpr int stagesPerMap = GameManager::MAX_STAGE;
    const std::string& scene = Scenes::Active();
    if (scene == "Mine") return isInJungle && isInJungle() ? "Jungle" : scene;
    if (scene == "Lobby") return "Lobby " + HubRoomName();
    if (scene != "Forest") return scene;
    switch (forestType) {
        case ForestType::FOREST:
            return Format("stage {0}-{1}", StageAvailable / stagesPerMap + 1, StageAvailable % stagesPerMap + 1);
        case ForestType::CHAOSGATE:
            return "Chaos";
        case ForestType::DAILYDUNGEON:
            return "Daily";
        case ForestType::TEMPLE:
            return "Temple";
        case ForestType::EQUIPMENT:
            return "Equipment Dungeon";
        case ForestType::DESPAIRTOWER:
            return "Despair Top";
        case ForestType::OCCUPATION:
            return "Occupation";
        default:
            return scene;
    }
}

Task PlayerLocation::SendLocation() {
    if (userUniqueID.empty()) co_return;  // nobody is signed in
    co_await WWWUtility::Post("Check/OnlinePlayTime_Check", {{"uuid", userUniqueID}, {"location", Where()}},
                              [](const std::string& answer) {
                                  JSONNode node;
                                  if (JSON::Parse(answer, "OnlinePlayTime_Check", node) < 0)
                                      LogError("Error SendingLocation");
                              });
    co_await NextFrame();
}

Task PlayerLocation::CheckTimeToSend() {
    m_alreadyRun = true;
    while (true) {
        if (TutorialDone()) co_await SendLocation();
        co_await Seconds(60);
    }
}

void PlayerLocation::OnSceneLoaded(const std::string& scene) {
    if (!m_alreadyRun || scene == "LoadingScreen" || scene == "Intro") return;
    StartTask(SendLocation());
    if (EventClient::Game().IsOpen()) TellScene();
}
