#include "src/tarvik_sdk/start/hot_update_service.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "src/tarvik_sdk/analytics/kiv_google_analytics.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/hot_update/hot_update_controller.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

namespace HotUpdate {

namespace {

void sendToAnalytics(const std::string& name, HotUpdateController::EventParameters parameters)
{
    parameters["crash_count"] = std::to_string(TarvikFile::getInstance()->getCrashTimes());
    kivAnalytics::KivGoogleAnalytics::getInstance()->_onKivANACustomEvent(name, parameters);
}

class Service : public tarvik::HotUpdateService {
public:
    void addAskForUpgradeListener(UpgradeListener listener) override
    {
        isStarted = true;
        HotUpdateController::getInstance()->onAskUpgradeTrigger.append(
            [listener](const AskForUpdateConfig& upgrade) { listener(upgrade.url, upgrade.isForce); });
    }
    void onResume() override { HotUpdateController::getInstance()->onResume(); }
    void onTerminate() override
    {
        if (isStarted)
            HotUpdateController::getInstance()->stop();
    }

private:
    bool isStarted = false;
};

}

HotUpdateController* HotUpdateController::getInstance()
{
    return os::singleton<HotUpdateController>([] {
        return new HotUpdateController({
            .host = TarvikAppConfig::getInstance()->getHotUpdateHost(),
            .dataDir = vestra::FileUtils::getInstance()->getWritablePath() + "sdk_hot_update",
            .describePlayer = describePlayer,
            .sendEvent = sendToAnalytics,
        });
    });
}

std::unique_ptr<tarvik::HotUpdateService> createService() { return std::make_unique<Service>(); }

}
