#include "engine/draw/Screen.h"

#include <SDL.h>

#include "engine/core/Base.h"

namespace engine {

namespace {
struct State {
    SDL_Window* window = nullptr;
    SDL_Renderer* renderer = nullptr;
    SDL_Texture* target = nullptr;  // what is captured, and what a hidden screen draws to
    SDL_BlendMode blend = SDL_BLENDMODE_BLEND;
    bool hidden = false, mouseDown = false;
    int width = 1280, height = 720;
    Box view{0, 0, 1280, 720};  // the 16:9 part of the window
};
State& ScreenState() {
    static State state;
    return state;
}

// To be called when the window has got another size.
void UpdateView() {
    State& state = ScreenState();
    if (state.target) {  // it has the old size
        SDL_SetRenderTarget(state.renderer, nullptr);
        SDL_DestroyTexture(state.target);
        state.target = nullptr;
    }
    SDL_GetRendererOutputSize(state.renderer, &state.width, &state.height);
    float w = float(state.width), h = float(state.height), scale = std::min(w / screenWidth, h / screenHeight);
    float x = (w - screenWidth * scale) / 2, y = (h - screenHeight * scale) / 2;
    state.view = {x, y, x + screenWidth * scale, y + screenHeight * scale};
}

Vec2 PixelsToUnits(float x, float y) {
    const Box& v = ScreenState().view;
    return {(x - v.left) / v.Width() * screenWidth, (v.top - y) / v.Height() * screenHeight};
}

void MakeTexture(Pages::Page& page) {
    SDL_Texture* texture = SDL_CreateTexture(ScreenState().renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC,
                                             page.picture.width, page.height);
    if (!texture) Fail(std::string("no room for pictures: ") + SDL_GetError());
    SDL_SetTextureBlendMode(texture, ScreenState().blend);
    SDL_SetTextureScaleMode(texture, SDL_ScaleModeLinear);
    page.texture = texture;
    page.dirtyTop = 0;
    page.dirtyBottom = page.picture.height;
}

void DestroyOutdatedTexture(Pages::Page& page) {
    if (page.texture && (page.free || page.isTextureOutdated)) {
        SDL_DestroyTexture(static_cast<SDL_Texture*>(page.texture));
        page.texture = nullptr;
    }
    page.isTextureOutdated = false;
}

void SendNewRows(Pages::Page& page) {
    bool hasNewRows = page.dirtyTop < page.dirtyBottom;
    if (!hasNewRows) return;
    SDL_Rect rows{0, page.dirtyTop, page.picture.width, page.dirtyBottom - page.dirtyTop};
    SDL_UpdateTexture(static_cast<SDL_Texture*>(page.texture), &rows, &page.picture.At(0, page.dirtyTop),
                      page.picture.width * 4);
    page.dirtyTop = page.dirtyBottom = 0;
}

// Which pages the painter shows; without a painter, all.
std::vector<bool> ShownPages(const Painter* painter) {
    std::vector<bool> isShown(Pages::All().size(), !painter);
    if (!painter) return isShown;
    for (auto& batch : painter->batches)
        if (batch.page >= 0) isShown[std::size_t(batch.page)] = true;
    return isShown;
}

// Sends new pictures to the graphics card. A new texture takes 4 to 15 ms, so each call makes only one texture that the
// painter does not show yet. Without a painter all are made.
void Upload(const Painter* painter = nullptr) {
    std::vector<bool> isShown = ShownPages(painter);
    bool hasMadeHiddenOne = false;
    for (std::size_t i = 0; i < isShown.size(); i++) {
        Pages::Page& page = Pages::All()[i];
        DestroyOutdatedTexture(page);
        if (page.free) continue;
        if (!page.texture) {
            if (!isShown[i] && hasMadeHiddenOne) continue;
            hasMadeHiddenOne |= !isShown[i];
            MakeTexture(page);
        }
        SendNewRows(page);
    }
}
}  // namespace

static void SetHints(bool hidden) {
    if (hidden) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    SDL_SetHint(SDL_HINT_ORIENTATIONS, "LandscapeLeft LandscapeRight");
    SDL_SetHint(SDL_HINT_ANDROID_TRAP_BACK_BUTTON, "1");  // otherwise the back button would leave the game
    SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
}

// 1280 x 720, or less if the display is smaller.
static SDL_Point WindowSize() {
    constexpr int width = 1280, height = 720;
    SDL_Rect display;
    // The offscreen driver reports a small display, so its size is not used.
    bool isSeen = SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
    if (!isSeen || SDL_GetDisplayUsableBounds(0, &display) != 0) return {width, height};
    float scale = std::min({1.f, float(display.w) / float(width), float(display.h) / float(height)});
    return {int(float(width) * scale), int(float(height) * scale)};
}

static bool HasOpenGlEs(SDL_Renderer* renderer) {
    SDL_RendererInfo about{};
    if (renderer) SDL_GetRendererInfo(renderer, &about);
    return about.name && std::string_view(about.name) == "opengles2";
}

// For colours that are multiplied with alpha already.
static SDL_BlendMode BlendMultipliedColors() {
    return SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                      SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
}

void Screen::Open(const std::string& title, bool hidden) {
    State& state = ScreenState();
    if (state.window) return;
    state.hidden = hidden;
    SetHints(hidden);
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) Fail(std::string("No window could be opened: ") + SDL_GetError());
    auto [width, height] = WindowSize();
    state.window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
                                    SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    constexpr int anyDriver = -1;
    if (state.window)
        state.renderer = SDL_CreateRenderer(state.window, anyDriver, hidden ? 0 : SDL_RENDERER_PRESENTVSYNC);
    if (!HasOpenGlEs(state.renderer)) {
        Close();
        Fail("OpenGL ES is missing. Install libgl1-mesa-dri, libegl1 and libgles2.");
    }
    state.blend = BlendMultipliedColors();
    UpdateView();
}

bool Screen::IsOpen() { return ScreenState().window; }
bool Screen::IsHidden() { return ScreenState().hidden; }

void Screen::Close() {
    State& state = ScreenState();
    for (auto& page : Pages::All()) page.texture = nullptr;  // the renderer destroys them
    if (state.renderer) SDL_DestroyRenderer(state.renderer);
    if (state.window) SDL_DestroyWindow(state.window);
    if (state.window || state.renderer) SDL_QuitSubSystem(SDL_INIT_VIDEO);
    state = State();
}

Vec2 Screen::SizeInPixels() { return {ScreenState().view.Width(), ScreenState().view.Height()}; }

Flat Screen::UnitsToPixelsTransform() {
    const Box& v = ScreenState().view;
    float scale = v.Width() / screenWidth;
    return {scale, 0, 0, -scale, v.left, v.top};
}

bool Screen::IsMinimised() {
    return ScreenState().window && SDL_GetWindowFlags(ScreenState().window) & SDL_WINDOW_MINIMIZED;
}
void Screen::WaitWhileMinimised() {
    while (IsMinimised() && !SDL_HasEvent(SDL_QUIT)) {
        SDL_Delay(50);
        SDL_PumpEvents();
    }
}

static Vec2 MouseToUnits(int x, int y) {
    State& state = ScreenState();
    int w, h;
    SDL_GetWindowSize(state.window, &w, &h);  // where the display is scaled, a mouse step can be several pixels
    float fx = float(state.width) / float(w), fy = float(state.height) / float(h);
    return PixelsToUnits(float(x) * fx, float(y) * fy);
}

// The mouse counts as a finger while its left button is down. SDL also reports each touch as a mouse event: those are
// left out.
static void ReadMouseButton(const SDL_MouseButtonEvent& event, ScreenEvents& all) {
    if (event.which == SDL_TOUCH_MOUSEID || event.button != SDL_BUTTON_LEFT) return;
    ScreenState().mouseDown = event.type == SDL_MOUSEBUTTONDOWN;
    auto phase = ScreenState().mouseDown ? TouchEvent::Phase::Begin : TouchEvent::Phase::End;
    all.touches.push_back({0, phase, MouseToUnits(event.x, event.y)});
}
static void ReadMouseMotion(const SDL_MouseMotionEvent& event, ScreenEvents& all) {
    if (event.which == SDL_TOUCH_MOUSEID || !ScreenState().mouseDown) return;
    all.touches.push_back({0, TouchEvent::Phase::Move, MouseToUnits(event.x, event.y)});
}

static void ReadFinger(const SDL_TouchFingerEvent& event, ScreenEvents& all) {
    auto phase = TouchEvent::Phase::Move;
    if (event.type == SDL_FINGERDOWN) phase = TouchEvent::Phase::Begin;
    if (event.type == SDL_FINGERUP) phase = TouchEvent::Phase::End;
    Vec2 at = PixelsToUnits(event.x * float(ScreenState().width), event.y * float(ScreenState().height));
    all.touches.push_back({1 + int(event.fingerId & 0xffff), phase, at});
}

static void ReadKey(const SDL_KeyboardEvent& event, ScreenEvents& all) {
    bool down = event.type == SDL_KEYDOWN;
    auto key = event.keysym.sym;
    all.backspace |= down && key == SDLK_BACKSPACE;
    all.enter |= down && (key == SDLK_RETURN || key == SDLK_KP_ENTER);
    if (!event.repeat) all.keys.push_back({key == SDLK_AC_BACK ? "Escape" : SDL_GetKeyName(key), down});
}

static void ReadWindowEvent(const SDL_WindowEvent& event, ScreenEvents& all) {
    if (event.event == SDL_WINDOWEVENT_SIZE_CHANGED) UpdateView();
    if (event.event == SDL_WINDOWEVENT_MINIMIZED) {
        all.hidden = true;
        ScreenState().mouseDown = false;
    }
    all.shown |= event.event == SDL_WINDOWEVENT_RESTORED;
}

static void ReadEvent(const SDL_Event& event, ScreenEvents& all) {
    switch (event.type) {
        case SDL_QUIT:
            all.quit = true;
            return;
        case SDL_WINDOWEVENT:
            return ReadWindowEvent(event.window, all);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            return ReadMouseButton(event.button, all);
        case SDL_MOUSEMOTION:
            return ReadMouseMotion(event.motion, all);
        case SDL_FINGERDOWN:
        case SDL_FINGERUP:
        case SDL_FINGERMOTION:
            return ReadFinger(event.tfinger, all);
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            return ReadKey(event.key, all);
        case SDL_TEXTINPUT:
            all.text += event.text.text;
            return;
        default:
            return;
    }
}

ScreenEvents Screen::Poll() {
    ScreenEvents all;
    if (!ScreenState().window) return all;
    SDL_Event event;
    while (SDL_PollEvent(&event)) ReadEvent(event, all);
    return all;
}

static constexpr int verticesPerQuad = 4, indicesPerQuad = 6;

// Returns the indices that cut this many quads into two triangles each.
static const int* QuadIndices(int count) {
    static std::vector<int> corners;  // kept for all calls, and made longer when needed
    int known = int(corners.size()) / indicesPerQuad;
    for (int quad = known; quad < count; quad++)
        for (int corner : {0, 1, 2, 2, 3, 0}) corners.push_back(quad * verticesPerQuad + corner);
    return corners.data();
}

// The part of the picture in which a batch may draw.
static SDL_Rect VisibleArea(const Painter::Batch& batch) {
    const Box& view = ScreenState().view;
    bool isClipped = !(batch.clip == Box());
    Box clip = isClipped ? batch.clip : view;
    clip = {std::max(clip.left, view.left), std::max(clip.bottom, view.bottom), std::min(clip.right, view.right),
            std::min(clip.top, view.top)};
    int left = int(std::floor(clip.left)), top = int(std::floor(clip.bottom));  // pixels count from the upper left
    return {left, top, int(std::ceil(clip.right)) - left, int(std::ceil(clip.top)) - top};
}

enum class DrawTo { Window, Texture };

static void BeginFrame(DrawTo where) {
    State& state = ScreenState();
    bool toTexture = where == DrawTo::Texture;
    if (toTexture && !state.target) {
        state.target = SDL_CreateTexture(state.renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, state.width,
                                         state.height);
        SDL_SetTextureBlendMode(state.target, SDL_BLENDMODE_NONE);
    }
    SDL_SetRenderTarget(state.renderer, toTexture ? state.target : nullptr);
    SDL_SetRenderDrawColor(state.renderer, 0, 0, 0, 255);  // black
    SDL_RenderSetClipRect(state.renderer, nullptr);
    SDL_RenderClear(state.renderer);
}

struct Triangles {  // of one batch
    const Painter::Vertex* vertices;
    const int* indices;
    int vertexCount, indexCount;
};
static Triangles TrianglesOf(const Painter& painter, std::size_t batchIndex) {
    const Painter::Batch& batch = painter.batches[batchIndex];
    bool isLast = batchIndex + 1 == painter.batches.size();
    const Painter::Batch* next = isLast ? nullptr : &batch + 1;
    int vertexEnd = next ? next->firstVertex : int(painter.vertices.size());
    int indexEnd = next ? next->firstIndex : int(painter.indices.size());
    Triangles triangles{painter.vertices.data() + batch.firstVertex, painter.indices.data() + batch.firstIndex,
                        vertexEnd - batch.firstVertex, indexEnd - batch.firstIndex};
    bool hasOnlyQuads = triangles.indexCount == 0;
    if (hasOnlyQuads) {
        int quads = triangles.vertexCount / verticesPerQuad;
        triangles.indices = QuadIndices(quads);
        triangles.indexCount = quads * indicesPerQuad;
    }
    return triangles;
}

static void DrawBatch(const Painter::Batch& batch, const Triangles& triangles) {
    SDL_Rect area = VisibleArea(batch);
    if (area.w <= 0 || area.h <= 0) return;  // an empty clip would draw everything
    SDL_RenderSetClipRect(ScreenState().renderer, &area);
    auto* texture = static_cast<SDL_Texture*>(Pages::All()[std::size_t(batch.page)].texture);
    const Painter::Vertex* first = triangles.vertices;
    constexpr int stride = sizeof(Painter::Vertex), indexSize = sizeof(int);
    SDL_RenderGeometryRaw(ScreenState().renderer, texture, &first->x, stride,
                          reinterpret_cast<const SDL_Color*>(&first->color), stride, &first->u, stride,
                          triangles.vertexCount, triangles.indices, triangles.indexCount, indexSize);
}

static void Draw(const Painter& painter, DrawTo where) {
    Upload(&painter);
    BeginFrame(where);
    for (std::size_t i = 0; i < painter.batches.size(); i++) {
        const Painter::Batch& batch = painter.batches[i];
        Triangles triangles = TrianglesOf(painter, i);
        bool hasPicture = batch.page >= 0;
        if (triangles.vertexCount > 0 && hasPicture) DrawBatch(batch, triangles);
    }
    SDL_RenderSetClipRect(ScreenState().renderer, nullptr);
}

void Screen::Show(const Painter& painter) {
    State& state = ScreenState();
    if (!state.window) return;
    Draw(painter, state.hidden ? DrawTo::Texture : DrawTo::Window);
    if (!state.hidden) SDL_RenderPresent(state.renderer);
}

void Screen::UploadPictures() {
    if (ScreenState().window) Upload();
}

void Screen::WaitUntilDrawn() {  // reading a pixel waits for all that was drawn before
    SDL_Rect one{0, 0, 1, 1};
    std::uint32_t pixel = 0;
    SDL_RenderReadPixels(ScreenState().renderer, &one, SDL_PIXELFORMAT_RGBA32, &pixel, 4);
}

void Screen::Capture(const Painter& painter, const std::string& path) {
    State& state = ScreenState();
    Draw(painter, DrawTo::Texture);
    Picture picture(state.width, state.height);
    int bytesPerRow = state.width * 4;
    bool hasFailed =
        SDL_RenderReadPixels(state.renderer, nullptr, SDL_PIXELFORMAT_RGBA32, picture.pixels.data(), bytesPerRow);
    if (hasFailed) Fail(std::string("the screen cannot be read: ") + SDL_GetError());
    constexpr std::uint32_t opaque = 0xff000000u;
    for (auto& pixel : picture.pixels) pixel |= opaque;
    picture.SavePng(path);
}

}  // namespace engine
