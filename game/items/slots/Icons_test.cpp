// Things are told apart by their pictures.
#include <gtest/gtest.h>

#include "engine/draw/Picture.h"
#include "engine/draw/Sprite.h"
#include "sandbox/items/Catalogue.h"

using namespace engine;
using sandbox::Catalogue;

TEST(Icons, NoTwoThingsOfAKindLookAlike) {
    std::map<std::vector<std::uint32_t>, std::string> seen;
    auto look = [&](const char* bundle, const std::string& name) {
        constexpr int sharp = 96;  // smaller pictures are plain signs, which several things may share
        Picture picture = Sprites::Find(bundle, name)->draw();
        EXPECT_GE(picture.width, sharp) << name;
        auto [first, isNew] = seen.emplace(picture.pixels, name);
        EXPECT_TRUE(isNew) << name << " looks like " << first->second;
    };
    for (auto& kind : Catalogue::Materials()) look("materialbundle", kind.name);
    seen.clear();
    for (auto& kind : Catalogue::Potions()) look("itemitembundle", kind.name);
    seen.clear();
    for (auto& kind : Catalogue::Pieces())
        if (kind.place == 1) look("weaponbundle", kind.name);
    seen.clear();
    for (auto& kind : Catalogue::Accessories()) look("itemitembundle", kind.name);
}
