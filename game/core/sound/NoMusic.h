// While one of these lives no music is heard. The player's volume, which the phone keeps, stays as it is.
#pragma once

class NoMusic {
public:
    NoMusic();
    ~NoMusic();
    NoMusic(const NoMusic&) = delete;
    static inline int count = 0;
};
