/*
 * Reads the list of pictures into a queue and loads them into the texture cache, each finished
 * load starting the next.
 */
#include "src/marbo_game/hud/picture_prefetch.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/engine_ext/text/localization_mgr_v2.h"
#include "src/kiv_core/json/json_values.h"

namespace z5 {

void PicturePrefetch::start()
{
    constexpr std::string_view placeholder = "{language}";
    // Cuts off the callbacks of an earlier run, so that two chains do not draw on the same queue.
    run.end();
    waiting.clear();
    const json11::Json list = kivcore::readJsonFile("prefetch.json");
    for (const json11::Json& entry : list.array_items()) {
        std::string& file = waiting.emplace_back(entry.string_value());
        // Replaces the first placeholder alone: "win_{language}.png" becomes "win_en.png" for the
        // code "en".
        if (const size_t place = file.find(placeholder); place != std::string::npos)
            file.replace(place, placeholder.size(), LocalizationMgrV2::getInstance()->getCurrentLanguageCode());
    }
    loadNext();
}

// One after the other, so that nothing more is loaded once the level has ended.
void PicturePrefetch::loadNext()
{
    if (waiting.empty())
        return;
    const std::string file = std::move(waiting.front());
    waiting.pop_front();
    // The texture is not looked at, so a picture that failed does not stop the rest.
    vestra::Director::getInstance()->getTextureCache()->addImageAsync(
        file, run.guard([this](vestra::Texture2D*) { loadNext(); }));
}

}
