#include "src/tarvik_sdk/value_events/send_platform.h"

#include "platform/base/device.h"
#include "src/tarvik_sdk/value_events/event_data.h"
#include "src/tarvik_sdk/value_events/senders.h"

#include <algorithm>
#include <cmath>
#include <fmt/core.h>

namespace ad::event {

namespace {

template <typename Type> std::optional<Type> readUpdateType(const Parameters& record, const std::map<std::string, Type>& names)
{
    return record.choice("update", names, "【AWE】update设置错误！");
}

Parameters::Need requiredIf(bool isNeeded) { return isNeeded ? Parameters::Required : Parameters::Optional; }

// The step of the average eCPM of the first interstitials, in tenths of a dollar.
std::string _replaceTypeLvAvgEcpm()
{
    constexpr float steps[] = { 0.1, 0.3, 0.6, 0.9, 1.2, 1.8, 2.5, 3.5, 4.5, 5.5, 6.5, 7.5, 8.5, 10, 12, 14, 17, 20 };
    const float* above = std::ranges::upper_bound(steps, data().getPreTwentyInterAvgEcpm());
    return fmt::format("{:02}", above == steps ? 1 : std::lround(above[-1] * 10));
}

}

AWEWorthUpdate::AWEWorthUpdate(const Parameters& record)
    : key(record.integer("key", -1))
    , type(readUpdateType<Type>(
          record, { { "minusInterval", Type::minusInterval }, { "zero", Type::zero }, { "none", Type::none } }))
    , intervalUsd(record.number("value", 0, requiredIf(type == Type::minusInterval)))
{
    _checkKeyisExist(record.named.platformWorthKeys, key);
}

float AWEWorthUpdate::getBeSentWorth(AWEWorthSendType sendType, float factor) const
{
    if (key < 0 || !type)
        return 0;
    WorthCounters& worth = data().worth();
    switch (sendType) {
    case AWEWorthSendType::interval: return intervalUsd;
    case AWEWorthSendType::normal: return worth.getUnsendWorthUSD(key);
    case AWEWorthSendType::x100: return worth.getUnsendWorthUSD(key) * 100;
    case AWEWorthSendType::multiple: return worth.getUnsendWorthUSD(key) * factor;
    case AWEWorthSendType::sumPortion: return worth.getSumOfTheDailyValueComponentsUSD();
    default: return 0;
    }
}

void AWEWorthUpdate::updateData() const
{
    if (type == Type::zero)
        data().worth().updataWorthClear(key);
    else if (type == Type::minusInterval)
        data().worth().updataWorthMinusIntervalUSD(key, intervalUsd);
}

AWETimeUpdate::AWETimeUpdate(const Parameters& record)
    : key(record.integer("key", -1))
    , type(readUpdateType<Type>(record, { { "addInterval", Type::addInterval }, { "totalPlayTime", Type::totalPlayTime } }))
    , intervalMinutes(record.integer("value", 0, requiredIf(type == Type::addInterval)))
{
    _checkKeyisExist(record.named.platformTimeKeys, key);
}

void AWETimeUpdate::updateData() const
{
    if (type == Type::totalPlayTime)
        data().updateTimeStampSec(key, data().common().totalPlaySeconds);
    else if (type == Type::addInterval)
        data().updateTimeStampSec(key, os::toInt(data().getLastTimeStampSec(key) + intervalMinutes * 60.0));
}

AWESendPlatform::AWESendPlatform(const Parameters& record)
{
    if (record.has("worthUpdate"))
        _worthUpdate.emplace(record.inner("worthUpdate"));
    if (record.has("timeUpdate"))
        _timeUpdate.emplace(record.inner("timeUpdate"));
    senders = readSenders(record);
}

void AWESendPlatform::sendMsgToPlatform() const
{
    for (const Sender& send : senders)
        send(*this);
    if (_worthUpdate)
        _worthUpdate->updateData();
    if (_timeUpdate)
        _timeUpdate->updateData();
}

std::optional<float> AWESendPlatform::worthFor(AWEWorthSendType sendType, float configured) const
{
    if (sendType == AWEWorthSendType::fixed)
        return configured;
    if (sendType == AWEWorthSendType::noSend || !_worthUpdate)
        return {};
    return _worthUpdate->getBeSentWorth(sendType, configured);
}

std::string AWESendPlatform::withPlaceholdersFilled(std::string name) const
{
    std::optional<std::string> text;
    for (size_t start = name.find("${"); start != name.npos; start = name.find("${", start)) {
        const size_t end = name.find('}', start);
        if (end == name.npos || end == start + 2) {
            start += 2;
            continue;
        }
        if (!text)
            text = _replaceEventName(name.substr(start + 2, end - start - 2));
        name.replace(start, end + 1 - start, *text);
        start += text->size();
    }
    return name;
}

std::string AWESendPlatform::_replaceEventName(const std::string& placeholder) const
{
    if (placeholder == "LvAvgEcpm")
        return _replaceTypeLvAvgEcpm();
    if (placeholder == "day2WorthLevel")
        return _replaceTypeDayWorthLevel(2);
    return placeholder == "day4WorthLevel" ? _replaceTypeDayWorthLevel(4) : "";
}

std::string AWESendPlatform::_replaceTypeDayWorthLevel(int day) const
{
    if (!_worthUpdate)
        return {};
    const float level = WorthCounters::getV3SendedWorthLevel(_worthUpdate->key);
    std::string text = fmt::format("Day{}_Value{:.{}f}", day, level, level == std::trunc(level) ? 0 : 1);
    std::ranges::replace(text, '.', '_');
    return text;
}

}
