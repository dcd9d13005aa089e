// Generates the sounds that have no file: a short tone, or a tune if the name means music.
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
