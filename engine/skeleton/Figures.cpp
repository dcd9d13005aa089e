#include "engine/skeleton/Figures.h"

#include "engine/draw/Words.h"

namespace engine {

namespace {

const Color ink = Color::Hex(0x17323A);

std::uint32_t Hash(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    for (char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return hash ^ hash >> 13;
}
std::string Lower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = char(std::tolower(static_cast<unsigned char>(c)));
    return lower;
}
bool HasAny(const std::string& text, std::initializer_list<std::string_view> words) {
    return std::any_of(words.begin(), words.end(), [&](auto word) { return text.find(word) != text.npos; });
}

// Storybook colours that go together.
Color Cloth(std::uint32_t pick) {
    static constexpr std::uint32_t colors[] = {0x3F83C6, 0xD24B43, 0x5DA35A, 0x8B63B8, 0xEE8A35,
                                               0x2E7580, 0xC9953A, 0xB85C7E, 0x5A6E9E, 0x7A9A3C};
    return Color::Hex(colors[pick % std::size(colors)]);
}
Color HairColor(std::uint32_t pick) {
    static constexpr std::uint32_t colors[] = {0x6B4226, 0xE8B64A, 0x2B2B35, 0xB5533A, 0xD8D8E0, 0x7A5BA8};
    return Color::Hex(colors[pick % std::size(colors)]);
}

template <class Distance>
void Blob(Picture& picture, const Distance& distance, Color color, float line = 2.6f) {
    Fill(
        picture, [&](Vec2 p) { return distance(p) - line; }, ink);
    Fill(picture, distance, Shade(Lighter(color, .18f), Darker(color, .16f)));
    Fill(
        picture,
        [&](Vec2 p) {
            return std::max(distance(p) + 2, -distance({p.x + 2.5f, p.y + 3}) - 3);
        },
        Faded(Lighter(color, .75f), .45f));
}

// A name that says all that a part's look depends on, so that figures share what is alike.
std::string Named(std::string_view part, std::initializer_list<Color> colors) {
    std::string name(part);
    for (Color color : colors) name += " " + std::to_string(Pack(color));
    return name;
}

Sprite Part(const std::string& name, int width, int height, std::function<void(Picture&)> paint) {
    auto info = std::make_unique<SpriteInfo>();
    info->name = name;
    info->size = {float(width), float(height)};
    info->draw = [=] {
        constexpr float detail = 2.5f;  // figures are seen large
        Picture picture(int(float(width) * detail), int(float(height) * detail));
        picture.detail = detail;
        paint(picture);
        return picture;
    };
    return Sprites::Make(std::move(info));
}

Sprite Limb(int width, int height, Color color) {
    return Part(Named("limb" + std::to_string(width * 100 + height), {color}), width, height, [=](Picture& p) {
        float w = float(width), h = float(height);
        Blob(
            p,
            [=](Vec2 at) {
                return shape::Line(at, {w / 2, w / 2}, {w / 2, h - w / 2}, w - 7);
            },
            color);
    });
}
Sprite Ball(int size, Color color) {
    return Part(Named("ball" + std::to_string(size), {color}), size, size, [=](Picture& p) {
        Blob(
            p,
            [=](Vec2 at) {
                return shape::Circle(at, {float(size) / 2, float(size) / 2}, float(size) / 2 - 4);
            },
            color);
    });
}
void Eye(Picture& p, Vec2 at, float size, bool angry = false) {
    Fill(
        p,
        [&](Vec2 q) {
            return shape::Box(q, at, {size * .62f, size}, size * .6f);
        },
        ink);
    Fill(
        p,
        [&](Vec2 q) {
            return shape::Circle(q, at + Vec2{size * .15f, -size * .4f}, size * .3f);
        },
        White);
    if (angry)
        Fill(
            p,
            [&](Vec2 q) {
                return shape::Line(q, at + Vec2{-size * 1.2f, -size * 1.5f}, at + Vec2{size, -size * .8f}, size * .6f);
            },
            ink);
}

// --- Pieces of dress. The same slots serve men, women, villagers and humanlike monsters.

Sprite DressPart(const std::string& slot, const std::string& look) {
    std::uint32_t hash = Hash(look);
    bool female = look.find("emale") != look.npos;
    Color cloth = Cloth(hash), second = Cloth(hash / 16 + 3), metal = Color::Hex(0xC9D6DC), gold = Color::Hex(0xF2BC3D);
    if (look.find("Basic") != look.npos) cloth = Color::Hex(female ? 0xB85C7E : 0x3F83C6);
    std::string name = Named(slot + (female ? "F" : "M"), {cloth, second});
    if (slot == "shirt")
        return Part(name, 56, 60, [=](Picture& p) {
            Blob(
                p,
                [&](Vec2 at) {
                    return shape::Polygon(at, {{15, 6},
                                               {41, 6},
                                               {47, female ? 34.f : 40.f},
                                               {female ? 52.f : 46.f, 54},
                                               {female ? 4.f : 10.f, 54},
                                               {9, 34}}) -
                           2;
                },
                cloth);
            Fill(
                p,
                [&](Vec2 at) {
                    return std::max(shape::Box(at, {28, 40}, {20, 4}),
                                    shape::Polygon(at, {{8, 30}, {48, 30}, {50, 54}, {6, 54}}));
                },
                Shade(gold, Darker(gold, .3f)));
            Fill(
                p,
                [&](Vec2 at) {
                    return shape::Polygon(at, {{22, 6}, {34, 6}, {28, 18}});
                },
                Lighter(second, .3f));
        });
    if (slot == "sleeve") return Limb(22, 34, Lighter(cloth, .08f));
    if (slot == "glove") return Ball(22, look.find("Basic") != look.npos ? Color::Hex(0xF5CFA6) : second);
    if (slot == "short") return Limb(24, 36, Darker(second, .15f));
    if (slot == "boot")
        return Part("boot", 34, 26, [=](Picture& p) {
            Blob(
                p,
                [&](Vec2 at) {
                    return std::min(shape::Box(at, {14, 10}, {7, 8}, 3), shape::Box(at, {18, 18}, {12, 5}, 4));
                },
                Color::Hex(0x8A5A36));
        });
    if (slot == "sword" && Lower(look).find("smith") != look.npos)
        return Part("hammer", 56, 84, [=](Picture& p) {
            Blob(
                p,
                [&](Vec2 at) {
                    return shape::Line(at, {28, 24}, {28, 76}, 7);
                },
                Color::Hex(0x8A5A36));
            Blob(
                p,
                [&](Vec2 at) {
                    return shape::Box(at, {28, 18}, {22, 11}, 3);
                },
                metal);
        });
    if (slot == "sword")
        return Part(name, 30, 104, [=](Picture& p) {
            Color blade = Mix(metal, cloth, .25f);
            Blob(
                p,
                [&](Vec2 at) {
                    return shape::Polygon(at, {{15, 4}, {21, 14}, {20, 74}, {10, 74}, {9, 14}});
                },
                blade);
            Fill(
                p,
                [&](Vec2 at) {
                    return shape::Line(at, {15, 12}, {15, 70}, 2);
                },
                Faded(White, .7f));
            Blob(
                p,
                [&](Vec2 at) {
                    return shape::Line(at, {6, 77}, {24, 77}, 6);
                },
                gold);
            Blob(
                p,
                [&](Vec2 at) {
                    return shape::Line(at, {15, 82}, {15, 96}, 5);
                },
                Color::Hex(0x8A5A36));
        });
    if (slot == "hair") {
        Color hair = HairColor(look == "BasicMale" ? 0 : look.starts_with("BasicFemale") ? 1 : hash / 7);
        return Part(Named(female ? "hairF" : "hairM", {hair}), 92, 92, [=](Picture& p) {
            Blob(
                p,
                [&](Vec2 at) {
                    float cap = std::max(shape::Circle(at, {46, 46}, 37), -shape::Circle(at, {58, 62}, 31));
                    float tuft = female ? std::min(shape::Line(at, {17, 44}, {13, 78}, 15),
                                                   shape::Line(at, {30, 20}, {66, 27}, 13))
                                        : std::min(shape::Polygon(at, {{30, 14}, {50, 2}, {48, 18}}),
                                                   shape::Polygon(at, {{46, 12}, {76, 10}, {74, 36}, {60, 30}}));
                    return std::min(cap, tuft);
                },
                hair);
        });
    }
    if (slot == "head" && look.find("Captain") != look.npos)
        return Part("plumed helmet", 96, 84, [=](Picture& p) {
            Blob(
                p,
                [](Vec2 at) {
                    return shape::Line(at, {50, 18}, {26, 8}, 13);
                },
                Color::Hex(0xD24B43));
            Blob(
                p,
                [](Vec2 at) {
                    return std::max(shape::Circle(at, {48, 56}, 39), at.y - 66);
                },
                metal);
            Fill(
                p,
                [](Vec2 at) {
                    return shape::Box(at, {48, 62}, {39, 4});
                },
                gold);
        });
    if (slot == "head" && !look.empty() && look.find("Empty") == look.npos)
        return Part(name, 92, 70, [=](Picture& p) {
            Blob(
                p,
                [&](Vec2 at) {
                    return std::min(shape::Box(at, {46, 54}, {42, 7}, 6), shape::Box(at, {46, 36}, {25, 24}, 18));
                },
                cloth);
            Fill(
                p,
                [&](Vec2 at) {
                    return shape::Box(at, {46, 46}, {25, 3.5f});
                },
                gold);
        });
    if (slot == "back" && !look.empty() && look.find("Blink") == look.npos)
        return Part(name, 96, 100, [=](Picture& p) {
            Color feather = Lighter(cloth, .55f);
            for (int i = 3; i >= 0; i--)
                Blob(
                    p,
                    [&](Vec2 at) {
                        return shape::Line(at, {86, 40}, {18 + 9.f * float(i), 20 + 20.f * float(i)},
                                           20 - 2.f * float(i));
                    },
                    feather);
        });
    if (slot == "face")
        return Part("face", 84, 84, [=](Picture& p) {
            Blob(
                p,
                [](Vec2 at) {
                    return shape::Circle(at, {42, 42}, 33);
                },
                Color::Hex(0xF7D3AC));
            for (float x : {42.f, 63.f}) Eye(p, {x, 46}, 6);
            Fill(
                p,
                [](Vec2 at) {
                    return shape::Circle(at, {36, 57}, 5);
                },
                Faded(Color::Hex(0xE88F7A), .6f), 3);
            Fill(
                p,
                [](Vec2 at) {
                    return shape::Circle(at, {68, 57}, 4);
                },
                Faded(Color::Hex(0xE88F7A), .6f), 3);
            Fill(
                p,
                [](Vec2 at) {
                    return std::max(shape::Circle(at, {54, 57}, 5), 58 - at.y);
                },
                Color::Hex(0xA8443C));
        });
    return {};
}

struct Builder {
    std::shared_ptr<SkeletonData> data = std::make_shared<SkeletonData>();
    Builder() { data->skins.push_back({"default", {}}), data->defaultMix = .12f; }
    int Bone(const char* name, int parent, float x, float y, float turn = 0, float scale = 1) {
        data->bones.push_back({name, parent, x, y, turn, scale, scale});
        return int(data->bones.size()) - 1;
    }
    void Slot(const char* name, int bone, Sprite sprite, float x = 0, float y = 0, float turn = 0) {
        data->slots.push_back({name, bone, name});
        Attachment made;
        made.name = name, made.sprite = sprite, made.at = {x, y}, made.turn = turn;
        made.size = sprite ? sprite->size : Vec2{1, 1};
        made.Settle();
        data->skins[0].Set(int(data->slots.size()) - 1, std::make_shared<Attachment>(std::move(made)));
    }
};

std::shared_ptr<SkeletonData> Person(const std::string& name, bool female, bool armed, float size,
                                     const std::string& look) {
    Builder b;
    int root = b.Bone("root", -1, 0, 0, 0, size), hip = b.Bone("hip", root, 0, 44), body = b.Bone("body", hip, 0, 0),
        head = b.Bone("head", body, 3, 66);
    int armBack = b.Bone("armBack", body, 14, 38), handBack = b.Bone("handBack", armBack, 0, -24);
    int armFront = b.Bone("armFront", body, -12, 38), handFront = b.Bone("handFront", armFront, 0, -24);
    int legBack = b.Bone("legBack", hip, 8, 2), footBack = b.Bone("footBack", legBack, 0, -28);
    int legFront = b.Bone("legFront", hip, -8, 2), footFront = b.Bone("footFront", legFront, 0, -28);
    int weapon = b.Bone("weapon", handFront, 0, 0, -70), back = b.Bone("back", body, -12, 34);
    auto dress = [&](const char* slot) { return DressPart(slot, look); };
    b.Slot("back", back, {}, -38, 14);
    b.Slot("sleeveBack", armBack, dress("sleeve"), 0, -10);
    b.Slot("gloveBack", handBack, dress("glove"), 0, -2);
    b.Slot("shortBack", legBack, dress("short"), 0, -13);
    b.Slot("bootBack", footBack, dress("boot"), 3, -3);
    b.Slot("short", legFront, dress("short"), 0, -13);
    b.Slot("boot", footFront, dress("boot"), 3, -3);
    b.Slot("shirt", body, dress("shirt"), 0, 20);
    b.Slot("face", head, dress("face"));
    b.Slot("hair", head, DressPart("hair", look + (female ? "Female" : "")));
    b.Slot("head", head, {}, 0, 30);
    b.Slot("swordfx001", weapon, {}, 0, 46);
    b.Slot("sword", weapon, armed ? dress("sword") : Sprite(), 0, 40);
    b.Slot("sleeve", armFront, dress("sleeve"), 0, -10);
    b.Slot("glove", handFront, dress("glove"), 0, -2);
    b.data->name = name;
    return b.data;
}

std::shared_ptr<SkeletonData> Beast(const std::string& name, std::uint32_t hash, float size, bool friendly) {
    Color fur = friendly ? Lighter(Cloth(hash), .35f) : Darker(Cloth(hash / 3), .15f), belly = Lighter(fur, .45f);
    bool longEars = hash & 1, tusks = !friendly;
    Builder b;
    int root = b.Bone("root", -1, 0, 0, 0, size), hip = b.Bone("hip", root, 0, 40), body = b.Bone("body", hip, 0, 0),
        head = b.Bone("head", body, 40, 26);
    int tail = b.Bone("tail", body, -36, 12, 60);
    int legs[4];
    const char* names[] = {"legBack", "armBack", "legFront", "armFront"};
    for (int i = 0; i < 4; i++) legs[i] = b.Bone(names[i], hip, (i % 2 ? 24.f : -24.f) + (i < 2 ? 7.f : 0.f), -10);
    std::string key = Named(friendly ? "friend" : longEars ? "longears" : "shortears", {fur});
    if (friendly && longEars) key += "long";
    b.Slot("tail", tail, Limb(18, 48, fur), 0, 20);
    for (int i = 0; i < 2; i++) b.Slot(i ? "paw2" : "paw1", legs[i], Limb(20, 38, Darker(fur, .25f)), 0, -13);
    b.Slot("body", body, Part(key + "body", 104, 66, [=](Picture& p) {
               Blob(
                   p,
                   [](Vec2 at) {
                       return shape::Line(at, {34, 33}, {70, 33}, 52);
                   },
                   fur);
               Fill(
                   p,
                   [](Vec2 at) {
                       return std::max(shape::Line(at, {34, 33}, {70, 33}, 50), 43 - at.y);
                   },
                   Faded(belly, .7f), 3);
           }));
    for (int i = 2; i < 4; i++) b.Slot(i == 2 ? "paw3" : "paw4", legs[i], Limb(20, 38, fur), 0, -13);
    b.Slot("face", head, Part(key + "head", 84, 92, [=](Picture& p) {
               for (float x : {26.f, 52.f})
                   Blob(
                       p,
                       [&](Vec2 at) {
                           return longEars ? shape::Line(at, {x, 40}, {x - 8, 14}, 15)
                                           : shape::Polygon(at, {{x - 13, 42}, {x + 11, 38}, {x - 5, 12}});
                       },
                       fur);
               Blob(
                   p,
                   [](Vec2 at) {
                       return std::min(shape::Circle(at, {40, 54}, 28), shape::Box(at, {60, 62}, {16, 12}, 10));
                   },
                   fur);
               Fill(
                   p,
                   [](Vec2 at) {
                       return shape::Box(at, {61, 64}, {13, 9}, 8);
                   },
                   belly, 2);
               Fill(
                   p,
                   [](Vec2 at) {
                       return shape::Circle(at, {72, 57}, 5);
                   },
                   ink);
               Eye(p, {44, 50}, 6.5f, !friendly);
               if (tusks)
                   Blob(
                       p,
                       [](Vec2 at) {
                           return shape::Polygon(at, {{60, 70}, {67, 70}, {65, 82}});
                       },
                       White, 1.5f);
           }));
    if (friendly)  // friends wear a scarf
        b.Slot("scarf", body,
               Part("scarf", 50, 54,
                    [=](Picture& p) {
                        Blob(
                            p,
                            [](Vec2 at) {
                                return std::min(shape::Line(at, {16, 8}, {34, 40}, 11),
                                                shape::Line(at, {16, 12}, {8, 40}, 9));
                            },
                            Color::Hex(0xD24B43));
                    }),
               26, 12);
    b.data->name = name;
    return b.data;
}

std::shared_ptr<SkeletonData> Slime(const std::string& name, std::uint32_t hash, float size) {
    Color jelly = Cloth(hash);
    bool cap = hash & 2;
    Builder b;
    int root = b.Bone("root", -1, 0, 0, 0, size), body = b.Bone("body", root, 0, 0), head = b.Bone("head", body, 0, 34);
    b.Slot("body", body,
           Part(Named("jelly", {jelly}), 104, 84,
                [=](Picture& p) {
                    Blob(
                        p,
                        [](Vec2 at) {
                            return std::min(std::max(shape::Circle(at, {52, 52}, 42), at.y - 76),
                                            shape::Box(at, {52, 68}, {46, 10}, 9));
                        },
                        jelly, 3);
                    Fill(
                        p,
                        [](Vec2 at) {
                            return shape::Box(at, {34, 32}, {8, 12}, 8, .6f);
                        },
                        Faded(White, .55f), 3);
                    for (float x : {50.f, 74.f}) Eye(p, {x, 48}, 7, true);
                    Fill(
                        p,
                        [](Vec2 at) {
                            return std::max(shape::Circle(at, {62, 60}, 8), 61 - at.y);
                        },
                        ink);
                }),
           0, 38);
    if (cap)
        b.Slot("cap", head,
               Part(Named("cap", {Cloth(hash / 5)}), 116, 60,
                    [=](Picture& p) {
                        Blob(
                            p,
                            [](Vec2 at) {
                                return std::max(shape::Circle(at, {58, 58}, 51), at.y - 48);
                            },
                            Darker(Cloth(hash / 5), .05f), 3);
                        for (Vec2 spot : {Vec2{34, 32}, Vec2{62, 20}, Vec2{86, 36}})
                            Fill(
                                p, [&](Vec2 at) { return shape::Circle(at, spot, 7); }, Color::Hex(0xF3E6C8));
                    }),
               0, 36);
    b.data->name = name;
    return b.data;
}

std::shared_ptr<SkeletonData> Flyer(const std::string& name, std::uint32_t hash, float size, bool friendly) {
    Color skin = friendly ? Lighter(Cloth(hash), .3f) : Darker(Cloth(hash), .2f);
    Builder b;
    int root = b.Bone("root", -1, 0, 0, 0, size), body = b.Bone("body", root, 0, 82),
        armBack = b.Bone("armBack", body, 6, 8), armFront = b.Bone("armFront", body, -6, 8);
    auto wing = [](Color color) {
        return Part(Named("wing", {color}), 90, 66, [=](Picture& p) {
            Blob(
                p,
                [](Vec2 at) {
                    return shape::Polygon(
                        at, {{84, 34}, {52, 8}, {8, 10}, {20, 28}, {14, 44}, {34, 42}, {40, 58}, {58, 46}});
                },
                color);
        });
    };
    b.Slot("wingBack", armBack, wing(Darker(skin, .3f)), -38, 10);
    b.Slot("body", body, Part(Named(friendly ? "flying friend" : "flyer", {skin}), 76, 80, [=](Picture& p) {
               for (float x : {24.f, 52.f})
                   Blob(
                       p,
                       [&](Vec2 at) {
                           return shape::Polygon(at, {{x - 9, 30}, {x + 9, 30}, {x, 6}});
                       },
                       skin);
               Blob(
                   p,
                   [](Vec2 at) {
                       return shape::Circle(at, {38, 46}, 28);
                   },
                   skin);
               for (float x : {40.f, 58.f}) Eye(p, {x, 42}, 6, !friendly);
               for (float x : {42.f, 52.f})
                   Fill(
                       p,
                       [&](Vec2 at) {
                           return shape::Polygon(at, {{x - 3, 56}, {x + 3, 56}, {x, 63}});
                       },
                       White);
           }));
    b.Slot("wingFront", armFront, wing(skin), -38, 10);
    b.data->name = name;
    return b.data;
}

// A snapping flower: its upper jaw opens.
std::shared_ptr<SkeletonData> Plant(const std::string& name) {
    Color leaf = Color::Hex(0x5DA35A), petal = Color::Hex(0xD24B43);
    Builder b;
    int root = b.Bone("root", -1, 0, 0), head = b.Bone("head", root, 0, 52), jaw = b.Bone("jaw", head, -30, 0);
    b.Slot("stem", root,
           Part("stem", 90, 62,
                [=](Picture& p) {
                    for (float side : {-1.f, 1.f})
                        Blob(
                            p,
                            [=](Vec2 at) {
                                return shape::Line(at, {45, 54}, {45 + side * 32, 42}, 15);
                            },
                            leaf);
                    Blob(
                        p,
                        [](Vec2 at) {
                            return shape::Line(at, {45, 6}, {45, 56}, 10);
                        },
                        leaf);
                }),
           0, 28);
    auto half = [&](const char* slot, int bone, float x, bool upper) {
        b.Slot(slot, bone,
               Part(std::string("petals ") + slot, 84, 46,
                    [=](Picture& p) {
                        Blob(
                            p,
                            [=](Vec2 at) {
                                return std::max(shape::Circle(at, {42, upper ? 42.f : 4.f}, 36),
                                                upper ? at.y - 38 : 8 - at.y);
                            },
                            upper ? petal : Darker(petal, .15f));
                        for (float tooth : {22.f, 38.f, 54.f})
                            Fill(
                                p,
                                [=](Vec2 at) {
                                    float edge = upper ? 37.f : 9.f, tip = upper ? 27.f : 19.f;
                                    return shape::Polygon(at, {{tooth - 6, edge}, {tooth + 6, edge}, {tooth, tip}});
                                },
                                White);
                        if (upper) Eye(p, {52, 20}, 6);
                    }),
               x, upper ? 19.f : -19.f);
    };
    half("lower", head, 0, false);
    half("upper", jaw, 30, true);
    b.data->name = name;
    return b.data;
}

// --- Motions, from the words in an animation's name

using Keys = std::vector<Animation::Key>;

struct Mover {
    const SkeletonData& data;
    Animation& animation;
    void operator()(std::string_view bone, Animation::What what, Keys keys) const {
        int index = data.FindBone(bone);
        if (index < 0) return;
        for (auto& key : keys) key.time *= animation.length;  // written as parts of the whole
        animation.AddTrack(index, what, std::move(keys));
    }
};

void Breathe(const Mover& move, float depth) {
    move("body", Animation::Y, {{0, 0}, {.5f, -2.5f * depth}, {1, 0}});
    move("body", Animation::ScaleY, {{0, 1}, {.5f, 1 - .03f * depth}, {1, 1}});
    move("head", Animation::Turn, {{0, 0}, {.5f, -3 * depth}, {1, 0}});
    move("armFront", Animation::Turn, {{0, -12}, {.5f, -6}, {1, -12}});
    move("armBack", Animation::Turn, {{0, 14}, {.5f, 8}, {1, 14}});
    move("tail", Animation::Turn, {{0, 0}, {.5f, 18}, {1, 0}});
}

void Run(const Mover& move, float reach) {
    move("legFront", Animation::Turn, {{0, reach}, {.5f, -reach}, {1, reach}});
    move("legBack", Animation::Turn, {{0, -reach}, {.5f, reach}, {1, -reach}});
    move("armFront", Animation::Turn, {{0, -reach}, {.5f, reach}, {1, -reach}});
    move("armBack", Animation::Turn, {{0, reach}, {.5f, -reach}, {1, reach}});
    move("hip", Animation::Y, {{0, 0}, {.25f, 5}, {.5f, 0}, {.75f, 5}, {1, 0}});
    move("body", Animation::Turn, {{0, -6}, {1, -6}});
}

// What a character feels, shown without words. False for a feeling that is shown by a wave.
bool Feel(const Mover& move, Animation& made, const std::string& name) {
    made.length = 2;
    auto arms = [&](Keys front, Keys back) {
        move("armFront", Animation::Turn, std::move(front)), move("armBack", Animation::Turn, std::move(back));
    };
    if (name.find("sleep") != name.npos) {
        made.length = 3.2f;
        move("hip", Animation::Y, {{0, 0}, {.15f, -12}, {.85f, -12}, {1, 0}});
        move("head", Animation::Turn, {{0, 0}, {.15f, -24}, {.5f, -32}, {.85f, -24}, {1, 0}});
        move("legFront", Animation::Turn, {{0, 0}, {.15f, 50}, {.85f, 50}, {1, 0}});
        move("legBack", Animation::Turn, {{0, 0}, {.15f, 60}, {.85f, 60}, {1, 0}});
    } else if (name.find("sad") != name.npos) {
        move("head", Animation::Turn, {{0, 0}, {.2f, -22}, {.4f, -14}, {.6f, -24}, {.8f, -14}, {1, 0}});
        move("body", Animation::Turn, {{0, 0}, {.2f, -10}, {.8f, -10}, {1, 0}});
        arms({{0, 0}, {.2f, 125}, {.8f, 125}, {1, 0}}, {{0, 0}, {.2f, 110}, {.8f, 110}, {1, 0}});
    } else if (name.find("laugh") != name.npos) {
        move("body", Animation::Turn, {{0, 0}, {.2f, 14}, {.35f, 6}, {.5f, 16}, {.65f, 6}, {.8f, 14}, {1, 0}});
        move("head", Animation::Turn, {{0, 0}, {.2f, 16}, {.8f, 16}, {1, 0}});
        arms({{0, 0}, {.2f, 55}, {.8f, 55}, {1, 0}}, {{0, 0}, {.2f, 45}, {.8f, 45}, {1, 0}});
    } else if (name.find("happy") != name.npos) {
        move("root", Animation::Y, {{0, 0}, {.2f, 26}, {.4f, 0}, {.5f, 0}, {.7f, 26}, {.9f, 0}, {1, 0}});
        arms({{0, 0}, {.2f, -150}, {.8f, -150}, {1, 0}}, {{0, 0}, {.2f, 150}, {.8f, 150}, {1, 0}});
    } else if (name.find("angry") != name.npos) {
        move("root", Animation::X, {{0, 0}, {.2f, 4}, {.3f, -4}, {.4f, 4}, {.5f, -4}, {.6f, 4}, {.7f, -4}, {1, 0}});
        move("legFront", Animation::Turn, {{0, 0}, {.25f, 40}, {.35f, 0}, {.55f, 40}, {.65f, 0}, {1, 0}});
        arms({{0, 0}, {.2f, -35}, {.8f, -35}, {1, 0}}, {{0, 0}, {.2f, 35}, {.8f, 35}, {1, 0}});
    } else if (name.find("provoke") != name.npos || name.find("taunt") != name.npos) {
        bool taunt = name.find("taunt") != name.npos;
        move("body", Animation::Turn, {{0, 0}, {.2f, taunt ? 10.f : -14.f}, {.8f, taunt ? 10.f : -14.f}, {1, 0}});
        arms({{0, 0}, {.25f, 95}, {.4f, taunt ? 130.f : 85.f}, {.55f, 95}, {.7f, taunt ? 130.f : 85.f}, {1, 0}},
             {{0, 0}, {.2f, -30}, {.8f, -30}, {1, 0}});
    } else
        return false;
    return true;
}

std::unique_ptr<Animation> Invent(const SkeletonData& data, std::string_view asked) {
    std::string name = Lower(asked);
    auto made = std::make_unique<Animation>();
    made->name = asked;
    Mover move{data, *made};
    bool flies = data.FindBone("hip") < 0 && data.FindBone("armFront") >= 0, jelly = data.FindBone("hip") < 0 && !flies;
    auto flap = [&](float times) {
        Keys front, back;
        for (float t = 0; t <= times; t++)
            front.push_back({t / times, int(t) % 2 ? 38.f : -30.f}),
                back.push_back({t / times, int(t) % 2 ? 30.f : -38.f});
        move("armFront", Animation::Turn, front), move("armBack", Animation::Turn, back);
    };
    // Comes out of nothing with a hop, and goes the same way.
    auto hop = [&](bool comes) {
        const char* whole = data.FindBone("hip") < 0 ? "body" : "hip";
        made->length = .9f;
        for (auto side : {Animation::ScaleX, Animation::ScaleY})
            move(whole, side, comes ? Keys{{0, 0}, {.6f, 1.12f}, {1, 1}} : Keys{{0, 1}, {.4f, 1.12f}, {1, 0}});
        move("root", Animation::Y, {{0, 0}, {.5f, 26}, {1, 0}});
    };
    int number = 1;
    for (char c : name)
        if (std::isdigit(static_cast<unsigned char>(c))) number = c - '0';
    if (name == "entrance" || name == "exit") {
        hop(name == "entrance");
    } else if (HasAny(name, {"mouth"})) {
        bool opens = HasAny(name, {"open"});
        made->length = .3f;
        move("jaw", Animation::Turn, {{0, opens ? 0.f : 42.f}, {.7f, opens ? 48.f : -4.f}, {1, opens ? 42.f : 0.f}});
    } else if (HasAny(name, {"dying", "death", "die"})) {
        made->length = 1.1f;
        move("root", Animation::Turn, {{0, 0}, {.35f, 70}, {.5f, 88}, {1, 88}});
        move("body", Animation::ScaleY, {{0, 1}, {.4f, .9f}, {1, .9f}});
    } else if (HasAny(name, {"revive", "recover", "spawn", "appear"})) {
        made->length = HasAny(name, {"recover"}) ? .5f : 1.2f;
        move("root", Animation::Turn, {{0, 88}, {.5f, 30}, {1, 0}});
        move("armFront", Animation::Turn, {{0, 0}, {.6f, 150}, {1, 0}});
    } else if (HasAny(name, {"hit", "stun", "damage"})) {
        made->length = name.find("hit3") != name.npos || name.find("hit 3") != name.npos ? .6f : .35f;
        move("body", Animation::Turn, {{0, 0}, {.3f, 18.f + 4.f * float(number)}, {1, 0}});
        move("head", Animation::Turn, {{0, 0}, {.3f, 16}, {1, 0}});
        move("root", Animation::X, {{0, 0}, {.3f, -8}, {1, 0}});
    } else if (HasAny(name, {"skill", "reinforce", "selected", "victory", "win"})) {
        made->length = .95f + .1f * float(number);
        made->events.push_back({made->length * .55f, "Skill", ""});
        move("armFront", Animation::Turn, {{0, 0}, {.3f, 165}, {.5f, 172}, {.6f, 20}, {.8f, 20}, {1, 0}});
        move("weapon", Animation::Turn, {{0, 0}, {.3f, 30}, {.6f, -30}, {1, 0}});
        move("body", Animation::Turn, {{0, 0}, {.4f, 10}, {.6f, -20}, {1, 0}});
        move("root", Animation::Y, {{0, 0}, {.3f, 0}, {.5f, 22}, {.62f, 0}, {1, 0}});
        move("body", Animation::ScaleY, {{0, 1}, {.4f, 1.1f}, {.6f, .86f}, {1, 1}});
    } else if (HasAny(name, {"attack", "combo"})) {
        made->length = .42f + .04f * float(number);
        made->events.push_back({made->length * .45f, "Attack", ""});
        bool under = number % 2 == 0;  // blows from above and below in turn
        move("armFront", Animation::Turn,
             under ? Keys{{0, -20}, {.25f, -60}, {.5f, 120}, {.7f, 130}, {1, 0}}
                   : Keys{{0, 20}, {.25f, 150}, {.5f, 10}, {.7f, -10}, {1, 0}});
        move("weapon", Animation::Turn, {{0, 0}, {.25f, 25}, {.5f, -35}, {1, 0}});
        move("body", Animation::Turn, {{0, 0}, {.25f, 12}, {.5f, -18}, {1, 0}});
        move("root", Animation::X, {{0, 0}, {.25f, -5}, {.5f, 16}, {1, 0}});
        move("legFront", Animation::Turn, {{0, 0}, {.5f, -22}, {1, 0}});
        move("legBack", Animation::Turn, {{0, 0}, {.5f, 24}, {1, 0}});
        if (jelly) move("root", Animation::Y, {{0, 0}, {.45f, 30}, {.7f, 0}, {1, 0}});
    } else if (HasAny(name, {"jump", "falling", "fall"})) {
        made->length = .5f;
        move("legFront", Animation::Turn, {{0, 30}, {1, 34}});
        move("legBack", Animation::Turn, {{0, -28}, {1, -20}});
        move("armFront", Animation::Turn, {{0, 60}, {1, 70}});
        move("armBack", Animation::Turn, {{0, -50}, {1, -60}});
        if (name.find("x2") != name.npos) move("root", Animation::Turn, {{0, 0}, {1, -360}});
    } else if (HasAny(name, {"run", "walk", "move", "dash"})) {
        bool walk = name.find("walk") != name.npos;
        made->length = walk ? .8f : .56f;
        if (flies)
            flap(4);
        else if (jelly) {
            move("body", Animation::ScaleY, {{0, .86f}, {.4f, 1.12f}, {1, .86f}});
            move("root", Animation::Y, {{0, 0}, {.45f, 16}, {1, 0}});
        } else
            Run(move, walk ? 24.f : 42.f);
    } else if (HasAny(name, {"forging", "hammer"})) {
        made->length = 1.1f;
        move("armFront", Animation::Turn, {{0, 60}, {.35f, 150}, {.5f, 155}, {.62f, 40}, {.7f, 52}, {1, 60}});
        move("weapon", Animation::Turn, {{0, -95}, {.35f, -50}, {.5f, -50}, {.62f, -95}, {1, -95}});
        move("body", Animation::Turn, {{0, -8}, {.4f, 4}, {.62f, -16}, {1, -8}});
        move("armBack", Animation::Turn, {{0, 40}, {1, 40}});
    } else if (name.find("emotion") != name.npos && Feel(move, *made, name)) {
    } else if (HasAny(name, {"dialogue", "trigger"})) {
        made->length = 2.4f;
        Breathe(move, 1);
        move("armBack", Animation::Turn, {{0, 14}, {.2f, 70}, {.35f, 55}, {.5f, 75}, {.7f, 14}, {1, 14}});
    } else if (HasAny(name, {"emotion", "greet", "hello", "dance", "talk", "laugh", "cry"})) {
        made->length = 1.6f;
        move("armFront", Animation::Turn,
             {{0, 0}, {.15f, 150}, {.3f, 175}, {.45f, 140}, {.6f, 175}, {.75f, 140}, {1, 0}});
        move("root", Animation::Y, {{0, 0}, {.2f, 8}, {.4f, 0}, {.6f, 8}, {.8f, 0}, {1, 0}});
        move("head", Animation::Turn, {{0, 0}, {.3f, 8}, {.6f, -8}, {1, 0}});
    } else if (HasAny(name, {"idle", "pause", "normal", "stand", "animation", "loop", "wait", "touch"})) {
        made->length = 1.5f + .2f * float(number);
        if (flies) {
            flap(4);
            move("body", Animation::Y, {{0, 0}, {.5f, 10}, {1, 0}});
        } else if (jelly)
            move("body", Animation::ScaleY, {{0, 1}, {.5f, .9f}, {1, 1}});
        else
            Breathe(move, 1);
    } else {  // any other motion is a short stretch
        made->length = 1;
        Breathe(move, 2);
        move("armFront", Animation::Turn, {{0, 0}, {.3f, 70}, {.7f, 60}, {1, 0}});
        if (jelly) move("body", Animation::ScaleY, {{0, 1}, {.4f, 1.15f}, {1, 1}});
    }
    return made;
}

std::unique_ptr<Animation> InventInTime(const SkeletonData& data, std::string_view asked) {
    auto made = Invent(data, asked);
    float wanted = made && Figures::lasts ? Figures::lasts(asked) : 0;
    if (wanted > 0) made->Stretch(wanted);
    return made;
}

// They are drawn looking right, but look left as made: `flipX` then means looking right.
void LookLeft(SkeletonData& data) {
    for (auto& bone : data.bones) bone.parent++;
    for (auto& slot : data.slots) slot.bone++;
    SkeletonData::Bone mirror{.name = "mirror", .sx = -1};
    data.bones.insert(data.bones.begin(), std::move(mirror));
}

}  // namespace

std::shared_ptr<SkeletonData> Figures::Make(std::string_view asked) {
    if (auto effect = MakeEffect(asked)) return effect;
    std::string name(asked);
    Words words(asked);
    std::uint32_t hash = Hash(asked);
    std::shared_ptr<SkeletonData> data;
    if (words.Have("plant"))
        data = Plant(name);
    else if (words.HaveAny({"female", "woman", "girl", "princess"}))
        data = Person(name, true, !words.Have("npc"), 1, "BasicFemale");
    else if (words.HaveAny({"male", "swordsman", "player", "hero"}))
        data = Person(name, false, true, 1, "BasicMale");
    else if (words.HaveAny({"npc", "merchant", "blacksmith", "karensmith", "guard", "village", "wizard"})) {
        bool armed = words.HaveAny({"blacksmith", "captain", "guard"}), bare = words.HaveAny({"blacksmith", "karen"});
        data = Person(name, words.Have("karen") || (!armed && hash & 1), armed, 1.05f, name);
        for (auto& slot : data->slots)
            if (slot.name == "head" && !bare)
                data->skins[0].Set(data->FindSlot("head"), [&] {
                    auto hat = std::make_shared<Attachment>(*data->skins[0].Find(data->FindSlot("head"), "head"));
                    hat->sprite = DressPart("head", name), hat->size = hat->sprite->size;
                    hat->Settle();
                    return hat;
                }());
    } else if (words.HaveAny({"pet", "companion", "follower", "lobby"}))
        data = hash % 3 ? Beast(name, hash, .8f, true) : Flyer(name, hash, .8f, true);
    else if (words.HaveAny({"boss", "king", "queen", "dragon", "lord", "overlord", "darkknightking"}))
        data = hash % 3 ? Beast(name, hash, 2.1f, false) : Slime(name, hash | 2, 2.4f);
    else
        switch (hash % 4) {
            case 0:
                data = Slime(name, hash, 1);
                break;
            case 1:
                data = Flyer(name, hash, 1, false);
                break;
            case 2:
                data = Person(name, false, true, .95f, name);
                break;
            default:
                data = Beast(name, hash, 1, false);
        }
    data->invent = InventInTime;
    LookLeft(*data);
    return data;
}

Sprite Figures::Dress(std::string_view slot, std::string_view atlas) {
    static auto& made = *new std::map<std::string, Sprite>;
    std::string key = std::string(slot) + ":" + std::string(atlas);
    auto [found, isNew] = made.try_emplace(key);
    if (isNew) found->second = DressPart(std::string(slot), std::string(atlas));
    return found->second;
}

}  // namespace engine
