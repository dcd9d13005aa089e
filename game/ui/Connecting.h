// While at least one object of this class exists, "Connecting" covers the screen and taps are ignored.
#pragma once

class Connecting {
public:
    Connecting() { waiting++; }
    Connecting(const Connecting&) = delete;
    ~Connecting() { waiting -= since == forgotten; }
    static bool IsAnyActive() { return waiting > 0; }
    static void Forget() { waiting = 0, forgotten++; }  // objects from before no longer count

private:
    static inline int waiting = 0, forgotten = 0;
    const int since = forgotten;
};
