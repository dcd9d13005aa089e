#include "game/debug/TestConsoleField.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"

FIELDS(TestConsoleField, SingletonParent)

void TestConsoleField::OnCreated() {
    MonoSingleton::OnCreated();
    node->KeepAcrossScenes();
    node->SetRect({});
    node->SetSize({1280, 720});
    auto canvas = node->Add<Canvas>();
    canvas->layer = SortingLayer::UI;
    canvas->order = 100;
    testText = node->Add<Text>();
    testText->size = 25;
}

void TestConsoleField::AddText(const std::string& key, const std::string& value) {
    for (auto& line : lines)
        if (line.first == key) return void(line.second = value);
    lines.Add({key, value});
}

void TestConsoleField::OnFrame() {
    if (Input::Pressed("E")) isView = !isView;
    auto* room = RoomClient::Game().GetRoom();
    auto* master = room ? RoomClient::Game().Master() : nullptr;
    AddText("포톤방 이름", room ? room->name : "null");
    AddText("마스터 클라이언트", master ? master->name : "null");
    AddText("최대인원", std::to_string(room ? room->limit : 0));
    testText->text.clear();
    for (auto& [key, value] : lines)
        if (isView) testText->text += key + " : " + value + "\n";
}
