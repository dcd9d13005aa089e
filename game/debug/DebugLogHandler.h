// Writes lines to the log as messages, warnings or errors.
#pragma once
#include "game/core/Game.h"

enum class eDebugkind { Log, Warning, Error, Size };

struct DebugLogHandler {
    static inline bool m_ShowAndroid = false;  // true once something has been logged
    static void Log(std::string_view message) { SelectModeAndShow(eDebugkind::Log, message); }
    static void LogWarning(std::string_view message) { SelectModeAndShow(eDebugkind::Warning, message); }
    static void LogError(std::string_view message) { SelectModeAndShow(eDebugkind::Error, message); }
    static void SelectModeAndShow(eDebugkind kind, std::string_view message) {
        m_ShowAndroid = true;
        ShowDebug(kind, message);
    }
    static void ShowDebug(eDebugkind kind, std::string_view message) {
        if (kind == eDebugkind::Log) engine::Log(std::string(message));
        if (kind == eDebugkind::Warning) engine::Log("Warning: " + std::string(message));
        if (kind == eDebugkind::Error) engine::LogError(std::string(message));
    }
};
