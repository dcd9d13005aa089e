// The JSON type in which scripts write their answers.
#pragma once
#include "engine/data/JsonValue.h"

namespace sandbox {
using Json = engine::JsonValue;
}
