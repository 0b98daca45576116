/*
 * Prepares storage, scripts and texts, and then creates the application, whose onLaunch opens the
 * view and runs the first scene. gameStart decides between a single scene and the board, so it
 * must be filled in before onLaunch reads it.
 */
#include "app/game.h"

#include "app/board_player.h"
#include "app/scene_viewer.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/scene/scene.h"
#include "src/engine_ext/text/localized_texts.h"
#include "src/kiv_core/storage/data_save.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/zappet_bt_loader.h"

using namespace vestra;

namespace {

// Nothing that matters lies outside 1080 x 2080 points within the safe area.
void fitDesignToScreen(GLView& view)
{
    constexpr float width = 1080, height = 2080;
    const Size pixels = view.getFrameSize();
    const Vec2 safe = view.getSafeAreaShares();
    // A safe area taller than 2080 / 1080, about 1.93, is bound by its width. On 1080 x 2400
    // pixels with shares of 1 and 0.9 the ratio is 2160 / 1080 = 2, so the width is fixed.
    // Dividing by the share gives the safe part, not the whole screen, the full 1080 points.
    if (safe.y * pixels.height / (safe.x * pixels.width) > height / width)
        view.setDesignResolutionSize(width / safe.x, height, ResolutionPolicy::WidthFixed);
    else
        view.setDesignResolutionSize(width, height / safe.y, ResolutionPolicy::HeightFixed);
}

class Game : public Application {
    void onGLContext() override { GLView::setContextAttributes({}); }

    bool onLaunch() override
    {
        Director* director = Director::getInstance();
        GLView* view = GLView::create("Bottles");
        if (!view)
            return false;
        director->setGLView(view);
        fitDesignToScreen(*view);
        if (!gameStart.scene.empty()) {
            director->runScene(scenesToLookAt(gameStart));
        } else {
            // The board takes its size from its scene on construction, so the view and its design
            // size are set before.
            board = std::make_unique<BoardPlayer>(gameStart.group.value_or(90), gameStart.level);
            director->runScene(board->getScene());
        }
        return true;
    }

    // Held as a member because the scene's callbacks point to it.
    std::unique_ptr<BoardPlayer> board;
};

}

GameStart gameStart;

void vestraStart()
{
    DataSave::install(); // from here on packed files are read too
    tressil::zappetBtLoader::addMetaToKivLader();
    BTManger::getInstance()->startGame();
    installLocalizedTexts();
    new Game; // lives as long as the process
}
