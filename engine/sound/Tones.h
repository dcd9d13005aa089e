// Stand-ins for sounds without a file: short tones, and tunes for names that mean music.
#pragma once
#include <memory>
#include <string_view>

namespace engine {

class AudioClip;

class Tones {
public:
    static std::shared_ptr<AudioClip> Make(std::string_view name);
};

}  // namespace engine
