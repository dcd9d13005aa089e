// Serves the game's content bundles, packed from content/bundles, sandbox/tables and the .ui files beside the game's
// code.
#pragma once
#include <map>
#include <string>

#include "sandbox/Web.h"

namespace sandbox {

class ContentServer {
public:
    explicit ContentServer(std::string root = "");  // the source tree; "": the one with this program's content
    void Pack();                                    // packs the bundles again if a source has changed
    WebAnswer Answer(const WebRequest& request);
    // A number that changes with what is in the bundle.
    int Version(const std::string& bundle) const;
    std::int64_t Size(const std::string& bundle) const;  // in bytes; 0 for an empty bundle

private:
    std::string root, folder;
    std::map<std::string, int> versions;
};

}  // namespace sandbox
