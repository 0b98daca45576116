/*
 * Connects a part to the scripts of its scene file: values go in as variables, and notices come
 * back by name to notified. When an embedded file announces its manager, partFor picks the part
 * for it, and that part goes through the same setup.
 */
#include "src/zaroz/reward/reward_part.h"

#include "src/quendo/script/zappet_kiv_manager.h"

namespace kivcomps {

using quendo::ZappetKivManager;

void RewardPart::setZappetManager(ZappetKivManager* newManager)
{
    // Stored first, as set, run and listen all use it. The variables follow before start, which
    // may run a script that reads them.
    manager = newManager;
    if (!manager)
        return;
    _initCodeDataVars();
    start();
}

// Unlike set and run, this does not check for a manager, so call it from start.
void RewardPart::listen() { manager->setNotifyDevelopmentDelegate(this); }

void RewardPart::listenToAll() { manager->setNotifyDevelopmentDelegate4AllChildren(this); }

void RewardPart::set(const std::string& variable, const std::string& text)
{
    if (manager)
        manager->setCoderDataVar(variable, text);
}

void RewardPart::run(const std::string& function)
{
    // The strong reference keeps the manager alive while its script runs, even if the script
    // closes the scene.
    if (const RefPtr<ZappetKivManager> scripts = manager.get())
        scripts->runTressilWhitFunName(function);
}

void RewardPart::onNotifyDevelopment(
    ZappetKivManager*, quendo::NotifyDevelopmentWaiter*, std::string name, std::string, bool, vestra::Node*)
{
    notified(name);
}

void RewardPart::onNotifyUpdateSubZappetVariables(const quendo::UpdateSubZappetVarsNotifyData& data)
{
    // Null means that no part looks after this file.
    if (const RefPtr<RewardPart> part = partFor(data.displayName))
        part->setZappetManager(data.subManager);
}

}
