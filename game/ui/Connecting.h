// "Connecting" covers the screen and keeps all taps from it while at least one of these lives.
#pragma once

class Connecting {
public:
    Connecting() { waiting++; }
    Connecting(const Connecting&) = delete;
    ~Connecting() { waiting -= since == forgotten; }
    static bool IsAnyActive() { return waiting > 0; }
    static void Forget() { waiting = 0, forgotten++; }  // those that end later no longer count

private:
    static inline int waiting = 0, forgotten = 0;
    const int since = forgotten;
};
