#include "game/core/records/BundleVersions.h"

#include "engine/data/Json.h"

int bundle_Information::operator[](std::string_view field) const { return versions.Get(field); }
void bundle_Information::Read(const JSONNode& answer) {
    versions.Clear();
    for (int i = 0; i < answer.Count(); i++) versions.Set(answer.Key(i), answer[i].AsInt());
}
