#include <gtest/gtest.h>

#include <map>
#include <sstream>

#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/draw/ArtRules.h"
#include "engine/draw/Effects.h"
#include "engine/draw/Scenery.h"
#include "engine/draw/Screen.h"
#include "engine/text/Fonts.h"
#include "engine/text/PlayerText.h"
#include "engine/text/TextLayout.h"

using namespace engine;

TEST(Sprites, AreKnownByTheNameThatWasAsked) {
    Sprite button = Sprites::Find("renewuiresource", "Button_Orange 3");
    EXPECT_EQ(button.Name(), "Button_Orange 3");
    EXPECT_EQ(button, Sprites::Find("renewuiresource", "Button_Orange 3"));
    EXPECT_FALSE(Sprites::Find(""));
    EXPECT_FALSE(Sprites::Find("title_th"));
    EXPECT_THROW(Sprite()->name.size(), Failure);
    EXPECT_THROW(Picture::Decode("\x89PNG\r\n damaged"), Failure);
}

TEST(Sprites, GlyphsStartAnewOnceTheyFillTooManyPages) {
    Picture letter(500, 500);
    for (int i = 0; i < 40; i++) Pages::Add(letter, true);
    EXPECT_TRUE(Pages::ClearGlyphsIfPagesExceed(2));
    Pages::Add(letter, true);
    EXPECT_FALSE(Pages::ClearGlyphsIfPagesExceed(2));  // cleared pages do not count
    Pages::Add(Picture(600, 600), true);               // too large to share a page
    for (int i = 0; i < 40; i++) Pages::Add(letter, true);
    EXPECT_TRUE(Pages::ClearGlyphsIfPagesExceed(2));
    for (int i = 0; i < 60; i++) EXPECT_LE(Pages::Add(letter, true).uv.right, 1);
}

TEST(Scenery, TilesOfGroundJoinWithoutASeam) {
    for (const char* kind : {"grass", "sand", "slabs"}) {
        Picture tile(1550, 650);
        tile.pixelsPerUnit = .5f;
        DrawGroundCover(tile, kind, 7);
        int covered = 0, torn = 0;  // rows whose outermost pixels are covered, and those where they differ
        for (int y = 0; y < tile.height; y++) {
            int left = int(tile.At(0, y) >> 24), right = int(tile.At(tile.width - 1, y) >> 24);
            covered += left > 0 || right > 0;
            torn += std::abs(left - right) > 12;
        }
        EXPECT_GT(covered, 60) << kind;
        EXPECT_LT(torn, covered / 8) << kind;  // a stone may end just there
    }
}

TEST(Painter, ClipsWithinClips) {
    Painter painter;
    painter.PushClip({10, 10, 100, 100});
    painter.PushClip({150, 0, 200, 200});
    painter.Rectangle({}, {0, 0, 500, 500}, White);
    EXPECT_TRUE(painter.vertices.empty());  // an empty clip must show nothing, not everything
    painter.PopClip();
    painter.Rectangle({}, {0, 0, 500, 500}, White);
    EXPECT_EQ(painter.batches.at(0).clip, (Box{10, 10, 100, 100}));
}

TEST(Painter, FillsAsMuchOfABoxAsItIsTold) {
    struct {
        FillMethod method;
        int origin;
        float amount;
        Vec2 middle;  // of the area filled clockwise; counterclockwise it is mirrored
    } cases[] = {{FillMethod::Radial360, 2, .5f, {75, 50}},  // the right half, filled from the top
                 {FillMethod::Radial360, 0, .75f, {0, 0}},
                 {FillMethod::Radial360, 3, .25f, {0, 0}},
                 {FillMethod::Radial180, 0, .5f, {25, 50}},
                 {FillMethod::Radial90, 0, .5f, {0, 0}}};
    for (auto& [method, origin, amount, middle] : cases)
        for (bool clockwise : {true, false}) {
            Painter painter;
            painter.Filled({}, {0, 0, 100, 100}, {}, White, method, origin, amount, clockwise);
            float area = 0;
            Vec2 centre;
            auto at = [&](std::size_t i) { return painter.vertices.data()[painter.indices[i]]; };
            for (std::size_t i = 0; i + 2 < painter.indices.size(); i += 3) {
                auto a = at(i), b = at(i + 1), c = at(i + 2);
                float part = std::fabs((b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y)) / 2;
                area += part;
                centre = centre + Vec2{a.x + b.x + c.x, a.y + b.y + c.y} * (part / 3);
            }
            EXPECT_NEAR(area, amount * 10000, 1) << int(method) << " from " << origin;
            if (middle == Vec2()) continue;
            EXPECT_NEAR(centre.x / area, clockwise ? middle.x : 100 - middle.x, .1) << int(method);
            EXPECT_NEAR(centre.y / area, middle.y, .1) << int(method);
        }
}

TEST(Screen, ShowsWhatIsPainted) {
    Screen::Open("test", true);
    Painter painter;
    painter.SetView(Screen::UnitsToPixelsTransform());
    painter.Rectangle({}, {0, 0, 640, 720}, Color::Hex(0xFF0000));
    painter.PushClip(painter.ToPixels({}, {640, 360, 1280, 720}));
    painter.Rectangle({}, {0, 0, 1280, 720}, {0, 0, 1, .5f});
    Screen::Capture(painter, Files::DataPath("screen_test.png"));
    std::ifstream file(Files::DataPath("screen_test.png"), std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    Picture shown = Picture::Decode(bytes);
    EXPECT_EQ(shown.At(100, 600), 0xff0000ffu);
    EXPECT_EQ(shown.At(1000, 600), 0xff000000u);
    EXPECT_NEAR(int(shown.At(1000, 100) >> 16 & 255), 128, 2);
    Screen::Close();
}

TEST(Text, BreaksLinesWhereEachLanguageDoes) {
    TextStyle style{.size = 20, .align = TextAlign::UpperLeft};
    struct {
        const char* text;
        float width;
        int lines;
    } cases[] = {
        {"one two three", 1000, 1},
        {"one\ntwo\n", 1000, 3},
        {"one two three", 70, 3},
        {"冒险开始了和朋友们", 105, 2},
        {"ทักทายเพื่อนในหมู่บ้าน", 110, 2},
        {"unbreakableword", 60, 3},
        {"", 100, 1},
    };
    for (auto& [text, width, lines] : cases) {
        TextLayout layout(text, style, {width, 0});
        EXPECT_EQ(layout.lineCount, lines) << text;
        EXPECT_LE(layout.size.x, width + 1) << text;
    }
}

TEST(Text, ThaiLoanwordsStayWhole) {
    TextStyle style{.size = 20};
    constexpr std::pair<const char*, const char*> cases[] = {{"เปลี่ยน", "ออปชัน"}, {"ใส่", "รูน"},        {"รูน", "นอน"},
                                                             {"เข้า", "กิลด์"},     {"กิลด์", "ใหม่"},      {"ครู", "นอน"},
                                                             {"รู", "นี้"},         {"เซอร์เบอรัส", "เทา"}};
    for (auto& [first, second] : cases) {
        auto width = [&](const std::string& text, float box = 0) {
            return TextLayout::PreferredSize(text, style, box).x;
        };
        std::string both = std::string(first) + second;
        EXPECT_NEAR(width(both, width(both) - 1), std::max(width(first), width(second)), .01) << both;
    }
}

TEST(Text, NoChineseLineEndsOnAnOpeningBracket) {
    TextStyle style{.size = 20};
    auto width = [&](const std::string& text, float box = 0) { return TextLayout::PreferredSize(text, style, box).x; };
    EXPECT_NEAR(width("集滿七件換服裝（50%）", width("集滿七件換服裝（") + 1), width("集滿七件換服裝"), .01);
}

TEST(Text, FitsAndMeasuresWithoutItsTags) {
    TextStyle style{.size = 20};
    EXPECT_EQ(TextLayout::PreferredSize("<color=RED>H</color>H", style).x, TextLayout::PreferredSize("HH", style).x);
    EXPECT_GT(TextLayout::PreferredSize("a < b > c", style).x, TextLayout::PreferredSize("a  c", style).x);
    TextStyle asWritten = style;
    asWritten.rich = false;
    EXPECT_EQ(TextLayout::PreferredSize(EscapeTags("<b>hi</b> <size=90>"), style).x,
              TextLayout::PreferredSize("<b>hi</b> <size=90>", asWritten).x);
    EXPECT_FLOAT_EQ(TextLayout::PreferredSize("1ใบ", style).x,  // each letter comes from a font that has it
                    TextLayout::PreferredSize("1", style).x + TextLayout::PreferredSize("ใบ", style).x);
    style.bestFit = true;
    style.minSize = 8;
    style.maxSize = 60;
    TextLayout layout("a text that has to shrink a good deal", style, {200, 60});
    EXPECT_LE(layout.size.y, 60.5f);
    EXPECT_GT(layout.fontSize, 15);
    style.maxSize = 9.5f;  // four lines have room for 9, the only whole size between both limits
    EXPECT_EQ(TextLayout("a\nb\nc\nd", style, {200, 37 * Fonts::line}).fontSize, 9);
}

TEST(Text, WritesHanLettersAsItsLanguageDoes) {
    auto face = [] { return Fonts::FindFaceWithLetter(Fonts::Find("", false), U'骨'); };
    int korean = face(), font = Fonts::Find("", false);
    Fonts::SetLanguage("Chinese");
    EXPECT_NE(face(), korean);
    EXPECT_NE(Fonts::Find("", false), font);  // so a text laid out with the other font is not reused
    Fonts::SetLanguage("Korean");
    EXPECT_EQ(face(), korean);
}

TEST(Text, OfNoSizeIsNowhereElse) {
    Painter painter;
    TextLayout("5", {.size = 0}, {}).Paint(painter, {0, 1, -1, 0, 0, 0}, White, White, 0);
    for (std::size_t i = 0; i < painter.vertices.size(); i++) EXPECT_EQ(painter.vertices.data()[i].x, 0);
}

TEST(Pictures, SkippingWhatIsAlikeChangesNoPixel) {
    auto draw = [](auto distance, float soft, Color color) {
        Picture quick(90, 70), slow(90, 70);
        for (Picture* both : {&quick, &slow}) {
            both->pixelsPerUnit = 1.3f;
            both->BlendRow(0, 10, 900, {.3f, .6f, .9f, .5f});
        }
        Fill(quick, distance, Shade(color, Darker(color, .3f)), soft);
        for (int y = 0; y < 70; y++)
            for (int x = 0; x < 90; x++) {
                float d = distance(Vec2{float(x) + .5f, float(y) + .5f} * (1 / 1.3f)) * 1.3f;
                slow.BlendRow(x, y, 1, Faded(Mix(color, Darker(color, .3f), float(y) / 69), Clamp01(.5f - d / soft)));
            }
        return quick.pixels == slow.pixels;
    };
    EXPECT_TRUE(draw([](Vec2 p) { return shape::Circle(p, {30, 25}, 20); }, 1, {1, .5f, 0, 1}));
    EXPECT_TRUE(draw([](Vec2 p) { return shape::Line(p, {10, 5}, {60, 40}, 9); }, 6, {1, .5f, 0, .4f}));
    EXPECT_TRUE(draw([](Vec2 p) { return shape::Polygon(p, {{5, 5}, {60, 12}, {20, 50}}) - 2; }, 1, White));
}

TEST(Effects, AreToldByWholeWords) {
    struct {
        const char* name;
        const char* kind;
    } cases[] = {{"BashHit", "flash"},     {"FreezeEffect", "frost"},  {"BounceSmoke", "smoke"},
                 {"HitEffects2", "flash"}, {"Storm Heron", ""},        {"Star Hunter", ""},
                 {"companionFox", ""},     {"MaleAttackSkeleton", ""}, {"Card animation_SkeletonData_Gold", "card"},
                 {"foxBullet", "bolt"},    {"TitleMaleSwordsman", ""}, {"companionTitle", ""}};
    for (auto& [name, kind] : cases) {
        auto effect = Effect::FindByName(name);
        EXPECT_EQ(effect ? effect->kind : "", kind) << name;
    }
    auto sheet = Sprites::Sheet("spritesheet", "Naga_Attack1");
    EXPECT_GE(sheet.Count(), 6);
    EXPECT_EQ(sheet[0], Sprites::Sheet("", "Tren_Attack2")[0]);  // equal pictures are made once
    EXPECT_EQ(Sprites::Sheet("", "popocoBullet").Count(), 170);
    Sprite third = Sprites::Find("Naga_Attack1_2");  // one picture of the sheet, by its number
    EXPECT_EQ(third.Name(), "Naga_Attack1_2");
    EXPECT_EQ(third->draw().pixels, sheet[2]->draw().pixels);
}

TEST(Effects, StayWithinTheirPicture) {
    std::istringstream rules(Files::Read(Files::ContentFolder() + "/art.rules").value());
    std::map<std::string, bool> kinds;  // true: it stands on the ground, so it may touch the lower edge
    for (std::string line, word, words, kind; std::getline(rules, line);)
        if (std::istringstream(line) >> word >> words >> kind && word == "effect" && kind != "creature")
            kinds[kind] |= line.find(" stands") != line.npos;
    EXPECT_GT(kinds.size(), 20u);
    constexpr int size = 200, last = size - 1, trace = 25;
    for (auto& [kind, stands] : kinds)
        for (int moment = 0; moment < 12; moment++) {
            Picture picture(size, size);
            Effect{kind, White}.Paint(picture, (float(moment) + .4f) / 12);
            std::uint32_t atEdge = 0, anywhere = 0;
            for (int i = 0; i < size; i++)
                for (std::uint32_t pixel :
                     {picture.At(i, 0), picture.At(0, i), picture.At(last, i), stands ? 0 : picture.At(i, last)})
                    atEdge = std::max(atEdge, pixel >> 24);
            for (std::uint32_t pixel : picture.pixels) anywhere = std::max(anywhere, pixel >> 24);
            EXPECT_LE(atEdge, trace) << kind << " at moment " << moment;
            EXPECT_GT(anywhere, trace) << kind << " at moment " << moment;
        }
}

TEST(Sprites, ThatAreLayersOfAStageGoOnAtTheOtherSide) {
    for (const char* name : {"3_1st layer", "Temple2ndLayer", "9_back layer"}) {
        Picture tile = Sprites::Find(name)->draw();
        int apart = 0, right = tile.width - 1;
        for (int y = 0; y < tile.height; y++)
            for (int shift = 0; shift < 32; shift += 8)
                apart += std::abs(int(tile.At(0, y) >> shift & 255) - int(tile.At(right, y) >> shift & 255)) > 40;
        EXPECT_LT(apart, 40) << name;
    }
    EXPECT_EQ(Sprites::Find("3_1st layer")->draw().At(100, 20), 0u);  // transparent above the ground
}

TEST(Sprites, OfAMapHaveTheSkyOfItsStages) {
    for (std::string map : {"1", "3", "10"}) {
        Picture whole = Sprites::Find("WorldMapBackground_" + map)->draw(),
                layer = Sprites::Find(map + "_back layer")->draw();
        for (int shift = 0; shift < 24; shift += 8)
            EXPECT_NEAR(int(whole.At(0, 0) >> shift & 255), int(layer.At(0, 0) >> shift & 255), 12) << map;
    }
}

TEST(Sprites, ThatAFileHasAreReal) {
    Sprites::SetSource([](std::string_view bundle, std::string_view name) {
        return bundle == "smiths" && name == "anvil" ? std::make_unique<SpriteInfo>() : nullptr;
    });
    EXPECT_TRUE(ArtRules::HasBundledSprite("smiths", "anvil"));
    EXPECT_TRUE(Sprites::Find("smiths", "hammer"));
    EXPECT_FALSE(ArtRules::HasBundledSprite("smiths", "hammer"));
    Sprites::SetSource({});
}

TEST(Pages, OfOldScenesAreGivenBackAndDrawnAgain) {
    int drawn = 0;
    auto make = [&](const std::string& name) {
        auto info = std::make_unique<SpriteInfo>();
        info->name = name;
        info->draw = [&drawn] {
            drawn++;
            return Picture(700, 40);
        };
        return Sprites::Make(std::move(info));
    };
    Sprite old = make("old"), used = make("used");
    EXPECT_EQ(make("old"), old);
    auto begin = [](double now) {
        Time::sceneStartTime = now;
        Time::now = now + 3;
    };
    begin(10);
    for (auto& sprite : {old, used}) Pages::See(*sprite.operator->());
    std::size_t pages = Pages::All().size();
    begin(20);
    Painter painter;
    painter.Image({}, {0, 0, 9, 9}, used, White);
    Pages::FreeUnusedPages();
    EXPECT_EQ(old->page, -1);
    EXPECT_GE(used->page, 0);
    Pages::See(*old.operator->());
    EXPECT_EQ(drawn, 3);
    EXPECT_EQ(Pages::All().size(), pages);  // the freed page is used again
    Time::sceneStartTime = Time::now = 0;
}

TEST(Pages, ArtThatAClipHidesIsNotDrawn) {
    auto info = std::make_unique<SpriteInfo>();
    info->name = "row";
    info->draw = [] { return Picture(4, 4); };
    Sprite row = Sprites::Make(std::move(info));
    Painter painter;
    painter.PushClip({0, 0, 100, 100});
    painter.Image({}, {0, 101, 9, 110}, row, White);
    EXPECT_EQ(row->page, -1);
    painter.Image({}, {0, 99, 9, 108}, row, White);
    EXPECT_GE(row->page, 0);
}

TEST(Pages, NewArtWaitsForTheNextFrameIfItTakesTooLong) {
    Sprite slow[3];
    for (int i = 0; i < 3; i++) {
        auto info = std::make_unique<SpriteInfo>();
        info->name = "slow" + std::to_string(i);
        info->draw = [] {
            std::this_thread::sleep_for(std::chrono::milliseconds(3));
            return Picture(4, 4);
        };
        slow[i] = Sprites::Make(std::move(info));
    }
    int frames = 0;
    for (bool missing = true; missing && frames < 9; frames++) {
        NewArt::SetTimeLimit(4);
        for (auto& sprite : slow) Pages::See(*sprite.operator->());
        missing = NewArt::HasSkippedArt();
    }
    EXPECT_GE(frames, 2);  // three on a busy machine
    EXPECT_LE(frames, 3);
    NewArt::SetTimeLimit(0);
}

TEST(Pages, LandscapesAreDrawnBesideTheGameAndTheSameAsInIt) {
    List<Sprite> large;
    for (const char* name : {"bg_of_this_test", "3_1st layer", "9_back layer", "world_tallhouse", "world_house"})
        large.Add(Sprites::Find("", name));
    int frames = 0;
    for (bool missing = true; missing; frames++) {
        NewArt::SetTimeLimit(8);
        for (auto& sprite : large) Pages::See(*sprite.operator->());
        missing = NewArt::HasSkippedArt();
    }
    EXPECT_GT(frames, 1);
    for (auto& sprite : large)
        EXPECT_TRUE(Pages::All()[std::size_t(sprite->page)].picture.pixels == sprite->draw().pixels) << sprite->name;
    NewArt::SetTimeLimit(0);
    EXPECT_TRUE(Pages::See(*Sprites::Find("", "bg_seen_at_once").operator->()));
}
