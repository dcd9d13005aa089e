#include "game/assets/AssetBundleLoader.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/sound/AudioSource.h"
#include "engine/template/Templates.h"
#include "game/core/records/BuildData.h"

static auto& Loaded() {
    static auto& loaded = *new std::map<std::string, std::shared_ptr<Bundle>, std::less<>>;
    return loaded;
}

void AssetBundleLoader::Add(const std::string& file, std::shared_ptr<Bundle> bundle) {
    for (auto& asset : bundle->assets)
        if (asset.kind == "template")
            Guard("bundle " + file, [&] { Templates::Update(bundle->Read(asset), file + "/" + asset.file); });
    Loaded()[file] = std::move(bundle);
    Sprites::Forget(file);
}
static auto& ReadySounds() {
    static auto& sounds = *new std::map<std::string, std::shared_ptr<const AudioClip>, std::less<>>;
    return sounds;
}
std::shared_ptr<const AudioClip> AssetBundleLoader::Sound(std::string_view file, std::string_view name) {
    constexpr float shortSeconds = 8;
    const Bundle* bundle = Find(file);
    const BundleAsset* asset = bundle ? bundle->Find(name, "audio") : nullptr;
    if (!asset) return nullptr;
    std::string key = std::string(file) + "_" + std::string(name);
    if (auto ready = ReadySounds().find(key); ready != ReadySounds().end()) return ready->second;
    std::shared_ptr<const AudioClip> clip;
    Guard("sound " + key, [&] { clip = AudioClip::Decode(std::string(name), bundle->Read(*asset)); });
    if (clip && clip->Length() < shortSeconds) ReadySounds()[key] = clip;
    return clip;
}

int AssetBundleLoader::Count() { return int(Loaded().size()); }
void AssetBundleLoader::Clear() {
    Loaded().clear();
    ReadySounds().clear();
}

const Bundle* AssetBundleLoader::Find(std::string_view file) {
    auto found = Loaded().find(file);
    return found == Loaded().end() ? nullptr : found->second.get();
}

std::optional<std::string> AssetBundleLoader::Text(std::string_view file, std::string_view name) {
    const Bundle* bundle = Find(file);
    const BundleAsset* asset = bundle ? bundle->Find(name, "text") : nullptr;
    return asset ? std::optional(bundle->Read(*asset)) : std::nullopt;
}

std::optional<JSONNode> AssetBundleLoader::Json(std::string_view file, std::string_view name) {
    auto text = Text(file, name);
    return text ? std::optional(JSONNode::Parse(*text)) : std::nullopt;
}

engine::Sprite AssetBundleLoader::Sprite(std::string_view file, std::string_view name) {
    using Locate = BuildData::LocateType;
    static const std::map<Locate, std::string> editions{
        {Locate::Thailand, "th"}, {Locate::Taiwan, "cn"}, {Locate::Vietnam, "vt"}, {Locate::Vietnam2, "vt"}};
    if (auto edition = editions.find(BuildData::Instance().locate); edition != editions.end()) {
        bool ofEvent = file == "event";
        if (engine::Sprite own = Sprites::Find(edition->second + (ofEvent ? "event" : "sourcebundle"),
                                               std::string(name) + "_" + edition->second))
            return own;
    }
    return Sprites::Find(file, name);
}

// The first bundle that holds it; the named one, if one is named.
static std::pair<std::shared_ptr<Bundle>, const BundleAsset*> Search(std::string_view file, std::string_view name,
                                                                     std::string_view kind) {
    for (auto& [key, bundle] : Loaded())
        if (file.empty() || key == file)
            if (auto* asset = bundle->Find(name, kind)) return {bundle, asset};
    return {nullptr, nullptr};
}

void AssetBundleLoader::Connect() {
    Sprites::SetSource([](std::string_view file, std::string_view name) -> std::unique_ptr<SpriteInfo> {
        auto [bundle, asset] = Search(file, name, "sprite");
        if (!asset) return nullptr;
        const JSONNode& details = asset->details;
        auto picture = std::make_shared<Picture>(Picture::Decode(bundle->Read(*asset)));
        if (JSONNode rect = details["rect"]; rect.Count() == 4)
            *picture = picture->Part(rect[0].AsInt(), rect[1].AsInt(), rect[2].AsInt(), rect[3].AsInt());
        auto info = std::make_unique<SpriteInfo>();
        info->size = {float(picture->width), float(picture->height)};
        info->border = {details["border"][0].AsFloat(), details["border"][1].AsFloat(), details["border"][2].AsFloat(),
                        details["border"][3].AsFloat()};
        info->draw = [picture] { return *picture; };
        return info;
    });
    Sounds::SetSource([](std::string_view name) -> std::shared_ptr<const AudioClip> {
        auto [bundle, asset] = Search("", name, "audio");
        return asset ? AudioClip::Decode(std::string(name), bundle->Read(*asset)) : nullptr;
    });
    Skeletons::SetSource([](std::string_view name) -> std::shared_ptr<const SkeletonData> {
        auto [bundle, asset] = Search("", name, "skeleton");
        if (!asset) return nullptr;
        std::string file = bundle->name;
        auto data = SkeletonData::Parse(bundle->Read(*asset), [&](const std::string& region) {
            return Sprites::Find(bundle->Find(region, "sprite") ? file : "", region);
        });
        data->name = name;
        return data;
    });
}
