#include "game/battle/rules/Mode.h"

using GameInformation::ForestType;

// By type. What nobody has added fights like an ordinary stage.
static auto& All() {
    static std::array<std::optional<Mode>, std::size_t(ForestType::END)> all;
    return all;
}

bool Mode::Add(Mode mode) {
    All().at(std::size_t(mode.type)) = mode;
    return true;
}

const Mode& Mode::Now() {
    static const Mode plain;
    for (ForestType wanted : {GameInformation::forestType, ForestType::FOREST})
        if (std::size_t(wanted) < All().size())
            if (auto& found = All()[std::size_t(wanted)]) return *found;
    return plain;
}
