// Those that get a step each frame. Any of them may join or leave while the others still have theirs.
#pragma once
#include <algorithm>
#include <vector>

namespace engine {

template <class T>
class Turns {
public:
    void Join(T* one) { all.push_back(one); }
    void Leave(T* one) { std::replace(all.begin(), all.end(), one, static_cast<T*>(nullptr)); }
    template <class Work>
    void Each(Work&& work) {
        std::erase(all, nullptr);
        for (std::size_t i = 0; i < all.size(); i++)
            if (all[i]) work(*all[i]);
    }

private:
    std::vector<T*> all;
};

}  // namespace engine
