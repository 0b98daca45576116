// The device id of all reports. Once it is known it never changes.
#pragma once

#include <string>

class DeviceIdUtils {
public:
    static std::string getDeviceId(); // "" until the application layer has delivered one
};
