#include "engine/skeleton/Parts.h"

namespace engine {

std::uint32_t Hash(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    for (char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return hash ^ hash >> 13;
}
Color ClothColor(std::uint32_t seed) {
    static constexpr std::uint32_t colors[] = {0x3F83C6, 0xD24B43, 0x5DA35A, 0x8B63B8, 0xEE8A35,
                                               0x2E7580, 0xC9953A, 0xB85C7E, 0x5A6E9E, 0x7A9A3C};
    return Color::Hex(colors[seed % std::size(colors)]);
}
std::string NameWithColors(std::string_view part, std::initializer_list<Color> colors) {
    std::string name(part);
    for (Color color : colors) name += " " + std::to_string(Pack(color));
    return name;
}

Sprite PaintedSprite(const std::string& name, int width, int height, std::function<void(Picture&)> paint) {
    auto info = std::make_unique<SpriteInfo>();
    info->name = name;
    info->size = {float(width), float(height)};
    info->draw = [=] {
        constexpr float detail = 2.5f;  // pixels for each unit, because figures are shown large
        Picture picture(int(float(width) * detail), int(float(height) * detail));
        picture.pixelsPerUnit = detail;
        paint(picture);
        return picture;
    };
    return Sprites::Make(std::move(info));
}

Sprite LimbSprite(int width, int height, Color color) {
    int bothSizes = width * 100 + height;
    return PaintedSprite(NameWithColors("limb" + std::to_string(bothSizes), {color}), width, height,
                         [=](Picture& picture) {
                             float w = float(width), h = float(height);
                             FillOutlinedShape(picture, color, [=](Vec2 at) {
                                 return shape::Line(at, {w / 2, w / 2}, {w / 2, h - w / 2}, w - 7);
                             });
                         });
}
Sprite BallSprite(int size, Color color) {
    return PaintedSprite(NameWithColors("ball" + std::to_string(size), {color}), size, size, [=](Picture& picture) {
        FillOutlinedShape(picture, color, [=](Vec2 at) {
            return shape::Circle(at, {float(size) / 2, float(size) / 2}, float(size) / 2 - 4);
        });
    });
}
void DrawEye(Picture& picture, Vec2 at, float size, bool angry) {
    FillShape(picture, ink, [&](Vec2 q) { return shape::Box(q, at, {size * .62f, size}, size * .6f); });
    FillShape(picture, White, [&](Vec2 q) {
        return shape::Circle(q, at + Vec2{size * .15f, -size * .4f}, size * .3f);
    });
    if (angry)
        FillShape(picture, ink, [&](Vec2 q) {
            return shape::Line(q, at + Vec2{-size * 1.2f, -size * 1.5f}, at + Vec2{size, -size * .8f}, size * .6f);
        });
}

int SkeletonBuilder::AddBone(const char* name, int parent, float x, float y, float turn, float scale) {
    data->bones.push_back({name, parent, x, y, turn, scale, scale});
    return int(data->bones.size()) - 1;
}
int SkeletonBuilder::AddRootWithShadow(float size) {
    AddSlot("shadow", AddBone("ground", -1, 0, 0, 0, size), PaintedSprite("shadow", 100, 26, [](Picture& picture) {
                FillShape(picture, Faded(ink, .36f), 8 * picture.pixelsPerUnit, [](Vec2 at) {
                    Vec2 onCircle{at.x, (at.y - 13) * 50 / 13};  // pressed flat, it is the shadow
                    return shape::Circle(onCircle, {50, 0}, 34) * 13 / 50;
                });
            }));
    return AddBone("root", -1, 0, 0, 0, size);
}
void SkeletonBuilder::AddSlot(const char* name, int bone, Sprite sprite, float x, float y, float turn) {
    data->slots.push_back({name, bone, name});
    Attachment attachment;
    attachment.name = name;
    attachment.sprite = sprite;
    attachment.at = {x, y};
    attachment.turn = turn;
    attachment.size = sprite ? sprite->size : Vec2{1, 1};
    attachment.UpdateEdges();
    data->skins[0].Set(int(data->slots.size()) - 1, std::make_shared<Attachment>(std::move(attachment)));
}

}  // namespace engine
