// Which bundles there are, from which address they are loaded and which version the server wants. The list is
// content/resources/Bundles.txt.
#pragma once
#include "game/core/Game.h"

struct BundleEntry {
    std::string file, versionKey;
    bool loadsAtStart;  // loaded by the first scene
};

class BundleCatalogue {
public:
    static const List<BundleEntry>& All();
    static std::string Url(std::string_view file);
    static int Version(std::string_view file);  // 0 for one that is not listed
    static List<std::pair<std::string, int>>
    StartupBundles();  // files and versions in loading order, with this edition's own bundles
};
