#include "sandbox/GameServer.h"

#include "sandbox/Sandbox.h"

namespace sandbox {

std::map<std::string, Script>& GameServer::Scripts() {
    static auto& scripts = *new std::map<std::string, Script>;
    return scripts;
}

WebAnswer GameServer::Answer(const WebRequest& request) {
    constexpr std::string_view folder = "/DatabasePhp_Divevuv/", ending = ".php";
    std::string path = request.path;
    if (path.starts_with(folder)) path.erase(0, folder.size());
    if (path.ends_with(ending)) path.erase(path.size() - ending.size());
    asked[path]++;
    for (auto& trouble : troubles)
        if (trouble.times > 0 && path.find(trouble.path) != std::string::npos) {
            trouble.times--;
            if (trouble.fault == Fault::None) return {trouble.status, "application/json", trouble.body};
            if (trouble.fault == Fault::Close || trouble.fault == Fault::Silence) return {200, "", "", trouble.fault};
            WebAnswer answer = Run(path, request);
            answer.fault = trouble.fault;
            return answer;
        }
    return Run(path, request);
}

WebAnswer GameServer::Run(const std::string& path, const WebRequest& request) {
    auto script = Scripts().find(path);
    if (script == Scripts().end()) {
        engine::LogError("game server: there is no script " + path);
        return {200, "application/json", "{\"error\":{\"retCode\":-1}}"};
    }
    Json answer;
    std::string plain;
    auto run = [&] {
        ScriptCall call{world, world.store, request};
        script->second.run(call);
        if (*script->second.root && !call.answer.Has("retCode")) call.answer["retCode"] = 1;
        answer = std::move(call.answer), plain = std::move(call.plain);
    };
    try {
        world.store.Together(run);
    } catch (const Refusal& refusal) {
        answer = Json::Object();
        answer["retCode"] = refusal.code;
    }
    if (!plain.empty()) return {200, "text/plain", plain};
    if (!*script->second.root) return {200, "application/json", answer.Text()};
    Json all;
    all[script->second.root] = std::move(answer);
    return {200, "application/json", all.Text()};
}

}  // namespace sandbox
