// Layers that always cover the safe area: what no notch, rounded corner or system bar hides.
#pragma once

#include "platform/engine/scene/layer.h"

#include <vector>

// Takes the device's safe area once; moving and resizing it does nothing.
class KivSafeAreaLayer : public vestra::Layer {
public:
    static KivSafeAreaLayer* create() { return vestra::createWith<KivSafeAreaLayer>(&KivSafeAreaLayer::init); }
    bool init() override;

    void setPosition(const vestra::Vec2& position) override;
    void setPosition(float x, float y) override;
    void setContentSize(const vestra::Size& size) override;

protected:
    void cover(const vestra::Rect& rect);

private:
    vestra::Rect safeArea;
};

// The same for an editor's preview, which says where the safe area is.
class EditorKivSafeAreaLayer : public KivSafeAreaLayer {
public:
    static EditorKivSafeAreaLayer* create() { return vestra::createWith<EditorKivSafeAreaLayer>(&EditorKivSafeAreaLayer::init); }
    EditorKivSafeAreaLayer();
    ~EditorKivSafeAreaLayer() override;
    bool init() override;
    void updateSafeArea(const vestra::Rect& rect) { cover(rect); }
};

class EditorKivSafeAreaManager {
public:
    static EditorKivSafeAreaManager* getInstance();

    const vestra::Rect& getSafeAreaRect() const { return safeArea; }
    void updateSafeAreaRect(const vestra::Rect& rect); // all layers follow
    void addKivSafeAreaLayer(EditorKivSafeAreaLayer* layer);
    void removeKivSafeAreaLayer(EditorKivSafeAreaLayer* layer);

private:
    vestra::Rect safeArea;
    std::vector<EditorKivSafeAreaLayer*> layers; // Each layer removes itself when it is destroyed.
};
