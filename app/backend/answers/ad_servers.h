// The bid server, where every bid wins at the same price, and the house-ad server with its made-up games.
#pragma once

namespace backend {

class Backend;

void serveAds(Backend& backend);

}
