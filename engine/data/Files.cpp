#include "engine/data/Files.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>
#include <fstream>

namespace engine {

namespace fs = std::filesystem;

static std::string EnvironmentVariable(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

static std::string& PlayerDataFolder() {
    static std::string folder = [] {
        if (auto set = EnvironmentVariable("GAME_DATA"); !set.empty()) return set;
        auto home = EnvironmentVariable("XDG_DATA_HOME");
        return (home.empty() ? EnvironmentVariable("HOME") + "/.local/share" : home) + "/storybook/player";
    }();
    return folder;
}
const std::string& Files::DataFolder() { return PlayerDataFolder(); }
void Files::SetDataFolder(const std::string& folder) { PlayerDataFolder() = folder; }

static bool LeadsOutOfFolder(std::string_view name) {
    fs::path path(name);
    if (path.is_absolute() || name.find('\0') != name.npos) return true;
    for (auto& part : path)
        if (part == "..") return true;
    return false;
}

std::string Files::DataPath(std::string_view name) {
    while (name.starts_with('/')) name.remove_prefix(1);  // callers write names like "/UserID.sv"
    if (LeadsOutOfFolder(name)) Fail("\"" + std::string(name) + "\" is no name for a file of the game");
    return PlayerDataFolder() + "/" + std::string(name);
}

const std::string& Files::ContentFolder() {
    static std::string folder = [] {
        if (auto set = EnvironmentVariable("GAME_CONTENT"); !set.empty()) return set;
        std::error_code none;
        for (fs::path start : {fs::read_symlink("/proc/self/exe", none).parent_path(), fs::current_path(none)})
            for (; start.has_relative_path(); start = start.parent_path())
                if (fs::is_directory(start / "content", none) && fs::is_directory(start / "engine", none))
                    return (start / "content").string();
        return std::string("content");
    }();
    return folder;
}

std::optional<std::string> Files::Read(const std::string& path) {
    std::error_code none;
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file || !fs::is_regular_file(path, none)) return {};
    std::string bytes(std::size_t(file.tellg()), '\0');
    file.seekg(0);
    if (!file.read(bytes.data(), std::streamsize(bytes.size()))) return {};
    return bytes;
}

static bool WriteAll(int file, std::string_view bytes) {
    while (!bytes.empty()) {
        auto written = ::write(file, bytes.data(), bytes.size());
        bool wasInterrupted = written < 0 && errno == EINTR;
        if (written <= 0 && !wasInterrupted) return false;
        if (written > 0) bytes.remove_prefix(std::size_t(written));
    }
    return true;
}

void Files::Write(const std::string& path, std::string_view bytes, bool mayBeLost) {
    std::error_code none;
    fs::create_directories(fs::path(path).parent_path(), none);
    std::string next = path + ".new";
    int file = ::open(next.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    bool isWritten = file >= 0 && WriteAll(file, bytes) && (mayBeLost || ::fsync(file) == 0);
    int reason = errno;  // read before `close` changes it
    if (file >= 0) ::close(file);
    if (isWritten) {
        if (std::rename(next.c_str(), path.c_str()) == 0) return;
        reason = errno;
    }
    ::unlink(next.c_str());
    Fail(path + " could not be written: " + std::strerror(reason));
}

bool Files::Remove(const std::string& path) {
    std::error_code none;
    return fs::remove(path, none);
}

std::optional<std::string> Files::ResourcePath(std::string_view name) {
    if (name.empty() || LeadsOutOfFolder(name)) return {};
    fs::path wanted = fs::path(ContentFolder()) / "resources" / name;
    std::error_code none;
    if (fs::is_regular_file(wanted, none)) return wanted.string();
    std::vector<fs::path> found;
    for (auto& entry : fs::directory_iterator(wanted.parent_path(), none))
        if (entry.path().stem() == wanted.filename() && entry.is_regular_file(none)) found.push_back(entry.path());
    if (found.empty()) return {};
    return std::min_element(found.begin(), found.end())->string();
}
std::optional<std::string> Files::ReadResource(std::string_view name) {
    auto path = ResourcePath(name);
    return path ? Read(*path) : std::nullopt;
}

// The first line of a record's file: a check sum of the rest.
constexpr std::size_t markLength = 17;
static std::string ChecksumLine(std::string_view text) {
    std::uint64_t sum = 14695981039346656037u;
    for (char c : text) sum = (sum ^ static_cast<unsigned char>(c)) * 1099511628211u;
    char mark[24];
    std::snprintf(mark, sizeof mark, "%016llx\n", static_cast<unsigned long long>(sum));
    return mark;
}

void SaveRecordText(std::string_view name, const std::string& json) {
    Files::Write(Files::DataPath(name), ChecksumLine(json) + json);
}

std::optional<std::string> LoadRecordText(std::string_view name) {
    std::string path = Files::DataPath(name);
    auto bytes = Files::Read(path);
    if (!bytes) return {};
    std::string json = bytes->substr(std::min(markLength, bytes->size()));
    if (bytes->starts_with(ChecksumLine(json))) return json;
    std::error_code none;
    fs::rename(path, path + ".damaged", none);
    LogError(path + " is damaged and counts as missing");
    return {};
}

}  // namespace engine
