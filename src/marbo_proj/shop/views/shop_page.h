// The shop: a list that begins with three offers and a button for all the others. It is the shop tab's page, or a popup.
#pragma once

#include "src/kivutils/list/ru_table_view.h"
#include "src/kivutils/list/table_data_model.h"
#include "src/kivutils/script_scene.h"
#include "src/marbo_proj/shop/offers.h"
#include "src/marbo_proj/shop/purchase_history.h"

namespace z5 {

// Keeps the handles of what it opens and builds the list from rows with their own heights. The
// host and the history come in by reference and are not owned here.
class IAPCtlShopUI : public vestra::Node {
public:
    IAPCtlShopUI(PurchaseLayerControlDelegate& host, Impl_data_InAppPurchase& history, bool isPopup);
    ~IAPCtlShopUI() override;

    void createUI();
    void updateCoinUI();
    // Rebuilds the list in its short form, so a list that was showing everything folds up again.
    void refreshShopItems() { constructShopItem(false); }
    void quit() { scene.run("退出"); }
    void hide();
    // The scene handle doubles as the open flag, so no separate flag has to be kept in step with
    // it.
    bool isShowing() const { return bool(scene); }

private:
    void createTable();
    void constructShopItem(bool showAll);
    // Without content the row is described by its height alone.
    void addRow(float height, vestra::Node* content = nullptr);
    void addGoods(const GoodsInfo& goods);
    void addMoreButton();
    void slideIn(vestra::Node* content);

    void onBuyFinish();
    void close();

    const vestra::Watched<PurchaseLayerControlDelegate> delegate;
    const vestra::Watched<Impl_data_InAppPurchase> purchaseData;
    const bool isPopup;
    kivutils::ScriptScene scene, moreButton;
    vestra::Weak<vestra::Node> displayArea;
    vestra::Weak<kivutils::RUTableView> tableView;
    kivutils::RUTableDataModel tableModel;
    std::vector<float> rowHeights;
};

}
