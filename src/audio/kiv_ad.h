// Ads for scenes and scripts that don't know an ad system. As long as none is installed there is never a video.
#pragma once

#include <functional>
#include <memory>
#include <string>

namespace kivprotocol {

class KivAdImpl {
public:
    using Done = std::function<void()>;

    virtual void show(std::string /*placement*/, const Done& /*onDone*/) { }
    virtual bool hasVideo(std::string /*placement*/) { return false; }
    virtual void showVideo(std::string /*placement*/, const Done& /*onReward*/, const Done& /*onNoReward*/) { }
    virtual void cancelShowCallback() { } // The callback of the running ad is no longer wanted.
    virtual ~KivAdImpl() = default;
};

class KivAd {
public:
    using Done = KivAdImpl::Done;

    static KivAd* getInstance();
    void setKivAdImpl(const std::shared_ptr<KivAdImpl>& impl); // null: none

    void show(std::string placement, const Done& onDone);
    bool hasVideo(std::string placement);
    void showVideo(std::string placement, const Done& onReward, const Done& onNoReward);
    void cancelShowCallback();

private:
    std::shared_ptr<KivAdImpl> impl = std::make_shared<KivAdImpl>();
};

}
