// The back key while panels are open: each press closes the topmost window, as that window's own button does.
#pragma once
#include <functional>

namespace BackKey {
// Returns false if the key may still do something else, because no window is open that it can close. While the player
// has to wait for the server, the key does nothing, and this returns true.
bool CloseTopmostWindow();
// Closes the chat's window, which is no panel. Returns false if it was not open.
inline std::function<bool()> closeChat = [] { return false; };
// Whether the guide's hand points at something. Then the key closes a window only if the hand shows its close button.
inline std::function<bool()> isHandShown = [] { return false; };
}  // namespace BackKey
