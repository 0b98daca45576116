#include "src/quendo/script/zappet_kiv_manager.h"

namespace quendo {

void ZappetKivManager::onAssignKIVZappetKivManagerZappetName(const std::string& key, Node* node) { nodesByKey[key] = node; }

void ZappetKivManager::onAssignKIVZappetKivManagerZappetPath(const std::string& path, ZappetKivManager* embedded)
{
    embeddedManagers[path] = embedded;
}

void ZappetKivManager::parseTreeMapAndStartUpdate()
{
    for (const auto& [path, embedded] : embeddedManagers)
        nodesByKey[path] = embedded->getRootNode();
}

}
