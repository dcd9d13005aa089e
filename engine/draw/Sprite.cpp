#include "engine/draw/Sprite.h"

#include <future>

#include "engine/core/Time.h"
#include "engine/core/UnusedAssets.h"
#include "engine/draw/ArtRules.h"
#include "engine/draw/Effects.h"

namespace engine {

namespace {
struct State {
    std::unordered_map<std::string, const SpriteInfo*> byBundleAndName;  // by "bundle/name"
    std::unordered_map<std::string, const SpriteInfo*> byName;           // by name
    std::vector<std::unique_ptr<SpriteInfo>> all;  // kept for the whole run, as handles point here
    Sprites::Source source;
};
State& KnownSprites() {
    static auto& state = *new State;
    return state;
}
bool IsOfAnotherLanguage(std::string_view name) {
    for (std::string_view ending : {"_th", "_vt", "_cn", "_tw", "_eng"})
        if (name.ends_with(ending)) return true;
    return false;
}
}  // namespace

void Sprite::FailEmptySprite() { Fail("a sprite was used that is not there"); }
const std::string& Sprite::Name() const {
    static const std::string none;
    return info ? info->name : none;
}

static const SpriteInfo* Keep(std::unique_ptr<SpriteInfo> info) {
    return KnownSprites().all.emplace_back(std::move(info)).get();
}

Sprite Sprites::Make(std::unique_ptr<SpriteInfo> info) {
    auto [known, isNew] = KnownSprites().byName.try_emplace(info->name);
    if (isNew) known->second = Keep(std::move(info));
    return known->second;
}

static std::unique_ptr<SpriteInfo> FindBundledSprite(std::string_view bundle, std::string_view name) {
    std::unique_ptr<SpriteInfo> info;
    if (KnownSprites().source)
        Guard("sprite " + std::string(bundle) + "/" + std::string(name),
              [&] { info = KnownSprites().source(bundle, name); });
    return info;
}

Sprite Sprites::Find(std::string_view bundle, std::string_view name) {
    if (name.empty()) return {};
    std::string key = std::string(bundle) + "/" + std::string(name);
    if (auto known = KnownSprites().byBundleAndName.find(key); known != KnownSprites().byBundleAndName.end())
        return known->second;
    std::unique_ptr<SpriteInfo> info = FindBundledSprite(bundle, name);
    if (!info && !IsOfAnotherLanguage(name)) info = ArtRules::Draw(bundle, name);
    if (!info) return {};
    info->bundle = bundle;
    info->name = name;
    return KnownSprites().byBundleAndName[key] = Keep(std::move(info));
}

bool ArtRules::HasBundledSprite(std::string_view bundle, std::string_view name) {
    return !name.empty() && FindBundledSprite(bundle, name);
}

List<Sprite> Sprites::Sheet(std::string_view bundle, std::string_view name) {
    List<Sprite> sheet;
    auto numbered = [&](int i) { return std::string(name) + "_" + std::to_string(i); };
    for (int i = 0; FindBundledSprite(bundle, numbered(i)); i++) sheet.Add(Find(bundle, numbered(i)));
    if (!sheet.empty()) return sheet;
    if (auto effect = Effect::Sheet(name))  // no bundle has it, so it is drawn
        for (int i = 0; i < effect->count; i++) sheet.Add(effect->Picture(i));
    return sheet;
}

void Sprites::SetSource(Source source) { KnownSprites().source = std::move(source); }
void Sprites::Forget(std::string_view bundle) {
    for (auto* known : {&KnownSprites().byBundleAndName, &KnownSprites().byName})
        std::erase_if(*known, [&](auto& entry) { return entry.second->bundle == bundle; });
}

std::vector<Pages::Page>& Pages::All() {
    static auto& pages = *new std::vector<Page>;
    return pages;
}

static double ClockMilliseconds() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
}
static bool addedLargePictureThisFrame = false;
static double expectedUploadMilliseconds = 0;  // time that the screen will need for the frame's new pages
void NewArt::SetTimeLimit(double milliseconds) {
    limit = milliseconds;
    spentMilliseconds = expectedUploadMilliseconds = 0;
    missing = addedLargePictureThisFrame = false;
}
NewArt::NewArt()
    : startMilliseconds(ClockMilliseconds()),
      allowed(limit <= 0 || spentMilliseconds + expectedUploadMilliseconds < limit) {
    missing |= !allowed;
}
NewArt::~NewArt() { spentMilliseconds += ClockMilliseconds() - startMilliseconds; }

static constexpr int pageSize = 1024, gap = 1;

// Returns the index of a page whose next free place has room for a small picture; -1 if there is none. Pages whose row
// is too full for it begin a new row.
static int MakeRoomOnSharedPage(const Picture& picture, bool isGlyph) {
    auto& pages = Pages::All();
    for (std::size_t i = 0; i < pages.size(); i++) {
        Pages::Page& page = pages[i];
        bool holdsLargePicture = page.x < 0;
        if (page.free || holdsLargePicture || page.holdsGlyphs != isGlyph) continue;
        if (page.x + picture.width + gap > pageSize) {
            page.x = gap;
            page.y += page.rowHeight + gap;
            page.rowHeight = 0;
        }
        if (page.x + picture.width + gap <= pageSize && page.y + picture.height + gap <= page.height) return int(i);
    }
    return -1;
}

// Returns the index of an empty page of this size.
static int AddPage(int width, int height, int firstPlace, bool holdsGlyphs) {
    constexpr double millisecondsToUpload = 8;
    expectedUploadMilliseconds += millisecondsToUpload;
    auto& pages = Pages::All();
    auto page = std::find_if(pages.begin(), pages.end(), [](auto& one) { return one.free; });
    if (page == pages.end()) page = pages.emplace(pages.end());
    void* oldTexture = page->texture;  // only the screen can destroy it
    *page = Pages::Page();
    page->texture = oldTexture;
    page->isTextureOutdated = oldTexture;
    page->picture = Picture(width, 0);
    page->height = height;
    page->x = page->y = firstPlace;
    page->holdsGlyphs = holdsGlyphs;
    return int(page - pages.begin());
}

// Copies a small picture into a page whose rows are in use up to `bottom` then.
static void CopyToPage(const Picture& picture, Pages::Page& page, int bottom) {
    auto width = std::size_t(page.picture.width);
    if (page.picture.height < bottom) {
        // Reserved memory costs nothing before it is used.
        page.picture.pixels.reserve(width * std::size_t(page.height));
        page.picture.pixels.resize(width * std::size_t(bottom));
        page.picture.height = bottom;
    }
    for (int y = 0; y < picture.height; y++)
        std::copy_n(&picture.pixels[std::size_t(y) * std::size_t(picture.width)], picture.width,
                    &page.picture.At(page.x, page.y + y));
}

// Notes that the graphics card lacks the page's rows from the next free place down to `bottom`, and the gap above them.
static void MarkNewRows(Pages::Page& page, int bottom) {
    bool isUploaded = page.dirtyTop == page.dirtyBottom;
    if (isUploaded) page.dirtyTop = page.dirtyBottom = page.y;
    page.dirtyTop = std::max(0, std::min(page.dirtyTop, page.y - gap));
    page.dirtyBottom = std::max(page.dirtyBottom, bottom);
}

static void FreePagesWithOtherAssets() {
    static bool isRegistered = false;
    if (!isRegistered) OnFreeUnusedAssets(Pages::FreeUnusedPages);
    isRegistered = true;
}

// Returns the texture coordinates of a picture that lies at the page's next free place.
static Box TextureCoordinates(const Pages::Page& page, int width, int height) {
    float pageWidth = float(page.picture.width), pageHeight = float(page.height);
    return {float(page.x) / pageWidth, float(page.y + height) / pageHeight, float(page.x + width) / pageWidth,
            float(page.y) / pageHeight};
}

Pages::Place Pages::Add(Picture picture, bool isGlyph) {
    FreePagesWithOtherAssets();
    int width = picture.width, height = picture.height;
    bool isLarge = width > 512 || height > 512;
    int index = isLarge ? AddPage(width, height, 0, isGlyph) : MakeRoomOnSharedPage(picture, isGlyph);
    if (index < 0) index = AddPage(pageSize, pageSize, gap, isGlyph);
    Page& page = All()[std::size_t(index)];
    int bottom = std::min(page.y + height + gap, page.height);
    if (isLarge)
        page.picture = std::move(picture);
    else
        CopyToPage(picture, page, bottom);
    MarkNewRows(page, bottom);
    Place place{index, TextureCoordinates(page, width, height)};
    page.x = isLarge ? -1 : page.x + width + gap;  // a large picture has the page for itself
    page.rowHeight = std::max(page.rowHeight, height);
    Use(index);
    return place;
}

static std::unordered_map<const SpriteInfo*, std::future<Picture>> drawnByThreads;
static Picture TakeOrDrawPicture(const SpriteInfo& sprite) {
    if (auto coming = drawnByThreads.extract(&sprite)) return coming.mapped().get();  // waits for the thread
    return sprite.draw ? sprite.draw() : Picture(1, 1);
}
// A damaged file shows nothing, and is not tried again.
static Picture PictureOrNothing(const SpriteInfo& sprite) {
    Picture picture;
    bool isDrawn = Guard("sprite " + sprite.name, [&] { picture = TakeOrDrawPicture(sprite); });
    if (!isDrawn || picture.pixels.empty()) return Picture(1, 1);
    return picture;
}

// Whether the picture, which another thread draws, can be added now: one a frame, as the graphics card needs time for
// it, too.
static bool IsLargePictureReady(const SpriteInfo& sprite) {
    auto& coming = drawnByThreads[&sprite];
    if (!coming.valid()) coming = std::async(sprite.draw);
    bool isDrawn = coming.wait_for(std::chrono::seconds(0)) != std::future_status::timeout;
    if (!isDrawn || addedLargePictureThisFrame) return false;
    addedLargePictureThisFrame = true;
    return true;
}

// Lets the sprite show its part of a sheet that is on a page already.
static void PlaceOnSheet(const SpriteInfo& sprite) {
    const Box &sheet = sprite.sheet->uv, &part = sprite.part;  // the part is given in fractions of the sheet
    auto x = [&](float fraction) { return sheet.left + (sheet.right - sheet.left) * fraction; };
    auto y = [&](float fraction) { return sheet.top + (sheet.bottom - sheet.top) * fraction; };
    sprite.page = sprite.sheet->page;
    sprite.uv = {x(part.left), y(part.bottom), x(part.right), y(part.top)};
}

bool Pages::See(const SpriteInfo& sprite) {
    if (sprite.page >= 0) {
        Use(sprite.page);
        return true;
    }
    if (sprite.sheet) {
        bool isSheetSeen = See(*sprite.sheet);
        if (isSheetSeen) PlaceOnSheet(sprite);
        return isSheetSeen;
    }
    if (sprite.aside && !IsLargePictureReady(sprite) && NewArt::Waits()) return false;
    NewArt timeLeft;
    if (!timeLeft) return false;
    Place place = Add(PictureOrNothing(sprite));
    sprite.page = place.page;
    sprite.uv = place.uv;
    return true;
}

void Pages::Use(int page) {
    if (page >= 0) All()[std::size_t(page)].used = Time::now;
}

void Pages::FreeUnusedPages() {
    constexpr float settled = 2;  // seconds in which a new scene shows what it still needs
    freeUnusedPagesPending = Time::SecondsSinceSceneLoad() < settled;
    if (freeUnusedPagesPending) return;
    for (auto& page : All())
        if (!page.holdsGlyphs && !page.stays && !page.free && page.used < Time::sceneStartTime) {
            page.free = true;
            page.picture = Picture();
        }
    for (auto& sprite : KnownSprites().all)
        if (sprite->page >= 0 && All()[std::size_t(sprite->page)].free) sprite->page = -1;
}

void Pages::RetryFreeUnusedPages() {
    if (freeUnusedPagesPending) FreeUnusedPages();
}

static int CountGlyphPagesInUse() {
    return int(std::ranges::count_if(Pages::All(), [](const Pages::Page& page) {
        bool isEmpty = page.x == gap && page.y == gap;
        return page.holdsGlyphs && !isEmpty;
    }));
}
static void FreePage(Pages::Page& page) {
    page.free = true;
    page.holdsGlyphs = false;
    page.picture = Picture();
}
static void ClearPage(Pages::Page& page) {
    std::fill(page.picture.pixels.begin(), page.picture.pixels.end(), 0u);
    page.x = page.y = gap;
    page.rowHeight = 0;
    page.dirtyTop = 0;
    page.dirtyBottom = page.picture.height;
}

bool Pages::ClearGlyphsIfPagesExceed(int maxPages) {
    if (CountGlyphPagesInUse() <= maxPages) return false;
    for (auto& page : All()) {
        if (!page.holdsGlyphs) continue;
        bool isOneLargeGlyph = page.x < 0;
        if (isOneLargeGlyph)
            FreePage(page);
        else
            ClearPage(page);
    }
    return true;
}

Pages::Place Pages::White() {
    static Place place = [] {
        Picture white(4, 4);
        std::fill(white.pixels.begin(), white.pixels.end(), ~0u);
        Place whole = Add(white);
        All()[std::size_t(whole.page)].stays = true;
        // Only its middle is used, as its edges mix with what lies beside them.
        float x = (whole.uv.left + whole.uv.right) / 2, y = (whole.uv.bottom + whole.uv.top) / 2;
        return Place{whole.page, {x, y, x, y}};
    }();
    return place;
}

}  // namespace engine
