// A bundle of content: one ZIP file with the index bundle.json, read without unpacking it first.
//
// bundle.json: {"name": ..., "assets": [{"name": ..., "kind": "sprite", "file": "a.png", "border": [8,8,8,8]},
//   {"name": ..., "kind": "texture", "file": "sheet.png", "sprites": [{"name": ..., "rect":
//   [left,top,width,height]}]}]}
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/Task.h"
#include "engine/data/Json.h"

namespace engine {

struct HttpAnswer;

struct BundleAsset {
    std::string name, kind, file;
    JSONNode details;                // the whole entry of the index
    std::vector<BundleAsset> parts;  // for a texture: the entries of its "sprites"
};

class Bundle {
public:
    // Throws if the file cannot be read or is damaged. The message names the file and what is wrong.
    static std::shared_ptr<Bundle> Open(const std::string& path);
    // Reads a bundle that stays in memory. Error messages call it `name`.
    static std::shared_ptr<Bundle> FromBytes(std::string bytes, const std::string& name);
    ~Bundle();

    std::string name;
    std::vector<BundleAsset> assets;  // in the order of the index
    // Finds an asset by its name, or by its file's name with or without extension. Returns null if it is missing or of
    // another kind. The parts of a texture are sprites, too. If the texture's own name is asked for as a sprite, its
    // first part is returned.
    const BundleAsset* Find(std::string_view name, std::string_view kind) const;
    std::vector<const BundleAsset*> All(std::string_view kind) const;
    std::string Read(const BundleAsset& asset) const { return Read(asset.file); }
    std::string Read(const std::string& file) const;  // throws if the file is missing or damaged

private:
    friend class BundleCache;
    Bundle() = default;
    static std::shared_ptr<Bundle> FromContent(const std::string& path, std::shared_ptr<void> content,
                                               std::size_t size);
    void ReadIndex();
    void CheckTextFiles() const;
    void Enter(const std::string& name, const BundleAsset& asset) { places.emplace(asset.kind + ' ' + name, &asset); }
    std::string path;
    std::shared_ptr<void> content;  // the bytes of the ZIP file
    void* zip = nullptr;
    bool isCachedFile = false;
    std::unordered_map<std::string, const BundleAsset*> places;
};

// A bundle that is being loaded from the cache or, if it is not there, from the server. It is cached even if nobody
// keeps the request.
struct BundleRequest {
    bool done = false, networkError = false, stalled = false;
    float progress = 0;
    std::string error;
    std::shared_ptr<Bundle> bundle;
};

// In a task: co_await request;
inline Until operator co_await(std::shared_ptr<BundleRequest> request) {
    return Until([request] { return request->done; });
}

// Keeps downloaded bundles on this phone, by the last part of their address and by version.
class BundleCache {
public:
    // Gives up after two minutes without a byte, or after `firstByteSeconds` (if not 0) without the first one. A bundle
    // that is being downloaded already is not asked for again.
    static std::shared_ptr<BundleRequest> Load(const std::string& url, int version, double firstByteSeconds = 0);
    static void Wait(int milliseconds);  // handles the downloads now; waits at most so long for new data
    static bool Has(const std::string& url, int version);
    static std::vector<int> CachedVersions(const std::string& url);  // ascending
    // Deletes all other versions of these bundles.
    static void ClearOtherVersions(const std::vector<std::pair<std::string, int>>& wanted);
    static void Clear(const std::string& url, int version);
    static void ClearAll();

private:
    static void Open(BundleRequest& request, const std::string& path);
    static void FinishDownload(BundleRequest& request, const HttpAnswer& answer, const std::string& path);
    static void PollDownloads();
};

}  // namespace engine
