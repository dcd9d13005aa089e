// Answers being written.
#pragma once
#include "engine/data/JsonValue.h"

namespace sandbox {
using Json = engine::JsonValue;
}
