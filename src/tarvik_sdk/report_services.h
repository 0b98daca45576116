// Leads the core's calls to the analytics, the attribution and the statistics.
#pragma once

namespace tarvik {

struct Services;

void attachReportServices(Services& services);

}
