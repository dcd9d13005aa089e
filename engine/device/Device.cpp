#include "engine/device/Device.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/sysinfo.h>
#include <unistd.h>

#include "engine/core/Base.h"
#include "engine/data/Digest.h"
#include "engine/data/Files.h"

namespace engine {

std::string Device::Id() {
    std::string path = Files::DataPath("device.id");
    if (auto kept = Files::Read(path); kept && kept->size() == 32) return *kept;
    std::string id = RandomHex(32);
    return Guard("this phone's name", [&] { Files::Write(path, id); }) ? id : "";
}

std::string Device::Language() {
    std::string_view locale;  // the first of these that is set
    for (const char* name : {"GAME_LANGUAGE", "LC_ALL", "LANG"})
        if (const char* set = std::getenv(name); set && locale.empty()) locale = set;
    static constexpr std::pair<std::string_view, const char*> names[] = {{"ko", "Korean"},
                                                                         {"th", "Thai"},
                                                                         {"vi", "Vietnamese"},
                                                                         {"zh_TW", "ChineseTraditional"},
                                                                         {"zh", "ChineseSimplified"}};
    for (auto& [start, name] : names)
        if (locale.starts_with(start)) return name;
    return "English";
}

std::string Device::Name() {
    char name[256] = "";
    gethostname(name, sizeof name - 1);
    return name;
}

static std::string ReadFirstLineWithPrefix(const char* path, std::string_view start = {}) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(start)) return line.substr(start.size());
    return {};
}
std::string Device::Model() { return ReadFirstLineWithPrefix("/sys/class/dmi/id/product_name"); }
std::string Device::System() {
    std::string system = ReadFirstLineWithPrefix("/etc/os-release", "PRETTY_NAME=");
    std::erase(system, '"');
    return system.empty() ? "Linux" : system;
}

float Device::Dpi() {
    if (const char* set = std::getenv("GAME_DPI")) return float(std::atof(set));
    float dpi = 0;
    return SDL_WasInit(SDL_INIT_VIDEO) && SDL_GetDisplayDPI(0, &dpi, nullptr, nullptr) == 0 ? dpi : 0;
}

int Device::MemoryMegabytes() {
    struct sysinfo about {};
    return sysinfo(&about) == 0 ? int(about.totalram * about.mem_unit >> 20) : 0;
}

int Device::GraphicsMemoryMegabytes() {
    std::ifstream file("/sys/class/drm/card0/device/mem_info_vram_total");
    std::int64_t bytes = 0;
    return file >> bytes ? int(bytes >> 20) : 0;
}

static std::optional<bool> onlineForTests;
void Device::SetOnlineForTests(std::optional<bool> online) { onlineForTests = online; }

bool Device::Online() {
    if (onlineForTests) return *onlineForTests;
    // Called in every fixed step, so the network is checked only once a second.
    static auto next = std::chrono::steady_clock::time_point();
    static bool online = false;
    if (std::chrono::steady_clock::now() < next) return online;
    next = std::chrono::steady_clock::now() + std::chrono::seconds(1);
    online = false;
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return false;
    for (auto* one = all; one; one = one->ifa_next) online |= one->ifa_addr && (one->ifa_flags & IFF_UP);
    freeifaddrs(all);
    return online;
}

bool Device::OpenUrl(const std::string& url) {
    std::string_view allowed[] = {"https://", "http://", "mailto:"};  // addresses come from servers
    if (std::none_of(std::begin(allowed), std::end(allowed), [&](auto start) { return url.starts_with(start); })) {
        if (!url.empty()) LogError("refused to open " + url);
        return false;
    }
    const char* driver = SDL_GetCurrentVideoDriver();
    if (driver && driver != std::string_view("offscreen") && SDL_OpenURL(url.c_str()) == 0) return true;
    Log("would open " + url);
    return false;
}

void Device::KeepScreenOn(bool on) { on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }
void Device::ShowKeyboard(bool on) {
    if (on)
        SDL_StartTextInput();
    else if (SDL_IsTextInputActive())
        SDL_StopTextInput();
}

bool PhoneService::Call(const std::string& action, const std::string& details) {
    Log(name + " is not available here: " + action + (details.empty() ? "" : " " + details));
    return false;
}

#define PHONE_SERVICE(Name, text)          \
    PhoneService& PhoneService::Name() {   \
        static PhoneService service{text}; \
        return service;                    \
    }
PHONE_SERVICE(Games, "games service")
PHONE_SERVICE(SocialSignIn, "social sign-in")
PHONE_SERVICE(Push, "push messages")
PHONE_SERVICE(Analytics, "analytics")
PHONE_SERVICE(Attribution, "attribution")
PHONE_SERVICE(Community, "community panel")

StoreService& PhoneService::Billing() {
    static StoreService none;
    return StoreService::own ? *StoreService::own : none;
}
void StoreService::Buy(const std::string& product) {
    Call("buy", product);
    if (onFailed) onFailed({product, ""});
}

}  // namespace engine
