// What the player has bought and paid, in US dollars.
#pragma once

#include "src/kiv_core/json/json11_utils.h"
#include "src/marbo_proj/services/data_center.h"
#include "src/marbo_proj/shop/shop_delegate.h"

namespace z5 {

struct PurchaseRecord {
    std::string pid;
    float pay = 0; // The sum of all payments for the product.
    double time = 0; // Of the last payment, in seconds since 1970.
};

class Impl_data_InAppPurchase : public PurchaseSection {
public:
    explicit Impl_data_InAppPurchase(PurchaseLayerControlDelegate* host) : delegate(host) { }

    void initWithData(const std::string& text) override;
    std::string dumpData() override;

    // --- Payments, for any product ------------------------------------------------------------------------------------
    float getTotalPay() const override { return totalPay; }
    void addPay(float dollars, const std::string& productId) override;
    PurchaseRecord getPayInfo(const std::string& productId) const; // Empty for a product that was never paid for.
    std::vector<PurchaseRecord> getAllPayInfo() const;

    // --- Goods that the shop has granted ------------------------------------------------------------------------------
    void setPurchased(const std::string& productId);
    std::set<std::string> getPidsPurchased() const;
    vestra::Signal<> onPurchased;

private:
    void saveData();

    vestra::Watched<PurchaseLayerControlDelegate> delegate;
    double gototime = 0; // Only read and written back.
    float totalPay = 0;
    std::map<std::string, int> goodsPurchasedMp;
    std::map<std::string, std::string> allPurchaseRecord; // Each as "id,dollars,time".
    zaroz::Json11Utils stored; // Keeps the keys that this version does not know.
};

using Inf_data_InAppPurchase = Impl_data_InAppPurchase;

}
