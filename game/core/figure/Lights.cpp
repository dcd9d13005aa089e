#include "game/core/figure/Lights.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Stage.h"

FIELDS(FigureLight, Component)

// The player can hide all auras and all titles.
static bool IsShownBySettings(FigureLight::Kind kind) {
    auto& options = PlayerSaveData::playerSaveData;
    return kind == FigureLight::Aura ? options.AuraApply : options.TitleApply;
}

// A title stands above the fighter's name. Where no name is shown, it would only hide bars and faces.
static bool HasNoVisibleName(const SkeletonAnimation& figure) {
    auto around = figure.node->Parent();
    if (!around || figure.node->IsWidget()) return false;
    return std::ranges::none_of(around->Children(), [](auto& beside) {
        return beside->IsActiveIgnoringParents() && (beside->name == "Labels" || beside->name == "Plate");
    });
}

// Makes a light without a picture: an aura at the figure's feet, a title above its head.
static Ref<Node> MakeLight(const char* nodeName, Ref<Node> figure, FigureLight::Kind kind) {
    constexpr float aboveHead = 2.2f, depth = .01f, smallScale = .6f;
    Ref<Node> light = Node::Create(nodeName, figure);
    const bool isInPanel = figure->IsWidget();
    if (isInPanel) light->SetRect({.sizeDelta = {10, 10}});
    const bool isSmall = !isInPanel && kind == FigureLight::Title && GameInformation::InBattleArea;  // to save room
    if (isSmall) light->SetLocalScale({smallScale, smallScale, 1});
    const float unit = isInPanel ? 100.f : 1.f, height = kind == FigureLight::Aura ? 0 : aboveHead;
    light->SetLocalPosition({0, height * unit, depth});
    light->Add<SkeletonAnimation>();
    light->Add<FigureLight>()->kind = kind;
    return light;
}

void FigureLight::Wear(Ref<SkeletonAnimation> figure, Kind kind, const std::string& name) {
    if (!figure) return;
    const char* nodeName = kind == Aura ? "Aura" : "TitleCostume";
    Ref<Node> light = figure->node->Find(nodeName);
    const bool isWorn = !name.empty() && !(kind == Title && HasNoVisibleName(*figure));
    if (!isWorn) {
        if (light) light->Destroy();
        return;
    }
    if (!light) light = MakeLight(nodeName, figure->node, kind);
    auto shine = light->Get<SkeletonAnimation>();
    shine->skeleton = name;
    shine->startAnimation = kind == Aura ? "aura" : "animation";
    shine->loop = true;
    shine->Initialize();
    light->SetActive(IsShownBySettings(kind));
}

void FigureLight::OnFrame() {
    auto figure = node->Parent() ? node->Parent()->Get<SkeletonAnimation>() : Ref<SkeletonAnimation>();
    if (!figure) return;
    auto shine = node->Get<SkeletonAnimation>();
    shine->flipX = figure->flipX;
    shine->order = figure->order + (kind == Aura ? -1 : 1);
}

void FigureLight::ApplyVisibilitySettings() {
    for (auto& light : Node::FindComponents<FigureLight>(true)) light->node->SetActive(IsShownBySettings(light->kind));
}

// --- The glow of weapons and armour, from four stars on

static Color GlowColorOf(std::string_view piece) {
    static constexpr std::pair<std::string_view, std::uint32_t> glows[] = {
        {"Moonlit", 0x8FC7FF}, {"Orchard", 0xB8E88A},  {"Thunder", 0xF7E26B},  {"Beacon", 0xFFC27A},
        {"Winter", 0xBFEFFF},  {"Highland", 0x8AE8C0}, {"Comet", 0x9FB4FF},    {"Dragon", 0xFF7A4A},
        {"Aurora", 0x7AF0D8},  {"Eclipse", 0xB07AFF},  {"Starfall", 0xC79BFF}, {"Ancient", 0xFFD36B},
        {"Golem", 0x9BE38A},   {"Demon", 0xFF5A8A}};
    for (auto& [word, color] : glows)
        if (piece.find(word) != piece.npos) return Color::Hex(color);
    return Clear;
}

// Some swords have a motion of their own, whatever the figure does.
static void PlayWeaponMotion(SkeletonState& state, std::string_view weapon) {
    static constexpr std::pair<std::string_view, std::string_view> motions[] = {{"briseur", "[Weapon]Briseur Sword"},
                                                                                {"gold_Sword", "[Weapon]Gold Sword"},
                                                                                {"Key_Sword", "[Weapon]Gold Sword2"}};
    constexpr int track = 1;  // beside the figure's own motion on track 0
    constexpr bool loops = true;
    constexpr float mixSeconds = 0;
    for (auto& [word, motion] : motions)
        if (weapon.find(word) != weapon.npos) return state.Set(track, motion, loops, mixSeconds);
    state.FadeOutTrack(track);
}

namespace {
struct GlowingSlot {  // a part of the figure, and the picture that glows there
    const char *slot, *picture;
    Glow::Place place;
};
constexpr GlowingSlot glowingSlots[] = {{"swordfx001", "weapon_glow", Glow::Weapon},
                                        {"shirtfx", "armor_glow", Glow::Shirt},
                                        {"Rlegfx", "boots_glow", Glow::Boots},
                                        {"Llegfx", "boots_glow", Glow::Boots}};
}  // namespace

void Glow::Wear(Ref<SkeletonAnimation> figure, Place place, std::string_view pieceName) {
    SkeletonState* state = figure ? figure->State() : nullptr;
    if (!state) return;
    constexpr float opacity = .55f;  // soft enough that a friend who stands behind doesn't look see-through
    Color color = GlowColorOf(pieceName);
    color.a *= opacity;
    for (auto& part : glowingSlots) {
        const int slot = part.place == place ? state->data->FindSlot(part.slot) : -1;
        if (slot < 0) continue;
        state->SetSlotSprite(slot, color == Clear ? Sprite() : Sprites::Find(part.picture));
        state->SetSlotColor(slot, color);
    }
    if (place == Weapon) PlayWeaponMotion(*state, pieceName);
}
