/*
 * Drives one bag through its cycle: a bottle flies in, the bag leaves, and later it returns,
 * perhaps in a new colour. The model's visible flag changes before the matching animation starts.
 * The bag can also be held back with the bottle inside until resumeAnim() is called.
 */
#include "src/tullo/play/bags/package_bag_controller.h"

#include "platform/base/completion.h"
#include "src/kivutils/node_parent.h"

namespace tullo {

void PackageBagController::initView(IGameView* game)
{
    gameView = game;
    view = game->createPackageBagView(this);
}

void PackageBagController::package(BoardItemController* bottle, Done finished)
{
    // The colour is noted now, while the bottle still has its units;
    // BoardItemController::onFinished() clears the model in the bag mode.
    packaged.push_back({ bottle->getModel()->getTopItemColor(), bottle });
    const Done join = os::afterAll(3, std::move(finished)); // the bag has opened, the bottle is gone, the bag is gone
    IBoardItemView* bottleView = bottle->getView();
    if (!view || !bottleView) {
        // No animation will run to report the three parts, so all three are reported here.
        for (int i = 0; i < 3; ++i)
            join();
        return;
    }

    // The callbacks hold this reference, so the bag outlives its running animations.
    const vestra::RefPtr<PackageBagController> self(this);
    auto isAbove = [self, bottleView = vestra::Weak<IBoardItemView>(bottleView)] {
        if (self->view)
            kivutils::changeNodeParent(bottleView.get(), self->view->getBottleNode());
    };
    auto isInside = [self, join] {
        if (!self->pauseEnabled)
            return self->playOutAnim(join);
        self->resumeAction = join;
        if (self->pauseCallback)
            self->pauseCallback();
    };
    kivutils::changeNodeParent(bottleView, gameView->getItemAnimationNode());
    bottleView->playPackageAnim(view->getUpNodeWorldPos(), view->getEndNodeWorldPos(), isAbove, isInside, join);
    if (view)
        view->playOpenAnim(join);
}

void PackageBagController::playOutAnim(Done done)
{
    model->setVisible(false);
    if (view)
        view->playOutAnim(std::move(done));
    else if (done)
        done();
}

void PackageBagController::playInAnim(Done done)
{
    model->setVisible(true);
    if (view)
        view->playInAnim(std::move(done));
    else if (done)
        done();
}

void PackageBagController::resumeAnim()
{
    // The action is emptied before the bag leaves, so a second resume does nothing.
    if (resumeAction)
        playOutAnim(std::exchange(resumeAction, nullptr));
}

void PackageBagController::setColor(ColorId color)
{
    model->setColor(color);
    if (view)
        view->displayColor();
}

void PackageBagController::setButtonClickCallback(Done clicked)
{
    if (isLockedAD())
        view->setButtonClickCallback(std::move(clicked));
}

void PackageBagController::unlock(Done done)
{
    if (!isLockedAD())
        return;
    view->playCoverOutAnim([self = vestra::RefPtr<PackageBagController>(this), done = std::move(done)] {
        // Until the cover is gone the type stays BAG_AD, and isLockedAD() remains true.
        self->model->setType(PackageBagType::BAG_NORMAL);
        self->model->setLocked(false);
        done();
    });
}

}
