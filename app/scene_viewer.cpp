#include "app/scene_viewer.h"

#include "platform/base/device.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/layer.h"
#include "platform/engine/text/label.h"
#include "src/quendo/loaders/node_loader_library.h"
#include "src/quendo/reader/kiv_reader.h"
#include "src/quendo/script/zappet_kiv_manager.h"

#include <algorithm>
#include <cmath>

using namespace vestra;

namespace {

constexpr char EXTENSION[] = ".quendo";
constexpr float PART_HEIGHT = 760; // of what is not a whole screen, such as a bottle

struct Listener : quendo::NotifyDevelopmentDelegate {
    void onNotifyDevelopment(quendo::ZappetKivManager*, quendo::NotifyDevelopmentWaiter* waiter, std::string name,
        std::string parameter, bool, Node* node) override
    {
        log("%s %s%s%s", name.c_str(), parameter.c_str(), node ? " with node " : "", node ? node->getName().c_str() : "");
        waiter->notifyDevelopmentEnd();
    }
};

void open(const std::string& file, const GameStart& start, Node* parent)
{
    auto reader = makeRef<quendo::KIVReader>(quendo::NodeLoaderLibrary::getInstance());
    Node* root = reader->readNodeGraphFromFile(file);
    if (!root)
        return;
    parent->addChild(root);

    static Listener listener;
    static RefVector<quendo::ZappetKivManager> running; // as long as the process
    quendo::ZappetKivManager* scripts = reader->getZappetKivManager();
    if (!scripts)
        return;
    running.push_back(scripts);
    scripts->setNotifyDevelopmentDelegate4AllChildren(&listener);
    for (const auto& [name, value] : start.variables)
        scripts->setCoderDataVar(name, value);
    for (const std::string& function : start.functions)
        scripts->runTressilWhitFunName(function);
}

// Whole screens are shown small; parts stand in the middle of their place.
void openSmall(const std::string& file, const GameStart& start, Node* stage, const Rect& place)
{
    const Size screen = stage->getContentSize();
    Node* holder = Node::create();
    holder->setContentSize(screen);
    open(file, start, holder);
    const auto& children = holder->getChildren();
    const bool isPart = !children.empty() && children.front()->getContentSize().width == 0;
    const float scale = isPart ? place.size.height / PART_HEIGHT : place.size.width / screen.width;
    holder->setScale(scale);
    holder->setPosition(place.origin + (isPart ? Vec2 { place.size.width / 2, place.size.height * 0.2F } : Vec2()));
    stage->addChild(holder);

    Label* name = Label::create(file, "Arial", 22);
    name->setPosition(place.origin + Vec2 { place.size.width / 2, 12 });
    name->setScale(std::min(1.F, 0.94F * place.size.width / std::max(1.F, name->getContentSize().width)));
    stage->addChild(name);
}

std::vector<std::string> namesWith(const std::string& text)
{
    std::vector<std::string> names;
    for (const std::string& asset : os::assetNames(""))
        if (asset.ends_with(EXTENSION) && asset.find(text) != std::string::npos)
            names.push_back(asset.substr(0, asset.size() - std::size(EXTENSION) + 1));
    std::ranges::sort(names);
    return names;
}

}

bool hasSceneToLookAt(const std::string& name) { return !namesWith(name).empty(); }

Scene* scenesToLookAt(const GameStart& start)
{
    Scene* stage = Scene::create();
    stage->addChild(LayerGradient::create({ 0x2E, 0x3B, 0x66, 255 }, { 0x1B, 0x22, 0x42, 255 }));
    const std::vector<std::string> names = namesWith(start.scene);
    if (names.size() < 2 || std::ranges::count(names, start.scene)) {
        open(start.scene, start, stage);
        return stage;
    }
    const Size screen = stage->getContentSize();
    const auto columns = static_cast<size_t>(std::ceil(std::sqrt(static_cast<float>(names.size()))));
    const size_t rows = (names.size() + columns - 1) / columns;
    const Size size { screen.width / static_cast<float>(columns), screen.height / static_cast<float>(rows) };
    for (size_t i = 0; i < names.size(); ++i) {
        const Vec2 corner { static_cast<float>(i % columns) * size.width,
            static_cast<float>(rows - 1 - i / columns) * size.height };
        openSmall(names[i], start, stage, { corner, size });
    }
    return stage;
}
