// Takes every touch that reaches it, wherever it falls, so that nothing below gets any.
#pragma once

#include "platform/engine/scene/layer.h"

class QSBlockTouchLayer : public vestra::Layer {
public:
    static QSBlockTouchLayer* create() { return vestra::createWith<QSBlockTouchLayer>(&QSBlockTouchLayer::init); }
    bool init() override;
    void _registTouch();
};
