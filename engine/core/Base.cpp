#include "engine/core/Base.h"

#include <cstdio>

namespace engine {

static LogWatcher& Watcher() {
    static LogWatcher watcher;
    return watcher;
}

static void Write(bool isError, std::string_view line) {
    if (Watcher() && !Watcher()(isError, line)) return;
    std::fprintf(stderr, "%s%.*s\n", isError ? "ERROR " : "", int(line.size()), line.data());
}

void Fail(const std::string& message) { throw Failure(message); }
void Log(std::string_view line) { Write(false, line); }
void LogError(std::string_view line) { Write(true, line); }
LogWatcher SetLogWatcher(LogWatcher watcher) { return std::exchange(Watcher(), std::move(watcher)); }

}  // namespace engine
