#include "src/kiv_core/platform.h"

#include "platform/base/log.h"
#include "platform/engine/java/jni.h"

using vestra::jni::callStatic;

namespace {

constexpr char nativeUtils[] = "com/kiv/core/NativeUtils";
constexpr char core[] = "com/kiv/core/KivCore";
constexpr char area[] = "com/kiv/core/AreaUtils";

bool hasMethod(const char* name, const char* signature)
{
    if (vestra::jni::findStatic(nativeUtils, name, signature))
        return true;
    os::log(os::LogError, "RUPlatform", std::string("Failed to find Java method ") + name);
    return false;
}

}

namespace kivutils {

Platform* Platform::getInstance()
{
    static Platform instance;
    return &instance;
}

void Platform::reportLog(const std::string& text) { callStatic<void>(nativeUtils, "Java_reportLog", text); }

void Platform::vibrate(int first, int second) { callStatic<void>(nativeUtils, "vibrate", first, second); }

bool Platform::saveToSharedPreferences(const std::string& key, const std::string& value)
{
    if (!hasMethod("saveToSharedPreferences", "(Ljava/lang/String;Ljava/lang/String;)V"))
        return false;
    callStatic<void>(nativeUtils, "saveToSharedPreferences", key, value);
    return true;
}

std::string Platform::readFromSharedPreferences(const std::string& key)
{
    if (!hasMethod("readFromSharedPreferences", "(Ljava/lang/String;)Ljava/lang/String;"))
        return {};
    return callStatic<std::string>(nativeUtils, "readFromSharedPreferences", key);
}

double Platform::getSystemUpTime()
{
    return hasMethod("getSystemUpTime", "()D") ? callStatic<double>(nativeUtils, "getSystemUpTime") : 0;
}

int Platform::getServerTime() { return callStatic<int>(nativeUtils, "getServerTime"); }

void Platform::showDbgView() { callStatic<void>(nativeUtils, "Java_showDbgView"); }

}

namespace kivcore {

bool CorePlatform::isNetworkAvailable() { return callStatic<bool>(core, "IsNetworkAvailable"); }

int CorePlatform::getTotalMemory() { return callStatic<int>(core, "getTotalMemory"); }

bool CorePlatform::isChinaArea() { return callStatic<bool>(area, "isChinaArea"); }

}
