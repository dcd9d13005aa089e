#include "game/core/runtime/StateResets.h"

#include <array>
#include <vector>

#include "engine/core/Base.h"

static auto& ResetActions() {
    static auto& lists = *new std::array<std::vector<std::function<void()>>, 4>;
    return lists;
}

bool StateResets::Add(When when, std::function<void()> forget) {
    ResetActions()[std::size_t(when)].push_back(std::move(forget));
    return true;
}

static void End(StateResets::When when) {
    for (auto& forget : ResetActions()[std::size_t(when)]) engine::Guard("what ends here", forget);
}
void StateResets::RunForPlace() { End(Place); }
void StateResets::RunForCharacter(bool characterLeaves) {
    End(Character);
    if (characterLeaves) End(CharacterLeaves);
}
void StateResets::RunForAccount() { End(Account); }
