#include "src/tarvik_sdk/daily_report/ad_figures.h"

#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/services.h"

namespace tarvik {

std::vector<int> adFigures()
{
    constexpr int banner = 0, interstitial = 1, video = 2;
    ValuationService& valuation = *services().valuation;
    std::vector<int> figures;
    const auto addDisplays = [&](std::optional<int> showType, const char* platform) {
        const ValuationService::Displays displays = valuation.getDisplays(showType, platform);
        figures.insert(figures.end(), { displays.count, thousandths(displays.worth) });
    };

    addDisplays({}, "tarvik");
    for (const char* platform : { "admob", "facebook" })
        figures.insert(figures.end(), { valuation.adShow_Max(interstitial, platform), valuation.adShow_Max(video, platform) });
    addDisplays(interstitial, "facebook");
    addDisplays(video, "facebook");
    for (const char* platform : { "admob", "" }) {
        for (const int showType : { banner, interstitial, video })
            addDisplays(showType, platform);
    }
    addDisplays({}, "");
    return figures;
}

}
