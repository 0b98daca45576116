/*
 * Turns the outcome of a call into the event's record and dispatches it. The event's level of
 * detail decides how much of the record is written, each level including those before it.
 */
#include "src/guild/network/net_work_center_delegate.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "src/kiv_core/json/json_values.h"

namespace guild {

namespace {

constexpr std::pair<int, const char*> errorTextMap[] = {
    { 0, "0" },
    { 999, "" },
    { 40011, "用户ID缺失" },
    { 41010, "公会ID不合法" },
    { 41011, "用户ID不合法" },
    { 41012, "用户不在公会中" },
    { 41013, "权限不足" },
    { 41014, "最小等级设置不合法" },
    { 41015, "guild_name不合法" },
    { 41016, "description不合法" },
    { 41020, "请求ID不合法" },
    { 41021, "请求ID不存在" },
    { 41022, "请求ID与公会不匹配" },
    { 41023, "当前的设置职位已满" },
};

std::string errorTextOf(int code)
{
    // An unlisted code still yields a text: 12345 gives the fallback with 12345 appended.
    for (const auto& [known, text] : errorTextMap) {
        if (known == code)
            return text;
    }
    return "未找到错误码:" + std::to_string(code);
}

}

int getErrorCodeByErrorMsg(const std::string& text) { return kivcore::parseJson(text)["code"].int_value(); }

void NetWorkCenterdelegate::report(const ResultEvent& event, const Outcome& outcome)
{
    auto& record = recordOf<NetWorkEndData>(event);
    record.isSuccess = outcome.ok;
    if (event.written >= Written::OkAndCode)
        record.errorCode = outcome.code();
    // The text is looked up from the code stored just above, so this order matters.
    if (event.written >= Written::Full)
        record.errorText = outcome.ok ? "" : errorTextOf(record.errorCode);
    if (event.written >= Written::WithMessage)
        record.serverMessage = outcome.message;
    // Listeners get a pointer to the delegate's own record, which the next report of the same
    // event overwrites.
    vestra::Director::getInstance()->getEventDispatcher()->dispatchCustomEvent(event.name, &record);
}

}
