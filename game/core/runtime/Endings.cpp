#include "game/core/runtime/Endings.h"

#include <array>
#include <vector>

#include "engine/core/Base.h"

static auto& Lists() {
    static auto& lists = *new std::array<std::vector<std::function<void()>>, 4>;
    return lists;
}

bool Endings::Add(When when, std::function<void()> forget) {
    Lists()[std::size_t(when)].push_back(std::move(forget));
    return true;
}

static void End(Endings::When when) {
    for (auto& forget : Lists()[std::size_t(when)]) engine::Guard("what ends here", forget);
}
void Endings::OfPlace() { End(Place); }
void Endings::OfCharacter(bool characterLeaves) {
    End(Character);
    if (characterLeaves) End(Known);
}
void Endings::OfAccount() { End(Account); }
