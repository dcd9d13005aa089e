// Serves the game's content bundles, packed from content/bundles, sandbox/tables and the .ui files beside the game's
// code.
#pragma once
#include <map>
#include <string>

#include "sandbox/Web.h"

namespace sandbox {

class ContentServer {
public:
    explicit ContentServer(std::string root = "");  // the source tree; "": the one that this program's content is in
    void Pack();                                    // packs the bundles again if a source has changed
    WebAnswer Answer(const WebRequest& request);
    // Returns a number that changes whenever the bundle's content does; 1 for a bundle without content.
    int Version(const std::string& bundle) const;
    std::int64_t Size(const std::string& bundle) const;  // in bytes; 0 for an empty bundle

private:
    std::string root, folder;
    std::map<std::string, int> versions;
};

}  // namespace sandbox
