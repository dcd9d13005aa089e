#include "engine/core/Memory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <thread>

namespace engine {

// The system clears memory only when it is first used, which takes time. This thread uses it before the game does.
static void UseNewMemoryFirst() {
    constexpr std::size_t page = 2 * 1024 * 1024;
    auto end = [] { return reinterpret_cast<std::size_t>(sbrk(0)) / page * page; };  // of the memory that malloc has
    std::size_t clearedTo = end();
    while (true) {  // as long as the program runs
        for (; clearedTo < end(); clearedTo += page)
            madvise(reinterpret_cast<void*>(clearedTo), page, MADV_POPULATE_WRITE);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
}

void KeepMemoryReady() {
    constexpr int ahead = 48 * 1024 * 1024;  // three pages of pictures
    static bool started = false;
    if (started) return;
    started = true;
    mallopt(M_TOP_PAD, ahead);
    mallopt(M_ARENA_MAX, 2);  // otherwise almost every thread would keep so much memory for itself
    std::thread(UseNewMemoryFirst).detach();
}

void MakeMemoryRoom() {
    constexpr std::size_t room = 30 * 1024 * 1024;  // below the size from which malloc asks the system each time
    void* volatile memory = std::malloc(room);      // volatile: otherwise the compiler leaves both calls out
    std::free(memory);
}

}  // namespace engine
