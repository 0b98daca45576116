// The game's part in one scene file of a reward screen: it sets the file's variables, hears its scripts, and hands the scripts
// of embedded files on to parts of their own.
#pragma once

#include "platform/engine/object/ref.h"
#include "src/quendo/script/notify_development.h"
#include "src/zaroz/reward/collect_reward_task.h"

#include <memory>

namespace kivcomps {

using vestra::RefPtr;
using Tracker = std::shared_ptr<RCCollectRewardTask>;

class RewardPart : public vestra::Ref, public quendo::NotifyDevelopmentDelegate {
public:
    void setZappetManager(quendo::ZappetKivManager* newManager); // once the scene stands, or when its script announces it
    virtual void _initCodeDataVars() = 0;

    void onNotifyDevelopment(quendo::ZappetKivManager* manager, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
        std::string text, bool flag, vestra::Node* node) override;
    void onNotifyUpdateSubZappetVariables(const quendo::UpdateSubZappetVarsNotifyData& data) override;

protected:
    virtual void start() { listen(); } // with the variables set
    virtual void notified(const std::string&) { }
    virtual RewardPart* partFor(const std::string& /*sceneName*/) { return nullptr; }

    void listen();
    void listenToAll(); // embedded files too
    void set(const std::string& variable, const std::string& text);
    void set(const std::string& variable, int number) { set(variable, std::to_string(number)); }
    void run(const std::string& function);

private:
    vestra::Weak<quendo::ZappetKivManager> manager;
};

}
