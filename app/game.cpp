#include "app/game.h"

#include "app/board_player.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/scene/layer.h"
#include "platform/engine/scene/scene.h"
#include "src/engine_ext/text/localized_texts.h"
#include "src/kiv_core/storage/big_file.h"
#include "src/kiv_core/storage/data_save.h"
#include "src/quendo/loaders/node_loader_library.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/script/bt_manger.h"
#include "src/quendo/script/zappet_bt_loader.h"
#include "src/quendo/script/zappet_kiv_manager.h"

using namespace vestra;

namespace {

// Nothing that matters lies outside 1080 x 2080 points within the safe area.
void fitDesignToScreen(GLView& view)
{
    constexpr float width = 1080, height = 2080;
    const Size pixels = view.getFrameSize();
    const Vec2 safe = view.getSafeAreaShares();
    if (safe.y * pixels.height / (safe.x * pixels.width) > height / width)
        view.setDesignResolutionSize(width / safe.x, height, ResolutionPolicy::WidthFixed);
    else
        view.setDesignResolutionSize(width, height / safe.y, ResolutionPolicy::HeightFixed);
}

// A single scene, whose notifications go to the log.
Scene* sceneToLookAt()
{
    Scene* stage = Scene::create();
    stage->addChild(LayerGradient::create({ 0x2E, 0x3B, 0x66, 255 }, { 0x1B, 0x22, 0x42, 255 }));
    auto reader = makeRef<quendo::KIVReader>(quendo::NodeLoaderLibrary::getInstance());
    Node* root = reader->readNodeGraphFromFile(gameStart.scene);
    if (!root)
        return stage;
    stage->addChild(root);

    struct Listener : quendo::NotifyDevelopmentDelegate {
        void onNotifyDevelopment(quendo::ZappetKivManager*, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
            std::string parameter, bool, Node* node) override
        {
            log("%s %s%s%s", name.c_str(), parameter.c_str(), node ? " with node " : "", node ? node->getName().c_str() : "");
            waiter->notifyDevelopmentEnd();
        }
    };
    static Listener listener;
    static RefPtr<quendo::ZappetKivManager> scripts; // as long as the process
    scripts = reader->getZappetKivManager();
    if (!scripts)
        return stage;
    scripts->setNotifyDevelopmentDelegate4AllChildren(&listener);
    for (const auto& [name, value] : gameStart.variables)
        scripts->setCoderDataVar(name, value);
    for (const std::string& function : gameStart.functions)
        scripts->runTressilWhitFunName(function);
    return stage;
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
            director->runScene(sceneToLookAt());
        } else {
            board = std::make_unique<BoardPlayer>(gameStart.group.value_or(90), gameStart.level);
            director->runScene(board->getScene());
        }
        return true;
    }

    std::unique_ptr<BoardPlayer> board;
};

}

GameStart gameStart;

void vestraStart()
{
    DataSave::install();
    BigFile::getInstance(); // from here on packed files are read too
    tressil::zappetBtLoader::addMetaToKivLader();
    BTManger::getInstance()->startGame();
    installLocalizedTexts();
    new Game; // lives as long as the process
}
