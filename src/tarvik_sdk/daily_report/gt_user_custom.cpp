// The daily user report's custom numbers and its debug text.
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/daily_report/gt_user.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/store/tarvik_file.h"

namespace gtuser2 {

namespace {

constexpr char wrongSlot[] = "CustomInt位置不合法";
constexpr int useCountSlot = 22;

// Guards each direct access to the customInt array, so lastCustomInt must remain a valid index of
// it.
bool isSlot(int index) { return index >= 1 && index <= GTDataUser::lastCustomInt; }
bool isFreeSlot(int index) { return isSlot(index) && index >= 3; } // The report sends the ads' worth as the first two.
bool isSdkSlot(int index) { return index >= 20 && index <= 40; }

// Only reports a wrong slot; it returns nothing that the callers could act on. The range is tested
// again in setSlot(), which ignores slots below 3 or above the last.
void checkGameSlot(int index)
{
    SDK_ASSERT(isFreeSlot(index), wrongSlot);
    SDK_ASSERT(!isSdkSlot(index), "不要使用SDK内部CustomInt位置");
}

std::string withoutQuotes(std::string text)
{
    // Removes the quotes before the assertion, so the returned text is free of them whatever the
    // assertion does.
    const size_t removed = std::erase(text, '\'');
    SDK_ASSERT(removed == 0, "不可以包含特殊字符【'】");
    return text;
}

// Ends at exactly 24 hours: 86,399 seconds after the installation still counts, 86,400 does not.
bool isWithinADayOfInstalling() { return (getTime() - TarvikFile::getInstance()->getFirstInstallTime()) / 3600 < 24; }

}

void GTUser::customInt(int index, int value)
{
    SDK_ASSERT(isSlot(index), "index的范围为【】");
    // Slots 1 and 2 can be stored here, but the report fills "ci1" and "ci2" with other values. A
    // wrong slot changes nothing, yet a report is still attempted.
    changeToday(Then::Send, [&](GTDataDay&) {
        if (isSlot(index))
            userData.customInt[index] = value;
    });
}

void GTUser::setCustomInt(int index, int value)
{
    checkGameSlot(index);
    setSlot(index, value, Then::Send);
}

void GTUser::setInternalCustomInt(int index, int value)
{
    SDK_ASSERT(isSdkSlot(index), wrongSlot);
    setSlot(index, value, Then::Send);
}

void GTUser::setCustomIntAndNoAtOnceSendToServer(int index, int value)
{
    checkGameSlot(index);
    setSlot(index, value, Then::Keep);
}

int GTUser::getCustomInt(int index) const
{
    if (index == 0)
        return userData.totalAdShow;
    return isSlot(index) ? userData.customInt[index] : 0;
}

// Reads and writes the whole value: a slot holding 4 and an amount of 2 gives 6.
void GTUser::addToSlot(int index, int amount) { setSlot(index, getCustomInt(index) + amount, Then::Send); }

void GTUser::setSlot(int index, int value, Then then)
{
    if (isFreeSlot(index))
        changeToday(then, [&](GTDataDay&) { userData.customInt[index] = value; });
}

// All such changes of one frame share one report.
void GTUser::setSlotAndSendSoon(int index, int value)
{
    // Stored first, because the report reads the slots when the timer fires; a change made while
    // the timer is pending goes out with it.
    setSlot(index, value, Then::Keep);
    if (_loadCurrentDayIndex() && !sendingSoon.isPending())
        sendingSoon.after(0.016F, [this] { _sendDataToServer(); });
}

void GTUser::_testSendCustomIntForGameCount()
{
    if (!TarvikAppConfig::getInstance()->isTestOpen("log_custom_for_gt_use_count", true) || !isWithinADayOfInstalling())
        return;
    // Each tick sends through setInternalCustomInt(), which also credits play time and saves. The
    // timer stops itself at the first tick after the installation's first day.
    useCountReport.every(60, [this] {
        if (isWithinADayOfInstalling())
            setInternalCustomInt(useCountSlot, userData.totalUseCount);
        else
            useCountReport.cancel();
    });
}

int GTUser::getCustomIntDic(int key, int fallback)
{
    // Tests for the key first, because operator[] would insert a missing one with 0.
    return _loadCurrentDayIndex() && userData.customInts.contains(key) ? userData.customInts[key] : fallback;
}

void GTUser::updateCustomIntDic(int key, int value, bool sendNow)
{
    changeToday(sendNow ? Then::Send : Then::Keep, [&](GTDataDay&) { userData.customInts[key] = value; });
}

void GTUser::updateCustomIntDic(const Counts& values)
{
    Counts filled = values;
    // A key therefore cannot be set back to 0 here; the overload for a single key can do that. If
    // only zeros were given, nothing is sent.
    std::erase_if(filled, [](const auto& entry) { return entry.second == 0; });
    if (filled.empty())
        return;
    changeToday(Then::Send, [&](GTDataDay&) {
        for (const auto& [key, value] : filled)
            userData.customInts[key] = value;
    });
}

void GTUser::dbgInfo(Text text)
{
    if (!_loadCurrentDayIndex())
        return;
    // Replaces the earlier text, while appendDbgInfo() adds to it without a separator.
    userData.dbg = withoutQuotes(text);
    _sendDataToServer();
}

void GTUser::appendDbgInfo(Text text)
{
    userData.dbg += withoutQuotes(text);
    _sendDataToServer();
}

}
