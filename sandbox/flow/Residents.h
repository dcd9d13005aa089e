// Players who wait in every local world, to try things with. Their phones' ids tell who they are:
//
//   Files::Write(Files::InData("device.id"), sandbox::Residents::PhoneOf("rich"));  // before the game signs in
//
// They come into being when they first sign in. `tools/as NAME` opens the game as one of them.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Resident {
    const char *name, *character;
    void (*furnish)(Store& store, Character& character);
};

struct Residents {
    static const std::vector<Resident>& All();
    static std::string PhoneOf(std::string name);
    static std::optional<Account> Arrive(Store& store, const std::string& phone);  // none: a stranger
};

}  // namespace sandbox
