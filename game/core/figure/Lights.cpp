#include "game/core/figure/Lights.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/runtime/PlayerSaveData.h"

FIELDS(FigureLight, Component)

static bool Shown(FigureLight::Kind kind) {
    auto& options = PlayerSaveData::playerSaveData;
    return kind == FigureLight::Aura ? options.AuraApply : options.TitleApply;
}

void FigureLight::Wear(Ref<SkeletonAnimation> figure, Kind kind, const std::string& name) {
    if (!figure) return;
    const char* place = kind == Aura ? "Aura" : "TitleCostume";
    Ref<Node> light = figure->node->Find(place);
    if (name.empty()) {
        if (light) light->Destroy();
        return;
    }
    if (!light) {
        light = Node::Create(place, figure->node);
        bool inPanel = figure->node->HasRect();
        if (inPanel) light->SetRect({.sizeDelta = {10, 10}});
        float unit = inPanel ? 100.f : 1.f, height = kind == Aura ? 0 : 2.2f;
        light->SetLocalPosition({0, height * unit, .01f});
        light->Add<SkeletonAnimation>();
        light->Add<FigureLight>()->kind = kind;
    }
    auto shine = light->Get<SkeletonAnimation>();
    shine->skeleton = name, shine->startAnimation = kind == Aura ? "aura" : "animation", shine->loop = true;
    shine->order = figure->order + (kind == Aura ? -1 : 1);
    shine->Initialize();
    light->SetActive(Shown(kind));
}

void FigureLight::OnFrame() {
    auto figure = node->Parent() ? node->Parent()->Get<SkeletonAnimation>() : Ref<SkeletonAnimation>();
    if (figure) node->Get<SkeletonAnimation>()->flipX = figure->flipX;
}

void FigureLight::ShowAll() {
    for (auto& light : Node::FindComponents<FigureLight>(true)) light->node->SetActive(Shown(light->kind));
}

// --- Weapons

void WeaponGlow::Wear(Ref<SkeletonAnimation> figure, std::string_view weapon) {
    static constexpr std::pair<std::string_view, std::uint32_t> glows[] = {
        {"Moonlit", 0x8FC7FF},  {"Thunder", 0xF7E26B}, {"Winter", 0xBFEFFF}, {"Dragon", 0xFF7A4A},
        {"Starfall", 0xC79BFF}, {"Ancient", 0xFFD36B}, {"Golem", 0x9BE38A},  {"Demon", 0xFF5A8A}};
    SkeletonState* state = figure ? figure->State() : nullptr;
    int slot = state ? state->data->FindSlot("swordfx001") : -1;
    if (slot < 0) return;
    state->Repoint(slot, {});
    for (auto& [word, color] : glows)
        if (weapon.find(word) != weapon.npos) {
            state->Repoint(slot, Sprites::Find("weapon_glow"));
            state->SetSlotColor(slot, Color::Hex(color));
        }
}
