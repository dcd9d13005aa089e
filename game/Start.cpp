#include "game/Start.h"

#include <filesystem>

#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/draw/ArtRules.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/template/Templates.h"
#include "engine/text/Fonts.h"
#include "engine/ui/Input.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/core/Game.h"
#include "game/core/Settings.h"
#include "game/core/text/Localization.h"

// Other players' games choose what is made here. So it must be an object that players share: a panel could end the
// game.
static Ref<Node> CopySharedTemplate(const std::string& name) {
    Ref<Node> made = CopyTemplate(name);
    if (!made) made = CopyTemplate(EnemySpawn_Base::FindPattern(name));
    if (!made || made->GetInChildren<NetworkView>(true)) return made;
    made->Destroy();
    return {};
}

void GameStart::Prepare() {
    Templates::ReadFolder(Files::ContentFolder() + "/ui");
    std::string game = Files::ContentFolder() + "/../game";
    if (std::filesystem::is_directory(game)) Templates::ReadFolder(game);
    Scenes::SetBuilder(Templates::BuildScene);
    RoomClient::Game().make = CopySharedTemplate;
    Scenes::OnLoaded([](const std::string&) {
        for (auto& root : Scenes::Roots())
            if (!root->IsKeptAcrossScenes()) Localization::Translate(*root.Get());
    });
    Input::Start();
    // Read now, so that the first frame does not wait for them: the art's rules, and the fonts of nearly all texts.
    ArtRules::FindCreatureLook("");
    Fonts::Find("", false);
    Fonts::Find("", true);
    Fonts::Find("NotoSansCJKkr-Black", true);
}

void GameStart::UseServers(const std::string& addressFile) {
    auto text = Files::Read(addressFile);
    if (!text) return LogError("Can't find the local servers. Start the game with ./play.");
    std::map<std::string, std::string> addresses;
    for (auto& line : Split(*text, '\n'))
        if (auto words = Split(line, ' '); words.Count() == 2) addresses[words[0]] = words[1];
    UseServers(addresses["web"], addresses["rooms"]);
}

void GameStart::UseServers(const std::string& webAddress, const std::string& roomAddress) {
    for (const char* name : {"server.game", "server.content"}) GameSettings::Set(name, "http://" + webAddress);
    for (const char* name : {"server.events", "server.events.thailand"}) GameSettings::Set(name, webAddress);
    GameSettings::Set("server.rooms", roomAddress);
}
