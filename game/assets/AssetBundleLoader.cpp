#include "game/assets/AssetBundleLoader.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/sound/AudioSource.h"
#include "engine/template/Templates.h"
#include "game/core/records/BuildData.h"

static auto& Loaded() {
    static auto& loaded = *new std::map<std::string, std::shared_ptr<Bundle>, std::less<>>;
    return loaded;
}

static auto& CachedSheets() {
    static auto& sheets = *new std::map<std::string, engine::Sprite>;
    return sheets;
}

void AssetBundleLoader::Add(const std::string& file, std::shared_ptr<Bundle> bundle) {
    for (auto& asset : bundle->assets)
        if (asset.kind == "template")
            Guard("bundle " + file, [&] { Templates::Update(bundle->Read(asset), file + "/" + asset.file); });
    Loaded()[file] = std::move(bundle);
    changes++;
    Sprites::Forget(file);
    std::erase_if(CachedSheets(), [&](auto& sheet) { return sheet.second->bundle == file; });
}
static auto& CachedSounds() {
    static auto& sounds = *new std::map<std::string, std::shared_ptr<const AudioClip>, std::less<>>;
    return sounds;
}
std::shared_ptr<const AudioClip> AssetBundleLoader::Sound(std::string_view file, std::string_view name) {
    constexpr float shortSeconds = 8;
    const Bundle* bundle = Find(file);
    const BundleAsset* asset = bundle ? bundle->Find(name, "audio") : nullptr;
    if (!asset) return nullptr;
    std::string key = std::string(file) + "_" + std::string(name);
    if (auto ready = CachedSounds().find(key); ready != CachedSounds().end()) return ready->second;
    std::shared_ptr<const AudioClip> clip;
    Guard("sound " + key, [&] { clip = AudioClip::Decode(std::string(name), bundle->Read(*asset)); });
    if (clip && clip->Length() < shortSeconds) CachedSounds()[key] = clip;
    return clip;
}

int AssetBundleLoader::Count() { return int(Loaded().size()); }
void AssetBundleLoader::Clear() {
    Loaded().clear();
    changes++;
    CachedSounds().clear();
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
    return Sprites::Find(file, name);
}

int AssetBundleLoader::GetSpriteAtlasSpriteCount(std::string_view file) {
    const Bundle* bundle = Find(file);
    return bundle ? int(bundle->All("sprite").size()) : 0;
}

constexpr const char* anyBundle = "";
// Returns the asset and the first loaded bundle that has it, or two nulls.
static std::pair<std::shared_ptr<Bundle>, const BundleAsset*> Search(std::string_view file, std::string_view name,
                                                                     std::string_view kind) {
    for (auto& [key, bundle] : Loaded())
        if (file.empty() || key == file)
            if (auto* asset = bundle->Find(name, kind)) return {bundle, asset};
    return {nullptr, nullptr};
}

// Returns the suffix in the names of art that was made for this edition only, such as "th"; "" for most editions.
static std::string EditionSuffix() {
    using Locate = BuildData::LocateType;
    static const std::map<Locate, std::string> editions{
        {Locate::Thailand, "th"}, {Locate::Taiwan, "cn"}, {Locate::Vietnam, "vt"}, {Locate::Vietnam2, "vt"}};
    auto edition = editions.find(BuildData::Instance().locate);
    return edition == editions.end() ? "" : edition->second;
}

// Returns a whole picture file as one sprite. It is decoded once, however many sprites are parts of it.
static engine::Sprite Sheet(std::shared_ptr<Bundle> bundle, const std::string& file) {
    std::string key = bundle->name + "/" + file;
    if (auto known = CachedSheets().find(key); known != CachedSheets().end()) return known->second;
    auto info = std::make_unique<SpriteInfo>();
    info->size = Picture::Size(bundle->Read(file));
    info->bundle = bundle->name;
    info->name = "sheet " + key;
    info->draw = [bundle, file] { return Picture::Decode(bundle->Read(file)); };
    return CachedSheets()[key] = Sprites::Make(std::move(info));
}

static std::unique_ptr<SpriteInfo> FindSpriteInfo(std::string_view file, std::string_view name) {
    auto [bundle, asset] = Search(file, name, "sprite");
    if (!asset) return nullptr;
    auto number = [&](const char* list, int place) { return asset->details[list][place].AsFloat(); };
    auto info = std::make_unique<SpriteInfo>();
    info->border = {number("border", 0), number("border", 1), number("border", 2), number("border", 3)};
    info->sheet = Sheet(bundle, asset->file).operator->();
    Vec2 whole = info->sheet->size;
    Box rect{0, 0, whole.x, whole.y};
    const bool isPart = asset->details["rect"].Count() == 4;
    if (isPart) {
        const float x = number("rect", 0), y = number("rect", 1);
        rect = {x, y, x + number("rect", 2), y + number("rect", 3)};
        const bool isInside = x >= 0 && y >= 0 && rect.right <= whole.x && rect.top <= whole.y;
        if (!isInside || rect.Width() < 1 || rect.Height() < 1) Fail("a part lies outside its picture");
    }
    info->size = {rect.Width(), rect.Height()};
    info->part = {rect.left / whole.x, rect.top / whole.y, rect.right / whole.x, rect.bottom / whole.y};
    return info;
}

static std::pair<std::shared_ptr<Bundle>, const BundleAsset*> SearchSkeleton(std::string_view name) {
    const std::string edition = EditionSuffix();
    if (!edition.empty()) {
        auto ofEdition = Search(edition + "skeletonbundle", std::string(name) + "_" + edition, "skeleton");
        if (ofEdition.second) return ofEdition;
    }
    return Search(anyBundle, name, "skeleton");
}

// Looks first for the picture of the player's edition of the game.
static std::unique_ptr<SpriteInfo> FindSprite(std::string_view file, std::string_view name) {
    const std::string edition = EditionSuffix();
    if (edition.empty()) return FindSpriteInfo(file, name);
    const bool isOfEvent = file == (edition == "vt" ? "vtevent" : "event");
    const std::string ownBundle = edition + (isOfEvent ? "event" : "sourcebundle");
    auto ofEdition = FindSpriteInfo(ownBundle, std::string(name) + "_" + edition);
    return ofEdition ? std::move(ofEdition) : FindSpriteInfo(file, name);
}
static std::shared_ptr<const AudioClip> FindSound(std::string_view name) {
    auto [bundle, asset] = Search(anyBundle, name, "audio");
    return asset ? AudioClip::Decode(std::string(name), bundle->Read(*asset)) : nullptr;
}
static std::shared_ptr<const SkeletonData> FindSkeleton(std::string_view name) {
    auto [bundle, asset] = SearchSkeleton(name);
    if (!asset) return nullptr;
    auto findPicture = [&bundle = *bundle](const std::string& region) {
        const bool isInSameBundle = bundle.Find(region, "sprite");
        return Sprites::Find(isInSameBundle ? bundle.name : "", region);
    };
    auto data = SkeletonData::Parse(bundle->Read(*asset), findPicture);
    data->name = name;
    return data;
}

void AssetBundleLoader::Connect() {
    Sprites::SetSource(FindSprite);
    Sounds::SetSource(FindSound);
    Skeletons::SetSource(FindSkeleton);
}
