#include "game/core/reports/OutsideServices.h"

#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/ui/SceneView.h"

FIELDS(AdBrix, Component)
FIELDS(Nswitch, SingletonParent)
FIELDS(NaverManager, SingletonParent)
FIELDS(FireBasePush, SingletonParent)
CALLS(NaverManager, OnClickGlinkButton, OnClickEventMenuButton, OnClickScreenShotButton, NaverWindowOff)

// --- Which advert brought the player

void AdBrix::OnFirstFrame() { PhoneService::Attribution().Call("configure", "log=errors count=10 interval=30"); }
void AdBrix::Level15Achieved() { PhoneService::Attribution().Call("level", "15"); }

void Nswitch::CallNswitch() {
    if (isCall) return;
    isCall = true;
    PhoneService::Attribution().Call("conversion", "NSW_CONVERSION");
}

// --- The panel of the players' community

void NaverManager::OnCreated() {
    if (instance) return node->Destroy();  // a new scene has brought a second one
    instance = this;
    node->KeepAcrossScenes();
}

static void OpenPanel(const std::string& page) {
    PhoneService::Community().Call("place widget", "left 60%");
    PhoneService::Community().Call("open", page);
}

void NaverManager::OnClickGlinkButton() {
    if (Scenes::Active() == "Forest" || Scenes::Active() == "CooperativeForest") return;
    OpenPanel("home");
}
void NaverManager::OnClickEventMenuButton(int menuId) { OpenPanel("menu " + std::to_string(menuId)); }
void NaverManager::NaverWindowOff() { Log("the community's panel was closed"); }

Task NaverManager::Share() {
    co_await FrameEnd();
    std::string path = Files::DataFolder() + "/GLShareImage.png";
    SceneView::Capture(path);
    co_await NextFrame();
    PhoneService::Community().Call("write article", path);
}

// --- Push messages

void FireBasePush::OnCreated() {
    node->KeepAcrossScenes();
    auto& push = PhoneService::Push();
    if (!push.Available()) push.Call("repair");
    if (!push.Available()) return;
    push.onMessage = [](const PhoneService::Message& message) {
        auto part = [&](const char* name) { return message.contains(name) ? message.at(name) : ""; };
        PushMessage received{.from = part("from")};
        if (message.contains("title")) received.notification = {part("title"), part("body")};
        OnMessage(received);
    };
}
void FireBasePush::OnDestroyed() { PhoneService::Push().onMessage = {}; }

void FireBasePush::OnMessage(PushMessage& message) {
    if (!message.notification) return;
    auto& [title, body] = *message.notification;
    message.data = {{"title", title}, {"body", body}, {"icon", "App-icon4"}};
    Log(Format("From : {0} Title {1} Body {2}", message.from, title, body));
}
