// The way to the application layer's Java classes, from any thread.
//
//   int version = jni::callStatic<int>("common/platform", "getAppVersion");
//   jni::callStatic<void>("common/platform", "sendMail", address, subject, body);
//
// A class or method that is missing, or throws, answers nothing, false, 0 or "". Without a Java machine all are missing.
#pragma once

#include "platform/engine/object/data.h"

#include <concepts>
#include <jni.h>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

namespace vestra::jni {

void setMachine(JavaVM* machine); // the host, at start
JavaVM* vm();
JNIEnv* env(); // of the calling thread, which is attached until it ends; null without a machine
std::string packageName(); // never empty

// --- Texts and bytes. Null gives empty ones -----------------------------------------------------------------------
std::string toText(jstring text);
jstring fromText(const std::string& text);
Data toData(jbyteArray array);
std::vector<int> toInts(jintArray array);
std::vector<float> toFloats(jfloatArray array);
bool isByteArray(jobject object);

// --- References ---------------------------------------------------------------------------------------------------
// Released at the end of the scope, on the thread that made it.
template <typename T = jobject> class LocalRef {
public:
    LocalRef(T object = nullptr) : object(object) { }
    LocalRef(LocalRef&& other) noexcept : object(std::exchange(other.object, nullptr)) { }
    LocalRef& operator=(LocalRef other) noexcept
    {
        std::swap(object, other.object);
        return *this;
    }
    ~LocalRef()
    {
        if (object)
            env()->DeleteLocalRef(object);
    }
    T get() const { return object; }
    operator T() const { return object; }

private:
    T object;
};

// Keeps an object for any thread.
class GlobalRef {
public:
    GlobalRef(jobject object = nullptr);
    GlobalRef(GlobalRef&& other) noexcept : object(std::exchange(other.object, nullptr)) { }
    GlobalRef& operator=(GlobalRef other) noexcept
    {
        std::swap(object, other.object);
        return *this;
    }
    ~GlobalRef();
    jobject get() const { return object; }
    explicit operator bool() const { return object; }

private:
    jobject object;
};

// --- Calls --------------------------------------------------------------------------------------------------------
struct Method {
    JNIEnv* env = nullptr;
    LocalRef<jclass> type;
    jmethodID id = nullptr;
    explicit operator bool() const { return id; }
};

Method findStatic(const char* type, const char* name, const char* signature);
Method findMethod(const char* type, const char* name, const char* signature);
bool clearException(JNIEnv* env); // logs it; true when there was one

namespace detail {

template <typename T> constexpr char codeOf()
{
    using Plain = std::remove_cvref_t<T>;
    if constexpr (std::is_void_v<Plain>)
        return 'V';
    else if constexpr (std::same_as<Plain, bool>)
        return 'Z';
    else if constexpr (std::same_as<Plain, float>)
        return 'F';
    else if constexpr (std::same_as<Plain, double>)
        return 'D';
    else if constexpr (std::integral<Plain> && sizeof(Plain) == 8)
        return 'J';
    else if constexpr (std::integral<Plain> && sizeof(Plain) == 4)
        return 'I';
    else if constexpr (std::same_as<Plain, Data>)
        return 'B';
    else if constexpr (std::same_as<Plain, std::vector<std::string>>)
        return 'L';
    else {
        static_assert(std::convertible_to<Plain, std::string>, "no Java type for this argument");
        return 'T';
    }
}

std::string signatureOf(const char* arguments, char result);

// One converted argument. It owns any local reference that was made for it.
struct Argument {
    Argument(bool value) { this->value.z = value; }
    Argument(float value) { this->value.f = value; }
    Argument(double value) { this->value.d = value; }
    template <std::integral Integer> Argument(Integer value)
    {
        if constexpr (sizeof(Integer) == 8)
            this->value.j = value;
        else
            this->value.i = value;
    }
    Argument(const std::string& text);
    Argument(const char* text) : Argument(std::string(text)) { }
    Argument(const Data& data);
    Argument(const std::vector<std::string>& texts);

    jvalue value {};
    LocalRef<> object;
};

jvalue call(const Method& method, jobject object, char result, const jvalue* arguments); // 0 after an exception

template <typename R, typename... Arguments> R callAny(const Method& method, jobject object, const Arguments&... arguments)
{
    if (!method)
        return R();
    const Argument made[] = { Argument(arguments)..., Argument(false) };
    jvalue values[sizeof...(Arguments) + 1];
    for (size_t i = 0; i <= sizeof...(Arguments); ++i)
        values[i] = made[i].value;

    constexpr char code = codeOf<R>();
    [[maybe_unused]] jvalue result = call(method, object, code, values);
    if constexpr (code == 'Z')
        return result.z;
    else if constexpr (code == 'I')
        return result.i;
    else if constexpr (code == 'J')
        return result.j;
    else if constexpr (code == 'F')
        return result.f;
    else if constexpr (code == 'D')
        return result.d;
    else if constexpr (code == 'T')
        return toText(LocalRef<jstring>(static_cast<jstring>(result.l)));
    else if constexpr (code == 'B')
        return toData(LocalRef<jbyteArray>(static_cast<jbyteArray>(result.l)));
}

template <typename R, typename... Arguments> std::string signature()
{
    const char codes[] = { codeOf<Arguments>()..., 0 };
    return signatureOf(codes, codeOf<R>());
}

}

// The signature follows from the types: bool, int, int64_t, float, double, text, Data, std::vector<std::string>.
template <typename R, typename... Arguments> R callStatic(const char* type, const char* name, const Arguments&... arguments)
{
    return detail::callAny<R>(findStatic(type, name, detail::signature<R, Arguments...>().c_str()), nullptr, arguments...);
}

template <typename R, typename... Arguments>
R callMethod(const GlobalRef& object, const char* type, const char* name, const Arguments&... arguments)
{
    if (!object)
        return R();
    return detail::callAny<R>(findMethod(type, name, detail::signature<R, Arguments...>().c_str()), object.get(), arguments...);
}

}
