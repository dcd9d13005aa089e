#include "engine/core/ClassInfo.h"

namespace engine {
// Waits for the JSON reader, which lands next.
double detail::ReadNumber(const JSONNode&) { Fail("records cannot be read yet"); }
std::int64_t detail::ReadWhole(const JSONNode&) { Fail("records cannot be read yet"); }
std::string detail::ReadText(const JSONNode&) { Fail("records cannot be read yet"); }
void detail::ReadRecord(const ClassInfo&, void*, const JSONNode&) { Fail("records cannot be read yet"); }
bool ReadJson(const ClassInfo&, void*, std::string_view) { return false; }
}  // namespace engine
