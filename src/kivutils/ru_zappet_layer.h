// A layer that shows a scripted scene. This is an older interface: new screens use ScriptScene.
#pragma once

#include "platform/engine/scene/layer.h"
#include "src/kivutils/script_host.h"

#include <unordered_set>

namespace kivutils {

class RUZappetLayer : public vestra::Layer, public ScriptHost {
public:
    using Sheets = std::unordered_set<std::string>;

    // Never returns null: if the file is missing, the layer is empty.
    static RUZappetLayer* createZappetLayer(const std::string& path, quendo::NodeLoaderLibrary* library = nullptr);
    static RUZappetLayer* creatBatchZappetLayer(const std::string& path, const Sheets& sheets);
    static RUZappetLayer* creatBatchZappetLayer(const std::string& path, const Sheets& sheets, const Sheets& sheets2);

    virtual void registerOnExit(const std::function<void()>& callback) { onExitCallback = callback; }
    virtual void registerOnEnter(const std::function<void()>& callback) { onEnterCallback = callback; }
    void onEnter() override;
    void onExit() override;

private:
    static RUZappetLayer* create(const std::string& path, const SceneOptions& options);

    std::function<void()> onEnterCallback, onExitCallback; // Called after the children have entered or left.
};

}
