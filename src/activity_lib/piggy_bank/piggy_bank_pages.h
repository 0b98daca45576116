// The piggy bank's entry on the home page, and the page on which it is bought open.
#pragma once

#include "src/activity_lib/pages/activity_page.h"
#include "src/activity_lib/piggy_bank/piggy_bank_data.h"

namespace actlib {

class PBCtlEntry {
public:
    explicit PBCtlEntry(PBSystemData* data);

    void refresh() const;
    void showCollectAnim(int coins, Done done); // The coins are in the bank already.

    const vestra::RefPtr<vestra::Node> node = vestra::Node::create(); // For the host to place.

private:
    void showDetailPage() const;

    const vestra::RefPtr<PBSystemData> data;
    ScriptScene scene;
    Done collected;
};

class PBCtlDetailPage : public ActivityPage {
public:
    explicit PBCtlDetailPage(PBSystemData* data);
    void showAt(vestra::Node* parent);

private:
    void onCloseClicked();
    void onBuyClicked();

    const vestra::RefPtr<PBSystemData> data;
    vestra::Weak<vestra::Node> buyButton;
};

}
