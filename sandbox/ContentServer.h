// Serves the bundles, packed from content/bundles and from the templates beside the game's code.
#pragma once
#include <map>
#include <string>

#include "sandbox/Web.h"

namespace sandbox {

class ContentServer {
public:
    explicit ContentServer(std::string root = "");  // the tree with all sources; none: the one of this program
    void Pack();                                    // what has changed since the last time
    WebAnswer Answer(const WebRequest& request);
    // A number that changes with what is in the bundle.
    int Version(const std::string& bundle) const;
    std::int64_t Size(const std::string& bundle) const;  // 0 for an empty one

private:
    std::string root, folder;
    std::map<std::string, int> versions;
};

}  // namespace sandbox
