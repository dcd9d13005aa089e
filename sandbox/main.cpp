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

int main(int count, char** words) {
    std::string data, addresses;
    for (int i = 1; i + 1 < count; i += 2) {  // each option is followed by its value
        std::string& setting = std::string(words[i]) == "--data" ? data : addresses;
        setting = words[i + 1];
    }
    std::signal(SIGTERM, [](int) { stopped = 1; });
    std::signal(SIGINT, [](int) { stopped = 1; });
    std::signal(SIGXFSZ, SIG_IGN);  // a write beyond the size limit then fails, but does not end the program
    sandbox::newcomerGuideEnabled = sandbox::Buffs::sharedBuffsEnabled = true;
    try {
        sandbox::CheckTables();  // a damaged table would fail each request that needs it
        auto before = engine::Files::Read(addresses).value_or("");
        auto port = [&](const std::string& name) {  // 0, which means any free port, if the file has none
            std::string start = name + " 127.0.0.1:";
            auto line = before.find(start);
            return line == before.npos ? 0 : std::atoi(before.c_str() + line + start.size());
        };
        sandbox::Sandbox world(data, port("web"), port("rooms"));
        std::string list = "web " + world.WebAddress() + "\nrooms " + world.rooms.Address() + "\n";
        if (addresses.empty())
            std::puts(list.c_str());
        else if (list != before)  // an unchanged list is not written again, because that fails on a full disk
            engine::Files::Write(addresses, list);
        while (!stopped) world.Poll(2);
    } catch (const std::exception& failure) {
        engine::LogError(failure.what());
        return 1;
    }
}
