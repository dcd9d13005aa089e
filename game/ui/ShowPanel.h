#pragma once
#include "game/ui/UIScreenManager.h"

// Opens a panel, or brings it forward if it is open already, and returns its screen. Returns null if it can't be made.
template <class T>
Ref<T> ShowPanel(const std::string& name) {
    auto screens = UIScreenManager::Instance();
    screens->Show(name);
    return screens->Open<T>(name);
}
