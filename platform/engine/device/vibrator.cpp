/*
 * Forwards vibration requests to static methods of a Java helper class over JNI, but only while
 * the switch is on. The switch starts off, and a request made then is dropped, not kept for later.
 */
#include "platform/engine/device/vibrator.h"

#include "platform/engine/java/jni.h"

namespace vestra {

namespace {

constexpr const char* helper = "org/vestra/lib/VestraHelper";

}

Vibrator* Vibrator::getInstance()
{
    static Vibrator instance;
    return &instance;
}

void Vibrator::vibrate(int first, int second)
{
    if (enabled)
        jni::callStatic<void>(helper, "vibrate", first, second);
}

void Vibrator::vibratePredefined(const std::string& pattern)
{
    if (enabled)
        jni::callStatic<void>(helper, "vibratePredfined", pattern);
}

void Vibrator::playVibrationSequence(const std::string& sequence)
{
    if (enabled)
        jni::callStatic<void>(helper, "playVibrationSequence", sequence);
}

}
