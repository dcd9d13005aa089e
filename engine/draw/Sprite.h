// Named pictures. Code knows potions, skills and buttons by these names, so a sprite always keeps the one asked for.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/core/ClassInfo.h"
#include "engine/draw/Picture.h"

namespace engine {

struct SpriteInfo {
    std::string bundle, name;
    Vec2 size;                          // natural, in units
    Vec2 pivot{.5f, .5f};               // fraction from the lower left
    Box border;                         // widths that do not stretch: left, bottom, right, top
    std::function<Picture()> draw;      // called when it is first seen
    bool aside = false;                 // takes long and asks nobody: it is drawn beside the game
    const SpriteInfo* sheet = nullptr;  // or another one, of which it shows a part
    Box part{0, 1, 1, 0};               // of the sheet, as fractions from its upper left

    // Where it lies once seen: the page, and the texture coordinates of its edges.
    mutable int page = -1;
    mutable Box uv;
};

// A handle: none, or one sprite for the whole run.
class Sprite {
public:
    Sprite() = default;
    Sprite(const SpriteInfo* info) : info(info) {}
    explicit operator bool() const { return info; }
    const SpriteInfo* operator->() const {  // fails on none
        if (!info) FailEmptySprite();
        return info;
    }
    const std::string& Name() const;  // empty for none
    bool operator==(const Sprite&) const = default;

private:
    [[noreturn]] static void FailEmptySprite();
    const SpriteInfo* info = nullptr;
};

class Sprites {
public:
    // Asks the sources, then draws a stand-in by the art rules. None for an empty name, and for texts of another
    // language's bundle ("..._th"), which exist only as real files.
    static Sprite Find(std::string_view bundle, std::string_view name);
    static Sprite Find(std::string_view name) { return Find("", name); }
    // Real art: returns the sprite's info, or nothing. The game hangs its loaded bundles in here.
    using Source = std::function<std::unique_ptr<SpriteInfo>(std::string_view bundle, std::string_view name)>;
    static void SetSource(Source source);
    // One that is drawn while playing; its name says all that its look depends on, as alike ones are made once.
    static Sprite Make(std::unique_ptr<SpriteInfo> info);
    // A sheet's pictures NAME_0, NAME_1... Where no bundle has them, an effect that its name tells.
    // engine/draw/Effects.h
    static List<Sprite> Sheet(std::string_view bundle, std::string_view name);
    static void Forget(std::string_view bundle);  // its real art changed: look again at the next Find
};

template <>
struct FieldTraits<Sprite> {  // "name" or "bundle/name" in a template
    static constexpr FieldType Make() {
        FieldType type = detail::MakeFieldType<Sprite>(FieldType::Kind::Value);
        type.parse = [](void* field, std::string_view text) {
            auto slash = text.find('/');
            *static_cast<Sprite*>(field) =
                slash == text.npos ? Sprites::Find(text) : Sprites::Find(text.substr(0, slash), text.substr(slash + 1));
            return true;
        };
        return type;
    }
};

// Drawing new art may take only so long in a frame; what is left out then is drawn in the next ones.
class NewArt {
public:
    static void SetTimeLimit(double milliseconds);                 // from now on; 0: as long as it takes
    static bool HasSkippedArt() { return missing; }                // something was left out since then
    static bool Waits() { return limit > 0 && (missing = true); }  // what is still being drawn may come later

    NewArt();  // around the drawing of one picture
    ~NewArt();
    explicit operator bool() const { return allowed; }  // there is still time for it

private:
    static inline double limit = 0, spentMilliseconds = 0;
    static inline bool missing = false;
    double startMilliseconds;
    bool allowed;
};

// Where seen sprites and glyphs lie together. Small ones share pages, large ones have their own.
class Pages {
public:
    struct Place {
        int page = -1;
        Box uv;
    };
    static Place Add(Picture picture, bool isGlyph = false);
    static bool ClearGlyphsIfOver(
        int maxPages);                          // letters of all sizes come and go: start anew when they fill too many
    static bool See(const SpriteInfo& sprite);  // draws it if that is still to do; false if there was no time left
    static Place White();                       // a plain white spot
    static void Use(int page);                  // something of it is painted
    // Gives back whole pages of which nothing was painted in this scene, once that has shown what it needs. Their
    // sprites are drawn again when seen.
    static void FreeUnused();
    static void RetryFreeUnused();  // what was asked for too early

    struct Page {
        Picture picture;                    // as many rows as are in use
        int height = 0;                     // with those to come
        int dirtyTop = 0, dirtyBottom = 0;  // rows that the graphics card does not have yet
        int x = 0, y = 0, rowHeight = 0;    // where the next one goes
        bool holdsGlyphs = false, stays = false, free = false;
        double used = 0;  // when it was last painted
        void* texture = nullptr;
        bool outdated = false;  // the texture is another page's, which lay here before
    };
    static std::vector<Page>& All();

private:
    static inline bool freeUnusedPending = false;
};

}  // namespace engine
