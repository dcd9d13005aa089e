// A list of objects that get a step each frame. Objects may join or leave it while the steps run.
#pragma once
#include <algorithm>
#include <vector>

namespace engine {

template <class T>
class Turns {
public:
    void Join(T* one) { all.push_back(one); }
    void Leave(T* one) {  // looks from the end, because short effects come and go, and all others stay
        if (auto place = std::find(all.rbegin(), all.rend(), one); place != all.rend()) *place = nullptr;
    }
    template <class Work>
    void Each(Work&& work) {
        Each(work, [](T&) {});
    }
    // `prefetch` is called with an object two steps ahead, to load its memory into the processor's cache.
    template <class Work, class Soon>
    void Each(Work&& work, Soon&& prefetch) {
        std::erase(all, nullptr);
        for (std::size_t i = 0; i < all.size(); i++) {
            if (i + 4 < all.size()) __builtin_prefetch(all[i + 4]);
            if (i + 2 < all.size() && all[i + 2]) prefetch(*all[i + 2]);
            if (all[i]) work(*all[i]);
        }
    }

private:
    std::vector<T*> all;
};

}  // namespace engine
