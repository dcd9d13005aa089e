#include "game/assets/BundleCatalogue.h"

#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "game/core/Settings.h"
#include "game/core/records/BuildData.h"
#include "game/core/state/Bundles.h"

const List<BundleEntry>& BundleCatalogue::All() {
    static const auto& all = *[] {
        auto* read = new List<BundleEntry>;
        for (auto& line : Split(Files::ReadResource("Bundles").value_or(""), '\n')) {
            if (line.empty() || line[0] == '#') continue;
            auto words = Split(line, ' ');  // such as "barbundle Barbundle"; some lines begin with "later"
            const bool loadsAtStart = words[0] != "later";
            const int first = loadsAtStart ? 0 : 1;
            read->Add({words[first], words[first + 1], loadsAtStart});
        }
        if (read->empty()) LogError("content/resources/Bundles.txt is missing, so nothing can be loaded.");
        return read;
    }();
    return all;
}

std::string BundleCatalogue::Url(std::string_view file) {
    return GameSettings::Get("server.content") + "/Divevuv/NewVer3/" + std::string(file);
}

int BundleCatalogue::Version(std::string_view file) {
    for (auto& entry : All())
        if (entry.file == file) return GameInformation::bundleVersion[entry.versionKey];
    return 0;
}

List<std::pair<std::string, int>> BundleCatalogue::StartupBundles() {
    using Locate = BuildData::LocateType;
    static const std::map<Locate, std::string> editions{
        {Locate::Taiwan, "cn"}, {Locate::Thailand, "th"}, {Locate::Vietnam, "vt"}, {Locate::Vietnam2, "vt"}};
    List<std::pair<std::string, int>> list;
    for (auto& entry : All())
        if (entry.loadsAtStart) list.Add({entry.file, GameInformation::bundleVersion[entry.versionKey]});
    if (auto edition = editions.find(BuildData::Instance().locate); edition != editions.end())
        for (const char* kind : {"sourcebundle", "skeletonbundle", "event"})
            list.Add({edition->second + kind, Version(edition->second + kind)});
    return list;
}
