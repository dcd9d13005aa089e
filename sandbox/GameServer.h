// Answers the game's form posts. One small function per script, in folders named like the game's:
//
//   SCRIPT("Login/ServerList", "ServerList") {
//       call.answer["servers"] = ...;
//   }
//
// The answer is {"ServerList": {"retCode": 1, ...}}; call.Refuse(code) gives an error code instead, and then nothing
// that the script has stored counts.
#pragma once
#include <algorithm>
#include <cstdlib>
#include <map>
#include <set>
#include <string>

#include "sandbox/Json.h"
#include "sandbox/Store.h"
#include "sandbox/Web.h"

namespace sandbox {

class Sandbox;

struct Refusal {
    int code;
};

struct ScriptCall {
    Sandbox& world;
    Store& store;
    const WebRequest& request;
    Json answer = Json::Object();
    std::string plain;  // instead, for older scripts: text that is no JSON

    std::string Field(std::string_view name) const { return request.Field(name); }
    int Number(std::string_view name) const {  // so far from the ends that one can count on with it
        constexpr long most = 1000000000;
        return int(std::clamp(std::strtol(Field(name).c_str(), nullptr, 10), -most, most));
    }
    [[noreturn]] void Refuse(int code) { throw Refusal{code}; }
};

struct Script {
    const char* root;  // "": the answer stands alone
    void (*run)(ScriptCall&);
};

class GameServer {
public:
    explicit GameServer(Sandbox& world) : world(world) {}
    WebAnswer Answer(const WebRequest& request);
    static bool Add(const std::string& path, Script script);  // fails if another one answers there
    static std::vector<std::string> Paths();                  // that are answered

    // For tests: what goes wrong the next time, by part of the path.
    struct InjectedFault {
        std::string path;
        Fault fault = Fault::None;
        int status = 200;
        std::string body;  // instead of the answer
        int times = 1;
    };
    std::vector<InjectedFault> injectedFaults;
    // With LOST_ANSWERS=1 the first answer to each request that changes something is lost, in any test.
    bool losesFirstAnswers = std::getenv("LOST_ANSWERS");
    std::map<std::string, int> asked;  // how often each script was

private:
    std::set<std::string> lost;  // their numbers
    static std::map<std::string, Script>& Scripts();
    WebAnswer Run(const std::string& path, const WebRequest& request);
    Sandbox& world;
};

#define SCRIPT(path, root) SANDBOX_SCRIPT(path, root, __COUNTER__)
#define SANDBOX_SCRIPT(path, root, id) SANDBOX_SCRIPT2(path, root, id)
#define SANDBOX_SCRIPT2(path, root, id)                                                 \
    static void Script##id(::sandbox::ScriptCall& call);                                \
    static const bool added##id = ::sandbox::GameServer::Add(path, {root, Script##id}); \
    static void Script##id([[maybe_unused]] ::sandbox::ScriptCall& call)

}  // namespace sandbox
