// The back key where panels lie over a scene: it closes one thing at a time, the innermost first, as that one's own
// button does.
#pragma once
#include <functional>

namespace BackKey {
bool CloseTopmostWindow();                                      // false: nothing is open that a finger could close
inline std::function<bool()> closeChat = [] { return false; };  // the window of the chat, which is no panel
}  // namespace BackKey
