#include "src/tarvik_sdk/ads/partners.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/start/ad_reports.h"
#include "src/tarvik_sdk/start/rule_partners.h"
#include "src/tarvik_sdk/start/worth_partners.h"

namespace ad {

namespace {

// The one place that names the partners' classes. Their constructors must not call the ad system.
Partners* attachPartners()
{
    auto* attached = new Partners;
    attached->rules = createAdRules();
    attached->floors = createAdFloors();
    attached->worth = createAdWorth();
    attached->reports = createAdReports();
    return attached;
}

}

Partners& partners() { return *os::singleton<Partners>(attachPartners); }

}
