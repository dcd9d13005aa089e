// Packed content: one ZIP file with an index, read in place. Data only.
//
// bundle.json: {"name": ..., "assets": [{"name": ..., "kind": "sprite", "file": "a.png", ...}, ...]}
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/Json.h"

namespace engine {

struct BundleAsset {
    std::string name, kind, file;
    JSONNode details;  // the whole entry of the index
};

class Bundle {
public:
    static std::shared_ptr<Bundle> Open(const std::string& path);  // fails, naming the file and what is wrong
    ~Bundle();

    std::string name;
    std::vector<BundleAsset> assets;                                              // in the order of the index
    const BundleAsset* Find(std::string_view name, std::string_view kind) const;  // none if missing or of another kind
    std::string Read(const BundleAsset& asset) const { return Read(asset.file); }
    std::string Read(const std::string& file) const;  // checked; fails if it is damaged

private:
    Bundle() = default;
    std::string path;
    void* zip = nullptr;
};

// A bundle on its way: from the cache, else from the server. Goes on when the handle is dropped.
struct BundleRequest {
    bool done = false, networkError = false;
    float progress = 0;
    std::string error;
    std::shared_ptr<Bundle> bundle;
};

// Bundles on this phone, by the last part of their address and by version.
class BundleCache {
public:
    static std::shared_ptr<BundleRequest> Load(const std::string& url, int version, double stallSeconds = 120);
    static bool Has(const std::string& url, int version);
    static std::vector<int> Versions(const std::string& url);  // ascending
    static void Clear(const std::string& url, int version);
    static void ClearAll();
};

}  // namespace engine
