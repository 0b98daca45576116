#include "app/game.h"

#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/ease_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/draw/texture_cache.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/scene/layer.h"
#include "platform/engine/scene/scene.h"
#include "platform/engine/text/label.h"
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

Scene* firstScene()
{
    if (!gameStart.scene.empty())
        return sceneToLookAt();

    Scene* scene = Scene::create();
    const Size size = scene->getContentSize();
    scene->addChild(LayerGradient::create({ 0x2E, 0x3B, 0x66, 255 }, { 0x1B, 0x22, 0x42, 255 }));
    Sprite* heart = Sprite::create("heart_large.png");
    if (!heart)
        return scene;
    heart->setPosition(size.width / 2, size.height / 2);
    auto beat = [](float scale) { return EaseSineInOut::create(ScaleTo::create(0.6f, scale)); };
    heart->runAction(Sequence::create(beat(1.1f), beat(1), beat(1.1f), beat(1)));
    scene->addChild(heart);
    return scene;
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
        director->runScene(firstScene());
        return true;
    }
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
