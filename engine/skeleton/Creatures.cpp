#include "engine/draw/ArtRules.h"
#include "engine/skeleton/Parts.h"

namespace engine {

namespace {

struct Kind {  // what a creature's name says about its look, and its colour
    CreatureLook rule;
    Color skin;
    bool friendly;
    bool LooksAngry() const { return !friendly; }
    bool Has(std::string_view trait) const {
        if (!CreatureLook::IsTrait(trait)) Fail("art.rules cannot name the trait " + std::string(trait));
        return std::find(rule.traits.begin(), rule.traits.end(), trait) != rule.traits.end();
    }
    // Parts with a face have two pictures, a friendly and an angry one. This gives each its own name.
    std::string NameWithMood(const std::string& part) const { return LooksAngry() ? part + "!" : part; }
};

constexpr auto disc = shape::Circle;

Sprite PartInColor(const char* name, Color color, int width, int height, void (*paint)(Picture&, Color)) {
    return PaintedSprite(NameWithColors(name, {color}), width, height,
                         [=](Picture& picture) { paint(picture, color); });
}
Sprite PartWithFace(const char* name, const Kind& kind, int width, int height,
                    void (*paint)(Picture&, Color skin, bool angry)) {
    return PaintedSprite(NameWithColors(kind.NameWithMood(name), {kind.skin}), width, height,
                         [=](Picture& picture) { paint(picture, kind.skin, kind.LooksAngry()); });
}

void PaintGlow(Picture& picture, Vec2 at, float size, Color color) {
    FillShape(picture, Faded(color, .4f), 4, [&](Vec2 q) { return disc(q, at, size * 1.7f); });
    FillShape(picture, Lighter(color, .6f), [&](Vec2 q) { return disc(q, at, size); });
}
// The mouth is the part of a ring that lies below `top`.
void PaintSmile(Picture& picture, Vec2 middle, float radius, float halfWidth, float top) {
    FillShape(picture, ink,
              [=](Vec2 at) { return Within(EdgeOf(disc(at, middle, radius), halfWidth), Below(at, top)); });
}
void PaintRedCheek(Picture& picture, Vec2 middle) {
    FillShape(picture, Faded(Color::Hex(0xE8766F), .5f), 3, [=](Vec2 at) { return disc(at, middle, 4); });
}

// --- Ornaments of a head or body

void PaintHorns(Picture& picture, Color) {
    FillOutlinedShape(picture, Color::Hex(0xF3E6C8), [](Vec2 at) {  // both in one outline
        Vec2 onRightHorn{42 + std::fabs(at.x - 42), at.y};          // the left one is its mirror image
        return Without(disc(onRightHorn, {56, 32}, 20), disc(onRightHorn, {49, 22}, 19));
    });
}
void PaintCrown(Picture& picture, Color) {
    FillOutlinedShape(picture, Color::Hex(0xF2BC3D), [](Vec2 at) {
        return shape::Polygon(at, {{8, 12}, {20, 24}, {32, 6}, {44, 24}, {56, 12}, {52, 38}, {12, 38}});
    });
}
void PaintFlame(Picture& picture, Color) {
    auto tongues = [](Vec2 at, float low) {
        return shape::Polygon(at, {{16, 58},
                                   {10, 34 + low},
                                   {22, 40 + low},
                                   {30, 14 + low * 1.6f},
                                   {40, 36 + low},
                                   {52, 8 + low * 1.6f},
                                   {56, 36 + low},
                                   {68, 28 + low},
                                   {60, 58}});
    };
    FillOutlinedShape(picture, Color::Hex(0xEE8A35), [=](Vec2 at) { return tongues(at, 0); });
    FillShape(picture, Color::Hex(0xF2D25C), [=](Vec2 at) { return tongues(at, 12) + 5; });  // a smaller flame in it
}
void PaintAntlers(Picture& picture, Color) {
    FillOutlinedShape(picture, Color::Hex(0xB98A5A), [](Vec2 at) {
        Vec2 q = Mirrored(at, 55);  // one antler and its mirror image
        return AnyOf(shape::Line(q, {12, 66}, {32, 36}, 9), shape::Line(q, {32, 36}, {44, 12}, 7),
                     shape::Line(q, {32, 36}, {22, 16}, 7), shape::Line(q, {22, 52}, {44, 42}, 6));
    });
}
void PaintSpikes(Picture& picture, Color skin) {
    FillOutlinedShape(picture, Darker(skin, .35f), [](Vec2 at) {
        return shape::Polygon(at,
                              {{8, 48}, {12, 22}, {30, 36}, {38, 8}, {52, 34}, {66, 10}, {72, 38}, {88, 26}, {88, 48}});
    });
}
void PaintLeaves(Picture& picture, Color) {
    for (Vec2 tip : {Vec2{12, 16}, Vec2{58, 16}, Vec2{35, 6}}) {
        constexpr Vec2 stem{35, 46};
        Vec2 along = tip - stem, middle = (tip + stem) * .5f, side = Vec2{-along.y, along.x} * .26f;
        FillOutlinedShape(picture, Color::Hex(0x5DA35A), [=](Vec2 at) {
            return Rounded(shape::Polygon(at, {stem, middle + side, tip, middle - side}), 2);
        });
        FillShape(picture, Faded(ink, .45f), [=](Vec2 at) {  // its vein
            return shape::Line(at, {35, 44}, tip + (middle - tip) * .4f, 1.6f);
        });
    }
}
void PaintHeaddress(Picture& picture, Color) {
    static constexpr std::uint32_t colors[] = {0x3FB8AF, 0xD24B43, 0xF2BC3D, 0xD24B43, 0x3FB8AF};
    for (int i : {0, 4, 1, 3, 2}) {  // the middle feather lies over the others
        Vec2 tip{15 + 20.f * float(i), 14 + 6 * std::fabs(float(i) - 2)};
        auto feather = [tip](Vec2 at) { return shape::Line(at, {55, 66}, tip, 15); };
        FillOutlinedShape(picture, Color::Hex(colors[i]), feather);
    }
    auto band = [](Vec2 at) { return shape::Box(at, {55, 62}, {28, 5}, 4); };
    FillOutlinedShape(picture, Color::Hex(0x8A5A36), band);
}
void PaintFeelers(Picture& picture, Color) {
    for (float x : {26.f, 50.f})  // each ends in a knob
        FillOutlinedShape(picture, ink, 1.5f, [=](Vec2 at) {
            return AnyOf(shape::Line(at, {x, 46}, {x + 12, 14}, 4), disc(at, {x + 12, 12}, 5));
        });
}

constexpr struct {
    const char *trait, *part;
    int width, height;
    float above;  // how far its middle is above the top of the head
    void (*paint)(Picture& picture, Color skin);
    bool hasColorOfSkin = false;
} ornaments[] = {
    {"horns", "horns", 84, 62, 6, PaintHorns},
    {"crown", "crown", 64, 46, 10, PaintCrown},
    {"flame", "flame", 76, 66, 12, PaintFlame},
    {"antlers", "antlers", 110, 74, 22, PaintAntlers},
    {"spikes", "spikes", 96, 56, 6, PaintSpikes, true},
    {"leaf", "leaves", 70, 50, 8, PaintLeaves},
    {"feathers", "headdress", 110, 70, 8, PaintHeaddress},
    {"feelers", "feelers", 70, 50, 8, PaintFeelers},
};

// Adds the ornaments that the creature's traits name.
void AddOrnaments(SkeletonBuilder& figure, const Kind& kind, int head, Vec2 top) {
    for (auto& one : ornaments) {
        if (!kind.Has(one.trait)) continue;
        std::string key = one.hasColorOfSkin ? NameWithColors(one.part, {kind.skin}) : one.part;
        auto paint = [&one, skin = kind.skin](Picture& picture) { one.paint(picture, skin); };
        figure.AddSlot(one.trait, head, {top.x, top.y + one.above}, PaintedSprite(key, one.width, one.height, paint));
    }
}

// --- Creatures on the ground

// A beast's legs have the same names as a person's arms and legs, so that the same motions move them. "Back" means the
// far side.
struct BeastBones {
    int body, head, tail;
    int farHindLeg, farForeleg, nearHindLeg, nearForeleg;
};
BeastBones AddBeastBones(SkeletonBuilder& figure, float size) {
    int root = figure.AddRootWithShadow(size);
    int hip = figure.AddBone("hip", root, 0, 40);
    int body = figure.AddBone("body", hip, 0, 0);
    return {.body = body,
            .head = figure.AddBone("head", body, 40, 26),
            .tail = figure.AddBone("tail", body, -36, 12, 60),
            .farHindLeg = figure.AddBone("legBack", hip, -17, -10),
            .farForeleg = figure.AddBone("armBack", hip, 31, -10),
            .nearHindLeg = figure.AddBone("legFront", hip, -24, -10),
            .nearForeleg = figure.AddBone("armFront", hip, 24, -10)};
}

void PaintTurtleHead(Picture& picture, Color skin, bool angry) {
    FillOutlinedShape(picture, skin, [](Vec2 at) {  // head and neck
        return AnyOf(disc(at, {52, 28}, 22), shape::Line(at, {14, 54}, {44, 38}, 22));
    });
    FillShape(picture, Faded(Color::Hex(0xE88FA8), .6f), 3, [](Vec2 at) { return disc(at, {50, 37}, 4); });  // a cheek
    PaintSmile(picture, {64, 30}, 8, 1.1f, 34);
    DrawEye(picture, {57, 25}, 6.5f, angry);
}

float Dome(Vec2 at) { return Within(disc(at, {62, 64}, 51), Above(at, 66)); }
float Hexagon(Vec2 at, Vec2 middle) {
    constexpr float toSide = 12, sine = .866f, cosine = .5f;  // of 60 degrees
    Vec2 q = at - middle;
    return std::max(std::fabs(q.y) * sine + std::fabs(q.x) * cosine, std::fabs(q.x)) - toSide;
}
void PaintShell(Picture& picture, Color shell) {
    FillOutlinedShape(picture, shell, 3, Dome);
    for (Vec2 plate : {Vec2{62, 38}, Vec2{32, 52}, Vec2{92, 52}})
        FillOutlinedShape(picture, Lighter(shell, .22f), 1.6f, [=](Vec2 at) {
            constexpr float shellEdge = 6;  // stays free of plates
            return Within(Hexagon(at, plate), Dome(at) + shellEdge);
        });
    const Color rim = Color::Hex(0xEBCB8B);
    FillOutlinedShape(picture, rim, [](Vec2 at) { return shape::Box(at, {62, 69}, {55, 7}, 7); });
}

// The body of a turtle: the shell covers all but the head, the tail and the feet. What is added first is drawn first.
void AddShelledBody(SkeletonBuilder& figure, const Kind& kind, const BeastBones& bones) {
    Color skin = kind.skin, shell = Mix(Color::Hex(0xA9713F), skin, .15f);
    Sprite farLeg = LimbSprite(26, 38, Darker(skin, .25f)), nearLeg = LimbSprite(26, 38, skin);
    figure.AddSlot("tail", bones.tail, LimbSprite(16, 34, skin), -8, 10);
    figure.AddSlot("paw1", bones.farHindLeg, farLeg, 0, -13);
    figure.AddSlot("paw2", bones.farForeleg, farLeg, 0, -13);
    figure.AddSlot("paw3", bones.nearHindLeg, nearLeg, 0, -13);
    figure.AddSlot("paw4", bones.nearForeleg, nearLeg, 0, -13);
    figure.AddSlot("face", bones.head, {17, -20}, PartWithFace("turtle", kind, 84, 70, PaintTurtleHead));
    figure.AddSlot("body", bones.body, {-4, 6}, PartInColor("dome", shell, 124, 90, PaintShell));
    AddOrnaments(figure, kind, bones.head, {24, 4});
}

void PaintIceCrystals(Picture& picture) {
    for (float x : {26.f, 68.f, 47.f}) {
        float tip = x == 47 ? 6.f : 18.f, lean = (x - 56) * .3f;
        FillOutlinedShape(picture, Color::Hex(0x9FE3F7), [=](Vec2 at) {
            return shape::Polygon(
                at, {{x - 11, 60}, {x - 10 + lean, tip + 14}, {x + lean, tip}, {x + 9 + lean, tip + 16}, {x + 11, 60}});
        });
        FillShape(picture, Faded(White, .6f), [=](Vec2 at) {  // the side in the light
            return shape::Polygon(at, {{x - 8, 58}, {x - 7 + lean, tip + 15}, {x + lean, tip + 4}, {x, 58}});
        });
    }
}

void PaintBeastEars(Picture& picture, Color fur, bool areLong) {
    for (float x : {26.f, 52.f})
        FillOutlinedShape(picture, fur, [=](Vec2 at) {
            return areLong ? shape::Line(at, {x, 40}, {x - 8, 14}, 15)
                           : shape::Polygon(at, {{x - 13, 42}, {x + 11, 38}, {x - 5, 12}});
        });
}
void PaintHeadWithSnout(Picture& picture, Color fur) {
    FillOutlinedShape(picture, fur, [](Vec2 at) {
        return AnyOf(shape::Circle(at, {40, 54}, 28), shape::Box(at, {60, 62}, {16, 12}, 10));
    });
    // The end of the snout is lighter.
    FillShape(picture, Lighter(fur, .45f), 2, [](Vec2 at) { return shape::Box(at, {61, 64}, {13, 9}, 8); });
}
// A badger's white face, with a dark band from the ear over the eye to the nose.
void PaintStripedFace(Picture& picture, Color fur) {
    FillShape(picture, White, [](Vec2 at) {
        return AnyOf(shape::Circle(at, {40, 54}, 25), shape::Box(at, {60, 62}, {13, 9}, 8));
    });
    FillShape(picture, Darker(fur, .6f), [](Vec2 at) {
        return AnyOf(shape::Line(at, {24, 40}, {46, 50}, 15), shape::Line(at, {46, 50}, {68, 58}, 9));
    });
    FillShape(picture, White, [](Vec2 at) { return shape::Circle(at, {44, 50}, 8); });  // around the eye
}
void PaintTusk(Picture& picture) {
    FillOutlinedShape(picture, White, 1.5f, [](Vec2 at) { return shape::Polygon(at, {{60, 70}, {67, 70}, {65, 82}}); });
}

void PaintBeastHead(Picture& picture, const Kind& kind) {
    Color fur = kind.skin;
    PaintBeastEars(picture, fur, kind.Has("ears"));
    PaintHeadWithSnout(picture, fur);
    if (kind.Has("stripes")) PaintStripedFace(picture, fur);
    FillShape(picture, ink, [](Vec2 at) { return shape::Circle(at, {72, 57}, 5); });  // the nose
    DrawEye(picture, {44, 50}, 6.5f, kind.LooksAngry());
    if (kind.Has("tusks")) PaintTusk(picture);
}

Sprite BeastHead(const Kind& kind) {
    std::string look = kind.friendly ? "friend" : "beast";
    if (kind.Has("ears")) look += "E";
    if (kind.Has("tusks")) look += "T";
    if (kind.Has("stripes")) look += "L";
    return PaintedSprite(NameWithColors(look, {kind.skin}), 84, 92,
                         [=](Picture& picture) { PaintBeastHead(picture, kind); });
}

void AddBeastHeads(SkeletonBuilder& figure, const Kind& kind, int head) {
    if (kind.Has("mane")) figure.AddSlot("mane", head, BallSprite(92, Darker(kind.skin, .35f)), -6, 2);
    Sprite face = BeastHead(kind);
    bool hasThreeHeads = kind.Has("heads");
    if (hasThreeHeads) {
        figure.AddSlot("head2", head, face, -4, 34, 24);    // above the first head
        figure.AddSlot("head3", head, face, 22, -12, -16);  // below it
    }
    figure.AddSlot("face", head, face);
}

void PaintFurryTrunk(Picture& picture, Color fur) {
    FillOutlinedShape(picture, fur, [](Vec2 at) { return shape::Line(at, {34, 33}, {70, 33}, 52); });
    FillShape(picture, Faded(Lighter(fur, .45f), .7f), 3, [](Vec2 at) {  // the belly
        return Within(shape::Line(at, {34, 33}, {70, 33}, 50), Below(at, 43));
    });
}

// What is added first is drawn first, so the body covers the far legs, and the near legs cover the body.
void AddFurryBody(SkeletonBuilder& figure, const Kind& kind, const BeastBones& bones) {
    Color fur = kind.skin;
    Sprite farLeg = LimbSprite(20, 38, Darker(fur, .25f)), nearLeg = LimbSprite(20, 38, fur);
    int tailWidth = kind.Has("brush") ? 30 : 18;
    figure.AddSlot("tail", bones.tail, LimbSprite(tailWidth, 48, fur), 0, 20);
    figure.AddSlot("paw1", bones.farHindLeg, farLeg, 0, -13);
    figure.AddSlot("paw2", bones.farForeleg, farLeg, 0, -13);
    if (kind.Has("hump")) figure.AddSlot("hump", bones.body, BallSprite(62, Darker(fur, .1f)), -8, 24);
    if (kind.Has("crystals"))
        figure.AddSlot("crystals", bones.body, {-16, 34}, PaintedSprite("ice", 96, 64, PaintIceCrystals));
    figure.AddSlot("body", bones.body, PartInColor("beast body", fur, 104, 66, PaintFurryTrunk));
    figure.AddSlot("paw3", bones.nearHindLeg, nearLeg, 0, -13);
    figure.AddSlot("paw4", bones.nearForeleg, nearLeg, 0, -13);
    AddBeastHeads(figure, kind, bones.head);
    AddOrnaments(figure, kind, bones.head, {-4, 34});
}

// A creature on four legs.
void Beast(SkeletonBuilder& figure, const Kind& kind) {
    BeastBones bones = AddBeastBones(figure, kind.rule.size);
    if (kind.Has("shell"))
        AddShelledBody(figure, kind, bones);
    else
        AddFurryBody(figure, kind, bones);
}

void PaintSlime(Picture& picture, Color jelly, bool angry) {
    FillOutlinedShape(picture, jelly, 3, [](Vec2 at) {  // a drop with a broad foot
        return AnyOf(Within(shape::Circle(at, {52, 52}, 42), Above(at, 76)), shape::Box(at, {52, 68}, {46, 10}, 9));
    });
    FillShape(picture, Faded(White, .55f), 3, [](Vec2 at) {  // light on its upper left
        return shape::Box(at, {34, 32}, {8, 12}, 8, .6f);
    });
    for (float x : {50.f, 74.f}) DrawEye(picture, {x, 48}, 7, angry);
    FillShape(picture, ink, [](Vec2 at) {  // the mouth
        return Within(shape::Circle(at, {62, 60}, 8), Below(at, 61));
    });
}
void PaintMushroomCap(Picture& picture) {
    FillOutlinedShape(picture, Color::Hex(0xD24B43), 3, [](Vec2 at) {
        return Within(shape::Circle(at, {58, 58}, 51), Above(at, 48));
    });
    for (Vec2 spot : {Vec2{34, 32}, Vec2{62, 20}, Vec2{86, 36}})
        FillShape(picture, Color::Hex(0xF3E6C8), [spot](Vec2 at) { return shape::Circle(at, spot, 7); });
}

void Slime(SkeletonBuilder& figure, const Kind& kind) {
    int root = figure.AddRootWithShadow(kind.rule.size);
    int body = figure.AddBone("body", root, 0, 0);
    int head = figure.AddBone("head", body, 0, 34);
    figure.AddSlot("body", body, {0, 38}, PartWithFace("jelly", kind, 104, 84, PaintSlime));
    if (kind.Has("cap"))
        figure.AddSlot("cap", head, {0, 36},
                       PaintedSprite(NameWithColors("cap", {kind.skin}), 116, 60, PaintMushroomCap));
    AddOrnaments(figure, kind, head, {0, 38});
}

void PaintDragonHorns(Picture& picture) {
    for (float x : {74.f, 88.f})
        FillOutlinedShape(picture, Color::Hex(0xF3E6C8), [x](Vec2 at) {
            return shape::Polygon(at, {{x - 6, 34}, {x - 20, 14}, {x - 22, 2}, {x - 4, 12}, {x + 8, 28}});
        });
}
// The light side of neck and belly, with its scales.
void PaintDragonFront(Picture& picture) {
    auto front = [](Vec2 at) {
        return Without(AnyOf(shape::Line(at, {56, 88}, {62, 102}, 52), shape::Line(at, {70, 84}, {84, 64}, 26)),
                       disc(at, {34, 78}, 36));
    };
    FillShape(picture, Color::Hex(0xFBE6B4), front);
    FillShape(picture, Faded(ink, .35f), [front](Vec2 at) {  // a line between each two scales
        return Within(front(at), AnyOf(EdgeOf(Above(at, 97), 1), EdgeOf(Above(at, 110), 1)));
    });
}
void PaintDragonClaws(Picture& picture) {
    FillOutlinedShape(picture, White, 1.4f, [](Vec2 at) {  // two on each foot
        Vec2 onOneFoot = Mirrored(at, 68);
        return disc(Mirrored(onOneFoot, 16), {5, 141}, 3.4f);
    });
}
void PaintDragonFace(Picture& picture, bool angry) {
    FillShape(picture, ink, [](Vec2 at) { return shape::Line(at, {108, 61}, {130, 59}, 2.5f); });           // the mouth
    for (float x : {120.f, 128.f}) FillShape(picture, ink, [x](Vec2 at) { return disc(at, {x, 48}, 2); });  // nostrils
    for (float x : {88.f, 106.f}) DrawEye(picture, {x, 40}, 7, angry);
    if (!angry) return;
    for (float x : {114.f, 124.f})  // teeth
        FillShape(picture, White, [x](Vec2 at) { return shape::Polygon(at, {{x - 3, 61}, {x + 3, 61}, {x, 68}}); });
}

void PaintDragonBody(Picture& picture, Color skin, bool angry) {
    PaintDragonHorns(picture);
    auto farFoot = [](Vec2 at) { return shape::Line(at, {78, 112}, {82, 132}, 20); };
    auto trunkNeckAndHead = [](Vec2 at) {
        return AnyOf(shape::Line(at, {56, 88}, {62, 102}, 56), shape::Line(at, {70, 84}, {86, 52}, 30),
                     disc(at, {88, 44}, 25), shape::Line(at, {98, 52}, {122, 54}, 26));
    };
    auto nearFoot = [](Vec2 at) { return shape::Line(at, {50, 112}, {52, 132}, 22); };
    auto arm = [](Vec2 at) { return shape::Line(at, {70, 88}, {92, 96}, 13); };
    FillOutlinedShape(picture, Darker(skin, .2f), farFoot);
    FillOutlinedShape(picture, skin, 3, trunkNeckAndHead);
    PaintDragonFront(picture);
    FillOutlinedShape(picture, skin, nearFoot);
    FillOutlinedShape(picture, skin, arm);
    PaintDragonClaws(picture);
    PaintDragonFace(picture, angry);
}

void PaintDragonWing(Picture& picture, Color membrane) {
    FillOutlinedShape(picture, membrane, [](Vec2 at) {
        return shape::Polygon(at, {{96, 84}, {72, 10}, {8, 22}, {28, 40}, {20, 58}, {44, 60}, {46, 80}, {68, 74}});
    });
    for (Vec2 finger : {Vec2{24, 56}, Vec2{48, 76}})
        FillShape(picture, Faded(ink, .6f), [finger](Vec2 at) { return shape::Line(at, {71, 14}, finger, 2.4f); });
}
// Adds a wing that is turned around its shoulder, so that this point stays on the back.
void AddDragonWing(SkeletonBuilder& figure, const char* slot, int bone, Color membrane, float degrees) {
    float angle = degrees * .017453293f, sine = std::sin(angle), cosine = std::cos(angle);
    constexpr Vec2 shoulder{42, -32};  // seen from the middle of the picture
    Vec2 turnedShoulder{shoulder.x * cosine - shoulder.y * sine, shoulder.x * sine + shoulder.y * cosine};
    Vec2 at{-12 - turnedShoulder.x, -16 - turnedShoulder.y};
    figure.AddSlot(slot, bone, PartInColor("dragon wing", membrane, 104, 96, PaintDragonWing), at.x, at.y, degrees);
}
void PaintDragonTail(Picture& picture, Color skin) {
    FillOutlinedShape(picture, skin, [](Vec2 at) {  // it ends in a point like an arrow's
        return AnyOf(shape::Line(at, {84, 20}, {58, 42}, 20), shape::Line(at, {58, 42}, {28, 34}, 11),
                     shape::Polygon(at, {{32, 20}, {6, 30}, {28, 48}}));
    });
}

// A dragon hovers upright, with its head before both wings.
void AddDragonBody(SkeletonBuilder& figure, const Kind& kind, int body, int armBack, int armFront) {
    Color membrane = Mix(kind.skin, Color::Hex(0xD2553A), .6f);
    AddDragonWing(figure, "wingBack", armBack, Darker(membrane, .25f), -38);
    figure.AddSlot("tail", body, {-50, -48}, PartInColor("dragon tail", kind.skin, 92, 60, PaintDragonTail));
    figure.AddSlot("body", body, {8, -10}, PartWithFace("dragon", kind, 150, 150, PaintDragonBody));
    AddDragonWing(figure, "wingFront", armFront, membrane, 4);
    AddOrnaments(figure, kind, body, {20, 40});
}

// --- Flyers: bats, moths, birds, herons and dragons

constexpr Color beak = Color::Hex(0xEE8A35);  // of birds, and their legs

// A wing that points to the left.
Sprite MothWing(Color color) {
    return PaintedSprite(NameWithColors("round wing", {color}), 90, 76, [=](Picture& picture) {
        FillOutlinedShape(picture, color, [](Vec2 at) {
            return AnyOf(disc(at, {38, 28}, 25), disc(at, {50, 54}, 18));
        });
        FillShape(picture, Lighter(color, .6f), [](Vec2 at) { return disc(at, {34, 26}, 9); });  // an eyespot
    });
}
Sprite BirdWing(Color color) {
    return PaintedSprite(NameWithColors("feathers", {color}), 90, 76, [=](Picture& picture) {
        for (float i : {3.f, 2.f, 1.f, 0.f})
            FillOutlinedShape(picture, Lighter(color, .1f * i), [=](Vec2 at) {
                return shape::Line(at, {80, 34}, {16 + 10 * i, 14 + 15 * i}, 17);
            });
    });
}
Sprite BatWing(Color color) {
    return PaintedSprite(NameWithColors("wing", {color}), 90, 76, [=](Picture& picture) {
        FillOutlinedShape(picture, color, [](Vec2 at) {
            return shape::Polygon(at, {{84, 34}, {52, 8}, {8, 10}, {20, 28}, {14, 44}, {34, 42}, {40, 58}, {58, 46}});
        });
    });
}

void PaintHeron(Picture& picture, Color skin, bool angry) {
    FillOutlinedShape(picture, beak, [](Vec2 at) {  // the beak, two legs and their feet
        return AnyOf(shape::Polygon(at, {{82, 22}, {118, 33}, {82, 37}}), shape::Line(at, {42, 98}, {36, 140}, 4),
                     shape::Line(at, {36, 140}, {46, 140}, 4), shape::Line(at, {54, 98}, {54, 142}, 4),
                     shape::Line(at, {54, 142}, {64, 142}, 4));
    });
    FillOutlinedShape(picture, Darker(skin, .5f), [](Vec2 at) {  // a crest
        return AnyOf(shape::Line(at, {70, 22}, {42, 14}, 6), shape::Line(at, {70, 26}, {44, 28}, 6));
    });
    FillOutlinedShape(picture, skin, [](Vec2 at) {  // body, neck and head
        return AnyOf(shape::Line(at, {34, 88}, {56, 80}, 42), shape::Line(at, {62, 76}, {78, 54}, 15),
                     shape::Line(at, {78, 54}, {74, 32}, 15), disc(at, {76, 28}, 15));
    });
    FillShape(picture, Faded(White, .6f), 3, [](Vec2 at) {  // light feathers on neck and breast
        return AnyOf(shape::Line(at, {66, 84}, {80, 58}, 6), disc(at, {62, 86}, 9));
    });
    DrawEye(picture, {81, 26}, 5, angry);
}

// The others have a round body. These draw what shows behind it.

void PaintMothFeelers(Picture& picture, Color skin) {
    for (float x : {34.f, 58.f})
        FillOutlinedShape(picture, skin, [=](Vec2 at) {
            return AnyOf(shape::Line(at, {x, 34}, {x + 10, 10}, 4), disc(at, {x + 11, 9}, 4));
        });
}
void PaintBatEars(Picture& picture, Color skin) {
    for (float x : {34.f, 58.f})
        FillOutlinedShape(picture, skin, [=](Vec2 at) {
            return shape::Polygon(at, {{x - 9, 34}, {x + 9, 34}, {x, 10}});
        });
}
void PaintBeakCrestAndTail(Picture& picture, Color skin) {
    FillOutlinedShape(picture, beak, [](Vec2 at) {  // the beak and two legs
        return AnyOf(shape::Polygon(at, {{64, 42}, {88, 46}, {97, 62}, {84, 58}, {64, 60}}),
                     shape::Line(at, {42, 70}, {38, 88}, 4), shape::Line(at, {54, 70}, {52, 88}, 4));
    });
    FillOutlinedShape(picture, skin, [](Vec2 at) {  // the crest
        return AnyOf(shape::Line(at, {40, 26}, {18, 12}, 7), shape::Line(at, {46, 24}, {32, 6}, 7));
    });
    FillOutlinedShape(picture, Darker(skin, .2f), [](Vec2 at) {  // the tail
        return AnyOf(shape::Line(at, {30, 58}, {8, 58}, 9), shape::Line(at, {30, 62}, {8, 70}, 9),
                     shape::Line(at, {34, 66}, {14, 82}, 9));
    });
}

void PaintStripes(Picture& picture) {
    for (float x : {28.f, 42.f})
        FillShape(picture, Faded(ink, .85f), [=](Vec2 at) {
            return Within(disc(at, {46, 50}, 27), EdgeOf(disc(at, {x - 40, 50}, 42), 3.5f));
        });
}
void PaintTeeth(Picture& picture) {
    for (float x : {50.f, 60.f})
        FillShape(picture, White, [=](Vec2 at) { return shape::Polygon(at, {{x - 3, 60}, {x + 3, 60}, {x, 67}}); });
}

struct RoundFlyerLook {
    enum { Bat, Moth, Bird } animal;
    Color skin;
    bool hasStripes, looksAngry;
};
void PaintRoundFlyer(Picture& picture, const RoundFlyerLook& look) {
    if (look.animal == RoundFlyerLook::Moth) PaintMothFeelers(picture, look.skin);
    if (look.animal == RoundFlyerLook::Bird) PaintBeakCrestAndTail(picture, look.skin);
    if (look.animal == RoundFlyerLook::Bat) PaintBatEars(picture, look.skin);
    FillOutlinedShape(picture, look.skin, [](Vec2 at) { return disc(at, {46, 50}, 28); });
    if (look.animal == RoundFlyerLook::Bird)  // a white belly
        FillShape(picture, Faded(White, .55f), 3, [](Vec2 at) {
            return Within(disc(at, {46, 50}, 26), disc(at, {58, 78}, 20));
        });
    if (look.hasStripes) PaintStripes(picture);
    for (float x : {48.f, 66.f}) DrawEye(picture, {x, 46}, 6, look.looksAngry);
    if (look.animal == RoundFlyerLook::Bat && look.looksAngry) PaintTeeth(picture);
}

Sprite RoundFlyerBody(const Kind& kind) {
    RoundFlyerLook look{RoundFlyerLook::Bat, kind.skin, kind.Has("stripes"), kind.LooksAngry()};
    if (kind.Has("bird")) look.animal = RoundFlyerLook::Bird;
    if (kind.Has("moth")) look.animal = RoundFlyerLook::Moth;
    static constexpr const char* names[] = {"bat", "moth body", "bird"};
    std::string name = kind.NameWithMood(names[look.animal]);
    if (look.hasStripes) name += "=";
    return PaintedSprite(NameWithColors(name, {kind.skin}), 110, 92,
                         [look](Picture& picture) { PaintRoundFlyer(picture, look); });
}

void Flyer(SkeletonBuilder& figure, const Kind& kind) {
    int root = figure.AddRootWithShadow(kind.rule.size);
    int body = figure.AddBone("body", root, 0, 82);
    int armBack = figure.AddBone("armBack", body, 6, 8);  // its wings, which move as arms do
    int armFront = figure.AddBone("armFront", body, -6, 8);
    bool isDragon = kind.Has("snout"), isHeron = kind.Has("heron");
    if (isDragon) return AddDragonBody(figure, kind, body, armBack, armFront);
    auto wing = BatWing;
    if (kind.Has("bird")) wing = BirdWing;
    if (kind.Has("moth")) wing = MothWing;
    figure.AddSlot("wingBack", armBack, wing(Darker(kind.skin, .3f)), -38, 10);
    if (isHeron)
        figure.AddSlot("body", body, {13, 8}, PartWithFace("heron", kind, 124, 150, PaintHeron));
    else
        figure.AddSlot("body", body, {8, 0}, RoundFlyerBody(kind));
    figure.AddSlot("wingFront", armFront, wing(kind.skin), -38, isHeron ? 4 : 10);
    AddOrnaments(figure, kind, body, isHeron ? Vec2{20, 48} : Vec2{0, 30});
}

float GolemBody(Vec2 at) {
    return Rounded(shape::Polygon(at, {{30, 92}, {12, 44}, {26, 16}, {66, 10}, {106, 18}, {114, 50}, {96, 92}}), 6);
}

void PaintCuirass(Picture& picture, Color armour) {
    constexpr Color gold = Color::Hex(0xF2BC3D);
    auto belt = [](Vec2 at, float halfWidth) { return Within(GolemBody(at), EdgeOf(Above(at, 80), halfWidth)); };
    auto beltOutline = [=](Vec2 at) { return belt(at, 8.5f); };
    auto beltInside = [=](Vec2 at) { return belt(at, 6); };
    auto buckle = [](Vec2 at) { return shape::Box(at, {66, 80}, {8, 7}, 3); };
    auto seamBetweenPlates = [](Vec2 at) { return shape::Line(at, {66, 16}, {66, 72}, 4); };
    FillOutlinedShape(picture, armour, 3, GolemBody);
    FillShape(picture, ink, beltOutline);
    FillShape(picture, Shade(Lighter(gold, .15f), Darker(gold, .2f)), beltInside);
    FillOutlinedShape(picture, Lighter(gold, .3f), 2.5f, buckle);
    FillShape(picture, Faded(ink, .5f), seamBetweenPlates);
}

void PaintCracks(Picture& picture) {
    for (float x : {40.f, 76.f, 92.f})
        FillShape(picture, Faded(ink, .55f), [x](Vec2 at) {
            return AnyOf(shape::Line(at, {x, 54}, {x + 8, 70}, 2.4f), shape::Line(at, {x + 8, 70}, {x + 2, 84}, 2));
        });
}
void PaintFriendlyGolemFace(Picture& picture) {
    for (float x : {70.f, 94.f}) DrawEye(picture, {x, 36}, 7.5f);
    PaintSmile(picture, {82, 42}, 8, 1.3f, 46);
}
void PaintAngryGolemFace(Picture& picture, Color glowingEyes) {
    for (float x : {70.f, 94.f}) PaintGlow(picture, {x, 38}, 6, glowingEyes);
    FillShape(picture, ink, [](Vec2 at) { return shape::Line(at, {64, 28}, {100, 28}, 5); });  // dark brows
}

void PaintHelmet(Picture& picture, Color armour, bool angry) {
    const Color glowingEyes = Color::Hex(angry ? 0xD24B43 : 0x8FD8F5);
    FillOutlinedShape(picture, Lighter(armour, .15f), 3, [](Vec2 at) {
        return shape::Box(at, {42, 42}, {28, 28}, 18);
    });
    FillShape(picture, ink, [](Vec2 at) {  // slits before eyes and nose
        return AnyOf(shape::Box(at, {52, 40}, {17, 4}), shape::Box(at, {56, 54}, {2.5f, 12}));
    });
    for (float x : {48.f, 62.f}) PaintGlow(picture, {x, 40}, 2.6f, glowingEyes);
}

void PaintGreatBlade(Picture& picture) {
    FillOutlinedShape(picture, Color::Hex(0x9FB0BA), [](Vec2 at) {
        return shape::Polygon(at, {{20, 6}, {32, 24}, {29, 112}, {11, 112}, {8, 24}});
    });
    FillOutlinedShape(picture, Color::Hex(0x8A5A36), [](Vec2 at) {  // the guard and the grip
        return AnyOf(shape::Line(at, {5, 116}, {35, 116}, 8), shape::Line(at, {20, 118}, {20, 142}, 8));
    });
}

void AddGolemArm(SkeletonBuilder& figure, const std::string& slot, int bone, Color color) {
    figure.AddSlot(slot.c_str(), bone, LimbSprite(30, 64, color), 0, -20);
    figure.AddSlot((slot + "Fist").c_str(), bone, BallSprite(42, Darker(color, .08f)), 0, -46);
}
// Without a helmet, a golem's face is on its body.
Sprite GolemBodyWithFace(const Kind& kind) {
    bool isWood = kind.Has("wood");
    std::string name = kind.NameWithMood(isWood ? "trunk" : "boulder");
    Color glowingEyes = Color::Hex(isWood ? 0xF2BC3D : 0xEE8A35);
    return PaintedSprite(NameWithColors(name, {kind.skin}), 126, 104, [kind, glowingEyes](Picture& picture) {
        FillOutlinedShape(picture, kind.skin, 3, GolemBody);
        PaintCracks(picture);
        if (kind.LooksAngry())
            PaintAngryGolemFace(picture, glowingEyes);
        else
            PaintFriendlyGolemFace(picture);
    });
}
void AddKnightInArmour(SkeletonBuilder& figure, const Kind& kind, int body, int head) {
    figure.AddSlot("body", body, {4, 46}, PartInColor("cuirass", kind.skin, 126, 104, PaintCuirass));
    figure.AddSlot("face", head, {0, 14}, PartWithFace("helmet", kind, 84, 76, PaintHelmet));
}

// A broad figure of stone or wood, or a knight in armour. What is added first is drawn first.
void Golem(SkeletonBuilder& figure, const Kind& kind) {
    Color stone = kind.skin;
    int root = figure.AddRootWithShadow(kind.rule.size);
    int hip = figure.AddBone("hip", root, 0, 36);
    int body = figure.AddBone("body", hip, 0, 0);
    int head = figure.AddBone("head", body, 12, 74);
    int armBack = figure.AddBone("armBack", body, 36, 56);
    int armFront = figure.AddBone("armFront", body, -40, 56);
    int hand = figure.AddBone("weapon", armFront, 0, -46, -60);
    int legBack = figure.AddBone("legBack", hip, 20, 0);
    int legFront = figure.AddBone("legFront", hip, -20, 0);

    AddGolemArm(figure, "armBack", armBack, Darker(stone, .3f));
    figure.AddSlot("legBack", legBack, LimbSprite(32, 46, Darker(stone, .3f)), 0, -14);
    figure.AddSlot("legFront", legFront, LimbSprite(32, 46, Darker(stone, .1f)), 0, -14);
    bool isKnight = kind.Has("helmet");
    if (isKnight)
        AddKnightInArmour(figure, kind, body, head);
    else
        figure.AddSlot("body", body, {4, 46}, GolemBodyWithFace(kind));
    if (kind.Has("blade"))
        figure.AddSlot("blade", hand, {0, 52}, PaintedSprite("great blade", 40, 150, PaintGreatBlade));
    AddGolemArm(figure, "armFront", armFront, stone);
    AddOrnaments(figure, kind, head, {0, isKnight ? 44.f : 22.f});
}

// --- Robed figures

constexpr Color face = Color::Hex(0xF5CFA6);

bool IsPerson(const Kind& kind) { return kind.Has("hair") || kind.Has("beard") || kind.Has("face"); }

void PaintFaceUnderShortHair(Picture& picture, Color hair) {
    auto head = [](Vec2 at) { return disc(at, {61, 67}, 24); };
    FillOutlinedShape(picture, hair, 2, head);
    FillOutlinedShape(picture, face, 1.6f, [head](Vec2 at) {  // leaves hair above the forehead
        return Within(head(at), disc(at, {74, 82}, 30));
    });
}
void PaintBeard(Picture& picture, Color hair) {
    FillOutlinedShape(picture, hair, 2, [](Vec2 at) {
        float beard = Rounded(shape::Polygon(at, {{42, 80}, {80, 80}, {74, 92}, {62, 100}, {48, 92}}), 1);
        float moustache = shape::Line(at, {50, 78}, {80, 78}, 9);
        return AnyOf(beard, moustache);
    });
}

void PaintPerson(Picture& picture, const Kind& kind, Color hair) {
    bool hasLongHair = kind.Has("hair");  // it is drawn before, with the face
    if (!hasLongHair) PaintFaceUnderShortHair(picture, hair);
    bool hasBeard = kind.Has("beard");
    if (hasBeard) PaintBeard(picture, hair);
    if (!hasBeard)
        for (float x : {54.f, 79.f}) PaintRedCheek(picture, {x, 76});
    for (float x : {59.f, 75.f}) DrawEye(picture, {x, 67}, 6, kind.LooksAngry());
    if (!hasBeard) PaintSmile(picture, {67, 75}, 4.5f, 1, 77);
}

void PaintSkull(Picture& picture) {
    FillOutlinedShape(picture, Color::Hex(0xF3E6C8), 2, [](Vec2 at) {  // with its jaw
        return AnyOf(disc(at, {62, 60}, 20), shape::Box(at, {64, 76}, {11, 9}, 3));
    });
    for (float x : {57.f, 73.f}) FillShape(picture, ink, [=](Vec2 at) { return disc(at, {x, 60}, 5.5f); });
}

void PaintOwl(Picture& picture) {
    for (float side : {-1.f, 1.f})
        FillOutlinedShape(picture, Color::Hex(0x8A5A36), [=](Vec2 at) {  // ears
            float x = 61 + 15 * side;
            return shape::Polygon(at, {{x - 12, 44}, {x + 12, 44}, {x + 12 * side, 20}});
        });
    FillOutlinedShape(picture, Color::Hex(0xA9713F), [](Vec2 at) { return disc(at, {61, 64}, 27); });
    for (float x : {50.f, 74.f}) {
        FillOutlinedShape(picture, Color::Hex(0xFFF6DC), 1.6f, [=](Vec2 at) { return disc(at, {x, 62}, 12); });
        DrawEye(picture, {x + 1, 62}, 7.5f);
    }
    FillOutlinedShape(picture, Color::Hex(0xF2BC3D), 2, [](Vec2 at) {  // the beak
        return shape::Polygon(at, {{55, 70}, {69, 70}, {62, 84}});
    });
}

void PaintEyesInTheDark(Picture& picture, Color robe) {
    FillShape(picture, Darker(robe, .85f), [](Vec2 at) { return shape::Box(at, {62, 64}, {19, 21}, 17); });
    for (float x : {57.f, 73.f}) PaintGlow(picture, {x, 60}, 4.6f, Color::Hex(0xF2BC3D));
}

void PaintHood(Picture& picture, Color robe) {
    FillOutlinedShape(picture, Darker(robe, .1f), [](Vec2 at) { return disc(at, {52, 62}, 33); });
}
void PaintFaceUnderLongHair(Picture& picture, Color hair) {
    FillOutlinedShape(picture, face, [](Vec2 at) { return disc(at, {59, 66}, 27); });
    FillOutlinedShape(picture, hair, [](Vec2 at) {  // leaves the cheek and the chin free
        return Without(disc(at, {52, 62}, 33), disc(at, {78, 84}, 36));
    });
}
void PaintBeak(Picture& picture) {
    FillOutlinedShape(picture, Color::Hex(0xF2BC3D), [](Vec2 at) {
        return shape::Polygon(at, {{66, 62}, {108, 82}, {66, 80}});
    });
}
void PaintPointedHat(Picture& picture, Color cloth) {
    FillOutlinedShape(picture, cloth, [](Vec2 at) {
        float crown = Rounded(shape::Polygon(at, {{26, 42}, {78, 42}, {31, 10}}), 3);
        float brim = shape::Line(at, {14, 44}, {92, 44}, 10);
        return AnyOf(crown, brim);
    });
}

void PaintRobedHead(Picture& picture, const Kind& kind, Color hair) {
    Color robe = kind.skin;
    if (kind.Has("hair"))
        PaintFaceUnderLongHair(picture, hair);
    else
        PaintHood(picture, robe);
    if (IsPerson(kind)) PaintPerson(picture, kind, hair);
    if (kind.Has("skull"))
        PaintSkull(picture);
    else if (kind.Has("owl"))
        PaintOwl(picture);
    else if (!IsPerson(kind))
        PaintEyesInTheDark(picture, robe);
    if (kind.Has("beak")) PaintBeak(picture);
    if (kind.Has("hat")) PaintPointedHat(picture, Darker(robe, .3f));
}

Sprite RobedHead(const Kind& kind, Color hair) {
    static constexpr std::pair<const char*, const char*> looks[] = {{"skull", "skull hood"}, {"owl", "owl"},
                                                                    {"beak", "beak hood"},   {"beard", "beard"},
                                                                    {"hair", "hair"},        {"face", "person"}};
    auto look = std::ranges::find_if(looks, [&](auto& one) { return kind.Has(one.first); });
    std::string key = look == std::end(looks) ? "hood" : look->second;
    if (kind.Has("hat")) key += " hat";
    // The name has only the robe's colour, as the hair's follows from it.
    return PaintedSprite(NameWithColors(kind.NameWithMood(key), {kind.skin}), 112, 104,
                         [=](Picture& picture) { PaintRobedHead(picture, kind, hair); });
}

void PaintBow(Picture& picture) {
    auto string = [](Vec2 at) { return shape::Line(at, {23, 12}, {23, 112}, 1.8f); };
    auto bow = [](Vec2 at) { return Within(EdgeOf(disc(at, {-16, 62}, 64), 4), RightOf(at, 20)); };
    auto arrow = [](Vec2 at) {
        return AnyOf(shape::Line(at, {10, 62}, {64, 62}, 3), shape::Polygon(at, {{62, 55}, {76, 62}, {62, 69}}));
    };
    FillShape(picture, Lighter(ink, .6f), string);
    FillOutlinedShape(picture, Color::Hex(0xC58A4A), bow);
    FillOutlinedShape(picture, Color::Hex(0xF3E6C8), 1.6f, arrow);
}
void PaintQuiver(Picture& picture) {
    FillOutlinedShape(picture, Color::Hex(0xD24B43), 2, [](Vec2 at) {  // the feathers of two arrows
        return shape::Line(Mirrored(at, 22), {5, 12}, {5, 26}, 7);
    });
    FillOutlinedShape(picture, Color::Hex(0x8A5A36), [](Vec2 at) { return shape::Box(at, {22, 56}, {13, 28}, 5); });
}
void PaintAxe(Picture& picture) {
    auto handle = [](Vec2 at) { return shape::Line(at, {36, 10}, {36, 102}, 9); };
    auto blade = [](Vec2 at) {
        return Within(
            shape::Polygon(at, {{26, 24}, {44, 24}, {66, 6}, {84, 8}, {84, 64}, {66, 62}, {44, 46}, {26, 46}}),
            disc(at, {40, 35}, 38));
    };
    FillOutlinedShape(picture, Color::Hex(0x8A5A36), handle);
    FillOutlinedShape(picture, Color::Hex(0xC9D6DC), blade);
}
void PaintShaft(Picture& picture) {
    FillOutlinedShape(picture, Color::Hex(0x8A5A36), [](Vec2 at) { return shape::Line(at, {45, 24}, {45, 142}, 7); });
}
void PaintScythe(Picture& picture) {
    PaintShaft(picture);
    // The blade begins at the shaft: behind it, it would cover the face.
    FillOutlinedShape(picture, Color::Hex(0xC9D6DC), [](Vec2 at) {
        return Without(Within(disc(at, {40, 52}, 42), RightOf(at, 40)), disc(at, {36, 64}, 42));
    });
}
void PaintStaff(Picture& picture, Color robe) {
    PaintShaft(picture);
    Color orb = Lighter(ClothColor(Hash("orb") + std::uint32_t(robe.g * 9)), .3f);
    FillOutlinedShape(picture, orb, [](Vec2 at) { return disc(at, {45, 20}, 14); });
}

void AddHeldThing(SkeletonBuilder& figure, const Kind& kind, int body, int hand) {
    if (kind.Has("bow"))
        figure.AddSlot("bow", body, {48, 42}, PaintedSprite("bow", 80, 124, PaintBow));
    else if (kind.Has("axe"))
        figure.AddSlot("axe", hand, {12, 6}, PaintedSprite("axe", 90, 130, PaintAxe));
    else if (kind.Has("scythe"))
        figure.AddSlot("staff", hand, {0, 34}, PaintedSprite("scythe", 90, 150, PaintScythe));
    else
        figure.AddSlot("staff", hand, {0, 34}, PartInColor("staff", kind.skin, 90, 150, PaintStaff));
}

// Figures in robes of different colours also have different hair.
Color HairColor(const Kind& kind) {
    constexpr std::uint32_t white = 0xF1EEE4, colors[] = {0x7A4B32, 0xE3B45C, 0xB5573A, 0x46506B};
    if (kind.Has("beard")) return Color::Hex(white);
    Color robe = kind.rule.color;
    return Color::Hex(colors[int(robe.r * 2 + robe.b * 7 + 2) % 4]);
}
void PaintLocks(Picture& picture, Color hair) {
    FillOutlinedShape(picture, hair, [](Vec2 at) {
        return AnyOf(shape::Line(at, {44, 24}, {30, 56}, 44), shape::Line(at, {30, 56}, {20, 84}, 18),
                     shape::Line(at, {38, 56}, {38, 86}, 18));
    });
}
void PaintRobe(Picture& picture, Color cloth) {
    FillOutlinedShape(picture, cloth, [](Vec2 at) {
        return Rounded(
            shape::Polygon(at, {{36, 8}, {66, 8}, {90, 84}, {74, 78}, {60, 90}, {44, 80}, {28, 90}, {10, 82}}), 2);
    });
    FillShape(picture, Faded(Lighter(cloth, .5f), .6f), [](Vec2 at) {  // a fold in the light
        return shape::Polygon(at, {{48, 8}, {56, 8}, {66, 84}, {50, 82}});
    });
}

// A robe without feet, with a weapon or a staff: shamans, witches, reapers, archers. What is added first is drawn
// first.
void RobedFigure(SkeletonBuilder& figure, const Kind& kind) {
    Color robe = kind.skin, sleeve = Lighter(robe, .06f), hair = HairColor(kind);
    bool hasBow = kind.Has("bow");
    constexpr float weaponTurn = 4, quiverTurn = 28, bowArmTurn = 60;  // in degrees
    int root = figure.AddRootWithShadow(kind.rule.size);
    int hip = figure.AddBone("hip", root, 0, 4);
    int body = figure.AddBone("body", hip, 0, 0);
    int head = figure.AddBone("head", body, 6, 84);
    int armBack = figure.AddBone("armBack", body, -20, 60);
    int armFront = figure.AddBone("armFront", body, hasBow ? 22 : 36, 60);
    int hand = figure.AddBone("weapon", armFront, 6, -30, weaponTurn);

    if (kind.Has("hair")) figure.AddSlot("locks", head, PartInColor("locks", hair, 84, 100, PaintLocks), -18, -16);
    if (hasBow) figure.AddSlot("quiver", body, PaintedSprite("quiver", 44, 90, PaintQuiver), -24, 62, quiverTurn);
    figure.AddSlot("armBack", armBack, LimbSprite(22, 42, Darker(robe, .25f)), 0, -14);
    figure.AddSlot("body", body, PartInColor("robe", robe, 100, 96, PaintRobe), 0, 44);
    figure.AddSlot("face", head, RobedHead(kind, hair), 0, 14);
    AddHeldThing(figure, kind, body, hand);
    if (hasBow)  // holds the bow still, while `armFront` draws it. The robe hides `armBack`
        figure.AddSlot("armBow", body, LimbSprite(24, 48, sleeve), 34, 51, bowArmTurn);
    figure.AddSlot("armFront", armFront, LimbSprite(24, 44, sleeve), 0, -14);
    AddOrnaments(figure, kind, head, {0, IsPerson(kind) ? 40.f : 46.f});
}

// --- Creatures that float, swim or coil

void AddSmallWings(SkeletonBuilder& figure, Color skin, int body) {
    Sprite wing = PaintedSprite(NameWithColors("small wing", {skin}), 70, 60, [skin](Picture& picture) {
        FillOutlinedShape(picture, Darker(skin, .35f), [](Vec2 at) {
            return shape::Polygon(at, {{64, 44}, {44, 8}, {8, 12}, {18, 28}, {12, 42}, {32, 40}, {40, 54}});
        });
    });
    figure.AddSlot("wing1", body, {-44, 22}, wing);
    figure.AddSlot("wing2", body, {-26, 34}, wing);
}
// A head, and below it ever smaller discs in a bow.
float Wisp(Vec2 at) {
    float nearest = disc(at, {54, 42}, 32);
    for (int i = 0; i < 6; i++)
        nearest = AnyOf(nearest, disc(at, {52 - 1.6f * float(i * i), 56 + 10.f * float(i)}, 27 - 4.4f * float(i)));
    return nearest;
}
void PaintFriendlySpiritFace(Picture& picture) {
    for (float x : {54.f, 73.f}) DrawEye(picture, {x, 40}, 7);
    for (float x : {47.f, 79.f}) PaintRedCheek(picture, {x, 50});
    FillShape(picture, ink, [](Vec2 at) { return Within(disc(at, {64, 50}, 6), Below(at, 51)); });  // laughs
}
void PaintAngrySpiritFace(Picture& picture) {
    for (float x : {54.f, 73.f}) PaintGlow(picture, {x, 40}, 6, Color::Hex(0xFFF6DC));
    FillShape(picture, Faded(ink, .8f), [](Vec2 at) { return shape::Box(at, {64, 58}, {6, 8}, 6); });  // howls
}
Sprite SpiritBody(const Kind& kind, Color veil) {
    return PaintedSprite(NameWithColors(kind.NameWithMood("spirit"), {veil}), 100, 124,
                         [veil, angry = kind.LooksAngry()](Picture& picture) {
                             FillOutlinedShape(picture, veil, Wisp);
                             if (angry)
                                 PaintAngrySpiritFace(picture);
                             else
                                 PaintFriendlySpiritFace(picture);
                         });
}

// A ghost that floats and ends in a thin wisp.
void Spirit(SkeletonBuilder& figure, const Kind& kind) {
    Color veil = Lighter(kind.skin, .25f);
    int root = figure.AddRootWithShadow(kind.rule.size);
    int body = figure.AddBone("body", root, 0, 74);
    int armBack = figure.AddBone("armBack", body, 22, -14);
    int armFront = figure.AddBone("armFront", body, -22, -14);  // low, so that the arms never lie across the eyes
    if (kind.Has("wings")) AddSmallWings(figure, kind.skin, body);
    figure.AddSlot("armBack", armBack, LimbSprite(18, 36, Darker(veil, .2f)), 4, -8);
    figure.AddSlot("body", body, {0, -12}, SpiritBody(kind, veil));
    figure.AddSlot("armFront", armFront, LimbSprite(18, 38, veil), 2, -8);
    AddOrnaments(figure, kind, body, {4, 48});
}

void PaintTailFin(Picture& picture, Color scale) {
    FillOutlinedShape(picture, Darker(scale, .15f), [](Vec2 at) {
        return Rounded(shape::Polygon(at, {{54, 34}, {10, 6}, {22, 34}, {8, 64}}), 2);
    });
}
float RayShape(Vec2 at) {
    return Rounded(shape::Polygon(at, {{12, 40}, {50, 12}, {98, 24}, {118, 44}, {96, 60}, {50, 70}}), 6);
}
float FishShape(Vec2 at) { return Within(disc(at, {64, 78}, 68), disc(at, {64, 2}, 68)); }

void PaintFishBody(Picture& picture, Color scale, bool isRay, bool angry) {
    FillOutlinedShape(picture, scale, isRay ? RayShape : FishShape);
    FillShape(picture, Faded(Lighter(scale, .5f), .7f), 3, [](Vec2 at) {  // the belly
        return Within(disc(at, {64, 6}, 62), Below(at, 46));
    });
    DrawEye(picture, {92, 36}, 8, angry);
    FillShape(picture, ink, [](Vec2 at) { return shape::Line(at, {100, 52}, {114, 48}, 3.4f); });  // the mouth
}
Sprite FishBody(const Kind& kind) {
    bool isRay = kind.Has("flat");
    return PaintedSprite(NameWithColors(isRay ? "ray" : "fish", {kind.skin}), 130, 80, [kind, isRay](Picture& picture) {
        PaintFishBody(picture, kind.skin, isRay, kind.LooksAngry());
    });
}

void Fish(SkeletonBuilder& figure, const Kind& kind) {
    Color scale = kind.skin;
    int root = figure.AddRootWithShadow(kind.rule.size);
    int body = figure.AddBone("body", root, 0, 66);
    int tail = figure.AddBone("tail", body, -44, 0);
    int armBack = figure.AddBone("armBack", body, 4, 8);  // its fins, which move as arms do
    int armFront = figure.AddBone("armFront", body, -14, -12);
    figure.AddSlot("tail", tail, {-16, 0}, PartInColor("tail fin", scale, 60, 70, PaintTailFin));
    figure.AddSlot("finBack", armBack, LimbSprite(20, 48, Darker(scale, .3f)), 0, 22);
    figure.AddSlot("body", body, FishBody(kind));
    figure.AddSlot("finFront", armFront, LimbSprite(20, 36, Darker(scale, .1f)), -2, -14);
    AddOrnaments(figure, kind, body, {10, 32});
}

void PaintCoil(Picture& picture, Color scale) {
    auto upperRing = [](Vec2 at) { return shape::Box(at, {62, 20}, {36, 13}, 13); };
    auto lowerRing = [](Vec2 at) { return shape::Box(at, {62, 42}, {52, 13}, 13); };
    FillOutlinedShape(picture, Lighter(scale, .06f), upperRing);
    FillOutlinedShape(picture, scale, lowerRing);
}
Sprite CobraHead(const Kind& kind) {
    return PaintedSprite(NameWithColors("cobra", {kind.skin}), 100, 90, [kind](Picture& picture) {
        FillOutlinedShape(picture, Darker(kind.skin, .18f), [](Vec2 at) {  // the hood
            return Rounded(shape::Polygon(at, {{10, 44}, {24, 12}, {56, 8}, {62, 70}, {36, 84}}), 3);
        });
        FillOutlinedShape(picture, kind.skin, [](Vec2 at) {  // head and snout
            return AnyOf(disc(at, {54, 36}, 22), shape::Box(at, {72, 44}, {16, 10}, 9));
        });
        DrawEye(picture, {60, 32}, 6, kind.LooksAngry());
        FillShape(picture, White, [](Vec2 at) {  // a fang
            return shape::Polygon(at, {{74, 52}, {80, 52}, {77, 62}});
        });
    });
}

// A coil with a raised neck and a hood.
void Snake(SkeletonBuilder& figure, const Kind& kind) {
    Color scale = kind.skin;
    int root = figure.AddRootWithShadow(kind.rule.size);
    int hip = figure.AddBone("hip", root, 0, 6);
    int body = figure.AddBone("body", hip, 4, 26);
    int head = figure.AddBone("head", body, 12, 58);
    int tail = figure.AddBone("tail", hip, -44, 10, 50);
    figure.AddSlot("tail", tail, LimbSprite(16, 50, Darker(scale, .1f)), 0, 18);
    figure.AddSlot("neck", body, LimbSprite(34, 78, scale), 4, 26, -10);
    figure.AddSlot("coil", hip, {0, 20}, PartInColor("coil", scale, 124, 62, PaintCoil));
    figure.AddSlot("face", head, {2, 8}, CobraHead(kind));
    AddOrnaments(figure, kind, head, {6, 44});
}

void PaintShard(Picture& picture, Color stone) {
    FillOutlinedShape(picture, stone, [](Vec2 at) {
        return shape::Polygon(at, {{20, 6}, {32, 30}, {20, 54}, {8, 30}});
    });
}
Sprite Shard(Color stone) { return PartInColor("shard", stone, 40, 60, PaintShard); }
void PaintCrystalWithEye(Picture& picture, Color stone) {
    FillOutlinedShape(picture, stone, 3, [](Vec2 at) {
        return shape::Polygon(at, {{45, 8}, {76, 40}, {68, 84}, {45, 108}, {20, 82}, {14, 40}});
    });
    FillShape(picture, Faded(White, .3f), [](Vec2 at) {  // the side in the light
        return shape::Polygon(at, {{45, 12}, {38, 44}, {44, 100}, {22, 80}, {17, 42}});
    });
    PaintGlow(picture, {52, 52}, 11, Color::Hex(0xFFF6DC));                                // the eye
    FillShape(picture, ink, [](Vec2 at) { return shape::Box(at, {55, 52}, {4, 9}, 4); });  // its narrow pupil
}

// A floating crystal with an eye, between two shards.
void Stone(SkeletonBuilder& figure, const Kind& kind) {
    Color stone = Lighter(kind.skin, .15f);
    int root = figure.AddRootWithShadow(kind.rule.size);
    int body = figure.AddBone("body", root, 0, 70);
    int armBack = figure.AddBone("armBack", body, 10, 10);
    int armFront = figure.AddBone("armFront", body, -10, 10);
    figure.AddSlot("shardBack", armBack, Shard(Darker(stone, .25f)), 46, 14);
    figure.AddSlot("body", body, PartInColor("crystal", stone, 90, 116, PaintCrystalWithEye));
    figure.AddSlot("shardFront", armFront, Shard(stone), -44, -10);
    AddOrnaments(figure, kind, body, {0, 60});
}

// --- From a name to a creature

using CreatureBuilder = void (*)(SkeletonBuilder&, const Kind&);
CreatureBuilder FindBuilder(std::string_view build) {  // null if `build` is not known
    static constexpr std::pair<std::string_view, CreatureBuilder> builders[] = {
        {"beast", Beast},   {"slime", Slime}, {"flyer", Flyer}, {"golem", Golem}, {"robed", RobedFigure},
        {"spirit", Spirit}, {"fish", Fish},   {"snake", Snake}, {"stone", Stone}};
    for (auto& [name, builder] : builders)
        if (name == build) return builder;
    return nullptr;
}

// "FoxParty", "FoxForest" and "FoxLobby" are the same fox.
std::string_view WithoutPlace(std::string_view name) {
    for (std::string_view place : {"Party", "Forest", "Lobby"})
        if (name.ends_with(place)) name.remove_suffix(place.size());
    return name;
}

// Chooses a look for a name that no rule in art.rules fits. The same name always gets the same look.
void InventLook(CreatureLook& look, std::uint32_t nameHash, bool friendly) {
    constexpr const char* builds[] = {"slime", "flyer", "beast", "spirit"};
    look.build = builds[nameHash % 4];
    bool hasEarsOrCap = nameHash & 16;  // half of them: beasts get ears, slimes a cap
    if (hasEarsOrCap) look.traits = {"ears", "cap"};
    if (!friendly) look.traits.push_back("tusks");
}

Color SkinColor(const CreatureLook& look, std::uint32_t nameHash, bool friendly) {
    bool hasOwnColor = look.color.a > 0;
    Color skin = look.color;
    if (!hasOwnColor) skin = friendly ? ClothColor(nameHash) : Darker(ClothColor(nameHash / 3), .12f);
    return friendly ? Lighter(skin, .3f) : skin;
}

}  // namespace

std::shared_ptr<SkeletonData> MakeCreature(std::string_view name, bool friendly) {
    std::uint32_t nameHash = Hash(WithoutPlace(name));
    CreatureLook look = ArtRules::FindCreatureLook(name);
    if (!FindBuilder(look.build)) InventLook(look, nameHash, friendly);
    Color skin = SkinColor(look, nameHash, friendly);
    if (friendly) look.size *= .8f;
    SkeletonBuilder figure;
    FindBuilder(look.build)(figure, {look, skin, friendly});
    return figure.data;
}

static void PaintStemWithLeaves(Picture& picture) {
    const Color green = Color::Hex(0x5DA35A);
    for (float side : {-1.f, 1.f})
        FillOutlinedShape(picture, green, [side](Vec2 at) {
            return shape::Line(at, {45, 54}, {45 + side * 32, 42}, 15);
        });
    FillOutlinedShape(picture, green, [](Vec2 at) { return shape::Line(at, {45, 6}, {45, 56}, 10); });
}

constexpr Color petal = Color::Hex(0xD24B43);

static void PaintTooth(Picture& picture, Vec2 tip, float gums) {
    FillShape(picture, White, [=](Vec2 at) { return shape::Polygon(at, {{tip.x - 6, gums}, {tip.x + 6, gums}, tip}); });
}
static void PaintUpperJaw(Picture& picture) {
    FillOutlinedShape(picture, petal, [](Vec2 at) { return Within(shape::Circle(at, {42, 42}, 36), Above(at, 38)); });
    for (float x : {22.f, 38.f, 54.f}) PaintTooth(picture, {x, 27}, 37);
    DrawEye(picture, {52, 20}, 6);
}
static void PaintLowerJaw(Picture& picture) {
    FillOutlinedShape(picture, Darker(petal, .15f), [](Vec2 at) {
        return Within(shape::Circle(at, {42, 4}, 36), Below(at, 8));
    });
    for (float x : {22.f, 38.f, 54.f}) PaintTooth(picture, {x, 19}, 9);
}

// A snapping flower: its upper jaw opens.
std::shared_ptr<SkeletonData> Plant() {
    SkeletonBuilder figure;
    int root = figure.AddRootWithShadow(1);
    int head = figure.AddBone("head", root, 0, 52);
    int jaw = figure.AddBone("jaw", head, -30, 0);
    figure.AddSlot("stem", root, {0, 28}, PaintedSprite("stem", 90, 62, PaintStemWithLeaves));
    figure.AddSlot("lower", head, {0, -19}, PaintedSprite("petals lower", 84, 46, PaintLowerJaw));
    figure.AddSlot("upper", jaw, {30, 19}, PaintedSprite("petals upper", 84, 46, PaintUpperJaw));
    return figure.data;
}

}  // namespace engine
