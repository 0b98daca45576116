// One colour bag: takes finished bottles, leaves, and comes back.
#pragma once

#include "src/tullo/model/package_bag_model.h"
#include "src/tullo/play/board_item_controller.h"

namespace tullo {

class PackageBagController : public vestra::Ref {
public:
    explicit PackageBagController(PackageBagModel* model) : model(model) { }

    void initView(IGameView* gameView);
    PackageBagModel* getModel() const { return model; }
    IPackageBagView* getView() const { return view.get(); }

    // `finished` comes when bottle and bag have both left.
    void package(BoardItemController* bottle, Done finished);
    void playOutAnim(Done done);
    void playInAnim(Done done);

    void setColor(ColorId color);
    bool isLockedAD() const { return model->getType() == PackageBagType::BAG_AD && view; }
    void setButtonClickCallback(Done clicked); // this and unlock() are for a bag that a video unlocks
    void unlock(Done done);

    // The guide can hold the bag back when the bottle is inside.
    void setPauseEnable(bool value) { pauseEnabled = value; }
    void setPauseCallback(Done callback) { pauseCallback = std::move(callback); }
    void resumeAnim();

    // What the bag has packed since the last report, with the colour of each.
    struct Packaged {
        ColorId color;
        vestra::RefPtr<BoardItemController> bottle;
    };
    const std::vector<Packaged>& getBoardItemControllersPackaged() const { return packaged; }
    void clear() { packaged.clear(); }

private:
    const vestra::RefPtr<PackageBagModel> model;
    vestra::Weak<IPackageBagView> view;
    vestra::Weak<IGameView> gameView;
    bool pauseEnabled = false;
    Done pauseCallback;
    Done resumeAction;
    std::vector<Packaged> packaged;
};

}
