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
    if (part == "second") return ClothColor(hash / 16 + 3);
    if (part == "blade") return Mix(metal, ClothColor(hash), .4f);
    if (part == "feather") return Lighter(ClothColor(hash), .55f);
    return ClothColor(hash);
}
static const bool here = [] {
    ArtRules::worn = WornColor;
    return true;
}();

constexpr Color wood = Color::Hex(0x8A5A36), gold = Color::Hex(0xF2BC3D);

static Sprite Shirt(const std::string& key, bool female, Color cloth, Color collarColor) {
    return PaintedSprite(key, 56, 60, [=](Picture& picture) {
        auto shirt = [=](Vec2 at) {
            float waist = female ? 34 : 40, hemLeft = female ? 4 : 10, hemRight = female ? 52 : 46;
            return Rounded(shape::Polygon(at, {{15, 6}, {41, 6}, {47, waist}, {hemRight, 54}, {hemLeft, 54}, {9, 34}}),
                           2);
        };
        auto belt = [](Vec2 at) {
            return Within(shape::Box(at, {28, 40}, {20, 4}),
                          shape::Polygon(at, {{8, 30}, {48, 30}, {50, 54}, {6, 54}}));
        };
        auto collar = [](Vec2 at) { return shape::Polygon(at, {{22, 6}, {34, 6}, {28, 18}}); };
        FillOutlinedShape(picture, cloth, shirt);
        FillShape(picture, Shade(gold, Darker(gold, .3f)), belt);
        FillShape(picture, Lighter(collarColor, .3f), collar);
    });
}

static Sprite Boot() {
    return PaintedSprite("boot", 34, 26, [](Picture& picture) {
        FillOutlinedShape(picture, wood, [](Vec2 at) {  // its leg and its foot
            return AnyOf(shape::Box(at, {14, 10}, {7, 8}, 3), shape::Box(at, {18, 18}, {12, 5}, 4));
        });
    });
}

static Sprite Hammer() {
    return PaintedSprite("hammer", 56, 84, [](Picture& picture) {
        auto handle = [](Vec2 at) { return shape::Line(at, {28, 24}, {28, 76}, 7); };
        auto head = [](Vec2 at) { return shape::Box(at, {28, 18}, {22, 11}, 3); };
        FillOutlinedShape(picture, wood, handle);
        FillOutlinedShape(picture, metal, head);
    });
}

static void DrawToolHandle(Picture& picture) {
    FillOutlinedShape(picture, wood, [](Vec2 at) { return shape::Line(at, {36, 16}, {36, 96}, 7); });
}
static Sprite Pickaxe() {
    return PaintedSprite("pickaxe", 72, 104, [](Picture& picture) {
        DrawToolHandle(picture);
        FillOutlinedShape(picture, metal, [](Vec2 at) {
            return shape::Polygon(at, {{4, 34}, {18, 12}, {54, 12}, {68, 34}, {50, 24}, {22, 24}});
        });
    });
}
static Sprite Sickle() {
    return PaintedSprite("sickle", 72, 104, [](Picture& picture) {
        DrawToolHandle(picture);
        FillOutlinedShape(picture, metal, [](Vec2 at) {
            return Without(shape::Circle(at, {46, 30}, 26), shape::Circle(at, {38, 37}, 23));
        });
    });
}

static Sprite Sword(const std::string& key, Color bladeColor) {
    return PaintedSprite(key, 30, 104, [=](Picture& picture) {
        auto blade = [](Vec2 at) { return shape::Polygon(at, {{15, 4}, {21, 14}, {20, 74}, {10, 74}, {9, 14}}); };
        auto shine = [](Vec2 at) { return shape::Line(at, {15, 12}, {15, 70}, 2); };
        auto guard = [](Vec2 at) { return shape::Line(at, {6, 77}, {24, 77}, 6); };
        auto grip = [](Vec2 at) { return shape::Line(at, {15, 82}, {15, 96}, 5); };
        FillOutlinedShape(picture, bladeColor, blade);
        FillShape(picture, Faded(White, .7f), shine);
        FillOutlinedShape(picture, gold, guard);
        FillOutlinedShape(picture, wood, grip);
    });
}

static Color HairColorOf(const std::string& look) {
    if (look.find("Goddess") != look.npos) return Color::Hex(0xFFF1CC);  // a colour that no player can choose
    // The number at the end of a name like "MaleNormalHair 2" changes the colour.
    if (look.find("Hair") != look.npos)
        return HairColor(Hash(look.substr(0, look.size() - 1)) / 7 + std::uint32_t(look.back()));
    if (look == "BasicMale") return HairColor(0);
    if (look.starts_with("BasicFemale")) return HairColor(1);
    return HairColor(Hash(look) / 7);
}
static float LongHair(Vec2 at) {
    float hair = Without(shape::Circle(at, {46, 46}, 37), shape::Circle(at, {58, 62}, 31));  // leaves the face free
    float strand = shape::Line(at, {17, 44}, {13, 78}, 15), fringe = shape::Line(at, {30, 20}, {66, 27}, 13);
    return AnyOf(hair, strand, fringe);
}
static float ShortHair(Vec2 at) {
    float hair = Without(shape::Circle(at, {46, 46}, 37), shape::Circle(at, {58, 62}, 31));  // leaves the face free
    float tuft = shape::Polygon(at, {{30, 14}, {50, 2}, {48, 18}});
    float fringe = shape::Polygon(at, {{46, 12}, {76, 10}, {74, 36}, {60, 30}});
    return AnyOf(hair, tuft, fringe);
}
static Sprite Hair(bool female, Color color) {
    return PaintedSprite(NameWithColors(female ? "hairF" : "hairM", {color}), 92, 92,
                         [=](Picture& picture) { FillOutlinedShape(picture, color, female ? LongHair : ShortHair); });
}

static Sprite PlumedHelmet() {
    return PaintedSprite("plumed helmet", 96, 84, [](Picture& picture) {
        auto plume = [](Vec2 at) { return shape::Line(at, {50, 18}, {26, 8}, 13); };
        auto helmet = [](Vec2 at) { return Within(shape::Circle(at, {48, 56}, 39), Above(at, 66)); };
        auto rim = [](Vec2 at) { return shape::Box(at, {48, 62}, {39, 4}); };
        FillOutlinedShape(picture, Color::Hex(0xD24B43), plume);
        FillOutlinedShape(picture, metal, helmet);
        FillShape(picture, gold, rim);
    });
}

static Sprite Hat(const std::string& key, Color cloth) {
    return PaintedSprite(key, 92, 70, [=](Picture& picture) {
        auto brimAndCrown = [](Vec2 at) {
            return AnyOf(shape::Box(at, {46, 54}, {42, 7}, 6), shape::Box(at, {46, 36}, {25, 24}, 18));
        };
        auto band = [](Vec2 at) { return shape::Box(at, {46, 46}, {25, 3.5f}); };
        FillOutlinedShape(picture, cloth, brimAndCrown);
        FillShape(picture, gold, band);
    });
}

static Sprite Wings(const std::string& key, Color color) {
    return PaintedSprite(key, 96, 100, [=](Picture& picture) {
        for (float i : {3.f, 2.f, 1.f, 0.f}) {  // the uppermost feather lies over the others
            auto feather = [i](Vec2 at) { return shape::Line(at, {86, 40}, {18 + 9 * i, 20 + 20 * i}, 20 - 2 * i); };
            FillOutlinedShape(picture, color, feather);
        }
    });
}

enum Mood { Calm, Earnest, Merry, Hurt };

static Mood MoodOf(const std::string& look) {
    if (look == "hurt") return Hurt;
    bool isChosen = look.find("Face") != look.npos;  // by the player, as in "MaleNormalFace 1"
    if (isChosen && look.back() == '1') return Earnest;
    if (isChosen && look.back() == '2') return Merry;
    return Calm;
}

static void DrawEyeInMood(Picture& picture, float x, Mood mood) {
    if (mood == Merry)  // laughs with closed eyes
        return FillShape(picture, ink, [=](Vec2 at) {
            return Within(EdgeOf(shape::Circle(at, {x, 48}, 5.5f), 1.4f), Above(at, 48));
        });
    if (mood == Hurt)  // shut tight, like ">" and "<"
        return FillShape(picture, ink, [=](Vec2 at) {
            float inner = x < 50 ? 5 : -5;
            return shape::Line({at.x, 46 + std::fabs(at.y - 46)}, {x + inner, 46}, {x - inner, 51}, 3);
        });
    DrawEye(picture, {x, 46}, 6);
    if (mood == Earnest)  // a brow
        FillShape(picture, ink, [=](Vec2 at) {
            return shape::Line(at, {x - 5, x < 50 ? 34.f : 36.f}, {x + 5, 36}, 3);
        });
}

static void DrawMouth(Picture& picture, Mood mood) {
    const Color lips = Color::Hex(0xA8443C);
    if (mood == Earnest)
        return FillShape(picture, lips, [](Vec2 at) { return shape::Line(at, {50, 60}, {58, 60}, 2.6f); });
    if (mood == Hurt)
        return FillShape(picture, lips, [](Vec2 at) {
            return Within(EdgeOf(shape::Circle(at, {54, 64}, 5), 1.4f), Above(at, 64));
        });
    float width = mood == Merry ? 7 : 5;
    auto openMouth = [=](Vec2 at) { return Within(shape::Circle(at, {54, 57}, width), Below(at, 58)); };
    FillShape(picture, lips, openMouth);
}

static Sprite Face(Mood mood) {
    constexpr const char* keys[] = {"face", "earnest face", "merry face", "hurt face"};
    return PaintedSprite(keys[mood], 84, 84, [=](Picture& picture) {
        auto head = [](Vec2 at) { return shape::Circle(at, {42, 42}, 33); };
        auto farCheek = [](Vec2 at) { return shape::Circle(at, {68, 57}, 4); };
        auto nearCheek = [](Vec2 at) { return shape::Circle(at, {36, 57}, 5); };
        const Color rosy = Faded(Color::Hex(0xE88F7A), .6f);
        FillOutlinedShape(picture, Color::Hex(0xF7D3AC), head);
        for (float x : {42.f, 63.f}) DrawEyeInMood(picture, x, mood);
        FillShape(picture, rosy, 3, nearCheek);
        FillShape(picture, rosy, 3, farCheek);
        DrawMouth(picture, mood);
    });
}

static Sprite ToolOrSword(const std::string& key, const std::string& look) {
    auto has = [&](std::string_view word) { return look.find(word) != look.npos; };
    if (Words(look).HaveAny({"smith", "blacksmith"})) return Hammer();
    if (has("pickax")) return Pickaxe();
    if (has("scythe")) return Sickle();
    return Sword(key, WornColor(look, "blade"));
}
static Sprite Headgear(const std::string& key, const std::string& look, Color cloth) {
    if (look.find("Captain") != look.npos) return PlumedHelmet();
    bool isBare = look.empty() || look.find("Empty") != look.npos;
    return isBare ? Sprite() : Hat(key, cloth);
}
static Sprite WingsOnBack(const std::string& key, const std::string& look) {
    bool isBare = look.empty() || look.find("Blink") != look.npos;
    return isBare ? Sprite() : Wings(key, WornColor(look, "feather"));
}

Sprite FigurePartSprite(const std::string& slot, const std::string& look) {
    bool isFemale = look.find("emale") != look.npos;  // "Female" or "female"
    bool isBasic = look.find("Basic") != look.npos;   // the usual clothes: blue or pink, and bare hands
    std::uint32_t hash = Hash(look);
    Color cloth = ClothColor(hash), second = ClothColor(hash / 16 + 3);
    if (isBasic) cloth = Color::Hex(isFemale ? 0xB85C7E : 0x3F83C6);
    std::string key = NameWithColors(slot + (isFemale ? "F" : "M"), {cloth, second});

    if (slot == "shirt") return Shirt(key, isFemale, cloth, second);
    if (slot == "sleeve") return LimbSprite(22, 34, Lighter(cloth, .08f));
    if (slot == "glove") return BallSprite(22, isBasic ? Color::Hex(0xF5CFA6) : second);
    if (slot == "short") return LimbSprite(24, 36, Darker(second, .15f));
    if (slot == "boot") return Boot();
    if (slot == "hair") return Hair(isFemale, HairColorOf(look));
    if (slot == "face") return Face(MoodOf(look));
    if (slot == "sword") return ToolOrSword(key, look);
    if (slot == "head") return Headgear(key, look, cloth);
    if (slot == "back") return WingsOnBack(key, look);
    return {};
}

// Adds another picture to the slot that was added last. It shows only while a motion asks for it.
static void AddHiddenToLastSlot(SkeletonBuilder& figure, const char* name, Sprite sprite, float x = 0) {
    auto hidden = std::make_shared<Attachment>();
    hidden->name = name;
    hidden->sprite = sprite;
    hidden->size = sprite->size;
    hidden->at = {x, 0};
    hidden->UpdateEdges();
    figure.data->slots.back().attachment = "";
    figure.data->skins[0].Set(int(figure.data->slots.size()) - 1, std::move(hidden));
}

// Distance to an arc of light that is pointed at both ends.
static float Crescent(Vec2 at) {
    constexpr Vec2 middle{115, 115};
    constexpr float radius = 86, thickness = 21, halfLength = 1.3f;  // thickness in the middle; length as an angle
    Vec2 fromMiddle = at - middle;
    float along = std::atan2(fromMiddle.y, fromMiddle.x) / halfLength;  // 0 in the middle, 1 and -1 at the ends
    float aside = std::fabs(fromMiddle.Length() - radius);
    if (aside > 30) return aside - thickness;  // far away, a rough distance is enough
    bool isBeyondEnds = along * along >= 1;
    if (isBeyondEnds) return std::max(aside * .8f, 4.f);
    return (aside - thickness * (1 - along * along)) * .8f;
}
static float ThrustShape(Vec2 at) { return shape::Polygon(at, {{6, 22}, {120, 8}, {184, 22}, {120, 36}}); }

static void PaintLight(Picture& picture, float (*shape)(Vec2)) {
    const Color light = Color::Hex(0xFFF6DC), edge = Color::Hex(0xF2BC3D);
    FillShape(picture, Faded(ink, .55f), 1.5f, [shape](Vec2 at) { return shape(at) - 2.2f; });  // a faint outline
    FillShape(picture, Shade(light, edge), shape);
    FillShape(picture, White, 3, [shape](Vec2 at) { return shape(at) + 5; });  // brightest inside
}

// Adds the light that a sword leaves in the air: a crescent before the figure, or the streak of a thrust.
static void AddSwordTrails(SkeletonBuilder& figure, int bone) {
    figure.AddSlot("trail", bone, {});
    AddHiddenToLastSlot(figure, "arc",
                        PaintedSprite("sword arc", 230, 230, [](Picture& picture) { PaintLight(picture, Crescent); }),
                        14);
    AddHiddenToLastSlot(
        figure, "thrust",
        PaintedSprite("sword thrust", 190, 44, [](Picture& picture) { PaintLight(picture, ThrustShape); }), 118);
}

// What is added first is drawn first. Slots without a picture are for what the player wears, and for effects.
std::shared_ptr<SkeletonData> Person(const PersonLook& look) {
    SkeletonBuilder figure;
    int root = figure.AddRootWithShadow(look.size);
    int hip = figure.AddBone("hip", root, 0, 44);
    int body = figure.AddBone("body", hip, 0, 0);
    int head = figure.AddBone("head", body, 3, 66);
    int armBack = figure.AddBone("armBack", body, 14, 38), handBack = figure.AddBone("handBack", armBack, 0, -24);
    int armFront = figure.AddBone("armFront", body, -12, 38), handFront = figure.AddBone("handFront", armFront, 0, -24);
    int legBack = figure.AddBone("legBack", hip, 8, 2), footBack = figure.AddBone("footBack", legBack, 0, -28);
    int legFront = figure.AddBone("legFront", hip, -8, 2), footFront = figure.AddBone("footFront", legFront, 0, -28);
    int trail = figure.AddBone("trail", body, 0, 36);
    int weapon = figure.AddBone("weapon", handFront, 0, 0, -70);
    int back = figure.AddBone("back", body, -12, 34);

    auto dress = [&](const char* slot) { return FigurePartSprite(slot, look.clothes); };
    AddSwordTrails(figure, trail);
    figure.AddSlot("back", back, {}, -38, 14);
    figure.AddSlot("shirtfx", body, {}, 0, 20);
    figure.AddSlot("swordfx001", weapon, {}, 0, 46);  // a sword's glow: behind the face, so that it never hides it
    figure.AddSlot("Llegfx", footBack, {}, 3, -3);
    figure.AddSlot("Rlegfx", footFront, {}, 3, -3);
    figure.AddSlot("sleeveBack", armBack, dress("sleeve"), 0, -10);
    figure.AddSlot("gloveBack", handBack, dress("glove"), 0, -2);
    figure.AddSlot("shortBack", legBack, dress("short"), 0, -13);
    figure.AddSlot("bootBack", footBack, dress("boot"), 3, -3);
    figure.AddSlot("short", legFront, dress("short"), 0, -13);
    figure.AddSlot("boot", footFront, dress("boot"), 3, -3);
    figure.AddSlot("shirt", body, dress("shirt"), 0, 20);
    figure.AddSlot("face", head, dress("face"));
    figure.AddSlot("pain", head, {});  // another face, over the usual one
    AddHiddenToLastSlot(figure, "hurt", FigurePartSprite("face", "hurt"));
    AddHiddenToLastSlot(figure, "earnest", FigurePartSprite("face", "Face 1"));
    // The hair's colour, too, follows from the name of the clothes.
    figure.AddSlot("hair", head, FigurePartSprite("hair", look.clothes + (look.isWoman ? "Female" : "")));
    figure.AddSlot("head", head, {}, 0, 30);
    figure.AddSlot("sword", weapon, look.isArmed ? dress("sword") : Sprite(), 0, 40);
    figure.AddSlot("sleeve", armFront, dress("sleeve"), 0, -10);
    figure.AddSlot("glove", handFront, dress("glove"), 0, -2);
    return figure.data;
}

}  // namespace engine
