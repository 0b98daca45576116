// One stored document for coins, purchases, lives, activities and the project group.
//
// Each module keeps its data in memory and gives the centre its section in prepareData(). The centre stores a section's text
// without looking into it, and keeps the stored text of a section that has no owner.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/kiv_core/json/data_default.h"

#include <array>

namespace z5 {

class DataSection : public vestra::Watchable {
public:
    virtual ~DataSection() = default;
    virtual void initWithData(const std::string& text) = 0; // The text is empty, or a JSON object.
    virtual std::string dumpData() = 0;
};

// Two sections are also read and changed by other modules.
class CoinSection : public DataSection {
public:
    virtual int getCoin() const = 0;
    virtual void addCoin(int delta) = 0;
    virtual void setCoin(int count) = 0;
};

class PurchaseSection : public DataSection {
public:
    virtual float getTotalPay() const = 0;
    virtual void addPay(float dollars, const std::string& productId) = 0;
};

class z5DataCenter : public zaroz::DataDefault {
public:
    static constexpr float nextFrame = 1 / 60.F;

    static z5DataCenter* getInstance();
    z5DataCenter();
    ~z5DataCenter() override;

    void readData(); // Hands every section to its owner.
    void saveDataDelay(float seconds = nextFrame); // A save that is pending already keeps its time.
    void saveDataNoDelay();
    void toBackground() override { saveDataNoDelay(); }

    int getCoin() const { return coinData ? coinData->getCoin() : 0; }
    float getTotalPay() const { return purchaseData ? purchaseData->getTotalPay() : 0; }

    vestra::Watched<CoinSection> coinData;
    vestra::Watched<PurchaseSection> purchaseData;
    vestra::Watched<DataSection> lifeData, activityData, groupData;

private:
    std::array<std::pair<const char*, DataSection*>, 5> sections() const;

    bool isRead = false;
};

void z5DataCenter_saveDataDelay(float); // Saves in the next frame, whatever the argument.

}
