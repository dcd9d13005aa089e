// The back key while panels are open: each press closes the topmost window, as that window's own button does.
#pragma once
#include <functional>

namespace BackKey {
bool CloseTopmostWindow();  // false: no window is open that can be closed
// Closes the chat's window, which is no panel. Returns false if it was not open.
inline std::function<bool()> closeChat = [] { return false; };
}  // namespace BackKey
