// The time that all servers go by. It is that of os::clock, except after the phone's owner has set the date alone.
#pragma once

#include <cstdint>

namespace backend {

int64_t trueSeconds(); // since 1970 UTC
void setPhoneDate(int64_t secondsSince1970); // moves the wall clock of os::clock, but not the servers' time

}
