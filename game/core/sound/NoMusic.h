// Music is silent as long as an object of this class exists. The player's stored volume stays as it is.
#pragma once

class NoMusic {
public:
    NoMusic();
    ~NoMusic();
    NoMusic(const NoMusic&) = delete;
    static inline int count = 0;
};
