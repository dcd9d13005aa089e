// The bundles that are loaded, and what is in them. The engine's sprites, figures and sounds are looked up here first.
#pragma once
#include "engine/data/Bundle.h"
#include "engine/draw/Sprite.h"
#include "game/core/Game.h"

namespace engine {
class AudioClip;
}

class AssetBundleLoader {
public:
    static void Add(const std::string& file, std::shared_ptr<Bundle> bundle);  // also registers its templates
    static const Bundle* Find(std::string_view file);
    // Returns a text file of the bundle; no value if the bundle lacks it. `name` may be given with or without the file
    // extension.
    static std::optional<std::string> Text(std::string_view file, std::string_view name);
    // Returns null if the bundle lacks the sound. Short sounds are kept in memory for the next call.
    static std::shared_ptr<const AudioClip> Sound(std::string_view file, std::string_view name);
    // Returns a text file of the bundle, read as JSON; no value if the bundle lacks it.
    static std::optional<JSONNode> Json(std::string_view file, std::string_view name);
    // Returns a picture of the bundle, or the one that was made for this edition's language ("..._th") if there is one.
    static engine::Sprite Sprite(std::string_view file, std::string_view name);
    static int GetSpriteAtlasSpriteCount(std::string_view file);  // how many sprites the bundle has
    static void Connect();                                        // makes the engine look for art in the bundles
    static int Count();
    static inline int changes = 0;  // grows when a bundle is added, or all are removed
    static void Clear();
};
