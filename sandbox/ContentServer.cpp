#include "sandbox/ContentServer.h"

#include <cstdlib>
#include <filesystem>

#include "engine/core/Base.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"

namespace sandbox {

using namespace engine;
namespace fs = std::filesystem;

// Returns whether a file that goes into the bundles was added, removed or changed since `then`. A removed file is
// noticed by the time of its folder.
static bool HasNewerFiles(const fs::path& root, fs::file_time_type then) {
    if (fs::last_write_time(root / "tools" / "pack") >= then) return true;
    for (const char* source : {"content/bundles", "sandbox/tables", "game"}) {
        if (fs::last_write_time(root / source) >= then) return true;
        for (auto& entry : fs::recursive_directory_iterator(root / source)) {
            // of the files in "game", only the panels go into the bundles
            bool isCode = source == std::string("game") && !entry.is_directory() && entry.path().extension() != ".ui";
            if (!isCode && entry.last_write_time() >= then) return true;
        }
    }
    return false;
}

ContentServer::ContentServer(std::string of)
    : root(of.empty() ? fs::path(Files::ContentFolder()).parent_path().string() : std::move(of)),
      folder(root + "/build/bundles") {
    Pack();
}

void ContentServer::Pack() {
    std::error_code missing;
    auto packed = fs::last_write_time(folder + "/versions.json", missing);
    if (missing || HasNewerFiles(root, packed)) {
        // No text from a request gets into this command.
        std::string command = "python3 '" + root + "/tools/pack' --all '" + folder + "'";
        if (std::system(command.c_str()) != 0) Fail("Couldn't pack the game's content. See above for the reason.");
    }
    auto text = Files::Read(folder + "/versions.json");
    if (!text) return;
    JSONNode all = JSONNode::Parse(*text);  // like {"jsonbundle": 3}
    for (int i = 0; i < all.Count(); i++) versions[std::string(all.Key(i))] = all[i].AsInt();
}

int ContentServer::Version(const std::string& bundle) const {
    auto found = versions.find(bundle);
    return found == versions.end() ? 1 : found->second;
}

std::int64_t ContentServer::Size(const std::string& bundle) const {
    return versions.count(bundle) ? std::int64_t(fs::file_size(folder + "/" + bundle)) : 0;
}

WebAnswer ContentServer::Answer(const WebRequest& request) {
    constexpr std::string_view start = "/Divevuv/NewVer3/";
    std::string name = request.path.starts_with(start) ? request.path.substr(start.size()) : "";
    // A bundle that has no content is answered with the empty bundle, which games accept.
    auto bytes = Files::Read(folder + "/" + (versions.count(name) ? name : "empty"));
    if (name.empty() || !bytes) return {404, "text/plain", "There is no such bundle."};
    return {200, "application/octet-stream", std::move(*bytes)};
}

}  // namespace sandbox
