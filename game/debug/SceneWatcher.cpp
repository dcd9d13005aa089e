#include "game/debug/SceneWatcher.h"

#include "engine/core/Scenes.h"
#include "game/debug/DebugLogHandler.h"

FIELDS(Resolutioner, Component)

void Resolutioner::SetObj() {
    auto watcher = Node::Create("Resolutioner");
    watcher->KeepAcrossScenes();
    watcher->Add<Resolutioner>();
}

void Resolutioner::OnFrame() {
    const std::string& current = Scenes::Active();
    if (current.empty() || current == gameSceneName_previous) return;
    DebugLogHandler::Log(gameSceneName_previous + " 씬에서 " + current + " 으로 씬 변경");
    gameSceneName_previous = current;
}
