// The daily lucky wheel. A visit begins with the wheel's popup, and ends when that is closed or its prize has been taken.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/activity_lib/framework/activity_utils.h"
#include "src/activity_lib/framework/rewards.h"
#include "src/activity_lib/roulette/roulette_module.h"

class RouletteDelegate {
public:
    using Done = actlib::Done;

    virtual bool getUseAd2StartRoulette() = 0; // Whether the next spin costs a video.
    virtual bool hasVideo() = 0;
    virtual void showVideo(Done onRewarded, Done onNotRewarded) = 0;
    virtual void onAdOpportunity() = 0; // The wheel has been opened.

    // These three pay before they return. `from` is in the world.
    virtual void showCollectPropAni(int count, const std::string& prop, vestra::Vec2 from, Done done) = 0;
    virtual void showCollectCoinAni(int count, vestra::Vec2 from, Done done) = 0;
    virtual void addActCollectionCount(RouletteCollectionActType kind, int count) = 0;

    virtual std::vector<RouletteCollectionActType> getCollectionActStatus() = 0; // The screens show the first of them.
    virtual void removeEntry() = 0;

protected:
    ~RouletteDelegate() = default;
};

class RouletteSystem : public vestra::Ref {
public:
    RouletteSystem(RouletteConf conf, RouletteDelegate& delegate) : module(std::move(conf)), delegate(delegate) { }
    void setNodes(vestra::Node* parentOfPopups) { popupParent = parentOfPopups; }

    bool isReadyToPlay() { return module.isReady(); }
    vestra::Node* createEntry(); // The caller places it.
    void showPopupView(actlib::Done done); // `done` ends the visit; at once without an entry, or during another visit.
    bool isShowing() const { return shownPopup.get(); }

    // --- For the screens ------------------------------------------------------------------------------------------------
    int startSpin(); // Gives its slot. It counts at once, and the next launch pays its prize if the game is killed meanwhile.
    void finishSpin(); // Shows the prize.
    void payPrize(vestra::Vec2 from, const actlib::Done& landed);
    void closeCallback();

    RouletteModule module;
    RouletteDelegate& delegate;
    std::vector<RouletteCollectionActType> partners; // Of the present visit.

private:
    actlib::PicturedRewards prizes() const;
    void show(vestra::Node* popup);

    vestra::Weak<vestra::Node> popupParent, shownPopup, entry;
    actlib::Done visitEnded;
};

struct RoulettePartner {
    static const RoulettePartner& of(RouletteCollectionActType kind);

    const char* displayName; // By which the scenes choose its picture.
    const char* prop;
};
