#include "engine/draw/ArtRules.h"
#include "engine/draw/Words.h"
#include "engine/skeleton/Parts.h"

namespace engine {

static Color HairColor(std::uint32_t pick) {
    static constexpr std::uint32_t colors[] = {0x6B4226, 0xE8B64A, 0x2B2B35, 0xB5533A, 0xD8D8E0, 0x7A5BA8};
    return Color::Hex(colors[pick % std::size(colors)]);
}

// --- Clothes and other parts. All people and humanlike monsters have the same slots.

const Color metal = Color::Hex(0xC9D6DC);

// The color of a part of equipment, both on a figure and in its icon.
static Color WornColor(std::string_view look, const std::string& part) {
    std::uint32_t hash = Hash(look);
    return part == "second"    ? ClothColor(hash / 16 + 3)
           : part == "blade"   ? Mix(metal, ClothColor(hash), .4f)
           : part == "feather" ? Lighter(ClothColor(hash), .55f)
                               : ClothColor(hash);
}
static const bool here = (ArtRules::worn = WornColor, true);

Sprite FigurePartSprite(const std::string& slot, const std::string& look) {
    std::uint32_t hash = Hash(look);
    bool female = look.find("emale") != look.npos;
    Color cloth = ClothColor(hash), second = ClothColor(hash / 16 + 3), gold = Color::Hex(0xF2BC3D);
    if (look.find("Basic") != look.npos) cloth = Color::Hex(female ? 0xB85C7E : 0x3F83C6);
    std::string name = PartCacheKey(slot + (female ? "F" : "M"), {cloth, second});
    if (slot == "shirt")
        return Part(name, 56, 60, [=](Picture& p) {
            FillOutlinedShape(p, cloth, [&](Vec2 at) {
                return shape::Polygon(at, {{15, 6},
                                           {41, 6},
                                           {47, female ? 34.f : 40.f},
                                           {female ? 52.f : 46.f, 54},
                                           {female ? 4.f : 10.f, 54},
                                           {9, 34}}) -
                       2;
            });
            FillShape(p, Shade(gold, Darker(gold, .3f)), [&](Vec2 at) {
                return std::max(shape::Box(at, {28, 40}, {20, 4}),
                                shape::Polygon(at, {{8, 30}, {48, 30}, {50, 54}, {6, 54}}));
            });
            FillShape(p, Lighter(second, .3f), [&](Vec2 at) {
                return shape::Polygon(at, {{22, 6}, {34, 6}, {28, 18}});
            });
        });
    if (slot == "sleeve") return LimbSprite(22, 34, Lighter(cloth, .08f));
    if (slot == "glove") return BallSprite(22, look.find("Basic") != look.npos ? Color::Hex(0xF5CFA6) : second);
    if (slot == "short") return LimbSprite(24, 36, Darker(second, .15f));
    if (slot == "boot")
        return Part("boot", 34, 26, [=](Picture& p) {
            FillOutlinedShape(p, Color::Hex(0x8A5A36), [&](Vec2 at) {
                return std::min(shape::Box(at, {14, 10}, {7, 8}, 3), shape::Box(at, {18, 18}, {12, 5}, 4));
            });
        });
    if (slot == "sword" && Words(look).HaveAny({"smith", "blacksmith"}))
        return Part("hammer", 56, 84, [=](Picture& p) {
            FillOutlinedShape(p, Color::Hex(0x8A5A36), [&](Vec2 at) { return shape::Line(at, {28, 24}, {28, 76}, 7); });
            FillOutlinedShape(p, metal, [&](Vec2 at) { return shape::Box(at, {28, 18}, {22, 11}, 3); });
        });
    if (bool pick = look.find("pickax") != look.npos; slot == "sword" && (pick || look.find("scythe") != look.npos))
        return Part(pick ? "pickaxe" : "sickle", 72, 104, [=](Picture& p) {
            FillOutlinedShape(p, Color::Hex(0x8A5A36), [&](Vec2 at) { return shape::Line(at, {36, 16}, {36, 96}, 7); });
            FillOutlinedShape(p, metal, [&](Vec2 at) {
                return pick ? shape::Polygon(at, {{4, 34}, {18, 12}, {54, 12}, {68, 34}, {50, 24}, {22, 24}})
                            : std::max(shape::Circle(at, {46, 30}, 26), -shape::Circle(at, {38, 37}, 23));
            });
        });
    if (slot == "sword")
        return Part(name, 30, 104, [=](Picture& p) {
            Color blade = WornColor(look, "blade");
            FillOutlinedShape(p, blade, [&](Vec2 at) {
                return shape::Polygon(at, {{15, 4}, {21, 14}, {20, 74}, {10, 74}, {9, 14}});
            });
            FillShape(p, Faded(White, .7f), [&](Vec2 at) { return shape::Line(at, {15, 12}, {15, 70}, 2); });
            FillOutlinedShape(p, gold, [&](Vec2 at) { return shape::Line(at, {6, 77}, {24, 77}, 6); });
            FillOutlinedShape(p, Color::Hex(0x8A5A36), [&](Vec2 at) { return shape::Line(at, {15, 82}, {15, 96}, 5); });
        });
    if (slot == "hair") {
        std::uint32_t pick = look == "BasicMale" ? 0 : look.starts_with("BasicFemale") ? 1 : hash / 7;
        // The number at the end of a name like "MaleNormalHair 2" changes the colour.
        if (look.find("Hair") != look.npos)
            pick = Hash(look.substr(0, look.size() - 1)) / 7 + std::uint32_t(look.back());
        bool isGoddess = look.find("Goddess") != look.npos;  // a colour that no player can choose
        Color hair = isGoddess ? Color::Hex(0xFFF1CC) : HairColor(pick);
        return Part(PartCacheKey(female ? "hairF" : "hairM", {hair}), 92, 92, [=](Picture& p) {
            FillOutlinedShape(p, hair, [&](Vec2 at) {
                float cap = std::max(shape::Circle(at, {46, 46}, 37), -shape::Circle(at, {58, 62}, 31));
                float tuft =
                    female ? std::min(shape::Line(at, {17, 44}, {13, 78}, 15), shape::Line(at, {30, 20}, {66, 27}, 13))
                           : std::min(shape::Polygon(at, {{30, 14}, {50, 2}, {48, 18}}),
                                      shape::Polygon(at, {{46, 12}, {76, 10}, {74, 36}, {60, 30}}));
                return std::min(cap, tuft);
            });
        });
    }
    if (slot == "head" && look.find("Captain") != look.npos)
        return Part("plumed helmet", 96, 84, [=](Picture& p) {
            FillOutlinedShape(p, Color::Hex(0xD24B43), [](Vec2 at) { return shape::Line(at, {50, 18}, {26, 8}, 13); });
            FillOutlinedShape(p, metal, [](Vec2 at) { return std::max(shape::Circle(at, {48, 56}, 39), at.y - 66); });
            FillShape(p, gold, [](Vec2 at) { return shape::Box(at, {48, 62}, {39, 4}); });
        });
    if (slot == "head" && !look.empty() && look.find("Empty") == look.npos)
        return Part(name, 92, 70, [=](Picture& p) {
            FillOutlinedShape(p, cloth, [&](Vec2 at) {
                return std::min(shape::Box(at, {46, 54}, {42, 7}, 6), shape::Box(at, {46, 36}, {25, 24}, 18));
            });
            FillShape(p, gold, [&](Vec2 at) { return shape::Box(at, {46, 46}, {25, 3.5f}); });
        });
    if (slot == "back" && !look.empty() && look.find("Blink") == look.npos)
        return Part(name, 96, 100, [=](Picture& p) {
            Color feather = WornColor(look, "feather");
            for (int i = 3; i >= 0; i--)
                FillOutlinedShape(p, feather, [&](Vec2 at) {
                    return shape::Line(at, {86, 40}, {18 + 9.f * float(i), 20 + 20.f * float(i)}, 20 - 2.f * float(i));
                });
        });
    if (slot == "face") {
        bool chosen = look.find("Face") != look.npos, earnest = chosen && look.back() == '1',
             merry = chosen && look.back() == '2', hurt = look == "hurt";
        return Part(
            earnest ? "earnest face"
            : merry ? "merry face"
            : hurt  ? "hurt face"
                    : "face",
            84, 84, [=](Picture& p) {
                FillOutlinedShape(p, Color::Hex(0xF7D3AC), [](Vec2 at) { return shape::Circle(at, {42, 42}, 33); });
                for (float x : {42.f, 63.f}) {
                    if (merry)  // laughs with closed eyes
                        FillShape(p, ink, [&](Vec2 at) {
                            return std::max(std::fabs(shape::Circle(at, {x, 48}, 5.5f)) - 1.4f, at.y - 48);
                        });
                    else if (hurt)  // shut tight, like ">" and "<"
                        FillShape(p, ink, [&](Vec2 at) {
                            float inner = x < 50 ? 5 : -5;
                            return shape::Line({at.x, 46 + std::fabs(at.y - 46)}, {x + inner, 46}, {x - inner, 51}, 3);
                        });
                    else
                        DrawEye(p, {x, 46}, 6);
                    if (earnest)
                        FillShape(p, ink, [&](Vec2 at) {
                            return shape::Line(at, {x - 5, x < 50 ? 34.f : 36.f}, {x + 5, 36}, 3);
                        });
                }
                FillShape(p, Faded(Color::Hex(0xE88F7A), .6f), 3, [](Vec2 at) {
                    return shape::Circle(at, {36, 57}, 5);
                });
                FillShape(p, Faded(Color::Hex(0xE88F7A), .6f), 3, [](Vec2 at) {
                    return shape::Circle(at, {68, 57}, 4);
                });
                Color lips = Color::Hex(0xA8443C);
                if (earnest)
                    return FillShape(p, lips, [](Vec2 at) { return shape::Line(at, {50, 60}, {58, 60}, 2.6f); });
                if (hurt)
                    return FillShape(p, lips, [](Vec2 at) {
                        return std::max(std::fabs(shape::Circle(at, {54, 64}, 5)) - 1.4f, at.y - 64);
                    });
                float wide = merry ? 7 : 5;
                FillShape(p, lips, [=](Vec2 at) { return std::max(shape::Circle(at, {54, 57}, wide), 58 - at.y); });
            });
    }
    return {};
}

// Adds a picture to the last slot, which shows it only while a motion asks for it.
static void AddHidden(SkeletonBuilder& b, const char* name, Sprite sprite, float x = 0) {
    auto hidden = std::make_shared<Attachment>();
    hidden->name = name, hidden->sprite = sprite, hidden->size = sprite->size, hidden->at = {x, 0};
    hidden->UpdateEdges();
    b.data->slots.back().attachment = "";
    b.data->skins[0].Set(int(b.data->slots.size()) - 1, std::move(hidden));
}

// Adds the light that a sword leaves in the air: a crescent before the figure, or the streak of a thrust.
static void AddSwordTrails(SkeletonBuilder& b, int bone) {
    Color light = Color::Hex(0xFFF6DC), edge = Color::Hex(0xF2BC3D);
    auto paint = [=](Picture& p, const auto& shape) {
        FillShape(p, Faded(ink, .55f), 1.5f, [&](Vec2 at) { return shape(at) - 2.2f; });
        FillShape(p, Shade(light, edge), shape);
        FillShape(p, White, 3, [&](Vec2 at) { return shape(at) + 5; });
    };
    Sprite arc = Part("sword arc", 230, 230, [=](Picture& p) {
        paint(p, [](Vec2 at) {
            Vec2 q = at - Vec2{115, 115};
            float off = std::atan2(q.y, q.x) / 1.3f, aside = std::fabs(q.Length() - 86);
            if (aside > 30) return aside - 21;
            return off * off < 1 ? (aside - 21 * (1 - off * off)) * .8f : std::max(aside * .8f, 4.f);
        });
    });
    Sprite thrust = Part("sword thrust", 190, 44, [=](Picture& p) {
        paint(p, [](Vec2 at) { return shape::Polygon(at, {{6, 22}, {120, 8}, {184, 22}, {120, 36}}); });
    });
    b.Slot("trail", bone, {});
    AddHidden(b, "arc", arc, 14);
    AddHidden(b, "thrust", thrust, 118);
}

std::shared_ptr<SkeletonData> Person(bool female, bool armed, float size, const std::string& look) {
    SkeletonBuilder b;
    int root = b.Stand(size), hip = b.Bone("hip", root, 0, 44), body = b.Bone("body", hip, 0, 0),
        head = b.Bone("head", body, 3, 66);
    int armBack = b.Bone("armBack", body, 14, 38), handBack = b.Bone("handBack", armBack, 0, -24);
    int armFront = b.Bone("armFront", body, -12, 38), handFront = b.Bone("handFront", armFront, 0, -24);
    int legBack = b.Bone("legBack", hip, 8, 2), footBack = b.Bone("footBack", legBack, 0, -28);
    int legFront = b.Bone("legFront", hip, -8, 2), footFront = b.Bone("footFront", legFront, 0, -28);
    int trail = b.Bone("trail", body, 0, 36);
    AddSwordTrails(b, trail);
    int weapon = b.Bone("weapon", handFront, 0, 0, -70), back = b.Bone("back", body, -12, 34);
    auto dress = [&](const char* slot) { return FigurePartSprite(slot, look); };
    b.Slot("back", back, {}, -38, 14);
    b.Slot("shirtfx", body, {}, 0, 20);
    b.Slot("swordfx001", weapon, {}, 0, 46);  // behind the face, which a raised sword would hide in its light
    b.Slot("Llegfx", footBack, {}, 3, -3);
    b.Slot("Rlegfx", footFront, {}, 3, -3);
    b.Slot("sleeveBack", armBack, dress("sleeve"), 0, -10);
    b.Slot("gloveBack", handBack, dress("glove"), 0, -2);
    b.Slot("shortBack", legBack, dress("short"), 0, -13);
    b.Slot("bootBack", footBack, dress("boot"), 3, -3);
    b.Slot("short", legFront, dress("short"), 0, -13);
    b.Slot("boot", footFront, dress("boot"), 3, -3);
    b.Slot("shirt", body, dress("shirt"), 0, 20);
    b.Slot("face", head, dress("face"));
    b.Slot("pain", head, {});
    AddHidden(b, "hurt", FigurePartSprite("face", "hurt"));
    AddHidden(b, "earnest", FigurePartSprite("face", "Face 1"));
    b.Slot("hair", head, FigurePartSprite("hair", look + (female ? "Female" : "")));
    b.Slot("head", head, {}, 0, 30);
    b.Slot("sword", weapon, armed ? dress("sword") : Sprite(), 0, 40);
    b.Slot("sleeve", armFront, dress("sleeve"), 0, -10);
    b.Slot("glove", handFront, dress("glove"), 0, -2);
    return b.data;
}

}  // namespace engine
