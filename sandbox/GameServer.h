// Answers the game's form posts. One small function per script, in folders named like the game's:
//
//   SCRIPT("Login/ServerList", "ServerList") {
//       call.answer["servers"] = ...;
//   }
//
// The answer is {"ServerList": {"retCode": 1, ...}}; call.Refuse(code) answers with an error code instead, and undoes
// everything that the script has stored.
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
    Json beside = Json::Object();  // members that lie beside the root, not in it
    std::string plain;             // older scripts answer with this text instead of JSON

    std::string Field(std::string_view name) const { return request.Field(name); }
    int Number(std::string_view name) const {  // limited, so that sums with it cannot overflow
        constexpr long most = 1000000000;
        return int(std::clamp(std::strtol(Field(name).c_str(), nullptr, 10), -most, most));
    }
    [[noreturn]] void Refuse(int code) { throw Refusal{code}; }
};

struct Script {
    const char* root;  // the key around the answer; "": no such key
    void (*run)(ScriptCall&);
    bool HasRoot() const { return *root; }
};

class GameServer {
public:
    explicit GameServer(Sandbox& world) : world(world) {}
    WebAnswer Answer(const WebRequest& request);
    static bool Add(const std::string& path, Script script);  // throws if another script has this path
    static std::vector<std::string> Paths();                  // the paths of all scripts

    // For tests: spoils the next answers to requests whose path contains `path`.
    struct InjectedFault {
        std::string path;
        Fault fault = Fault::None;
        int status = 200;
        std::string body;  // sent instead of the answer if `fault` is None
        int times = 1;
    };
    std::vector<InjectedFault> injectedFaults;
    // With LOST_ANSWERS=1 in the environment, the first answer to each numbered request is cut short, so that the game
    // must ask again. Any test can run that way.
    bool truncatesFirstAnswers = std::getenv("LOST_ANSWERS");
    std::map<std::string, int> asked;  // how often each script was called

private:
    std::set<std::string> truncated;  // path and number of each request whose answer was cut short
    static std::map<std::string, Script>& Scripts();
    WebAnswer AnswerWithFault(const InjectedFault& injected, const std::string& path, const WebRequest& request);
    WebAnswer RunIfKnown(const std::string& path, const WebRequest& request);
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
