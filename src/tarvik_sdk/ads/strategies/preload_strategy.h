// Decides which unit of a pool to load next. A layer is a position in the pool's list; higher layers are dearer.
//
// A round: saveDataBeforeStart, start, reportStart, and then getCurrentAdKey and one result for as long as hasNext holds.
#pragma once

#include "src/tarvik_sdk/ads/partners.h"

namespace ad {

struct PoolDescription {
    AdShowType showType;
    std::string name;
    std::vector<std::string> adKeys;

    int size() const { return static_cast<int>(adKeys.size()); }
};

class PreloadStrategy {
public:
    // By the name in the configuration. An unknown name gives the static strategy.
    static std::shared_ptr<PreloadStrategy> create(const std::string& name, const PoolDescription& pool);
    explicit PreloadStrategy(PoolDescription pool) : pool(std::move(pool)) { }
    virtual ~PreloadStrategy() = default;

    virtual void saveDataBeforeStart() { }
    virtual bool isNeedSubThread() const { return false; } // If so, start() runs on a worker and must call nobody.
    virtual void start(float startPrice) = 0;
    virtual void reportStart() { }

    bool hasNext() const { return layer.has_value(); }
    std::string getCurrentAdKey() const { return layer >= 0 && layer < pool.size() ? pool.adKeys[*layer] : ""; }
    virtual void onAdPreloadSuccess() = 0;
    virtual void onAdPreloadFailed() = 0;
    virtual void makeRequestEndInfo(RequestInfo&) const { }
    virtual void reloadModel() { }

    std::optional<int> getCurrentLayer() const { return layer; }

    const PoolDescription pool;

protected:
    void moveTo(int next, bool goesOn = true) { layer = goesOn ? std::optional(next) : std::nullopt; }
    AdReports::Texts roundProperties(int64_t startTime) const; // What every report of a finished round carries.

    std::optional<int> layer; // The one to request now; none when the round is over.
};

}
