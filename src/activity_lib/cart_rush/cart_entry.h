// The cart race on the home page, with the player's rank. After a win one token flies in from the side.
#pragma once

#include "src/activity_lib/pages/base_entry.h"

namespace actlib {

class ShoppingCartCtlEntry : public ALBaseEntry {
public:
    void showCollectAnim(int count, bool isDouble, Done done) override;

private:
    ScriptTable answers() override;
    void setZappetVars() override;

    vestra::Weak<vestra::Node> middle, left, right;
};

}
