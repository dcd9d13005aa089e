// The local servers as a program of their own:  sandbox_server --data FOLDER --addresses FILE
#include <csignal>

#include "engine/core/Base.h"
#include "engine/data/Files.h"
#include "sandbox/Sandbox.h"

static volatile std::sig_atomic_t stopped = 0;

int main(int count, char** words) {
    std::string data, addresses;
    for (int i = 1; i + 1 < count; i += 2) (std::string(words[i]) == "--data" ? data : addresses) = words[i + 1];
    std::signal(SIGTERM, [](int) { stopped = 1; });
    std::signal(SIGINT, [](int) { stopped = 1; });
    try {
        sandbox::Sandbox world(data);
        std::string list = "web " + world.WebAddress() + "\nrooms " + world.rooms.Address() + "\n";
        if (addresses.empty())
            std::puts(list.c_str());
        else
            engine::Files::Write(addresses, list);
        while (!stopped) world.Poll(2);
    } catch (const std::exception& failure) {
        engine::LogError(failure.what());
        return 1;
    }
}
