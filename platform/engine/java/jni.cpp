/*
 * Connects native code with the Java machine: it converts texts and arrays, looks up methods and
 * calls them. setMachine must come first, because conversions and lookups get their environment
 * from env, which has none to give before that. A Method keeps the environment of the thread that
 * looked it up, so it must be called on that same thread. Exceptions thrown by a called method are
 * logged and cleared, and the caller gets a zero result.
 */
#include "platform/engine/java/jni.h"

#include "platform/base/log.h"
#include "platform/base/unicode.h"

#include <atomic>

namespace vestra::jni {

namespace {

std::atomic<JavaVM*> machine { nullptr };

// Lets the machine forget a thread when it ends.
struct Attachment {
    // Runs at the end of the thread, as the object is thread-local. Threads that Java knew already
    // are not marked and stay attached.
    ~Attachment()
    {
        if (attached)
            vm()->DetachCurrentThread();
    }
    bool attached = false;
};

// Java's texts are UTF-16: characters outside the basic plane take two places.
std::string fromUtf16(std::u16string_view text)
{
    std::u32string codes;
    codes.reserve(text.size());
    for (char16_t unit : text) {
        // The second half of a pair counts only right after a first half; a lone half is kept as a
        // code of its own. 0xd83d and 0xde00 give 0x10000 + 0xf400 + 0x200 = 0x1f600.
        const bool second = unit >= 0xdc00 && unit < 0xe000 && !codes.empty() && codes.back() >= 0xd800 && codes.back() < 0xdc00;
        if (second)
            codes.back() = 0x10000 + ((codes.back() - 0xd800) << 10) + (unit - 0xdc00);
        else
            codes += unit;
    }
    return os::toUtf8(codes);
}

std::u16string toUtf16(const std::string& text)
{
    std::u16string result;
    result.reserve(text.size());
    for (char32_t code : os::toCodePoints(text)) {
        if (code >= 0x10000) {
            // The upper ten bits go into the first place, the lower ten into the second: 0x10437
            // becomes 0xd801 and 0xdc37.
            result += static_cast<char16_t>(0xd800 + ((code - 0x10000) >> 10));
            code = 0xdc00 + ((code - 0x10000) & 0x3ff);
        }
        result += static_cast<char16_t>(code);
    }
    return result;
}

jclass findClass(JNIEnv* env, const char* name)
{
    jclass type = env->FindClass(name);
    env->ExceptionClear(); // missing is no error
    return type;
}

// Stops at the first of environment, class and id that is missing. `findId` decides between static
// and instance methods.
template <typename Find> Method find(const char* type, Find findId)
{
    Method method;
    method.env = env();
    if (!method.env)
        return method;
    method.type = findClass(method.env, type);
    if (method.type)
        method.id = findId(method.env, method.type.get());
    // A failed lookup leaves an exception pending, and most JNI calls are not allowed until it is
    // cleared.
    method.env->ExceptionClear();
    return method;
}

jobjectArray toArray(JNIEnv* env, const std::vector<std::string>& texts)
{
    LocalRef<jclass> type = env->FindClass("java/lang/String");
    jobjectArray array = env->NewObjectArray(static_cast<jsize>(texts.size()), type, nullptr);
    // The reference to each text is temporary, so a long list does not fill up the table of local
    // references.
    for (size_t i = 0; array && i < texts.size(); ++i)
        env->SetObjectArrayElement(array, static_cast<jsize>(i), LocalRef<jstring>(fromText(texts[i])));
    return array;
}

}

void setMachine(JavaVM* newMachine) { machine = newMachine; }

JavaVM* vm() { return machine; }

JNIEnv* env()
{
    if (!vm())
        return nullptr;
    void* known = nullptr;
    // Threads made by Java, or attached before, return here.
    if (vm()->GetEnv(&known, JNI_VERSION_1_6) == JNI_OK)
        return static_cast<JNIEnv*>(known);

    thread_local Attachment attachment;
    // As a daemon, the thread does not keep the machine from shutting down.
    if (vm()->AttachCurrentThreadAsDaemon(&known, nullptr) != JNI_OK)
        return nullptr;
    attachment.attached = true;
    return static_cast<JNIEnv*>(known);
}

std::string packageName()
{
    const auto name = callStatic<std::string>("common/platform", "getPackageName");
    return name.empty() ? "com.example.game" : name;
}

// --- Texts and bytes ----------------------------------------------------------------------------------------------

std::string toText(jstring text)
{
    if (!text)
        return {};
    // The length counts UTF-16 units, not characters. JNI's own UTF-8 functions are no substitute:
    // they use a modified form that writes characters outside the basic plane as two halves.
    std::u16string characters(env()->GetStringLength(text), 0);
    env()->GetStringRegion(text, 0, static_cast<jsize>(characters.size()), reinterpret_cast<jchar*>(characters.data()));
    return fromUtf16(characters);
}

jstring fromText(const std::string& text)
{
    const std::u16string characters = toUtf16(text);
    // The result is a local reference, which the caller has to release.
    return env()->NewString(reinterpret_cast<const jchar*>(characters.data()), static_cast<jsize>(characters.size()));
}

Data toData(jbyteArray array)
{
    if (!array)
        return {};
    // The bytes are copied, so the result does not depend on the Java array afterwards.
    std::vector<uint8_t> bytes(env()->GetArrayLength(array));
    env()->GetByteArrayRegion(array, 0, static_cast<jsize>(bytes.size()), reinterpret_cast<jbyte*>(bytes.data()));
    return Data(std::move(bytes));
}

std::vector<int> toInts(jintArray array)
{
    if (!array)
        return {};
    std::vector<int> numbers(env()->GetArrayLength(array));
    env()->GetIntArrayRegion(array, 0, static_cast<jsize>(numbers.size()), numbers.data());
    return numbers;
}

std::vector<float> toFloats(jfloatArray array)
{
    if (!array)
        return {};
    std::vector<float> numbers(env()->GetArrayLength(array));
    env()->GetFloatArrayRegion(array, 0, static_cast<jsize>(numbers.size()), numbers.data());
    return numbers;
}

bool isByteArray(jobject object)
{
    LocalRef<jclass> type = env()->FindClass("[B");
    // The null test is needed because JNI counts null as an instance of every class.
    return object && env()->IsInstanceOf(object, type);
}

// --- References ---------------------------------------------------------------------------------------------------

GlobalRef::GlobalRef(jobject object) : object(object ? env()->NewGlobalRef(object) : nullptr) { }

GlobalRef::~GlobalRef()
{
    // Asks for the environment anew, since the last owner may be on another thread than the one
    // that made the reference.
    if (object)
        env()->DeleteGlobalRef(object);
}

// --- Calls --------------------------------------------------------------------------------------------------------

Method findStatic(const char* type, const char* name, const char* signature)
{
    return find(type, [&](JNIEnv* env, jclass found) { return env->GetStaticMethodID(found, name, signature); });
}

Method findMethod(const char* type, const char* name, const char* signature)
{
    return find(type, [&](JNIEnv* env, jclass found) { return env->GetMethodID(found, name, signature); });
}

bool clearException(JNIEnv* env)
{
    LocalRef<jthrowable> thrown = env->ExceptionOccurred();
    if (!thrown)
        return false;
    // Must come before toString is called: Java methods may not be called while an exception is
    // pending.
    env->ExceptionClear();
    os::log(os::LogError, "java", callMethod<std::string>(GlobalRef(thrown), "java/lang/Throwable", "toString"));
    return true;
}

namespace detail {

// T, L and B stand for a text, an array of texts and bytes; other codes pass unchanged and must be
// JNI's own letters. Arguments "TI" with result 'V' give "(Ljava/lang/String;I)V".
std::string signatureOf(const char* arguments, char result)
{
    auto append = [](std::string& text, char code) {
        switch (code) {
        case 'T': text += "Ljava/lang/String;"; break;
        case 'L': text += "[Ljava/lang/String;"; break;
        case 'B': text += "[B"; break;
        default: text += code;
        }
    };
    std::string signature = "(";
    for (; *arguments; ++arguments)
        append(signature, *arguments);
    signature += ')';
    append(signature, result);
    return signature;
}

// `object` holds the reference and `value` merely points to it, so the argument must outlive the
// call it is passed to.
Argument::Argument(const std::string& text) : object(fromText(text)) { value.l = object; }

Argument::Argument(const Data& data) : object(env()->NewByteArray(static_cast<jsize>(data.getSize())))
{
    value.l = object;
    // Null when Java has no memory for the array; there is nothing to copy into then.
    if (object)
        env()->SetByteArrayRegion(static_cast<jbyteArray>(object.get()), 0, static_cast<jsize>(data.getSize()),
            reinterpret_cast<const jbyte*>(data.getBytes()));
}

Argument::Argument(const std::vector<std::string>& texts) : object(toArray(env(), texts)) { value.l = object; }

// A null object selects the static call on the class, so the id must come from findStatic in that
// case and from findMethod otherwise. The method must have been found.
jvalue call(const Method& method, jobject object, char result, const jvalue* arguments)
{
    JNIEnv* env = method.env;
    jvalue answer {};
    // Ties the member of the result to the two JNI functions that fill it, for an object and for a
    // class.
    auto run = [&](auto jvalue::*member, auto onObject, auto onClass) {
        answer.*member
            = object ? (env->*onObject)(object, method.id, arguments) : (env->*onClass)(method.type, method.id, arguments);
    };
    switch (result) {
    case 'V':
        object ? env->CallVoidMethodA(object, method.id, arguments)
               : env->CallStaticVoidMethodA(method.type, method.id, arguments);
        break;
    case 'Z': run(&jvalue::z, &JNIEnv::CallBooleanMethodA, &JNIEnv::CallStaticBooleanMethodA); break;
    case 'I': run(&jvalue::i, &JNIEnv::CallIntMethodA, &JNIEnv::CallStaticIntMethodA); break;
    case 'J': run(&jvalue::j, &JNIEnv::CallLongMethodA, &JNIEnv::CallStaticLongMethodA); break;
    case 'F': run(&jvalue::f, &JNIEnv::CallFloatMethodA, &JNIEnv::CallStaticFloatMethodA); break;
    case 'D': run(&jvalue::d, &JNIEnv::CallDoubleMethodA, &JNIEnv::CallStaticDoubleMethodA); break;
    // Texts and arrays come back as a local reference.
    default: run(&jvalue::l, &JNIEnv::CallObjectMethodA, &JNIEnv::CallStaticObjectMethodA);
    }
    // After an exception the answer is undefined, so zero or null takes its place.
    return clearException(env) ? jvalue {} : answer;
}

}

}
