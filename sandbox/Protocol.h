// What the game's own servers are known to say. The files in protocol/ have an example for each script, messages.json
// for each event, with all members that the servers send. "any" stands for whatever comes, "@Name" for an example in
// shapes.json, the name "*" for any name.
//
// The local servers may say more, which spares the game some requests. In tests they don't, so that the game is sure to
// work with servers that say no more than this. The log tells what was left out.
#pragma once
#include <cstdlib>
#include <string>

namespace sandbox {

class Protocol {
public:
    // True in tests that play the game, and with STRICT_SERVERS=1 in the environment of any other program.
    static inline bool isStrict = std::getenv("STRICT_SERVERS");

    // All of these do something only if `isStrict`.
    static bool HasScript(const std::string& script);  // false: the game's own servers don't have it
    // Remove from an answer, or from an event's data, what the game's own servers don't send. False: they never send
    // such an event.
    static void KeepKnownOfAnswer(const std::string& script, std::string& json);
    static bool KeepKnownOfEvent(const std::string& event, std::string& json);
};

}  // namespace sandbox
