/*
 * Gives analytics events their names: a fixed table pairs numbers with texts, and one lookup turns
 * a number into its text. KivGoogleAnalytics calls the lookup for events sent by type alone and
 * then filters by the resulting name, so the event configuration sees the text and not the number.
 * Some rows have numbers that the enum in the header does not declare, so callers can reach them
 * by plain number only.
 */
#include "src/tarvik_sdk/analytics/event_types.h"

namespace kivAnalytics {

namespace {

// The filter compares these texts exactly with the keys under "activated" in sdk_event.json. A
// text renamed here but not there stops the events that are sent by type under it. The numbers
// have gaps, such as the one from 12 to 21, so they cannot serve as array indexes.
constexpr std::pair<int, const char*> eventNames[] = {
    { 0, "ANA_kUnknown" },
    { 1, "ANA_kRegistUser" },
    { 2, "ANA_kUpdateCountry" },
    { 3, "ANA_kLevelStart" },
    { 4, "ANA_kLevelEnd" },
    { 5, "ANA_kAdShow" },
    { 6, "ANA_kAdClick" },
    { 7, "ANA_kAdSourceGot" },
    { 8, "ANA_kAdShouldShow" },
    { 9, "ANA_kAppOnResume" },
    { 10, "ANA_kAppOnPause" },
    { 11, "ANA_kGotIP" },
    { 12, "ANA_kUpdateUser" },
    { 21, "ANA_kInternalAdConfig" },
    { 22, "ANA_kInternalAdDownload" },
    { 23, "ANA_kMapIconShow" },
    { 24, "ANA_kLevelOverIconTableShow" },
    { 25, "ANA_kInternalAdInterstitialShow" },
    { 31, "ANA_kCustomEvent" },
    { 32, "ANA_kAdShouldShowNetOk" },
    { 33, "ANA_kUnityEventTest" },
    { 39, "ANA_kGotUserIDFA" },
    { 41, "ANA_kKivGeneralEvent_Purchase" },
    { 42, "ANA_kKivGeneralEvent_LV" },
    { 43, "ANA_kKivGeneralEvent_MV" },
    { 44, "ANA_kKivGeneralEvent_HV" },
    { 45, "ANA_kKivGeneralEvent_LP" },
    { 46, "ANA_kKivGeneralEvent_HP" },
    { 47, "ANA_kKivGeneralEvent_BaseValue" },
    { 48, "ANA_kKivGeneralEvent_5Mins" },
    { 49, "ANA_kKivGeneralEvent_God" },
    { 51, "ANA_kKivGeneralEvent_AdWorth001" },
    { 52, "ANA_kKivGeneralEvent_AdWorth01" },
    { 53, "ANA_kKivGeneralEvent_AdWorth0005_1D" },
    { 79, "ANA_kOnBannerShowOrRefresh" },
    { 80, "ANA_kOnFacebookBannerBid" },
    { 81, "ANA_kKivGeneralEvent_B_LV" },
    { 90, "ANA_kKivGeneralEvent_Login5Day" },
    { 91, "ANA_kKivAdRequestEnd" },
    { 92, "ANA_kGBidKivServerRequest" },
    { 93, "ANA_kGBidKivServerResponse" },
    { 94, "ANA_kAdWorthEvent" },
    { 101, "ANA_GetRvReward" },
    { 102, "ANA_InitPurchase" },
    { 103, "ANA_InAppPurchase" },
    { 104, "ANA_Consume" },
    { 105, "ANA_PaymentAction" },
    { 110, "ANA_kKivGeneralEvent_5Mins_Ad_Shows" },
    { 120, "ANA_kKivGeneralEvent_230227_plan_1" },
    { 121, "ANA_kKivGeneralEvent_230227_plan_2" },
    { 122, "ANA_kKivGeneralEvent_230227_plan_3" },
    { 123, "ANA_kKivGeneralEvent_230227_plan_4" },
    { 124, "ANA_kKivGeneralEvent_AdWorth001_230227" },
    { 125, "ANA_AdWorth001_kLoginDays_230601" },
    { 126, "ANA_AdWorth001_kLoginDays_230601_CMP" },
    { 127, "ANA_AdWorth001_kLoginDays_230706_LV" },
    { 128, "ANA_AdWorth001_kLoginDays_230706_Time" },
    { 129, "ANA_AdWorth001_Weighted_230726_V28" },
    { 130, "ANA_AdWorth001_Weighted_230726_V28_CMP" },
    { 131, "ANA_kKivGeneralEvent_5Mins_CMP" },
    { 132, "ANA_AdWorth001_kLoginDays_230601_Time2" },
    { 133, "ANA_AdWorth001_kLoginDays_230601_Time3" },
    { 134, "ANA_AdWorth001_Weighted_230726_V28_V2" },
    { 135, "ANA_AdWorth001_Weighted_230726_V28_CMP2" },
    { 136, "ANA_AdWorth001_kLoginDays_Time_Expert" },
    { 137, "ANA_AdWorth001_kLoginDays_Time_14Day" },
    { 340, "ANA_AdWorth001_VOv" },
    { 341, "ANA_AdWorth001_VOv_D13" },
    { 342, "ANA_AdWorth001_VOv_D14" },
    { 343, "ANA_kAppStart" },
};

}

// Takes a plain int so that numbers without an enumerator work too: 33 gives
// "ANA_kUnityEventTest", while 140, which has no row, gives an empty text.
std::string eventName(int type)
{
    // The scan does not need sorted rows. If a number stood in two rows, the first would win.
    for (const auto& [number, name] : eventNames) {
        if (number == type)
            return name;
    }
    return {};
}

}
