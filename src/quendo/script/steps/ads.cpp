// Script steps that show ads.

#include "src/audio/kiv_ad.h"
#include "src/quendo/script/kiv_tressil_tree.h"

using kivprotocol::KivAd;
using vestra::Weak;

namespace kiv {

namespace {
void giveUpAd() { KivAd::getInstance()->cancelShowCallback(); }
}

void KivTressilTree::showInterstitialAds(const Text& blockId, const Text& placement)
{
    step(blockId, [&](auto&) {
        auto start = [&](const Ended& done) { KivAd::getInstance()->show(placement, [done] { done(tressil::Success); }); };
        begin(waiting(), start, giveUpAd);
    });
}

// The script goes on with or without a reward.
void KivTressilTree::showRewardVideoAds(const Text& blockId, const Text& placement)
{
    step(blockId, [&](auto&) {
        auto start = [&](const Ended& done) {
            auto endWith = [tree = Weak<KivTressilTree>(this), done](bool reward) {
                return [tree, done, reward] {
                    if (tree)
                        tree->rewarded = reward;
                    done(tressil::Success);
                };
            };
            KivAd::getInstance()->showVideo(placement, endWith(true), endWith(false));
        };
        begin(waiting(), start, giveUpAd);
    });
}

// The end of a video is noticed in the next tick, not inside the ad's callback.
Status KivTressilTree::getRewardVideoAdsState(const Text&)
{
    const Status state = getWaitableState();
    hasAsked = false;
    if (state == tressil::Success)
        videoIsSuccess = rewarded;
    return state;
}

bool KivTressilTree::rewardVideoIsLoad(const Text& placement) { return KivAd::getInstance()->hasVideo(placement); }

}
