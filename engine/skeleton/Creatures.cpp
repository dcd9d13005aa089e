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

void PaintGlow(Picture& p, Vec2 at, float size, Color color) {
    FillShape(p, Faded(color, .4f), 4, [&](Vec2 q) { return disc(q, at, size * 1.7f); });
    FillShape(p, Lighter(color, .6f), [&](Vec2 q) { return disc(q, at, size); });
}
// The mouth is the part of a ring that lies below `top`.
void PaintSmile(Picture& p, Vec2 middle, float radius, float halfWidth, float top) {
    FillShape(p, ink, [=](Vec2 at) { return Within(EdgeOf(disc(at, middle, radius), halfWidth), Below(at, top)); });
}
void PaintRedCheek(Picture& p, Vec2 middle) {
    FillShape(p, Faded(Color::Hex(0xE8766F), .5f), 3, [=](Vec2 at) { return disc(at, middle, 4); });
}

// --- Ornaments of a head or body

void PaintHorns(Picture& p, Color) {
    FillOutlinedShape(p, Color::Hex(0xF3E6C8), [](Vec2 at) {  // both in one outline
        Vec2 onRightHorn{42 + std::fabs(at.x - 42), at.y};    // the left one is its mirror image
        return Without(disc(onRightHorn, {56, 32}, 20), disc(onRightHorn, {49, 22}, 19));
    });
}
void PaintCrown(Picture& p, Color) {
    FillOutlinedShape(p, Color::Hex(0xF2BC3D), [](Vec2 at) {
        return shape::Polygon(at, {{8, 12}, {20, 24}, {32, 6}, {44, 24}, {56, 12}, {52, 38}, {12, 38}});
    });
}
void PaintFlame(Picture& p, Color) {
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
    FillOutlinedShape(p, Color::Hex(0xEE8A35), [=](Vec2 at) { return tongues(at, 0); });
    FillShape(p, Color::Hex(0xF2D25C), [=](Vec2 at) { return tongues(at, 12) + 5; });  // a smaller flame in it
}
void PaintAntlers(Picture& p, Color) {
    FillOutlinedShape(p, Color::Hex(0xB98A5A), [](Vec2 at) {
        Vec2 q = Mirrored(at, 55);  // one antler and its mirror image
        return AnyOf(shape::Line(q, {12, 66}, {32, 36}, 9), shape::Line(q, {32, 36}, {44, 12}, 7),
                     shape::Line(q, {32, 36}, {22, 16}, 7), shape::Line(q, {22, 52}, {44, 42}, 6));
    });
}
void PaintSpikes(Picture& p, Color skin) {
    FillOutlinedShape(p, Darker(skin, .35f), [](Vec2 at) {
        return shape::Polygon(at,
                              {{8, 48}, {12, 22}, {30, 36}, {38, 8}, {52, 34}, {66, 10}, {72, 38}, {88, 26}, {88, 48}});
    });
}
void PaintLeaves(Picture& p, Color) {
    for (Vec2 tip : {Vec2{12, 16}, Vec2{58, 16}, Vec2{35, 6}}) {
        constexpr Vec2 stem{35, 46};
        Vec2 along = tip - stem, middle = (tip + stem) * .5f, side = Vec2{-along.y, along.x} * .26f;
        FillOutlinedShape(p, Color::Hex(0x5DA35A), [=](Vec2 at) {
            return Rounded(shape::Polygon(at, {stem, middle + side, tip, middle - side}), 2);
        });
        FillShape(p, Faded(ink, .45f), [=](Vec2 at) {  // its vein
            return shape::Line(at, {35, 44}, tip + (middle - tip) * .4f, 1.6f);
        });
    }
}
void PaintHeaddress(Picture& p, Color) {
    static constexpr std::uint32_t colors[] = {0x3FB8AF, 0xD24B43, 0xF2BC3D, 0xD24B43, 0x3FB8AF};
    for (int i : {0, 4, 1, 3, 2}) {  // the middle feather lies over the others
        Vec2 tip{15 + 20.f * float(i), 14 + 6 * std::fabs(float(i) - 2)};
        // A feather.
        FillOutlinedShape(p, Color::Hex(colors[i]), [=](Vec2 at) { return shape::Line(at, {55, 66}, tip, 15); });
    }
    // The band that holds them.
    FillOutlinedShape(p, Color::Hex(0x8A5A36), [](Vec2 at) { return shape::Box(at, {55, 62}, {28, 5}, 4); });
}
void PaintFeelers(Picture& p, Color) {
    for (float x : {26.f, 50.f})  // each ends in a knob
        FillOutlinedShape(p, ink, 1.5f, [=](Vec2 at) {
            return AnyOf(shape::Line(at, {x, 46}, {x + 12, 14}, 4), disc(at, {x + 12, 12}, 5));
        });
}

constexpr struct {
    const char *trait, *part;
    int width, height;
    float above;  // how far its middle is above the top of the head
    void (*paint)(Picture& p, Color skin);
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
void AddOrnaments(SkeletonBuilder& b, const Kind& kind, int head, Vec2 top) {
    for (auto& one : ornaments) {
        if (!kind.Has(one.trait)) continue;
        std::string key = one.hasColorOfSkin ? PartCacheKey(one.part, {kind.skin}) : one.part;
        auto paint = [&one, skin = kind.skin](Picture& p) { one.paint(p, skin); };
        b.Slot(one.trait, head, {top.x, top.y + one.above}, Part(key, one.width, one.height, paint));
    }
}

// --- Creatures on the ground

// A beast's legs have the same names as a person's arms and legs, so that the same motions move them. "Back" means the
// far side.
struct BeastBones {
    int body, head, tail;
    int farHindLeg, farForeleg, nearHindLeg, nearForeleg;
};
BeastBones AddBeastBones(SkeletonBuilder& b, float size) {
    int root = b.Stand(size);
    int hip = b.Bone("hip", root, 0, 40);
    int body = b.Bone("body", hip, 0, 0);
    return {.body = body,
            .head = b.Bone("head", body, 40, 26),
            .tail = b.Bone("tail", body, -36, 12, 60),
            .farHindLeg = b.Bone("legBack", hip, -17, -10),
            .farForeleg = b.Bone("armBack", hip, 31, -10),
            .nearHindLeg = b.Bone("legFront", hip, -24, -10),
            .nearForeleg = b.Bone("armFront", hip, 24, -10)};
}

void PaintTurtleHead(Picture& p, Color skin, bool angry) {
    FillOutlinedShape(p, skin, [](Vec2 at) {  // head and neck
        return AnyOf(disc(at, {52, 28}, 22), shape::Line(at, {14, 54}, {44, 38}, 22));
    });
    FillShape(p, Faded(Color::Hex(0xE88FA8), .6f), 3, [](Vec2 at) { return disc(at, {50, 37}, 4); });  // a cheek
    PaintSmile(p, {64, 30}, 8, 1.1f, 34);
    DrawEye(p, {57, 25}, 6.5f, angry);
}
Sprite TurtleHead(const Kind& kind) {
    return Part(PartCacheKey(kind.NameWithMood("turtle"), {kind.skin}), 84, 70,
                [kind](Picture& p) { PaintTurtleHead(p, kind.skin, kind.LooksAngry()); });
}

float Dome(Vec2 at) { return Within(disc(at, {62, 64}, 51), Above(at, 66)); }
float Hexagon(Vec2 at, Vec2 middle) {
    constexpr float toSide = 12, sinus = .866f, cosinus = .5f;  // of 60 degrees
    Vec2 q = at - middle;
    return std::max(std::fabs(q.y) * sinus + std::fabs(q.x) * cosinus, std::fabs(q.x)) - toSide;
}
void PaintShell(Picture& p, Color shell) {
    FillOutlinedShape(p, shell, 3, Dome);
    for (Vec2 plate : {Vec2{62, 38}, Vec2{32, 52}, Vec2{92, 52}})
        FillOutlinedShape(p, Lighter(shell, .22f), 1.6f, [=](Vec2 at) {
            constexpr float shellEdge = 6;  // stays free of plates
            return Within(Hexagon(at, plate), Dome(at) + shellEdge);
        });
    const Color rim = Color::Hex(0xEBCB8B);
    FillOutlinedShape(p, rim, [](Vec2 at) { return shape::Box(at, {62, 69}, {55, 7}, 7); });
}

// The body of a turtle: the shell covers all but the head, the tail and the feet. What is added first is drawn first.
void AddShelledBody(SkeletonBuilder& b, const Kind& kind, const BeastBones& bones) {
    Color skin = kind.skin, shell = Mix(Color::Hex(0xA9713F), skin, .15f);
    Sprite farLeg = LimbSprite(26, 38, Darker(skin, .25f)), nearLeg = LimbSprite(26, 38, skin);
    b.Slot("tail", bones.tail, LimbSprite(16, 34, skin), -8, 10);
    b.Slot("paw1", bones.farHindLeg, farLeg, 0, -13);
    b.Slot("paw2", bones.farForeleg, farLeg, 0, -13);
    b.Slot("paw3", bones.nearHindLeg, nearLeg, 0, -13);
    b.Slot("paw4", bones.nearForeleg, nearLeg, 0, -13);
    b.Slot("face", bones.head, {17, -20}, TurtleHead(kind));
    b.Slot("body", bones.body, {-4, 6},
           Part(PartCacheKey("dome", {shell}), 124, 90, [shell](Picture& p) { PaintShell(p, shell); }));
    AddOrnaments(b, kind, bones.head, {24, 4});
}

void PaintIceCrystals(Picture& p) {
    for (float x : {26.f, 68.f, 47.f}) {
        float tip = x == 47 ? 6.f : 18.f, lean = (x - 56) * .3f;
        FillOutlinedShape(p, Color::Hex(0x9FE3F7), [=](Vec2 at) {
            return shape::Polygon(
                at, {{x - 11, 60}, {x - 10 + lean, tip + 14}, {x + lean, tip}, {x + 9 + lean, tip + 16}, {x + 11, 60}});
        });
        FillShape(p, Faded(White, .6f), [=](Vec2 at) {  // the side in the light
            return shape::Polygon(at, {{x - 8, 58}, {x - 7 + lean, tip + 15}, {x + lean, tip + 4}, {x, 58}});
        });
    }
}

void PaintBeastEars(Picture& p, Color fur, bool areLong) {
    for (float x : {26.f, 52.f})
        FillOutlinedShape(p, fur, [=](Vec2 at) {
            return areLong ? shape::Line(at, {x, 40}, {x - 8, 14}, 15)
                           : shape::Polygon(at, {{x - 13, 42}, {x + 11, 38}, {x - 5, 12}});
        });
}
void PaintHeadWithSnout(Picture& p, Color fur) {
    FillOutlinedShape(p, fur, [](Vec2 at) {
        return AnyOf(shape::Circle(at, {40, 54}, 28), shape::Box(at, {60, 62}, {16, 12}, 10));
    });
    // The end of the snout is lighter.
    FillShape(p, Lighter(fur, .45f), 2, [](Vec2 at) { return shape::Box(at, {61, 64}, {13, 9}, 8); });
}
// A badger's white face, with a dark band from the ear over the eye to the nose.
void PaintStripedFace(Picture& p, Color fur) {
    FillShape(p, White, [](Vec2 at) {
        return AnyOf(shape::Circle(at, {40, 54}, 25), shape::Box(at, {60, 62}, {13, 9}, 8));
    });
    FillShape(p, Darker(fur, .6f), [](Vec2 at) {
        return AnyOf(shape::Line(at, {24, 40}, {46, 50}, 15), shape::Line(at, {46, 50}, {68, 58}, 9));
    });
    FillShape(p, White, [](Vec2 at) { return shape::Circle(at, {44, 50}, 8); });  // around the eye
}
void PaintTusk(Picture& p) {
    FillOutlinedShape(p, White, 1.5f, [](Vec2 at) { return shape::Polygon(at, {{60, 70}, {67, 70}, {65, 82}}); });
}

void PaintBeastHead(Picture& p, const Kind& kind) {
    Color fur = kind.skin;
    PaintBeastEars(p, fur, kind.Has("ears"));
    PaintHeadWithSnout(p, fur);
    if (kind.Has("stripes")) PaintStripedFace(p, fur);
    FillShape(p, ink, [](Vec2 at) { return shape::Circle(at, {72, 57}, 5); });  // the nose
    DrawEye(p, {44, 50}, 6.5f, kind.LooksAngry());
    if (kind.Has("tusks")) PaintTusk(p);
}

Sprite BeastHead(const Kind& kind) {
    std::string look = kind.friendly ? "friend" : "beast";
    if (kind.Has("ears")) look += "E";
    if (kind.Has("tusks")) look += "T";
    if (kind.Has("stripes")) look += "L";
    return Part(PartCacheKey(look, {kind.skin}), 84, 92, [=](Picture& p) { PaintBeastHead(p, kind); });
}

void AddBeastHeads(SkeletonBuilder& b, const Kind& kind, int head) {
    if (kind.Has("mane")) b.Slot("mane", head, BallSprite(92, Darker(kind.skin, .35f)), -6, 2);
    Sprite face = BeastHead(kind);
    bool hasThreeHeads = kind.Has("heads");
    if (hasThreeHeads) {
        b.Slot("head2", head, face, -4, 34, 24);    // above the first head
        b.Slot("head3", head, face, 22, -12, -16);  // below it
    }
    b.Slot("face", head, face);
}

Sprite FurryTrunk(Color fur) {
    return Part(PartCacheKey("beast body", {fur}), 104, 66, [fur](Picture& p) {
        FillOutlinedShape(p, fur, [](Vec2 at) { return shape::Line(at, {34, 33}, {70, 33}, 52); });
        FillShape(p, Faded(Lighter(fur, .45f), .7f), 3, [](Vec2 at) {  // the belly
            return Within(shape::Line(at, {34, 33}, {70, 33}, 50), Below(at, 43));
        });
    });
}

// What is added first is drawn first, so the body covers the far legs, and the near legs cover the body.
void AddFurryBody(SkeletonBuilder& b, const Kind& kind, const BeastBones& bones) {
    Color fur = kind.skin;
    Sprite farLeg = LimbSprite(20, 38, Darker(fur, .25f)), nearLeg = LimbSprite(20, 38, fur);
    int tailWidth = kind.Has("brush") ? 30 : 18;
    b.Slot("tail", bones.tail, LimbSprite(tailWidth, 48, fur), 0, 20);
    b.Slot("paw1", bones.farHindLeg, farLeg, 0, -13);
    b.Slot("paw2", bones.farForeleg, farLeg, 0, -13);
    if (kind.Has("hump")) b.Slot("hump", bones.body, BallSprite(62, Darker(fur, .1f)), -8, 24);
    if (kind.Has("crystals")) b.Slot("crystals", bones.body, {-16, 34}, Part("ice", 96, 64, PaintIceCrystals));
    b.Slot("body", bones.body, FurryTrunk(fur));
    b.Slot("paw3", bones.nearHindLeg, nearLeg, 0, -13);
    b.Slot("paw4", bones.nearForeleg, nearLeg, 0, -13);
    AddBeastHeads(b, kind, bones.head);
    AddOrnaments(b, kind, bones.head, {-4, 34});
}

// A creature on four legs.
void Beast(SkeletonBuilder& b, const Kind& kind) {
    BeastBones bones = AddBeastBones(b, kind.rule.size);
    if (kind.Has("shell"))
        AddShelledBody(b, kind, bones);
    else
        AddFurryBody(b, kind, bones);
}

void PaintSlime(Picture& p, Color jelly, bool angry) {
    FillOutlinedShape(p, jelly, 3, [](Vec2 at) {  // a drop with a broad foot
        return AnyOf(Within(shape::Circle(at, {52, 52}, 42), Above(at, 76)), shape::Box(at, {52, 68}, {46, 10}, 9));
    });
    // Light falls on its upper left.
    FillShape(p, Faded(White, .55f), 3, [](Vec2 at) { return shape::Box(at, {34, 32}, {8, 12}, 8, .6f); });
    for (float x : {50.f, 74.f}) DrawEye(p, {x, 48}, 7, angry);
    FillShape(p, ink, [](Vec2 at) { return Within(shape::Circle(at, {62, 60}, 8), Below(at, 61)); });  // the mouth
}
void PaintMushroomCap(Picture& p) {
    FillOutlinedShape(p, Color::Hex(0xD24B43), 3, [](Vec2 at) {
        return Within(shape::Circle(at, {58, 58}, 51), Above(at, 48));
    });
    for (Vec2 spot : {Vec2{34, 32}, Vec2{62, 20}, Vec2{86, 36}})
        FillShape(p, Color::Hex(0xF3E6C8), [spot](Vec2 at) { return shape::Circle(at, spot, 7); });
}

void Slime(SkeletonBuilder& b, const Kind& kind) {
    int root = b.Stand(kind.rule.size), body = b.Bone("body", root, 0, 0), head = b.Bone("head", body, 0, 34);
    b.Slot("body", body, {0, 38},
           Part(PartCacheKey(kind.NameWithMood("jelly"), {kind.skin}), 104, 84,
                [kind](Picture& p) { PaintSlime(p, kind.skin, kind.LooksAngry()); }));
    if (kind.Has("cap"))
        b.Slot("cap", head, {0, 36}, Part(PartCacheKey("cap", {kind.skin}), 116, 60, PaintMushroomCap));
    AddOrnaments(b, kind, head, {0, 38});
}

void PaintDragonHorns(Picture& p) {
    for (float x : {74.f, 88.f})
        FillOutlinedShape(p, Color::Hex(0xF3E6C8), [x](Vec2 at) {
            return shape::Polygon(at, {{x - 6, 34}, {x - 20, 14}, {x - 22, 2}, {x - 4, 12}, {x + 8, 28}});
        });
}
// The light side of neck and belly, with its scales.
void PaintDragonFront(Picture& p) {
    auto front = [](Vec2 at) {
        return Without(AnyOf(shape::Line(at, {56, 88}, {62, 102}, 52), shape::Line(at, {70, 84}, {84, 64}, 26)),
                       disc(at, {34, 78}, 36));
    };
    FillShape(p, Color::Hex(0xFBE6B4), front);
    FillShape(p, Faded(ink, .35f), [front](Vec2 at) {  // a line between each two scales
        return Within(front(at), AnyOf(EdgeOf(Above(at, 97), 1), EdgeOf(Above(at, 110), 1)));
    });
}
void PaintDragonClaws(Picture& p) {
    FillOutlinedShape(p, White, 1.4f, [](Vec2 at) {  // two on each foot
        Vec2 onOneFoot = Mirrored(at, 68);
        return disc(Mirrored(onOneFoot, 16), {5, 141}, 3.4f);
    });
}
void PaintDragonFace(Picture& p, bool angry) {
    FillShape(p, ink, [](Vec2 at) { return shape::Line(at, {108, 61}, {130, 59}, 2.5f); });           // the mouth
    for (float x : {120.f, 128.f}) FillShape(p, ink, [x](Vec2 at) { return disc(at, {x, 48}, 2); });  // nostrils
    for (float x : {88.f, 106.f}) DrawEye(p, {x, 40}, 7, angry);
    if (!angry) return;
    for (float x : {114.f, 124.f})  // teeth
        FillShape(p, White, [x](Vec2 at) { return shape::Polygon(at, {{x - 3, 61}, {x + 3, 61}, {x, 68}}); });
}

void PaintDragonBody(Picture& p, Color skin, bool angry) {
    PaintDragonHorns(p);
    auto farFoot = [](Vec2 at) { return shape::Line(at, {78, 112}, {82, 132}, 20); };
    auto trunkNeckAndHead = [](Vec2 at) {
        return AnyOf(shape::Line(at, {56, 88}, {62, 102}, 56), shape::Line(at, {70, 84}, {86, 52}, 30),
                     disc(at, {88, 44}, 25), shape::Line(at, {98, 52}, {122, 54}, 26));
    };
    auto nearFoot = [](Vec2 at) { return shape::Line(at, {50, 112}, {52, 132}, 22); };
    auto arm = [](Vec2 at) { return shape::Line(at, {70, 88}, {92, 96}, 13); };
    FillOutlinedShape(p, Darker(skin, .2f), farFoot);
    FillOutlinedShape(p, skin, 3, trunkNeckAndHead);
    PaintDragonFront(p);
    FillOutlinedShape(p, skin, nearFoot);
    FillOutlinedShape(p, skin, arm);
    PaintDragonClaws(p);
    PaintDragonFace(p, angry);
}

void PaintDragonWing(Picture& p, Color membrane) {
    FillOutlinedShape(p, membrane, [](Vec2 at) {
        return shape::Polygon(at, {{96, 84}, {72, 10}, {8, 22}, {28, 40}, {20, 58}, {44, 60}, {46, 80}, {68, 74}});
    });
    for (Vec2 finger : {Vec2{24, 56}, Vec2{48, 76}})
        FillShape(p, Faded(ink, .6f), [finger](Vec2 at) { return shape::Line(at, {71, 14}, finger, 2.4f); });
}
// Adds a wing that is turned around its shoulder, so that this point stays on the back.
void AddDragonWing(SkeletonBuilder& b, const char* slot, int bone, Color membrane, float degrees) {
    float angle = degrees * .017453293f, s = std::sin(angle), c = std::cos(angle);
    constexpr Vec2 shoulder{42, -32};  // seen from the middle of the picture
    Vec2 turnedShoulder{shoulder.x * c - shoulder.y * s, shoulder.x * s + shoulder.y * c};
    Vec2 at{-12 - turnedShoulder.x, -16 - turnedShoulder.y};
    Sprite wing = Part(PartCacheKey("dragon wing", {membrane}), 104, 96,
                       [membrane](Picture& p) { PaintDragonWing(p, membrane); });
    b.Slot(slot, bone, wing, at.x, at.y, degrees);
}
Sprite DragonTail(Color skin) {
    return Part(PartCacheKey("dragon tail", {skin}), 92, 60, [skin](Picture& p) {
        FillOutlinedShape(p, skin, [](Vec2 at) {  // it ends in a point like an arrow's
            return AnyOf(shape::Line(at, {84, 20}, {58, 42}, 20), shape::Line(at, {58, 42}, {28, 34}, 11),
                         shape::Polygon(at, {{32, 20}, {6, 30}, {28, 48}}));
        });
    });
}

// A dragon hovers upright, with its head before both wings.
void AddDragonBody(SkeletonBuilder& b, const Kind& kind, int body, int armBack, int armFront) {
    Color membrane = Mix(kind.skin, Color::Hex(0xD2553A), .6f);
    AddDragonWing(b, "wingBack", armBack, Darker(membrane, .25f), -38);
    b.Slot("tail", body, {-50, -48}, DragonTail(kind.skin));
    b.Slot("body", body, {8, -10},
           Part(PartCacheKey(kind.NameWithMood("dragon"), {kind.skin}), 150, 150,
                [kind](Picture& p) { PaintDragonBody(p, kind.skin, kind.LooksAngry()); }));
    AddDragonWing(b, "wingFront", armFront, membrane, 4);
    AddOrnaments(b, kind, body, {20, 40});
}

// --- Flyers: bats, moths, birds, herons and dragons

constexpr Color beak = Color::Hex(0xEE8A35);  // of birds, and their legs

// A wing that points to the left.
Sprite MothWing(Color color) {
    return Part(PartCacheKey("round wing", {color}), 90, 76, [=](Picture& p) {
        FillOutlinedShape(p, color, [](Vec2 at) { return AnyOf(disc(at, {38, 28}, 25), disc(at, {50, 54}, 18)); });
        FillShape(p, Lighter(color, .6f), [](Vec2 at) { return disc(at, {34, 26}, 9); });  // an eyespot
    });
}
Sprite BirdWing(Color color) {
    return Part(PartCacheKey("feathers", {color}), 90, 76, [=](Picture& p) {
        for (float i : {3.f, 2.f, 1.f, 0.f})
            FillOutlinedShape(p, Lighter(color, .1f * i), [=](Vec2 at) {
                return shape::Line(at, {80, 34}, {16 + 10 * i, 14 + 15 * i}, 17);
            });
    });
}
Sprite BatWing(Color color) {
    return Part(PartCacheKey("wing", {color}), 90, 76, [=](Picture& p) {
        FillOutlinedShape(p, color, [](Vec2 at) {
            return shape::Polygon(at, {{84, 34}, {52, 8}, {8, 10}, {20, 28}, {14, 44}, {34, 42}, {40, 58}, {58, 46}});
        });
    });
}

Sprite HeronBody(Color skin, bool angry) {
    return Part(PartCacheKey(angry ? "heron!" : "heron", {skin}), 124, 150, [=](Picture& p) {
        FillOutlinedShape(p, beak, [](Vec2 at) {  // the beak, two legs and their feet
            return AnyOf(shape::Polygon(at, {{82, 22}, {118, 33}, {82, 37}}), shape::Line(at, {42, 98}, {36, 140}, 4),
                         shape::Line(at, {36, 140}, {46, 140}, 4), shape::Line(at, {54, 98}, {54, 142}, 4),
                         shape::Line(at, {54, 142}, {64, 142}, 4));
        });
        FillOutlinedShape(p, Darker(skin, .5f), [](Vec2 at) {  // a crest
            return AnyOf(shape::Line(at, {70, 22}, {42, 14}, 6), shape::Line(at, {70, 26}, {44, 28}, 6));
        });
        FillOutlinedShape(p, skin, [](Vec2 at) {  // body, neck and head
            return AnyOf(shape::Line(at, {34, 88}, {56, 80}, 42), shape::Line(at, {62, 76}, {78, 54}, 15),
                         shape::Line(at, {78, 54}, {74, 32}, 15), disc(at, {76, 28}, 15));
        });
        FillShape(p, Faded(White, .6f), 3, [](Vec2 at) {  // light feathers on neck and breast
            return AnyOf(shape::Line(at, {66, 84}, {80, 58}, 6), disc(at, {62, 86}, 9));
        });
        DrawEye(p, {81, 26}, 5, angry);
    });
}

// The others have a round body. These draw what shows behind it.

void PaintMothFeelers(Picture& p, Color skin) {
    for (float x : {34.f, 58.f})
        FillOutlinedShape(p, skin, [=](Vec2 at) {
            return AnyOf(shape::Line(at, {x, 34}, {x + 10, 10}, 4), disc(at, {x + 11, 9}, 4));
        });
}
void PaintBatEars(Picture& p, Color skin) {
    for (float x : {34.f, 58.f})
        FillOutlinedShape(p, skin, [=](Vec2 at) { return shape::Polygon(at, {{x - 9, 34}, {x + 9, 34}, {x, 10}}); });
}
void PaintBeakCrestAndTail(Picture& p, Color skin) {
    FillOutlinedShape(p, beak, [](Vec2 at) {  // the beak and two legs
        return AnyOf(shape::Polygon(at, {{64, 42}, {88, 46}, {97, 62}, {84, 58}, {64, 60}}),
                     shape::Line(at, {42, 70}, {38, 88}, 4), shape::Line(at, {54, 70}, {52, 88}, 4));
    });
    FillOutlinedShape(p, skin, [](Vec2 at) {  // the crest
        return AnyOf(shape::Line(at, {40, 26}, {18, 12}, 7), shape::Line(at, {46, 24}, {32, 6}, 7));
    });
    FillOutlinedShape(p, Darker(skin, .2f), [](Vec2 at) {  // the tail
        return AnyOf(shape::Line(at, {30, 58}, {8, 58}, 9), shape::Line(at, {30, 62}, {8, 70}, 9),
                     shape::Line(at, {34, 66}, {14, 82}, 9));
    });
}

void PaintStripes(Picture& p) {
    for (float x : {28.f, 42.f})
        FillShape(p, Faded(ink, .85f), [=](Vec2 at) {
            return Within(disc(at, {46, 50}, 27), EdgeOf(disc(at, {x - 40, 50}, 42), 3.5f));
        });
}
void PaintTeeth(Picture& p) {
    for (float x : {50.f, 60.f})
        FillShape(p, White, [=](Vec2 at) { return shape::Polygon(at, {{x - 3, 60}, {x + 3, 60}, {x, 67}}); });
}

struct RoundFlyerLook {
    enum { Bat, Moth, Bird } animal;
    Color skin;
    bool hasStripes, looksAngry;
};
void PaintRoundFlyer(Picture& p, const RoundFlyerLook& look) {
    if (look.animal == RoundFlyerLook::Moth) PaintMothFeelers(p, look.skin);
    if (look.animal == RoundFlyerLook::Bird) PaintBeakCrestAndTail(p, look.skin);
    if (look.animal == RoundFlyerLook::Bat) PaintBatEars(p, look.skin);
    FillOutlinedShape(p, look.skin, [](Vec2 at) { return disc(at, {46, 50}, 28); });
    if (look.animal == RoundFlyerLook::Bird)  // a white belly
        FillShape(p, Faded(White, .55f), 3, [](Vec2 at) {
            return Within(disc(at, {46, 50}, 26), disc(at, {58, 78}, 20));
        });
    if (look.hasStripes) PaintStripes(p);
    for (float x : {48.f, 66.f}) DrawEye(p, {x, 46}, 6, look.looksAngry);
    if (look.animal == RoundFlyerLook::Bat && look.looksAngry) PaintTeeth(p);
}

Sprite RoundFlyerBody(const Kind& kind) {
    RoundFlyerLook look{RoundFlyerLook::Bat, kind.skin, kind.Has("stripes"), kind.LooksAngry()};
    if (kind.Has("bird")) look.animal = RoundFlyerLook::Bird;
    if (kind.Has("moth")) look.animal = RoundFlyerLook::Moth;
    static constexpr const char* names[] = {"bat", "moth body", "bird"};
    std::string name = kind.NameWithMood(names[look.animal]);
    if (look.hasStripes) name += "=";
    return Part(PartCacheKey(name, {kind.skin}), 110, 92, [look](Picture& p) { PaintRoundFlyer(p, look); });
}

void Flyer(SkeletonBuilder& b, const Kind& kind) {
    int root = b.Stand(kind.rule.size);
    int body = b.Bone("body", root, 0, 82);
    int armBack = b.Bone("armBack", body, 6, 8);
    int armFront = b.Bone("armFront", body, -6, 8);
    if (kind.Has("snout")) return AddDragonBody(b, kind, body, armBack, armFront);
    bool isHeron = kind.Has("heron");
    auto wing = BatWing;
    if (kind.Has("bird")) wing = BirdWing;
    if (kind.Has("moth")) wing = MothWing;
    b.Slot("wingBack", armBack, wing(Darker(kind.skin, .3f)), -38, 10);
    if (isHeron)
        b.Slot("body", body, {13, 8}, HeronBody(kind.skin, !kind.friendly));
    else
        b.Slot("body", body, {8, 0}, RoundFlyerBody(kind));
    b.Slot("wingFront", armFront, wing(kind.skin), -38, isHeron ? 4 : 10);
    AddOrnaments(b, kind, body, isHeron ? Vec2{20, 48} : Vec2{0, 30});
}

float GolemBody(Vec2 at) {
    return Rounded(shape::Polygon(at, {{30, 92}, {12, 44}, {26, 16}, {66, 10}, {106, 18}, {114, 50}, {96, 92}}), 6);
}

void PaintCuirass(Picture& p, Color armour) {
    FillOutlinedShape(p, armour, 3, GolemBody);
    constexpr Color gold = Color::Hex(0xF2BC3D);
    auto belt = [](Vec2 at, float half) { return Within(GolemBody(at), EdgeOf(Above(at, 80), half)); };
    FillShape(p, ink, [=](Vec2 at) { return belt(at, 8.5f); });
    FillShape(p, Shade(Lighter(gold, .15f), Darker(gold, .2f)), [=](Vec2 at) { return belt(at, 6); });
    // The buckle.
    FillOutlinedShape(p, Lighter(gold, .3f), 2.5f, [](Vec2 at) { return shape::Box(at, {66, 80}, {8, 7}, 3); });
    // The seam between its plates.
    FillShape(p, Faded(ink, .5f), [](Vec2 at) { return shape::Line(at, {66, 16}, {66, 72}, 4); });
}

void PaintCracks(Picture& p) {
    for (float x : {40.f, 76.f, 92.f})
        FillShape(p, Faded(ink, .55f), [x](Vec2 at) {
            return AnyOf(shape::Line(at, {x, 54}, {x + 8, 70}, 2.4f), shape::Line(at, {x + 8, 70}, {x + 2, 84}, 2));
        });
}
void PaintFriendlyGolemFace(Picture& p) {
    for (float x : {70.f, 94.f}) DrawEye(p, {x, 36}, 7.5f);
    PaintSmile(p, {82, 42}, 8, 1.3f, 46);
}
void PaintAngryGolemFace(Picture& p, Color glowingEyes) {
    for (float x : {70.f, 94.f}) PaintGlow(p, {x, 38}, 6, glowingEyes);
    FillShape(p, ink, [](Vec2 at) { return shape::Line(at, {64, 28}, {100, 28}, 5); });  // dark brows
}

void PaintHelmet(Picture& p, Color armour, Color glowingEyes) {
    FillOutlinedShape(p, Lighter(armour, .15f), 3, [](Vec2 at) { return shape::Box(at, {42, 42}, {28, 28}, 18); });
    FillShape(p, ink, [](Vec2 at) {  // slits before eyes and nose
        return AnyOf(shape::Box(at, {52, 40}, {17, 4}), shape::Box(at, {56, 54}, {2.5f, 12}));
    });
    for (float x : {48.f, 62.f}) PaintGlow(p, {x, 40}, 2.6f, glowingEyes);
}

void PaintGreatBlade(Picture& p) {
    FillOutlinedShape(p, Color::Hex(0x9FB0BA), [](Vec2 at) {
        return shape::Polygon(at, {{20, 6}, {32, 24}, {29, 112}, {11, 112}, {8, 24}});
    });
    FillOutlinedShape(p, Color::Hex(0x8A5A36), [](Vec2 at) {  // the guard and the grip
        return AnyOf(shape::Line(at, {5, 116}, {35, 116}, 8), shape::Line(at, {20, 118}, {20, 142}, 8));
    });
}

void AddGolemArm(SkeletonBuilder& b, const std::string& slot, int bone, Color color) {
    b.Slot(slot.c_str(), bone, LimbSprite(30, 64, color), 0, -20);
    b.Slot((slot + "Fist").c_str(), bone, BallSprite(42, Darker(color, .08f)), 0, -46);
}
// Without a helmet, a golem's face is on its body.
Sprite GolemBodyWithFace(const Kind& kind) {
    bool isWood = kind.Has("wood");
    std::string name = kind.NameWithMood(isWood ? "trunk" : "boulder");
    Color glowingEyes = Color::Hex(isWood ? 0xF2BC3D : 0xEE8A35);
    return Part(PartCacheKey(name, {kind.skin}), 126, 104, [kind, glowingEyes](Picture& p) {
        FillOutlinedShape(p, kind.skin, 3, GolemBody);
        PaintCracks(p);
        if (kind.LooksAngry())
            PaintAngryGolemFace(p, glowingEyes);
        else
            PaintFriendlyGolemFace(p);
    });
}
void AddKnightInArmour(SkeletonBuilder& b, const Kind& kind, int body, int head) {
    Color armour = kind.skin, glowingEyes = Color::Hex(kind.LooksAngry() ? 0xD24B43 : 0x8FD8F5);
    b.Slot("body", body, {4, 46},
           Part(PartCacheKey(kind.NameWithMood("cuirass"), {armour}), 126, 104,
                [armour](Picture& p) { PaintCuirass(p, armour); }));
    b.Slot("face", head, {0, 14},
           Part(PartCacheKey(kind.NameWithMood("helmet"), {armour}), 84, 76,
                [armour, glowingEyes](Picture& p) { PaintHelmet(p, armour, glowingEyes); }));
}

// A broad figure of stone or wood, or a knight in armour. What is added first is drawn first.
void Golem(SkeletonBuilder& b, const Kind& kind) {
    Color stone = kind.skin;
    int root = b.Stand(kind.rule.size);
    int hip = b.Bone("hip", root, 0, 36);
    int body = b.Bone("body", hip, 0, 0);
    int head = b.Bone("head", body, 12, 74);
    int armBack = b.Bone("armBack", body, 36, 56);
    int armFront = b.Bone("armFront", body, -40, 56);
    int hand = b.Bone("weapon", armFront, 0, -46, -60);
    int legBack = b.Bone("legBack", hip, 20, 0);
    int legFront = b.Bone("legFront", hip, -20, 0);

    AddGolemArm(b, "armBack", armBack, Darker(stone, .3f));
    b.Slot("legBack", legBack, LimbSprite(32, 46, Darker(stone, .3f)), 0, -14);
    b.Slot("legFront", legFront, LimbSprite(32, 46, Darker(stone, .1f)), 0, -14);
    bool isKnight = kind.Has("helmet");
    if (isKnight)
        AddKnightInArmour(b, kind, body, head);
    else
        b.Slot("body", body, {4, 46}, GolemBodyWithFace(kind));
    if (kind.Has("blade")) b.Slot("blade", hand, {0, 52}, Part("great blade", 40, 150, PaintGreatBlade));
    AddGolemArm(b, "armFront", armFront, stone);
    AddOrnaments(b, kind, head, {0, isKnight ? 44.f : 22.f});
}

// --- Robed figures

constexpr Color face = Color::Hex(0xF5CFA6);

bool IsPerson(const Kind& kind) { return kind.Has("hair") || kind.Has("beard") || kind.Has("face"); }

void PaintFaceUnderShortHair(Picture& p, Color hair) {
    auto head = [](Vec2 at) { return disc(at, {61, 67}, 24); };
    FillOutlinedShape(p, hair, 2, head);
    FillOutlinedShape(p, face, 1.6f, [head](Vec2 at) {  // leaves hair above the forehead
        return Within(head(at), disc(at, {74, 82}, 30));
    });
}
void PaintBeard(Picture& p, Color hair) {
    FillOutlinedShape(p, hair, 2, [](Vec2 at) {
        float beard = Rounded(shape::Polygon(at, {{42, 80}, {80, 80}, {74, 92}, {62, 100}, {48, 92}}), 1);
        float moustache = shape::Line(at, {50, 78}, {80, 78}, 9);
        return AnyOf(beard, moustache);
    });
}

void PaintPerson(Picture& p, const Kind& kind, Color hair) {
    bool hasLongHair = kind.Has("hair");  // it is drawn before, with the face
    if (!hasLongHair) PaintFaceUnderShortHair(p, hair);
    bool hasBeard = kind.Has("beard");
    if (hasBeard) PaintBeard(p, hair);
    if (!hasBeard)
        for (float x : {54.f, 79.f}) PaintRedCheek(p, {x, 76});
    for (float x : {59.f, 75.f}) DrawEye(p, {x, 67}, 6, kind.LooksAngry());
    if (!hasBeard) PaintSmile(p, {67, 75}, 4.5f, 1, 77);
}

void PaintSkull(Picture& p) {
    FillOutlinedShape(p, Color::Hex(0xF3E6C8), 2, [](Vec2 at) {  // with its jaw
        return AnyOf(disc(at, {62, 60}, 20), shape::Box(at, {64, 76}, {11, 9}, 3));
    });
    for (float x : {57.f, 73.f}) FillShape(p, ink, [=](Vec2 at) { return disc(at, {x, 60}, 5.5f); });
}

void PaintOwl(Picture& p) {
    for (float side : {-1.f, 1.f})
        FillOutlinedShape(p, Color::Hex(0x8A5A36), [=](Vec2 at) {  // ears
            float x = 61 + 15 * side;
            return shape::Polygon(at, {{x - 12, 44}, {x + 12, 44}, {x + 12 * side, 20}});
        });
    FillOutlinedShape(p, Color::Hex(0xA9713F), [](Vec2 at) { return disc(at, {61, 64}, 27); });
    for (float x : {50.f, 74.f}) {
        FillOutlinedShape(p, Color::Hex(0xFFF6DC), 1.6f, [=](Vec2 at) { return disc(at, {x, 62}, 12); });
        DrawEye(p, {x + 1, 62}, 7.5f);
    }
    FillOutlinedShape(p, Color::Hex(0xF2BC3D), 2, [](Vec2 at) {  // the beak
        return shape::Polygon(at, {{55, 70}, {69, 70}, {62, 84}});
    });
}

void PaintEyesInTheDark(Picture& p, Color robe) {
    FillShape(p, Darker(robe, .85f), [](Vec2 at) { return shape::Box(at, {62, 64}, {19, 21}, 17); });
    for (float x : {57.f, 73.f}) PaintGlow(p, {x, 60}, 4.6f, Color::Hex(0xF2BC3D));
}

void PaintHood(Picture& p, Color robe) {
    FillOutlinedShape(p, Darker(robe, .1f), [](Vec2 at) { return disc(at, {52, 62}, 33); });
}
void PaintFaceUnderLongHair(Picture& p, Color hair) {
    FillOutlinedShape(p, face, [](Vec2 at) { return disc(at, {59, 66}, 27); });
    FillOutlinedShape(p, hair, [](Vec2 at) {  // leaves the cheek and the chin free
        return Without(disc(at, {52, 62}, 33), disc(at, {78, 84}, 36));
    });
}
void PaintBeak(Picture& p) {
    FillOutlinedShape(p, Color::Hex(0xF2BC3D), [](Vec2 at) {
        return shape::Polygon(at, {{66, 62}, {108, 82}, {66, 80}});
    });
}
void PaintPointedHat(Picture& p, Color cloth) {
    FillOutlinedShape(p, cloth, [](Vec2 at) {
        float crown = Rounded(shape::Polygon(at, {{26, 42}, {78, 42}, {31, 10}}), 3);
        float brim = shape::Line(at, {14, 44}, {92, 44}, 10);
        return AnyOf(crown, brim);
    });
}

void PaintRobedHead(Picture& p, const Kind& kind, Color hair) {
    Color robe = kind.skin;
    if (kind.Has("hair"))
        PaintFaceUnderLongHair(p, hair);
    else
        PaintHood(p, robe);
    if (IsPerson(kind)) PaintPerson(p, kind, hair);
    if (kind.Has("skull"))
        PaintSkull(p);
    else if (kind.Has("owl"))
        PaintOwl(p);
    else if (!IsPerson(kind))
        PaintEyesInTheDark(p, robe);
    if (kind.Has("beak")) PaintBeak(p);
    if (kind.Has("hat")) PaintPointedHat(p, Darker(robe, .3f));
}

Sprite RobedHead(const Kind& kind, Color locks) {
    static constexpr std::pair<const char*, const char*> looks[] = {{"skull", "skull hood"}, {"owl", "owl"},
                                                                    {"beak", "beak hood"},   {"beard", "beard"},
                                                                    {"hair", "hair"},        {"face", "person"}};
    auto look = std::ranges::find_if(looks, [&](auto& one) { return kind.Has(one.first); });
    std::string key = look == std::end(looks) ? "hood" : look->second;
    if (kind.Has("hat")) key += " hat";
    if (!kind.friendly) key += "!";
    return Part(PartCacheKey(key, {kind.skin}), 112, 104, [=](Picture& p) { PaintRobedHead(p, kind, locks); });
}

void PaintBow(Picture& p) {
    FillShape(p, Lighter(ink, .6f), [](Vec2 at) { return shape::Line(at, {23, 12}, {23, 112}, 1.8f); });  // the string
    FillOutlinedShape(p, Color::Hex(0xC58A4A), [](Vec2 at) {
        return Within(EdgeOf(disc(at, {-16, 62}, 64), 4), RightOf(at, 20));
    });
    FillOutlinedShape(p, Color::Hex(0xF3E6C8), 1.6f, [](Vec2 at) {  // an arrow on the string
        return AnyOf(shape::Line(at, {10, 62}, {64, 62}, 3), shape::Polygon(at, {{62, 55}, {76, 62}, {62, 69}}));
    });
}
void PaintQuiver(Picture& p) {
    FillOutlinedShape(p, Color::Hex(0xD24B43), 2, [](Vec2 at) {  // the feathers of two arrows
        return shape::Line(Mirrored(at, 22), {5, 12}, {5, 26}, 7);
    });
    FillOutlinedShape(p, Color::Hex(0x8A5A36), [](Vec2 at) { return shape::Box(at, {22, 56}, {13, 28}, 5); });
}
void PaintAxe(Picture& p) {
    // The handle.
    FillOutlinedShape(p, Color::Hex(0x8A5A36), [](Vec2 at) { return shape::Line(at, {36, 10}, {36, 102}, 9); });
    FillOutlinedShape(p, Color::Hex(0xC9D6DC), [](Vec2 at) {
        return Within(
            shape::Polygon(at, {{26, 24}, {44, 24}, {66, 6}, {84, 8}, {84, 64}, {66, 62}, {44, 46}, {26, 46}}),
            disc(at, {40, 35}, 38));
    });
}
void PaintShaft(Picture& p) {
    FillOutlinedShape(p, Color::Hex(0x8A5A36), [](Vec2 at) { return shape::Line(at, {45, 24}, {45, 142}, 7); });
}
void PaintScythe(Picture& p) {
    PaintShaft(p);
    // The blade begins at the shaft: behind it, it would cover the face.
    FillOutlinedShape(p, Color::Hex(0xC9D6DC), [](Vec2 at) {
        return Without(Within(disc(at, {40, 52}, 42), RightOf(at, 40)), disc(at, {36, 64}, 42));
    });
}
void PaintStaff(Picture& p, Color robe) {
    PaintShaft(p);
    Color orb = Lighter(ClothColor(Hash("orb") + std::uint32_t(robe.g * 9)), .3f);
    FillOutlinedShape(p, orb, [](Vec2 at) { return disc(at, {45, 20}, 14); });
}

void AddHeldThing(SkeletonBuilder& b, const Kind& kind, int body, int hand) {
    Color robe = kind.skin;
    if (kind.Has("bow"))
        b.Slot("bow", body, {48, 42}, Part("bow", 80, 124, PaintBow));
    else if (kind.Has("axe"))
        b.Slot("axe", hand, {12, 6}, Part("axe", 90, 130, PaintAxe));
    else if (kind.Has("scythe"))
        b.Slot("staff", hand, {0, 34}, Part("scythe", 90, 150, PaintScythe));
    else
        b.Slot("staff", hand, {0, 34},
               Part(PartCacheKey("staff", {robe}), 90, 150, [=](Picture& p) { PaintStaff(p, robe); }));
}

// Figures in robes of different colours also have different hair.
Color HairColor(const Kind& kind) {
    constexpr std::uint32_t white = 0xF1EEE4, colors[] = {0x7A4B32, 0xE3B45C, 0xB5573A, 0x46506B};
    if (kind.Has("beard")) return Color::Hex(white);
    Color robe = kind.rule.color;
    return Color::Hex(colors[int(robe.r * 2 + robe.b * 7 + 2) % 4]);
}
// Long hair that falls down the back.
Sprite Locks(Color hair) {
    return Part(PartCacheKey("locks", {hair}), 84, 100, [hair](Picture& p) {
        FillOutlinedShape(p, hair, [](Vec2 at) {
            return AnyOf(shape::Line(at, {44, 24}, {30, 56}, 44), shape::Line(at, {30, 56}, {20, 84}, 18),
                         shape::Line(at, {38, 56}, {38, 86}, 18));
        });
    });
}
void PaintRobe(Picture& p, Color cloth) {
    FillOutlinedShape(p, cloth, [](Vec2 at) {
        return Rounded(
            shape::Polygon(at, {{36, 8}, {66, 8}, {90, 84}, {74, 78}, {60, 90}, {44, 80}, {28, 90}, {10, 82}}), 2);
    });
    FillShape(p, Faded(Lighter(cloth, .5f), .6f), [](Vec2 at) {  // a fold in the light
        return shape::Polygon(at, {{48, 8}, {56, 8}, {66, 84}, {50, 82}});
    });
}

// A robe without feet, with a weapon or a staff: shamans, witches, reapers, archers. What is added first is drawn
// first.
void RobedFigure(SkeletonBuilder& b, const Kind& kind) {
    Color robe = kind.skin, sleeve = Lighter(robe, .06f), hair = HairColor(kind);
    bool hasBow = kind.Has("bow");
    int root = b.Stand(kind.rule.size);
    int hip = b.Bone("hip", root, 0, 4);
    int body = b.Bone("body", hip, 0, 0);
    int head = b.Bone("head", body, 6, 84);
    int armBack = b.Bone("armBack", body, -20, 60);
    int armFront = b.Bone("armFront", body, hasBow ? 22 : 36, 60);
    int hand = b.Bone("weapon", armFront, 6, -30, 4);

    if (kind.Has("hair")) b.Slot("locks", head, {-18, -16}, Locks(hair));
    if (hasBow) b.Slot("quiver", body, Part("quiver", 44, 90, PaintQuiver), -24, 62, 28);
    b.Slot("armBack", armBack, LimbSprite(22, 42, Darker(robe, .25f)), 0, -14);
    b.Slot("body", body, {0, 44},
           Part(PartCacheKey("robe", {robe}), 100, 96, [robe](Picture& p) { PaintRobe(p, robe); }));
    b.Slot("face", head, {0, 14}, RobedHead(kind, hair));
    AddHeldThing(b, kind, body, hand);
    if (hasBow)  // one hand holds the bow still, the other one draws it
        b.Slot("armBow", body, LimbSprite(24, 48, sleeve), 34, 51, 60);
    b.Slot("armFront", armFront, LimbSprite(24, 44, sleeve), 0, -14);
    AddOrnaments(b, kind, head, {0, IsPerson(kind) ? 40.f : 46.f});
}

// --- Creatures that float, swim or coil

void AddSmallWings(SkeletonBuilder& b, Color skin, int body) {
    Sprite wing = Part(PartCacheKey("small wing", {skin}), 70, 60, [skin](Picture& p) {
        FillOutlinedShape(p, Darker(skin, .35f), [](Vec2 at) {
            return shape::Polygon(at, {{64, 44}, {44, 8}, {8, 12}, {18, 28}, {12, 42}, {32, 40}, {40, 54}});
        });
    });
    b.Slot("wing1", body, {-44, 22}, wing);
    b.Slot("wing2", body, {-26, 34}, wing);
}
// A head, and below it ever smaller discs in a bow.
float Wisp(Vec2 at) {
    float nearest = disc(at, {54, 42}, 32);
    for (int i = 0; i < 6; i++)
        nearest = AnyOf(nearest, disc(at, {52 - 1.6f * float(i * i), 56 + 10.f * float(i)}, 27 - 4.4f * float(i)));
    return nearest;
}
void PaintFriendlySpiritFace(Picture& p) {
    for (float x : {54.f, 73.f}) DrawEye(p, {x, 40}, 7);
    for (float x : {47.f, 79.f}) PaintRedCheek(p, {x, 50});
    FillShape(p, ink, [](Vec2 at) { return Within(disc(at, {64, 50}, 6), Below(at, 51)); });  // laughs
}
void PaintAngrySpiritFace(Picture& p) {
    for (float x : {54.f, 73.f}) PaintGlow(p, {x, 40}, 6, Color::Hex(0xFFF6DC));
    FillShape(p, Faded(ink, .8f), [](Vec2 at) { return shape::Box(at, {64, 58}, {6, 8}, 6); });  // howls
}
Sprite SpiritBody(const Kind& kind, Color veil) {
    return Part(PartCacheKey(kind.NameWithMood("spirit"), {veil}), 100, 124,
                [veil, angry = kind.LooksAngry()](Picture& p) {
                    FillOutlinedShape(p, veil, Wisp);
                    angry ? PaintAngrySpiritFace(p) : PaintFriendlySpiritFace(p);
                });
}

// A ghost that floats and ends in a thin wisp.
void Spirit(SkeletonBuilder& b, const Kind& kind) {
    Color veil = Lighter(kind.skin, .25f);
    int root = b.Stand(kind.rule.size);
    int body = b.Bone("body", root, 0, 74);
    int armBack = b.Bone("armBack", body, 22, -14);
    int armFront = b.Bone("armFront", body, -22, -14);  // low, so that the arms never lie across the eyes
    if (kind.Has("wings")) AddSmallWings(b, kind.skin, body);
    b.Slot("armBack", armBack, LimbSprite(18, 36, Darker(veil, .2f)), 4, -8);
    b.Slot("body", body, {0, -12}, SpiritBody(kind, veil));
    b.Slot("armFront", armFront, LimbSprite(18, 38, veil), 2, -8);
    AddOrnaments(b, kind, body, {4, 48});
}

Sprite TailFin(Color scale) {
    return Part(PartCacheKey("tail fin", {scale}), 60, 70, [scale](Picture& p) {
        FillOutlinedShape(p, Darker(scale, .15f), [](Vec2 at) {
            return Rounded(shape::Polygon(at, {{54, 34}, {10, 6}, {22, 34}, {8, 64}}), 2);
        });
    });
}
float RayShape(Vec2 at) {
    return Rounded(shape::Polygon(at, {{12, 40}, {50, 12}, {98, 24}, {118, 44}, {96, 60}, {50, 70}}), 6);
}
float FishShape(Vec2 at) { return Within(disc(at, {64, 78}, 68), disc(at, {64, 2}, 68)); }

void PaintFishBody(Picture& p, Color scale, bool isRay, bool angry) {
    FillOutlinedShape(p, scale, isRay ? RayShape : FishShape);
    FillShape(p, Faded(Lighter(scale, .5f), .7f), 3, [](Vec2 at) {  // the belly
        return Within(disc(at, {64, 6}, 62), Below(at, 46));
    });
    DrawEye(p, {92, 36}, 8, angry);
    FillShape(p, ink, [](Vec2 at) { return shape::Line(at, {100, 52}, {114, 48}, 3.4f); });  // the mouth
}

void Fish(SkeletonBuilder& b, const Kind& kind) {
    Color scale = kind.skin;
    bool isRay = kind.Has("flat"), angry = kind.LooksAngry();
    int root = b.Stand(kind.rule.size);
    int body = b.Bone("body", root, 0, 66);
    int tail = b.Bone("tail", body, -44, 0);
    int armBack = b.Bone("armBack", body, 4, 8);
    int armFront = b.Bone("armFront", body, -14, -12);
    b.Slot("tail", tail, {-16, 0}, TailFin(scale));
    b.Slot("finBack", armBack, LimbSprite(20, 48, Darker(scale, .3f)), 0, 22);
    b.Slot("body", body,
           Part(PartCacheKey(isRay ? "ray" : "fish", {scale}), 130, 80,
                [scale, isRay, angry](Picture& p) { PaintFishBody(p, scale, isRay, angry); }));
    b.Slot("finFront", armFront, LimbSprite(20, 36, Darker(scale, .1f)), -2, -14);
    AddOrnaments(b, kind, body, {10, 32});
}

void PaintCoil(Picture& p, Color scale) {
    auto upperRing = [](Vec2 at) { return shape::Box(at, {62, 20}, {36, 13}, 13); };
    auto lowerRing = [](Vec2 at) { return shape::Box(at, {62, 42}, {52, 13}, 13); };
    FillOutlinedShape(p, Lighter(scale, .06f), upperRing);
    FillOutlinedShape(p, scale, lowerRing);
}
void PaintCobraHead(Picture& p, Color scale, bool angry) {
    FillOutlinedShape(p, Darker(scale, .18f), [](Vec2 at) {  // the hood
        return Rounded(shape::Polygon(at, {{10, 44}, {24, 12}, {56, 8}, {62, 70}, {36, 84}}), 3);
    });
    FillOutlinedShape(p, scale, [](Vec2 at) {  // head and snout
        return AnyOf(disc(at, {54, 36}, 22), shape::Box(at, {72, 44}, {16, 10}, 9));
    });
    DrawEye(p, {60, 32}, 6, angry);
    FillShape(p, White, [](Vec2 at) { return shape::Polygon(at, {{74, 52}, {80, 52}, {77, 62}}); });  // a fang
}

// A coil with a raised neck and a hood.
void Snake(SkeletonBuilder& b, const Kind& kind) {
    Color scale = kind.skin;
    int root = b.Stand(kind.rule.size);
    int hip = b.Bone("hip", root, 0, 6);
    int body = b.Bone("body", hip, 4, 26);
    int head = b.Bone("head", body, 12, 58);
    int tail = b.Bone("tail", hip, -44, 10, 50);
    b.Slot("tail", tail, LimbSprite(16, 50, Darker(scale, .1f)), 0, 18);
    b.Slot("neck", body, LimbSprite(34, 78, scale), 4, 26, -10);
    b.Slot("coil", hip, {0, 20},
           Part(PartCacheKey("coil", {scale}), 124, 62, [scale](Picture& p) { PaintCoil(p, scale); }));
    b.Slot("face", head, {2, 8},
           Part(PartCacheKey("cobra", {scale}), 100, 90,
                [scale, angry = kind.LooksAngry()](Picture& p) { PaintCobraHead(p, scale, angry); }));
    AddOrnaments(b, kind, head, {6, 44});
}

Sprite Shard(Color stone) {
    return Part(PartCacheKey("shard", {stone}), 40, 60, [stone](Picture& p) {
        FillOutlinedShape(p, stone, [](Vec2 at) { return shape::Polygon(at, {{20, 6}, {32, 30}, {20, 54}, {8, 30}}); });
    });
}
void PaintCrystalWithEye(Picture& p, Color stone) {
    FillOutlinedShape(p, stone, 3, [](Vec2 at) {
        return shape::Polygon(at, {{45, 8}, {76, 40}, {68, 84}, {45, 108}, {20, 82}, {14, 40}});
    });
    FillShape(p, Faded(White, .3f), [](Vec2 at) {  // the side in the light
        return shape::Polygon(at, {{45, 12}, {38, 44}, {44, 100}, {22, 80}, {17, 42}});
    });
    PaintGlow(p, {52, 52}, 11, Color::Hex(0xFFF6DC));                                // the eye
    FillShape(p, ink, [](Vec2 at) { return shape::Box(at, {55, 52}, {4, 9}, 4); });  // its narrow pupil
}

// A floating crystal with an eye, between two shards.
void Stone(SkeletonBuilder& b, const Kind& kind) {
    Color stone = Lighter(kind.skin, .15f);
    int root = b.Stand(kind.rule.size);
    int body = b.Bone("body", root, 0, 70);
    int armBack = b.Bone("armBack", body, 10, 10);
    int armFront = b.Bone("armFront", body, -10, 10);
    b.Slot("shardBack", armBack, Shard(Darker(stone, .25f)), 46, 14);
    b.Slot("body", body,
           Part(PartCacheKey("crystal", {stone}), 90, 116, [stone](Picture& p) { PaintCrystalWithEye(p, stone); }));
    b.Slot("shardFront", armFront, Shard(stone), -44, -10);
    AddOrnaments(b, kind, body, {0, 60});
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
    SkeletonBuilder b;
    FindBuilder(look.build)(b, {look, skin, friendly});
    return b.data;
}

static void PaintStemWithLeaves(Picture& p) {
    const Color green = Color::Hex(0x5DA35A);
    for (float side : {-1.f, 1.f})
        FillOutlinedShape(p, green, [side](Vec2 at) { return shape::Line(at, {45, 54}, {45 + side * 32, 42}, 15); });
    FillOutlinedShape(p, green, [](Vec2 at) { return shape::Line(at, {45, 6}, {45, 56}, 10); });
}

constexpr Color petal = Color::Hex(0xD24B43);

static void PaintTooth(Picture& p, Vec2 tip, float gums) {
    FillShape(p, White, [=](Vec2 at) { return shape::Polygon(at, {{tip.x - 6, gums}, {tip.x + 6, gums}, tip}); });
}
static void PaintUpperJaw(Picture& p) {
    FillOutlinedShape(p, petal, [](Vec2 at) { return Within(shape::Circle(at, {42, 42}, 36), Above(at, 38)); });
    for (float x : {22.f, 38.f, 54.f}) PaintTooth(p, {x, 27}, 37);
    DrawEye(p, {52, 20}, 6);
}
static void PaintLowerJaw(Picture& p) {
    FillOutlinedShape(p, Darker(petal, .15f), [](Vec2 at) {
        return Within(shape::Circle(at, {42, 4}, 36), Below(at, 8));
    });
    for (float x : {22.f, 38.f, 54.f}) PaintTooth(p, {x, 19}, 9);
}

// A snapping flower: its upper jaw opens.
std::shared_ptr<SkeletonData> Plant() {
    SkeletonBuilder b;
    int root = b.Stand(1);
    int head = b.Bone("head", root, 0, 52);
    int jaw = b.Bone("jaw", head, -30, 0);
    b.Slot("stem", root, {0, 28}, Part("stem", 90, 62, PaintStemWithLeaves));
    b.Slot("lower", head, {0, -19}, Part("petals lower", 84, 46, PaintLowerJaw));
    b.Slot("upper", jaw, {30, 19}, Part("petals upper", 84, 46, PaintUpperJaw));
    return b.data;
}

}  // namespace engine
