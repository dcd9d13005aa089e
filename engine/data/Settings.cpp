#include "engine/data/Settings.h"

#include <map>
#include <variant>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"

namespace engine {

namespace {
using Stored = std::variant<int, float, std::string>;
constexpr auto file = "settings.json";
struct State {
    std::map<std::string, Stored, std::less<>> values;
    bool loaded = false, changed = false;
    double saveDelayStart = 0;  // changes are saved a second after this time
};
void ReadFile(State& state) {
    auto json = LoadRecordText(file);
    if (!json) return;
    JSONNode top = JSONNode::Parse(*json);
    for (int i = 0; i < top.Count(); i++) {
        JSONNode value = top[i];
        std::string key(top.Key(i));
        if (value.kind() == JSONNode::Kind::Text)
            state.values[key] = value.Value();
        else if (value.kind() == JSONNode::Kind::Array)  // floats are written as [2.5]
            state.values[key] = value[0].AsFloat();
        else
            state.values[key] = value.AsInt();
    }
}
State& SettingsState();
void SaveWhenDue() {
    bool isDue = Time::RealSecondsSinceStart() - SettingsState().saveDelayStart > 1;
    if (SettingsState().changed && (isDue || Loop::HasQuit())) Settings::Save();
}
State& SettingsState() {  // reads the file when it is first called
    static auto& state = *new State;
    if (state.loaded) return state;
    state.loaded = true;
    Guard("settings", [&] { ReadFile(state); });
    static bool savesByItself = false;
    if (!savesByItself) Loop::On(Loop::Phase::End, SaveWhenDue);
    savesByItself = true;
    return state;
}

void MarkChanged() {  // saved a second later, with all that changes until then
    if (!SettingsState().changed) {
        SettingsState().changed = true;
        SettingsState().saveDelayStart = Time::RealSecondsSinceStart();
    }
}

template <class T>
void Set(std::string_view key, T value) {
    State& state = SettingsState();
    auto found = state.values.find(key);
    if (found != state.values.end() && found->second == Stored(value)) return;
    state.values.insert_or_assign(std::string(key), std::move(value));
    MarkChanged();
}
template <class T>
T Get(std::string_view key, T fallback) {  // a value of another type counts as missing
    auto found = SettingsState().values.find(key);
    T* value = found == SettingsState().values.end() ? nullptr : std::get_if<T>(&found->second);
    return value ? *value : fallback;
}
}  // namespace

bool Settings::Has(std::string_view key) { return SettingsState().values.count(key) > 0; }
void Settings::Delete(std::string_view key) {
    auto found = SettingsState().values.find(key);
    if (found == SettingsState().values.end()) return;
    SettingsState().values.erase(found);
    MarkChanged();
}
int Settings::GetInt(std::string_view key, int fallback) { return Get(key, fallback); }
void Settings::SetInt(std::string_view key, int value) { Set(key, value); }
float Settings::GetFloat(std::string_view key, float fallback) { return Get(key, fallback); }
void Settings::SetFloat(std::string_view key, float value) { Set(key, value); }
std::string Settings::GetText(std::string_view key, std::string_view otherwise) {
    return Get(key, std::string(otherwise));
}
void Settings::SetText(std::string_view key, std::string_view value) { Set(key, std::string(value)); }

static void WriteValue(std::string& json, const Stored& value) {
    if (auto* text = std::get_if<std::string>(&value)) return detail::WriteText(json, *text);
    if (auto* whole = std::get_if<int>(&value)) {
        json += std::to_string(*whole);
        return;
    }
    json += '[';  // floats are written as [2.5], to tell them from whole numbers
    detail::WriteNumber(json, std::get<float>(value));
    json += ']';
}
static std::string AllToJson() {
    std::string json = "{";
    for (auto& [key, value] : SettingsState().values) {
        if (json.size() > 1) json += ',';
        detail::WriteText(json, key);
        json += ':';
        WriteValue(json, value);
    }
    return json + "}";
}

void Settings::Save() {
    if (!SettingsState().changed) return;
    const bool isSaved = Guard("settings", [] { SaveRecordText(file, AllToJson()); });
    SettingsState().changed = !isSaved;
    constexpr double secondsToNextTry = 30;  // the disk may be full
    if (!isSaved) SettingsState().saveDelayStart = Time::RealSecondsSinceStart() + secondsToNextTry;
}

void Settings::Reload() { SettingsState() = {}; }

}  // namespace engine
