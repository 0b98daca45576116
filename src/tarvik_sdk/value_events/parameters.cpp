#include "src/tarvik_sdk/value_events/parameters.h"

#include "src/kiv_core/text.h"
#include "src/tarvik_sdk/store/installation_age.h"

#include <regex>

namespace ad::event {

namespace {

const std::map<std::string, TimeType> timeTypeNames {
    { "UTC", TimeType::UTC },
    { "LOCAL", TimeType::LOCAL },
    { "UTC_INSTALL", TimeType::UTC_INSTALL },
};

}

int getUserDays(TimeType type)
{
    switch (type) {
    case TimeType::LOCAL: return tarvik::dayOfUse();
    case TimeType::UTC_INSTALL: return tarvik::utcDaysSinceInstallation();
    default: return tarvik::utcDaysSinceFirstLaunch();
    }
}

float Parameters::number(Text key, float fallback, Need need) const
{
    return isThere(key, need) ? object[key].number_value() : fallback;
}

std::string Parameters::text(Text key, Text fallback, Need need) const
{
    return isThere(key, need) ? object[key].string_value() : fallback;
}

const json11::Json::array& Parameters::list(Text key, Need need) const
{
    isThere(key, need);
    return object[key].array_items();
}

TarvikSDK::OperatorType Parameters::relation() const
{
    using enum TarvikSDK::OperatorType;
    constexpr const char* complaint = "【AWE】无法识别的关系操作符类型！";
    const auto type = choice("relp", TarvikSDK::operatorNames, complaint).value_or(EQ);
    SDK_ASSERT(type <= LE, complaint);
    return type <= LE ? type : EQ;
}

TimeType Parameters::timeType() const
{
    if (object["timeType"].string_value().empty())
        return flag("isUTC", true, Optional) ? TimeType::UTC : TimeType::LOCAL;
    return choice("timeType", timeTypeNames, "【AWE】timeType设置错误！").value_or(TimeType::UTC);
}

bool Parameters::isThere(Text key, Need need) const
{
    SDK_ASSERT(has(key) || need == Optional, "【AWE】 配置文件缺少字段");
    return has(key);
}

std::optional<int> decimalKey(const std::string& name)
{
    std::string_view digits = kivcore::trim(name);
    if (digits.starts_with('-') || digits.starts_with('+'))
        digits.remove_prefix(1);
    if (digits.empty() || !std::isdigit(static_cast<unsigned char>(digits[0])))
        return {};
    return kivcore::leadingInt(name);
}

std::function<bool(const std::string&)> fullMatchOf(const std::string& expression)
{
    try {
        return [pattern = std::regex(expression)](const std::string& text) { return std::regex_match(text, pattern); };
    } catch (const std::regex_error& error) {
        SDK_ASSERT(false, "【AWE】" + expression + ": " + error.what());
        return [](const std::string&) { return false; };
    }
}

}
