// One question to a time server.
#pragma once

#include <cstdint>
#include <stop_token>
#include <string>

namespace kivcore {

// Where and how long; tests ask a server of their own.
inline std::string NTP_SERVER = "pool.ntp.org";
inline uint16_t NTP_PORT = 123;
inline int NTP_TIMEOUT = 5000; // milliseconds

// Seconds since 1970. False, with a line in the log, when no sound answer came in time; false at once when told to stop.
bool queryNtpTime(int64_t& time, std::stop_token stop = {});

}
