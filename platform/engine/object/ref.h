// Reference counting, the base of nearly every object.
//
//   RefPtr<T>   owns: one reference
//   Weak<T>     owns nothing, and gives null once the object is gone
//   T::create() gives an object that lives to the end of the frame unless somebody keeps it
#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <map>
#include <utility>
#include <vector>

namespace vestra {

// Tells every Weak whether its object still lives. It outlives the object as long as a Weak refers to it.
struct Lifeline {
    std::atomic<bool> alive { true };
    std::atomic<int> holders { 1 };
    void drop()
    {
        if (--holders == 0)
            delete this;
    }
};

class Ref {
public:
    Ref() = default;
    Ref(const Ref&) { } // the copy is an object of its own, with a count of its own
    Ref& operator=(const Ref&) { return *this; }
    virtual ~Ref();

    void retain();
    void release();
    Ref* autorelease(); // gives one reference to the release pool; engine thread only
    unsigned getReferenceCount() const { return count; }

    Lifeline* lifeline() const; // made on first use

private:
    // Set before destruction, so that destructors may pass the object around in a RefPtr.
    static constexpr unsigned dying = 1u << 30;
    std::atomic<unsigned> count { 1 };
    mutable std::atomic<Lifeline*> line { nullptr };
};

// Releases, at the end of the frame, the objects that were added during the frame.
class ReleasePool {
public:
    static ReleasePool& getInstance();
    void add(Ref* object);
    void clear(); // Objects that destructors add meanwhile wait for the next call.
    size_t size() const { return objects.size(); }

private:
    std::vector<Ref*> objects;
};

template <typename T> class RefPtr {
public:
    RefPtr() = default;
    RefPtr(std::nullptr_t) { }
    RefPtr(T* object) : object(object)
    {
        if (object)
            object->retain();
    }
    RefPtr(const RefPtr& other) : RefPtr(other.object) { }
    RefPtr(RefPtr&& other) noexcept : object(std::exchange(other.object, nullptr)) { }
    template <std::derived_from<T> Other> RefPtr(const RefPtr<Other>& other) : RefPtr(other.get()) { }
    ~RefPtr()
    {
        if (object)
            object->release();
    }
    // The old object is released last, since its destructor may use this pointer again.
    RefPtr& operator=(RefPtr other) noexcept
    {
        std::swap(object, other.object);
        return *this;
    }

    // Takes over the reference that a new object holds.
    static RefPtr adopt(T* object)
    {
        RefPtr result;
        result.object = object;
        return result;
    }

    T* get() const { return object; }
    T* operator->() const { return object; }
    T& operator*() const { return *object; }
    operator T*() const { return object; }

private:
    T* object = nullptr;
};

template <typename T, typename... Arguments> RefPtr<T> makeRef(Arguments&&... arguments)
{
    return RefPtr<T>::adopt(new T(std::forward<Arguments>(arguments)...));
}

template <typename T> class Weak {
public:
    Weak() = default;
    Weak(std::nullptr_t) { }
    Weak(T* object) : object(object), line(object ? object->lifeline() : nullptr)
    {
        if (line)
            ++line->holders;
    }
    Weak(const RefPtr<T>& object) : Weak(object.get()) { }
    Weak(const Weak& other) : object(other.object), line(other.line)
    {
        if (line)
            ++line->holders;
    }
    Weak(Weak&& other) noexcept : object(std::exchange(other.object, nullptr)), line(std::exchange(other.line, nullptr)) { }
    ~Weak()
    {
        if (line)
            line->drop();
    }
    Weak& operator=(Weak other) noexcept
    {
        std::swap(object, other.object);
        std::swap(line, other.line);
        return *this;
    }

    T* get() const { return line && line->alive ? object : nullptr; }
    T* operator->() const { return get(); }
    explicit operator bool() const { return get(); }

private:
    T* object = nullptr;
    Lifeline* line = nullptr;
};

template <typename T> using RefVector = std::vector<RefPtr<T>>;
template <typename Key, typename T> using RefMap = std::map<Key, RefPtr<T>>;

// Lets an object live at least to the end of the frame: `return keepForFrame(makeRef<Thing>(size));`.
template <typename T> T* keepForFrame(T* object)
{
    if (object) {
        object->retain();
        object->autorelease();
    }
    return object;
}
template <typename T> T* keepForFrame(const RefPtr<T>& object) { return keepForFrame(object.get()); }

// The same for an object straight from `new`, whose constructor only its own class can reach.
template <typename T> T* adoptForFrame(T* object)
{
    object->autorelease();
    return object;
}

// The usual way to write `static T* create(...)`: construct, initialise, hand out until the end of the frame.
// The initialising function may be one that the class inherits.
template <typename T, typename Base, typename... Arguments>
T* createWith(bool (Base::*init)(Arguments...), std::type_identity_t<Arguments>... arguments)
{
    auto* object = new T;
    if (!(object->*init)(std::forward<std::type_identity_t<Arguments>>(arguments)...)) {
        object->release();
        return nullptr;
    }
    object->autorelease();
    return object;
}

}
