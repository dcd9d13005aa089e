// Fresh memory that a frame is the first to write to can cost it 30 ms: the system clears it first.
#pragma once

namespace engine {

void KeepMemoryReady();  // from now on, another thread has the next memory cleared before the game's thread needs it
void MakeMemoryRoom();   // fetches memory for the next minutes now, while a loading screen hides a long frame

}  // namespace engine
