#include "sandbox/GameServer.h"

#include "sandbox/CallScript.h"
#include "sandbox/Protocol.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Players.h"

namespace sandbox {

static std::map<std::string, Script>& AllScripts() {
    static auto& scripts = *new std::map<std::string, Script>;
    return scripts;
}
std::map<std::string, Script>& GameServer::Scripts() { return AllScripts(); }

Json CallScript(ScriptCall& call, const std::string& script, std::vector<std::pair<std::string, std::string>> fields) {
    fields.insert(fields.begin(), {"uuid", call.Field("uuid")});
    WebRequest request{call.request.method, script, std::move(fields)};
    ScriptCall other{call.world, call.store, request};
    AllScripts().at(script).run(other);
    // A script can report a failure without refusing, for example when an upgrade fails but still costs materials. So
    // its code becomes the code of this answer, too.
    if (other.answer.Has("retCode")) call.answer["retCode"] = other.answer["retCode"];
    return std::move(other.answer);
}

bool GameServer::Add(const std::string& path, Script script) {
    if (!Scripts().emplace(path, script).second) engine::Fail("two scripts answer " + path);
    return true;
}

std::vector<std::string> GameServer::Paths() {
    std::vector<std::string> paths;
    for (auto& [path, script] : Scripts()) paths.push_back(path);
    return paths;
}

// Returns the path of the script that the request names.
static std::string ScriptPath(const WebRequest& request) {
    constexpr std::string_view folder = "/DatabasePhp_Divevuv/", ending = ".php";
    std::string path = request.path;
    if (path.starts_with(folder)) path.erase(0, folder.size());
    if (path.ends_with(ending)) path.erase(path.size() - ending.size());
    return path;
}

// Scripts that only the local servers have are missing in strict tests, as they are on the game's own servers.
WebAnswer GameServer::RunIfKnown(const std::string& path, const WebRequest& request) {
    const bool isOfTest = path.starts_with("Test");
    if (isOfTest) return Run(path, request);
    if (!Protocol::HasScript(path)) return {404, "text/html", "<html>not found</html>"};
    WebAnswer answer = Run(path, request);
    Protocol::KeepKnownOfAnswer(path, answer.body);
    return answer;
}

WebAnswer GameServer::AnswerWithFault(const InjectedFault& injected, const std::string& path,
                                      const WebRequest& request) {
    if (injected.fault == Fault::None) return {injected.status, "application/json", injected.body};
    bool getsLost = injected.fault == Fault::Close || injected.fault == Fault::Silence;
    if (getsLost) return {200, "", "", injected.fault};  // the script does not run
    WebAnswer answer = RunIfKnown(path, request);
    answer.fault = injected.fault;
    return answer;
}

WebAnswer GameServer::Answer(const WebRequest& request) {
    std::string path = ScriptPath(request);
    if (Scripts().count(path)) asked[path]++;
    for (auto& injected : injectedFaults)
        if (injected.times > 0 && path.find(injected.path) != std::string::npos) {
            injected.times--;
            return AnswerWithFault(injected, path, request);
        }
    WebAnswer answer = RunIfKnown(path, request);
    std::string number = request.Field("request");
    if (!truncatesFirstAnswers || number.empty()) return answer;
    bool isFirstAnswer = truncated.insert(path + number).second;
    if (isFirstAnswer) {
        answer.fault = Fault::CutShort;
        asked[path]--;  // the player's game repeats the request, and the two count as one
    }
    return answer;
}

// The last answer to a numbered request. A game that did not get it repeats the request with the same number, and gets
// this answer again, so that nothing is paid or given twice. There is one for each account, script and phone, as a
// phone repeats a request before it sends the next one to the same script.
struct LastAnswer {
    std::string number, text;
    bool isPlain = false;
};
RECORD(LastAnswer, number, text, isPlain)

static std::string ToText(const Script& script, Json answer, Json beside = Json::Object()) {
    if (!script.HasRoot()) return answer.Text();
    beside[script.root] = std::move(answer);
    return beside.Text();
}

static WebAnswer ToWeb(const LastAnswer& answer) {
    return {200, answer.isPlain ? "text/plain" : "application/json", answer.text};
}
static LastAnswer RunScript(const Script& script, ScriptCall& call) {
    script.run(call);
    if (script.HasRoot() && !call.answer.Has("retCode")) call.answer["retCode"] = 1;
    bool isPlain = !call.plain.empty();
    return {.number = call.request.Field("request"),
            .text = isPlain ? std::move(call.plain) : ToText(script, std::move(call.answer), std::move(call.beside)),
            .isPlain = isPlain};
}
static LastAnswer AnswerWithRefusal(const Script& script, const Refusal& refusal) {
    Json answer = Json::Object();
    answer["retCode"] = refusal.code;
    return {.text = ToText(script, std::move(answer))};
}

// Returns where the answer to this request is kept; "" if it is not, because games repeat only numbered requests.
static std::string KeyOfLastAnswer(Store& store, const std::string& path, const WebRequest& request) {
    if (request.Field("request").empty()) return "";
    auto session = store.Get<Session>(request.Field("uuid"));
    if (!session) return "";
    return session->account + " " + path + (session->isOther ? " other" : "");
}

// Returns the kept answer if the game has sent this request before.
static std::optional<LastAnswer> FindAnswerToRepeated(const WebRequest& request, Store& store, const std::string& key) {
    auto last = key.empty() ? std::nullopt : store.Get<LastAnswer>(key);
    bool isRepeated = last && last->number == request.Field("request");
    return isRepeated ? last : std::nullopt;
}

// Runs the script. Keeps its answer under this key, if there is one, for a game that repeats the request.
static LastAnswer RunAndKeepAnswer(Sandbox& world, const Script& script, const WebRequest& request,
                                   const std::string& key) {
    LastAnswer answer;
    world.store.Together([&world, &script, &request, &key, &answer] {
        ScriptCall call{world, world.store, request};
        answer = RunScript(script, call);
        if (!key.empty()) world.store.Put(key, answer);
    });
    return answer;
}

WebAnswer GameServer::Run(const std::string& path, const WebRequest& request) {
    auto found = Scripts().find(path);
    if (found == Scripts().end()) {
        engine::LogError("game server: there is no script " + path);
        return {200, "application/json", "{\"error\":{\"retCode\":-1}}"};
    }
    const Script& script = found->second;
    std::string key = KeyOfLastAnswer(world.store, path, request);
    if (auto answer = FindAnswerToRepeated(request, world.store, key)) return ToWeb(*answer);
    try {
        return ToWeb(RunAndKeepAnswer(world, script, request, key));
    } catch (const Refusal& refusal) {  // the store has undone what the script changed
        return ToWeb(AnswerWithRefusal(script, refusal));
    }
}

}  // namespace sandbox
