// Players who wait in every local world, to try things with. Their phones' ids tell who they are:
//
//   Files::Write(Files::DataPath("device.id"), sandbox::Residents::DeviceIdOf("rich"));  // before the game signs in
//
// They come into being when they first sign in. `tools/as NAME` opens the game as one of them.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct SamplePlayer {
    const char *name, *character;
    void (*furnish)(Store& store, Character& character);
};

// What a room's tour needs, beside the room. The resident has a name and a number by then:
//
//   FURNISH(rich) { Mails::Send(store, character, {.title = "Hello"}); }
//
// `second` gets the same: trade needs two.
#define FURNISH(resident) SANDBOX_FURNISH(resident, __COUNTER__)
#define SANDBOX_FURNISH(resident, id) SANDBOX_FURNISH2(resident, id)
#define SANDBOX_FURNISH2(resident, id)                                                                 \
    static void Furnish##id(::sandbox::Store& store, ::sandbox::Character& character);                 \
    static const bool furnishes##id = ::sandbox::SamplePlayers::AddFurnishing(#resident, Furnish##id); \
    static void Furnish##id([[maybe_unused]] ::sandbox::Store& store, [[maybe_unused]] ::sandbox::Character& character)

struct SamplePlayers {
    static bool AddFurnishing(std::string_view resident, void (*furnish)(Store&, Character&));
    static const std::vector<SamplePlayer>& All();
    static std::string DeviceIdOf(std::string name);
    static std::optional<Account> CreateAccount(Store& store, const std::string& deviceId);  // none: a stranger
};

}  // namespace sandbox
