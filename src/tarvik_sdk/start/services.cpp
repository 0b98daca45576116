#include "src/tarvik_sdk/services.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/start/hot_update_service.h"
#include "src/tarvik_sdk/start/mediation_service.h"
#include "src/tarvik_sdk/start/report_services.h"
#include "src/tarvik_sdk/start/worth_partners.h"

namespace tarvik {

namespace {

// The one place that names the services' classes. Their constructors must not call the SDK.
Services* attachServices()
{
    auto* attached = new Services;
    attached->ads = ad::createMediationService();
    attached->valuation = ad::createValuationService();
    attachReportServices(*attached);
    attached->hotUpdate = HotUpdate::createService();
    return attached;
}

}

Services& services() { return *os::singleton<Services>(attachServices); }

}
