// Idle objects waiting to be used again, one pool a type.
#pragma once

#include "platform/engine/object/ref.h"

#include <memory>
#include <string>
#include <typeinfo>
#include <unordered_map>

namespace zaroz {

// The shared base lets one map own pools of different types, and its virtual destructor lets the
// map delete them.
class ObjectPoolBase {
public:
    virtual ~ObjectPoolBase() = default;
};

template <typename T> class ObjectPool : public ObjectPoolBase {
public:
    vestra::RefPtr<T> acquireObject() // the one given back last, or a new one
    {
        if (idle.empty())
            return vestra::makeRef<T>();
        vestra::RefPtr<T> object = std::move(idle.back());
        idle.pop_back();
        return object;
    }
    // Give an object back once only, for a second entry would hand it to two users. Its state
    // stays as it is.
    void giveBack(T* object) { idle.push_back(object); }

private:
    vestra::RefVector<T> idle;
};

class ObjectPoolManager {
public:
    static ObjectPoolManager* getInstance()
    {
        static ObjectPoolManager manager;
        return &manager;
    }
    template <typename T> ObjectPool<T>* getObjectPool()
    {
        auto& pool = pools[typeid(T).name()];
        if (!pool)
            pool = std::make_unique<ObjectPool<T>>();
        // The cast holds because the key is T's own name, so only an ObjectPool<T> is ever stored
        // under it.
        return static_cast<ObjectPool<T>*>(pool.get());
    }

private:
    std::unordered_map<std::string, std::unique_ptr<ObjectPoolBase>> pools;
};

// T is the pointer's static type: an object passed as its base lands in the base's pool.
template <typename T> void gsCom_release2Cache(T* object)
{
    ObjectPoolManager::getInstance()->getObjectPool<T>()->giveBack(object);
}

}
