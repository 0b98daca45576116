#include "platform/engine/object/ref.h"

namespace vestra {

Ref::~Ref()
{
    if (Lifeline* own = line) {
        own->alive = false;
        own->drop();
    }
}

void Ref::retain() { ++count; }

void Ref::release()
{
    if (--count > 0)
        return;
    if (Lifeline* own = line)
        own->alive = false; // nobody reaches the object any more while it is destroyed
    count = dying;
    delete this;
}

Ref* Ref::autorelease()
{
    ReleasePool::getInstance().add(this);
    return this;
}

Lifeline* Ref::lifeline() const
{
    if (Lifeline* own = line)
        return own;
    auto* made = new Lifeline;
    made->alive = count < dying;
    Lifeline* other = nullptr;
    if (line.compare_exchange_strong(other, made))
        return made;
    delete made; // another thread was first
    return other;
}

ReleasePool& ReleasePool::getInstance()
{
    static auto* pool = new ReleasePool; // in use while static objects come and go
    return *pool;
}

void ReleasePool::add(Ref* object) { objects.push_back(object); }

void ReleasePool::clear()
{
    for (Ref* object : std::exchange(objects, {}))
        object->release();
}

}
