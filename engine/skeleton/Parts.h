// The parts of generated figures: round shapes with an outline, all in one storybook style.
#pragma once
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>

#include "engine/draw/Shapes.h"
#include "engine/skeleton/Skeleton.h"

namespace engine {

inline const Color ink = Color::Hex(0x17323A);
std::uint32_t Hash(std::string_view text);
Color ClothColor(std::uint32_t seed);  // one of ten colours that go well together

// Like Fill, but with the shape as the last argument, because it is the longest one.
template <class Distance>
void FillShape(Picture& picture, const Shade& shade, float edgeWidth, const Distance& distance) {
    Fill(picture, distance, shade, edgeWidth);
}
template <class Distance>
void FillShape(Picture& picture, const Shade& shade, const Distance& distance) {
    Fill(picture, distance, shade);
}
template <class Distance>
void FillOutlinedShape(Picture& picture, Color color, float outlineWidth, const Distance& distance) {
    FillShape(picture, ink, [&](Vec2 p) { return distance(p) - outlineWidth; });
    FillShape(picture, Shade(Lighter(color, .18f), Darker(color, .16f)), distance);
    FillShape(picture, Faded(Darker(color, .45f), .4f), [&](Vec2 p) {
        return Without(distance(p), distance({p.x + 2.5f, p.y + 3}));
    });
    FillShape(picture, Faded(Lighter(color, .75f), .45f), [&](Vec2 p) {  // light from the upper left
        return Without(distance(p), distance({p.x - 2.5f, p.y - 3}));
    });
}
template <class Distance>
void FillOutlinedShape(Picture& picture, Color color, const Distance& distance) {
    FillOutlinedShape(picture, color, 2.6f, distance);
}

// Returns a name that says all that a part's look depends on, so that figures share the parts that look alike.
std::string NameWithColors(std::string_view part, std::initializer_list<Color> colors);
Sprite PaintedSprite(const std::string& name, int width, int height, std::function<void(Picture&)> paint);
Sprite LimbSprite(int width, int height, Color color);
Sprite BallSprite(int size, Color color);
void DrawEye(Picture& picture, Vec2 at, float size, bool angry = false);

struct SkeletonBuilder {
    std::shared_ptr<SkeletonData> data = std::make_shared<SkeletonData>();
    SkeletonBuilder() {
        data->skins.push_back({"default", {}});
        data->defaultCrossFadeSeconds = .12f;
    }
    int AddBone(const char* name, int parent, float x, float y, float turn = 0, float scale = 1);
    int AddRootWithShadow(float size);  // adds a shadow on the ground; returns the bone "root", which moves without it
    void AddSlot(const char* name, int bone, Sprite sprite, float x = 0, float y = 0, float turn = 0);
    void AddSlot(const char* name, int bone, Vec2 at, Sprite sprite) {
        AddSlot(name, bone, std::move(sprite), at.x, at.y);
    }
};

// --- The kinds of figures, drawn looking right

Sprite FigurePartSprite(const std::string& slot, const std::string& look);
struct PersonLook {
    bool isWoman, isArmed;
    float size = 1;
    std::string clothes;  // a name that the colours of clothes and hair follow from
};
std::shared_ptr<SkeletonData> Person(const PersonLook& look);
std::shared_ptr<SkeletonData> Plant();
std::shared_ptr<SkeletonData> MakeCreature(std::string_view name, bool friendly);
std::unique_ptr<Animation> GenerateAnimation(const SkeletonData& data, std::string_view motion);
// Fills `made` with the motion from content/people.motions; returns false if the file does not have it.
bool ReadAnimationFromFile(const SkeletonData& data, std::string_view motion, Animation& made);

}  // namespace engine
