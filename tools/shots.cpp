// Draws panels and scenes to PNG files:  shots DIR [NAME...]
#include <filesystem>
#include <iostream>

#include "engine/core/Loop.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/SceneView.h"
#include "game/Start.h"
#include "game/core/Game.h"

static void Shoot(const std::string& name, bool scene, const std::string& folder) {
    if (scene) {
        Scenes::SetSource(Templates::BuildScene);
        Scenes::Load(name);
        Loop::Run(1);
        SceneView::Capture(folder + "/" + name + ".png");
        Loop::Run(29);
        if (Scenes::Active() != name) return;  // without an account some lead back to the title
    } else {
        Scenes::SetSource({});
        Scenes::Load("");
        Loop::Run(1);
        Ref<Node> root = Node::Create("UiRoot");
        root->SetRect({.sizeDelta = {1280, 720}});
        root->Add<Raycaster>();
        // Something behind popups, so that their edges show.
        auto back = root->Add<Image>();
        back->color = Color::Hex(0x3E7A84);
        Templates::Find(name)->Copy(root)->name = name;
        Loop::Run(30);
    }
    SceneView::Capture(folder + "/" + name + ".png");
}

int main(int count, char** words) {
    if (count < 2) return std::cerr << "Call it as tools/shots DIR [NAME...]\n", 2;
    std::string folder = words[1];
    std::filesystem::create_directories(folder);
    GameStart::Prepare();
    std::vector<std::string> wanted(words + 2, words + count);
    int shots = 0;
    for (const char* kind : {"panel", "scene"})
        for (auto& name : Templates::Names(kind))
            if (wanted.empty() || std::find(wanted.begin(), wanted.end(), name) != wanted.end())
                Shoot(name, kind == std::string("scene"), folder), shots++;
    std::cout << shots << " pictures are in " << folder << "\n";
}
