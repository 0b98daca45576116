// Passes the core's calls on to the analytics, the attribution and the statistics.
#pragma once

namespace tarvik {

struct Services;

void attachReportServices(Services& services);

}
