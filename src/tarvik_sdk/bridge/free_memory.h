// Whether the phone can take another ad.
#pragma once

namespace tarvik {

bool isMemorySafe();

}
