/*
 * Asks for a rating when enough levels have passed since the last request, whose level is kept in
 * the user defaults. That level is stored before the popup opens, so a player who just closes it
 * is left alone for another fifteen levels. Both buttons overwrite it with the largest int, after
 * which no level is due again.
 */
#include "src/marbo_proj/home/rating_popup.h"

#include "platform/engine/file/user_defaults.h"
#include "platform/engine/scene/node.h"
#include "src/tarvik_sdk/bridge/tarvik_platform.h"

#include <limits>

namespace z5 {

namespace {

constexpr const char* lastRatingKey = "UserDefault_RatedStarLastPopLevel";
constexpr int levelsBetweenRatings = 15;
constexpr int neverAgain = std::numeric_limits<int>::max();
constexpr float ratingFadeSeconds = 0.3F;

bool isRatingDue(int level)
{
    const int64_t last = vestra::UserDefaults::getInstance()->getIntegerForKey(lastRatingKey);
    // Without a stored level the first request comes at level 16, and the one after it at 31. The
    // 64-bit difference cannot overflow, even against neverAgain.
    return last == 0 ? level > levelsBetweenRatings : level - last >= levelsBetweenRatings;
}

void storeRatingLevel(int level) { vestra::UserDefaults::getInstance()->setIntegerForKey(lastRatingKey, level); }

void sendFeedback()
{
    TarvikPlatform::sendMail(RatingPopup::supportAddress, "Feedback", "Please tell us what you didn't like:\n");
    storeRatingLevel(neverAgain);
}

void rateInStore()
{
    TarvikPlatform::showEvaluate();
    storeRatingLevel(neverAgain);
}

}

void RatingPopup::showIfDue(vestra::Node* parent, int level, vestra::Once<void()> done)
{
    if (!isRatingDue(level))
        return done();
    storeRatingLevel(level);

    const auto close = lifetime.guard([this, done](float) {
        scene.close();
        done();
    });
    scene = kivutils::ScriptScene::open(parent, "Z5P_评星模块_弹窗_游戏评分.quendo",
        {
            { "反馈按钮点击", [] { sendFeedback(); } },
            { "提交按钮点击", [] { rateInStore(); } },
            { "成功关闭面板", [this, close] { scene.node()->scheduleOnce(close, ratingFadeSeconds, "close"); } },
        });
    // A scene that fails to open must still call back, or the caller would wait forever.
    if (!scene)
        return done();
    scene.set("P-当前平台", "安卓");
    scene.run("初始化面板");
}

}
