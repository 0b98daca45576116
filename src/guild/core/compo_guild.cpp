/*
 * Gives a node one component that holds at most one listener per event name and counts the results
 * each has heard. GetOrCreateFrom() finds the component by its fixed name or attaches a new one.
 * The listeners are registered under the owning node, and funcInfos keeps them with the counts
 * that the queries read.
 */
#include "src/guild/core/compo_guild.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/object/callbacks.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/node.h"

#include <algorithm>

namespace guild {

CompoGuild* CompoGuild::GetOrCreateFrom(vestra::Node* node)
{
    auto* component = node->getComponent<CompoGuild>(Name);
    return component ? component : create(node);
}

CompoGuild* CompoGuild::create(vestra::Node* node)
{
    // init() is overloaded, so the pointer's type is needed to choose the version that takes a
    // node.
    bool (CompoGuild::*const attach)(vestra::Node*) = &CompoGuild::init;
    return vestra::createWith<CompoGuild>(attach, node);
}

bool CompoGuild::init(vestra::Node* node)
{
    setName(Name);
    node->addComponent(this);
    return true;
}

bool CompoGuild::addOneListener(const std::string& name, Listener listener)
{
    const bool existed = funcInfos.contains(name);
    // This drops the old counts too, so a replaced listener starts again from zero.
    removeListener(name);
    const auto hear = [this, name, listener = std::move(listener)](vestra::CustomEvent* event) {
        auto* result = static_cast<NetWorkEndData*>(event->getUserData());
        if (!result)
            return;
        FuncInfo& info = funcInfos[name];
        // Counted before the call, because the listener may remove itself and with it the entry
        // that info refers to.
        ++(result->isSuccess ? info.successCount : info.failCount);
        listener(result);
    };
    auto* added = vestra::CustomEventListener::create(name, vestra::guard(this, hear));
    vestra::Director::getInstance()->getEventDispatcher()->addListener(added, getOwner());
    funcInfos[name].listener = added;
    return existed;
}

void CompoGuild::removeListener(const std::string& name)
{
    // The extracted entry still holds the listener while the dispatcher lets go of it.
    if (const auto entry = funcInfos.extract(name))
        vestra::Director::getInstance()->getEventDispatcher()->removeEventListener(entry.mapped().listener);
}

void CompoGuild::removeAllListener()
{
    while (!funcInfos.empty())
        removeListener(funcInfos.begin()->first);
}

bool CompoGuild::isSuccessMoreThan(const std::vector<std::string>& names, int count) const
{
    // A name without a listener counts as not reached. An empty list gives true.
    return std::ranges::all_of(
        names, [&](const std::string& name) { return funcInfos.contains(name) && funcInfos.at(name).successCount >= count; });
}

bool CompoGuild::isAllSuccessMoreThan(int count) const
{
    return std::ranges::all_of(funcInfos, [&](const auto& entry) { return entry.second.successCount >= count; });
}

void CompoGuild::reset(const std::string& name)
{
    for (auto& [event, info] : funcInfos) {
        if (name.empty() || event == name)
            info.successCount = info.failCount = 0;
    }
}

}
