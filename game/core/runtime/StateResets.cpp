#include "game/core/runtime/StateResets.h"

#include <array>
#include <vector>

#include "engine/core/Base.h"

static auto& ResetActionLists() {
    static auto& lists = *new std::array<std::vector<std::function<void()>>, 4>;
    return lists;
}

bool StateResets::Add(When when, std::function<void()> forget) {
    ResetActionLists()[std::size_t(when)].push_back(std::move(forget));
    return true;
}

static void End(StateResets::When when) {
    for (auto& forget : ResetActionLists()[std::size_t(when)]) engine::Guard("what ends here", forget);
}
void StateResets::RunPlaceResets() { End(Place); }
void StateResets::RunCharacterResets(bool characterLeaves) {
    End(Character);
    if (characterLeaves) End(CharacterLeaves);
}
void StateResets::RunAccountResets() { End(Account); }
