#include "src/tarvik_sdk/store/stored_counter.h"

#include "platform/base/device.h"
#include "platform/engine/file/user_defaults.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

namespace tarvik {

StoredCounter::StoredCounter(std::string key, int missing, Store store) : key(std::move(key)), missing(missing), store(store) { }

int StoredCounter::get()
{
    if (cache == unread) {
        cache = store == Store::Platform ? TarvikPlatform::getIntForKey(key, missing)
                                         : vestra::UserDefaults::getInstance()->getIntegerForKey(key, missing);
    }
    return cache;
}

void StoredCounter::set(int value)
{
    cache = value;
    if (store == Store::Platform)
        TarvikPlatform::setIntForKey(key, value);
    else
        vestra::UserDefaults::getInstance()->setIntegerForKey(key, value);
}

void StoredCounter::add(int amount) { set(os::toInt(static_cast<double>(get()) + amount)); }

void StoredCounter::raise(int value)
{
    if (value > get())
        set(value);
}

}
