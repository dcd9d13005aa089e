// Players for trying things out in any local world. The id of the phone that signs in says which one it is:
//
//   Files::Write(Files::DataPath("device.id"), SamplePlayers::DeviceIdOf("rich"));  // before the game signs in
//
// Each is created when it first signs in. `tools/as NAME` opens the game as one of them.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct SamplePlayer {
    const char *name, *character;
    void (*setUpCharacter)(Store& store, Character& character);
};

// Gives a sample player the things with which one can try out a feature's panels. Each feature does this beside its own
// scripts. The player already has a name and a number:
//
//   FURNISH(rich) { Mails::Send(store, character, {.title = "Hello"}); }
//
// `second` gets everything that `rich` gets, because a trade needs two players.
#define FURNISH(resident) SANDBOX_FURNISH(resident, __COUNTER__)
#define SANDBOX_FURNISH(resident, id) SANDBOX_FURNISH2(resident, id)
#define SANDBOX_FURNISH2(resident, id)                                                                     \
    static void Furnish##id(::sandbox::Store& store, ::sandbox::Character& character);                     \
    static const bool furnishes##id = ::sandbox::SamplePlayers::AddCharacterSetup(#resident, Furnish##id); \
    static void Furnish##id([[maybe_unused]] ::sandbox::Store& store, [[maybe_unused]] ::sandbox::Character& character)

struct SamplePlayers {
    static bool AddCharacterSetup(std::string_view resident, void (*furnish)(Store&, Character&));
    static const std::vector<SamplePlayer>& All();
    static std::string DeviceIdOf(std::string name);
    // Creates the sample player whose phone has this id. Returns nothing if there is no such player.
    static std::optional<Account> CreateAccount(Store& store, const std::string& deviceId);
};

}  // namespace sandbox
