// What the phone's application layer does for game code.
#pragma once

#include <string>

namespace kivutils {

class Platform {
public:
    static Platform* getInstance();

    void reportLog(const std::string& text);
    void vibrate(int first, int second);
    bool saveToSharedPreferences(const std::string& key, const std::string& value);
    std::string readFromSharedPreferences(const std::string& key);
    double getSystemUpTime(); // seconds
    int getServerTime(); // seconds since 1970; 0 while unknown
    void showDbgView();
};

}

namespace kivcore {

class CorePlatform {
public:
    static bool isNetworkAvailable();
    static int getTotalMemory(); // megabytes
    static bool isChinaArea();
};

}
