// The web page of the SDK's maker.
#pragma once

namespace tarvik {

void openWebPage(); // in the browser

}
