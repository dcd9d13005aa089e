// The back key where panels lie over a scene: it closes the newest one, as the panel's own button does.
#pragma once

namespace BackKey {
bool ClosesPanel();  // false: none is open that a finger could close, or at work
}
