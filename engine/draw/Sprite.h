// Named pictures. A sprite keeps the name that was asked for, as code recognises potions, skills and buttons by it.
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
    Vec2 size;                          // in units, when not stretched
    Vec2 pivot{.5f, .5f};               // fraction from the lower left
    Box border;                         // widths that do not stretch: left, bottom, right, top
    std::function<Picture()> draw;      // makes its pixels when it is first seen
    bool aside = false;                 // drawn on another thread, because it is slow to draw
    const SpriteInfo* sheet = nullptr;  // if set, it shows `part` of this other sprite
    Box part{0, 1, 1, 0};               // of the sheet, as fractions from its upper left
    const SpriteInfo* foot = nullptr;   // if set, large boxes show this drawing along their lower edge

    // Once the sprite is seen: its page in `Pages`, and the texture coordinates of its edges there.
    mutable int page = -1;
    mutable Box uv;
};

// A handle to a sprite; it can be empty. Sprites exist until the program ends.
class Sprite {
public:
    Sprite() = default;
    Sprite(const SpriteInfo* info) : info(info) {}
    explicit operator bool() const { return info; }
    const SpriteInfo* operator->() const {  // throws if the handle is empty
        if (!info) FailEmptySprite();
        return info;
    }
    const std::string& Name() const;  // empty if there is no sprite
    bool operator==(const Sprite&) const = default;

private:
    [[noreturn]] static void FailEmptySprite();
    const SpriteInfo* info = nullptr;
};

class Sprites {
public:
    // Returns the sprite of a real picture file from the source, else one that the art rules draw. Returns an empty
    // handle for an empty name, and for pictures with lettering in another language ("..._th") that have no file.
    static Sprite Find(std::string_view bundle, std::string_view name);
    static Sprite Find(std::string_view name) { return Find("", name); }
    // Where real art comes from: the source returns the sprite's info, or null if it has none. The game's source looks
    // into its loaded bundles.
    using Source = std::function<std::unique_ptr<SpriteInfo>(std::string_view bundle, std::string_view name)>;
    static void SetSource(Source source);
    // Makes a sprite that code draws. Its name must include all that its look depends on: if the name is known, the
    // first sprite of that name is returned.
    static Sprite Make(std::unique_ptr<SpriteInfo> info);
    // Returns the pictures NAME_0, NAME_1... of a sheet. If no bundle has them, returns those of the effect that the
    // name means (engine/draw/Effects.h).
    static List<Sprite> Sheet(std::string_view bundle, std::string_view name);
    // Call it after the bundle's real art has changed: the next Find looks again.
    static void Forget(std::string_view bundle);
};

template <>
struct FieldTraits<Sprite> {  // a .ui template writes "name" or "bundle/name"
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

// Limits the time that each frame spends on drawing new art. What is left out is drawn in the next frames.
class NewArt {
public:
    static void SetTimeLimit(double milliseconds);   // for what is drawn from now on; 0: no limit
    static bool HasSkippedArt() { return missing; }  // whether art was left out since SetTimeLimit
    // With a time limit, notes that a picture is left out of this frame, and returns true. Without a limit it returns
    // false: then the caller must wait for the picture.
    static bool Waits() {
        if (limit <= 0) return false;
        missing = true;
        return true;
    }

    NewArt();  // create one while a picture is drawn: it counts that time
    ~NewArt();
    explicit operator bool() const { return allowed; }  // whether there is still time to draw the picture

private:
    static inline double limit = 0, spentMilliseconds = 0;
    static inline bool missing = false;
    double startMilliseconds;
    bool allowed;
};

// Textures that hold sprites and glyphs once they are seen. Small pictures share a page, a large one has its own.
class Pages {
public:
    struct Place {
        int page = -1;
        Box uv;
    };
    static Place Add(Picture picture, bool isGlyph = false);
    // Clears all glyph pages if more than `maxPages` are in use: they fill up, as letters of ever more sizes are drawn.
    // Returns whether it cleared them.
    static bool ClearGlyphsIfPagesExceed(int maxPages);
    static bool See(const SpriteInfo& sprite);  // draws it if needed; false if there was no time left
    static Place White();                       // a plain white spot
    static void Use(int page);                  // notes that something of this page is painted now
    // Frees the pages of which nothing was painted in this scene; their sprites are drawn again when seen. In a scene's
    // first seconds it does nothing, as the scene has not shown all that it needs.
    static void FreeUnusedPages();
    static void RetryFreeUnusedPages();  // runs FreeUnusedPages again if its last call came too early

    struct Page {
        Picture picture;                    // as many rows as are in use
        int height = 0;                     // rows of the whole page, used or not
        int dirtyTop = 0, dirtyBottom = 0;  // rows that the graphics card does not have yet
        int x = 0, y = 0, rowHeight = 0;    // where the next picture goes; x < 0: the page is full
        bool holdsGlyphs = false, stays = false, free = false;
        double used = 0;  // when it was last painted
        void* texture = nullptr;
        bool isTextureOutdated = false;  // `texture` belongs to the page that was here before
    };
    static std::vector<Page>& All();

private:
    static inline bool freeUnusedPagesPending = false;
};

}  // namespace engine
