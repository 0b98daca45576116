// Shared by the functions that the application layer calls.
#pragma once

#include "platform/engine/action/scheduler.h"
#include "platform/engine/java/jni.h"
#include "src/tarvik_sdk/services.h"

#include <string>

namespace tarvik {

// A Java argument as a value that outlives the call.
inline std::string fromJava(jstring text) { return vestra::jni::toText(text); }
inline bool fromJava(jboolean flag) { return flag != JNI_FALSE; }
inline float fromJava(jfloat number) { return number; }

// Copies the arguments now and calls `receive` with them on the engine thread, in the order of arrival.
template <typename Receive, typename... Arguments> void postNative(Receive receive, Arguments... arguments)
{
    vestra::runOnEngineThread([receive, ... values = fromJava(arguments)] { receive(values...); });
}

// The same for a method of one of the services.
void postToService(auto service, auto method, auto... arguments)
{
    postNative([service, method](const auto&... values) { (*(services().*service).*method)(values...); }, arguments...);
}

}
