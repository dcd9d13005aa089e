#include "sandbox/GameServer.h"

#include "sandbox/CallScript.h"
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

WebAnswer GameServer::Answer(const WebRequest& request) {
    constexpr std::string_view folder = "/DatabasePhp_Divevuv/", ending = ".php";
    std::string path = request.path;
    if (path.starts_with(folder)) path.erase(0, folder.size());
    if (path.ends_with(ending)) path.erase(path.size() - ending.size());
    if (Scripts().count(path)) asked[path]++;
    for (auto& trouble : injectedFaults)
        if (trouble.times > 0 && path.find(trouble.path) != std::string::npos) {
            trouble.times--;
            if (trouble.fault == Fault::None) return {trouble.status, "application/json", trouble.body};
            if (trouble.fault == Fault::Close || trouble.fault == Fault::Silence) return {200, "", "", trouble.fault};
            WebAnswer answer = Run(path, request);
            answer.fault = trouble.fault;
            return answer;
        }
    WebAnswer answer = Run(path, request);
    std::string number = request.Field("request");
    if (truncatesFirstAnswers && !number.empty() && lost.insert(path + number).second) {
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

WebAnswer GameServer::Run(const std::string& path, const WebRequest& request) {
    auto script = Scripts().find(path);
    if (script == Scripts().end()) {
        engine::LogError("game server: there is no script " + path);
        return {200, "application/json", "{\"error\":{\"retCode\":-1}}"};
    }
    auto whole = [&](Json answer) {
        if (!*script->second.root) return answer.Text();
        Json all;
        all[script->second.root] = std::move(answer);
        return all.Text();
    };
    std::string number = request.Field("request"), place, text, plain;
    auto session = number.empty() ? std::nullopt : world.store.Get<Session>(request.Field("uuid"));
    if (session) {
        place = session->account + " " + path;
        if (session->isOther) place += " other";
        auto last = world.store.Get<LastAnswer>(place);
        if (last && last->number == number) return {200, last->isPlain ? "text/plain" : "application/json", last->text};
    }
    try {
        world.store.Together([&] {
            ScriptCall call{world, world.store, request};
            script->second.run(call);
            if (*script->second.root && !call.answer.Has("retCode")) call.answer["retCode"] = 1;
            text = whole(std::move(call.answer));
            plain = std::move(call.plain);
            if (session) world.store.Put(place, LastAnswer{number, plain.empty() ? text : plain, !plain.empty()});
        });
    } catch (const Refusal& refusal) {
        Json answer = Json::Object();
        answer["retCode"] = refusal.code;
        text = whole(std::move(answer));
        plain.clear();
    }
    if (!plain.empty()) return {200, "text/plain", plain};
    return {200, "application/json", text};
}

}  // namespace sandbox
