// The back key while panels are open: each press closes the topmost window, as that window's own button does.
#pragma once
#include <functional>

namespace BackKey {
bool CloseTopmostWindow();                                      // false: no window is open that can be closed
inline std::function<bool()> closeChat = [] { return false; };  // the window of the chat, which is no panel
}  // namespace BackKey
