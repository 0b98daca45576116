// The servers whose answers need no state: configuration, reports, statistics, attribution and the time.
//
// A server that computes its answers, such as bids or hot updates, gets a file of its own in this folder, with one
// function like this one, and a line in app/host/backend_services.cpp. What it serves replaces what is served here.
#pragma once

namespace backend {

class Backend;

void serveFixedAnswers(Backend& backend);

}
