/*
 * Turns the way from one keyframe value to the next into an engine action, by looking up the
 * property's name in a table of maker functions. The same table sets a property at once: its
 * action is made with no duration, started on the node, updated to its end and stopped. A property
 * without values in between waits out the duration and then changes in one call. The readers of
 * JSON values further down give the makers their numbers, positions and frames.
 */
#include "platform/engine/builder/property_actions.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/device/audio_engine.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/config.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"

#include <algorithm>

namespace vestra::builder {

namespace {

// For a property that has no values in between.
ActionInterval* atEndOf(const Span& span, std::function<void(Node*)> change)
{
    return Sequence::create(DelayTime::create(span.duration), CallFuncN::create(std::move(change)));
}

void showFrame(Node* node, const Json& value)
{
    SpriteFrame* frame = frameOf(value);
    if (auto* sprite = dynamic_cast<Sprite*>(node))
        sprite->setSpriteFrame(frame ? frame : frameOf(Json::array { "", VestraConfig::getDefaultEmptyPic() }));
}

void playSound(const std::string& file)
{
    if (!VestraConfig::getQSBAudioEnable())
        return;
    int id = AudioEngine::play(VestraConfig::getQsbEfxPrefix() + file);
    // The id is -1 when nothing plays, and the event is sent even so. It is a local variable, so a
    // listener must not keep its address.
    if (VestraConfig::pushNotificationWhenQSBSoundPlayed())
        Director::getInstance()->getEventDispatcher()->dispatchCustomEvent("QSB_PLAY_SOUND", &id);
}

std::map<std::string, ActionMaker>& actionMakers()
{
    // The delayed callbacks capture copies of the value, because a Span holds references that may
    // be gone by the time the delay ends.
    static std::map<std::string, ActionMaker> makers = {
        { "position", [](const Span& span) { return MoveTo::create(span.duration, positionOf(span.to, span.container)); } },
        { "scale", [](const Span& span) { return ScaleTo::create(span.duration, numberOf(span.to[0]), numberOf(span.to[1])); } },
        { "rotation", [](const Span& span) { return RotateTo::create(span.duration, numberOf(span.to)); } },
        { "opacity", [](const Span& span) { return FadeTo::create(span.duration, byteOf(span.to)); } },
        { "color",
            [](const Span& span) {
                return TintTo::create(span.duration, byteOf(span.to[0]), byteOf(span.to[1]), byteOf(span.to[2]));
            } },
        { "visible",
            [](const Span& span) { return atEndOf(span, [on = span.to.bool_value()](Node* node) { node->setVisible(on); }); } },
        { "displayFrame",
            [](const Span& span) { return atEndOf(span, [value = span.to](Node* node) { showFrame(node, value); }); } },
        { "sound", [](const Span& span) { return atEndOf(span, [file = span.to.string_value()](Node*) { playSound(file); }); } },
    };
    return makers;
}

}

// Replaces the maker of a name that is already in the table.
void addPropertyAction(const std::string& name, ActionMaker maker) { actionMakers()[name] = std::move(maker); }

ActionInterval* makePropertyAction(const std::string& name, const Span& span)
{
    const auto found = actionMakers().find(name);
    return found == actionMakers().end() ? nullptr : found->second(span);
}

void applyProperty(Node& node, const std::string& name, const Json& value, const Size& container)
{
    if (ActionInterval* action = makePropertyAction(name, { 0, value, value, container })) {
        action->startWithTarget(&node);
        action->update(1);
        action->stop();
    }
}

ActionInterval* eased(ActionInterval* action, int easing, float rate)
{
    // Under the instant curve a Sequence would be at its end at once, and make its change at the
    // start of the span.
    if (dynamic_cast<Sequence*>(action))
        return action;
    // A rate missing from the file reads as 0 and becomes 0.1 here.
    rate = std::clamp(rate, 0.1F, 10.0F);
    switch (easing) {
    case 0: return QSBEaseInstant::create(action);
    case 2: return EaseIn::create(action, rate);
    case 3: return EaseOut::create(action, rate);
    case 4: return EaseInOut::create(action, rate);
    default: return action;
    }
}

float numberOf(const Json& value)
{
    // Keeps the cast to int in byteOf defined, since 1e6 fits an int.
    constexpr double largest = 1e6;
    return static_cast<float>(std::clamp(value.number_value(), -largest, largest));
}

Vec2 positionOf(const Json& value, const Size& container)
{
    const Vec2 point = pointOf(value);
    // In a container of 480 by 320, [50, 50, 1] gives (240, 160), while [50, 50, 0] stays (50,
    // 50).
    return value[2] == 1 ? Vec2 { point.x * container.width / 100, point.y * container.height / 100 } : point;
}

SpriteFrame* frameOf(const Json& value)
{
    const auto pathOf = [](const Json& file) {
        const std::string& path = file.string_value();
        // "ui/ads/a.png" becomes "a.png". Without a slash, rfind gives npos, and npos + 1 wraps to
        // 0, which keeps the whole name.
        return VestraConfig::getIgnoreQSBPath() ? path.substr(path.rfind('/') + 1) : path;
    };
    SpriteFrameCache* frames = SpriteFrameCache::getInstance();
    if (const std::string sheet = pathOf(value[0]); !sheet.empty() && !frames->isSheetLoaded(sheet))
        frames->addSpriteFramesWithFile(sheet);
    const std::string name = pathOf(value[1]);
    return name.empty() ? nullptr : frames->getFrameOrSingleImage(name);
}

}
