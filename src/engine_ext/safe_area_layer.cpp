/*
 * Pins each layer to a stored rectangle: the setters that outside code calls ignore their
 * arguments and apply that rectangle again, so only cover can change it. The plain layer takes the
 * rectangle from the view at init. Editor layers register with a shared manager, which keeps the
 * latest rectangle and pushes each new one to them.
 */
#include "src/engine_ext/safe_area_layer.h"

#include "platform/base/singleton.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"

#include <algorithm>

using namespace vestra;

bool KivSafeAreaLayer::init()
{
    const GLView* view = Director::getInstance()->getGLView();
    cover(view ? view->getSafeAreaRect() : Rect({}, Director::getInstance()->getWindowSize()));
    return true;
}

void KivSafeAreaLayer::cover(const Rect& rect)
{
    // Stored first, because the two setters called next ignore what they are given and read this
    // field.
    safeArea = rect;
    setContentSize(rect.size);
    setPosition(rect.origin);
}

void KivSafeAreaLayer::setPosition(const Vec2&) { Layer::setPosition(safeArea.origin); }

void KivSafeAreaLayer::setPosition(float, float) { Layer::setPosition(safeArea.origin); }

void KivSafeAreaLayer::setContentSize(const Size&) { Layer::setContentSize(safeArea.size); }

EditorKivSafeAreaLayer::EditorKivSafeAreaLayer() { EditorKivSafeAreaManager::getInstance()->addKivSafeAreaLayer(this); }

EditorKivSafeAreaLayer::~EditorKivSafeAreaLayer() { EditorKivSafeAreaManager::getInstance()->removeKivSafeAreaLayer(this); }

bool EditorKivSafeAreaLayer::init()
{
    cover(EditorKivSafeAreaManager::getInstance()->getSafeAreaRect());
    return true;
}

EditorKivSafeAreaManager* EditorKivSafeAreaManager::getInstance()
{
    return os::singleton<EditorKivSafeAreaManager>([] { return new EditorKivSafeAreaManager; });
}

void EditorKivSafeAreaManager::updateSafeAreaRect(const Rect& rect)
{
    safeArea = rect;
    for (EditorKivSafeAreaLayer* layer : layers)
        layer->updateSafeArea(rect);
}

void EditorKivSafeAreaManager::addKivSafeAreaLayer(EditorKivSafeAreaLayer* layer)
{
    // Null and repeated layers are left out, so an update reaches each layer once.
    if (layer && std::find(layers.begin(), layers.end(), layer) == layers.end())
        layers.push_back(layer);
}

void EditorKivSafeAreaManager::removeKivSafeAreaLayer(EditorKivSafeAreaLayer* layer) { std::erase(layers, layer); }
