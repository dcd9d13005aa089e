// The local servers as a program of their own:  sandbox_server --data FOLDER --addresses FILE
// Restarted with the same addresses file, they use the same ports, so that running games find them again.
#include <csignal>

#include "engine/core/Base.h"
#include "engine/data/Files.h"
#include "sandbox/Sandbox.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Entry.h"

static volatile std::sig_atomic_t stopped = 0;

struct ServerOptions {
    std::string dataFolder, addressesFile;
};
static ServerOptions ReadOptions(int count, char** words) {
    ServerOptions options;
    for (int i = 1; i + 1 < count; i += 2) {  // each option is followed by its value
        std::string option = words[i], value = words[i + 1];
        if (option == "--data")
            options.dataFolder = value;
        else
            options.addressesFile = value;
    }
    return options;
}

// Returns the port of the server with this name in the list of addresses; 0, which means any free port, if it has none.
static int PortOf(const std::string& name, const std::string& addresses) {
    std::string start = name + " 127.0.0.1:";
    auto line = addresses.find(start);
    return line == addresses.npos ? 0 : std::atoi(addresses.c_str() + line + start.size());
}

static void RunServers(const ServerOptions& options) {
    std::string before = engine::Files::Read(options.addressesFile).value_or("");
    sandbox::Sandbox world(options.dataFolder, PortOf("web", before), PortOf("rooms", before));
    std::string addresses = "web " + world.WebAddress() + "\nrooms " + world.rooms.Address() + "\n";
    if (options.addressesFile.empty())
        std::puts(addresses.c_str());
    else if (addresses != before)  // an unchanged list is not written again, because that fails on a full disk
        engine::Files::Write(options.addressesFile, addresses);
    while (!stopped) world.Poll(2);
}

int main(int count, char** words) {
    std::signal(SIGTERM, [](int) { stopped = 1; });
    std::signal(SIGINT, [](int) { stopped = 1; });
    std::signal(SIGXFSZ, SIG_IGN);  // a write beyond the size limit then fails, but does not end the program
    sandbox::newcomerGuideEnabled = sandbox::Buffs::sharedBuffsEnabled = true;
    try {
        sandbox::CheckTables();  // a damaged table would fail each request that needs it
        RunServers(ReadOptions(count, words));
    } catch (const std::exception& failure) {
        engine::LogError(failure.what());
        return 1;
    }
}
