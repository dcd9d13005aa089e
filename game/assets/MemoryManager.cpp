#include "game/assets/MemoryManager.h"

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/core/UnusedAssets.h"
#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/BuildData.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(MemoryManager, Component, box, title, body, countdown)

static void OnSceneLoaded(const std::string& scene) {
    const bool isWithoutRoom = scene == "LoadingScreen" || scene == "Intro" || scene == "CharacterSelect";
    RoomClient::Game().HoldMessages(isWithoutRoom);
    MemoryManager::Instance()->UnloadUnusedAssets();
    // `UnloadUnusedAssets` does nothing if it has run shortly before. The last scene's art is too large for that.
    if (isWithoutRoom) FreeUnusedAssets();
}
static void OnServersClose(const JSONNode& about) {
    const JSONNode state = about["serverState"];  // says which servers close
    const bool areOurs = !state.IsMissing() && state.AsInt() == BuildData::Instance().serverState;
    if (areOurs) MemoryManager::Instance()->ServerCheck();
}

void MemoryManager::OnCreated() {
    if (instance) return;
    instance = this;
    // Messages from the room service that arrive between two scenes wait for the next scene.
    Scenes::OnUnloaded([](const std::string&) { RoomClient::Game().HoldMessages(true); }, this);
    Scenes::OnLoaded(OnSceneLoaded, this);
    EventClient::Game().On("SERVERCHECK", OnServersClose, this);
}

void MemoryManager::OnFrame() {
    constexpr float every = 600;  // seconds
    secondsUntilAssetUnload -= Time::delta;
    if (secondsUntilAssetUnload > 0) return;
    secondsUntilAssetUnload = every;
    UnloadUnusedAssets();
}

void MemoryManager::UnloadUnusedAssets() {
    if (!unloading) StartTask(Unload());
}
Task MemoryManager::Unload() {
    unloading = true;
    co_await FreeUnusedAssets();
    co_await RealSeconds(10);
    unloading = false;
}

void MemoryManager::MemoryOver() {
    Log(Format("Now Memory : Graphics : {0}, System : {1}", Device::GraphicsMemoryMegabytes(),
               Device::MemoryMegabytes()));
    UnloadUnusedAssets();
    if (UIScreenManager::isInstance()) UIScreenManager::Instance()->AllBack();
}

void MemoryManager::OnPause(bool paused) {
    const double now = Time::RealSecondsSinceStart();
    if (!paused && newPauseTime > 0) totalPauseTime += now - newPauseTime;
    newPauseTime = paused ? now : 0;
}

void MemoryManager::Out() {
    int minutes = ToInt((Time::RealSecondsSinceStart() - totalPauseTime) / 60);
    FirebaseAnalyticsManager::PlayTime(minutes);
    Loop::Quit();
}

bool MemoryManager::CheckDualLoginPeriodically(Component& taskOwner) {
    static double lastAskedAt = 0;
    constexpr double secondsBetweenChecks = 30;
    if (isDualLogin) {
        const bool hasBeenTold = std::exchange(isDuplicateAccount, true);
        if (hasBeenTold) return true;
        DynamicErrorScreen::Say("Duplicate login detected. \n Please restart again.", Loop::Quit);
        instance->StartTask([]() -> Task {  // this object runs the task, as it outlives scenes
            co_await RealSeconds(3);
            Loop::Quit();
        }());
        return true;
    }
    const double sinceLast = std::abs(Time::RealSecondsSinceStart() - lastAskedAt);  // the clock may be set back
    if (sinceLast > secondsBetweenChecks) {
        lastAskedAt = Time::RealSecondsSinceStart();
        taskOwner.StartTask(CheckDualLogin());
    }
    return false;
}

void MemoryManager::ServerCheck() {
    if (box->IsActiveIgnoringParents()) return;
    title->text = Localization::Localize("Notice");
    body->text = Localization::Localize("ErrorCode-5");
    box->SetActive(true);
    StartTask(CountDown());
}
Task MemoryManager::CountDown() {
    for (int seconds = 10; seconds >= 0; seconds--) {
        countdown->text = Format(Localization::Localize("Ends the game after {0} seconds."), seconds);
        co_await RealSeconds(1);
    }
    Out();
}

Task MemoryManager::CheckDualLogin() {
    if (emailID.empty() || EmailAdress.empty()) co_return;
    co_await WWWUtility::Post("Login/renew_CheckDualLogin",
                              {{"uuid", userUniqueID},
                               {"chargen", std::to_string(CharacterPlayer)},
                               {"emailid", emailID},
                               {"loginCount", std::to_string(loginCount)},
                               {"emailaddress", EmailAdress}},
                              [sentCount = loginCount](const std::string& text) {
                                  JSONNode answer;
                                  const int code = JSON::Parse(text, "CheckDualLogin", answer);
                                  const bool hasSignedInSince = sentCount != loginCount;  // this game itself
                                  const bool isRefused = answer.HasKey("retCode") && code < 1;
                                  if (isRefused && !hasSignedInSince) isDualLogin = true;
                              });
}
