// What nearly every file of the game needs.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Base.h"
#include "engine/core/Math.h"
#include "engine/core/Node.h"
#include "engine/core/Ref.h"
#include "engine/core/Task.h"

namespace engine {
class JSONNode;
class Button;
class Text;
class Image;
class Sprite;
class SkeletonAnimation;
class Slider;
class Toggle;
class InputField;
class ScrollView;
}  // namespace engine

using namespace engine;
