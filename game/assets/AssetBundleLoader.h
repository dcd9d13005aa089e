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
    // `name` with or without its ending
    static std::optional<std::string> Text(std::string_view file, std::string_view name);
    // None if the bundle lacks it. Short sounds stay ready for the next time.
    static std::shared_ptr<const AudioClip> Sound(std::string_view file, std::string_view name);
    static std::optional<JSONNode> Json(std::string_view file, std::string_view name);  // a text that holds JSON
    // A picture of a bundle; one of this edition's language ("..._th") wins.
    static engine::Sprite Sprite(std::string_view file, std::string_view name);
    static int GetSpriteAtlasSpriteCount(std::string_view file);  // how many sprites the bundle has
    static void Connect();                                        // makes the engine look for art in the bundles
    static int Count();
    static inline int changes = 0;  // grows when a bundle is added, or all are removed
    static void Clear();
};
