/*
 * Covers a scene with a loading view until a set of sheets has arrived. startLoading() drops empty
 * names and then either finishes at once or counts one arrival for each sheet; the last arrival
 * runs onLoadFinish(). That calls the owner's callback first and then removes the view and the
 * view's own textures.
 */
#include "src/marbo_proj/start/loading_tool.h"

#include "platform/base/completion.h"
#include "src/kivutils/script_scene.h"
#include "src/quendo/timeline/animation_manager.h"
#include "src/zaroz/tools/lib_texture.h"

namespace z5 {

namespace {

constexpr const char* loadingViewFile = "Z5P_加载模块_界面_loading.quendo";
constexpr const char* loadingSheet = "Z5P_加载模块_图片资源.plist";
constexpr const char* loadingPicture = "Z5P_加载模块_bg_start.jpg";

}

void z5LoadingTool::startLoading(z5LoadingParams given)
{
    params = std::move(given);
    std::erase(params.preloadRes, "");
    if (params.preloadRes.empty())
        return onLoadFinish();

    createLoadingView();
    // The count is taken after the empty names are gone; one name that never arrived would keep
    // the loading from finishing. The guard ties the callback to this object's lifetime.
    const auto arrived = os::afterAll(static_cast<int>(params.preloadRes.size()), lifetime.guard([this] { onLoadFinish(); }));
    for (const std::string& sheet : params.preloadRes)
        _LibTexture.loadTexture(sheet, true, [arrived](vestra::Texture2D*) { arrived(); });
}

void z5LoadingTool::createLoadingView()
{
    _LibTexture.loadTexture(loadingSheet, true, {});
    _LibTexture.loadTexture(loadingPicture, false, {});
    vestra::Node* view = kivutils::ScriptScene::openOnce(params.scene.get(), loadingViewFile).node();
    if (auto* timelines = view ? dynamic_cast<quendo::KIVAnimationManager*>(view->getUserObject()) : nullptr)
        timelines->runAnimationsForSequenceNamed("动画_loading");
}

void z5LoadingTool::onLoadFinish()
{
    // The callback must be set, as calling an empty std::function throws. The scene is a weak
    // reference and is tested only afterwards, so the callback may even end it.
    params.finished();
    if (params.scene)
        params.scene->removeChildByName(loadingViewFile);
    _LibTexture.removeTexture(loadingSheet, true);
    _LibTexture.removeTexture(loadingPicture, false);
}

}
