/*
 * Swaps a sprite's picture when its language component reports a change. The current language
 * selects a pair from the table, which names either a frame in a sheet or a picture file. Storing
 * a table does not change the picture by itself.
 */
#include "src/engine_ext/text/sprite_i18n.h"

#include "platform/engine/scene/director.h"
#include "platform/engine/texture/sprite_frame_cache.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/engine_ext/text/label_i18n_component.h"

using namespace vestra;

SpriteI18n* SpriteI18n::create() { return createWith<SpriteI18n>(&SpriteI18n::init); }

bool SpriteI18n::init()
{
    if (!Sprite::init())
        return false;
    auto component = makeRef<LabelI18nComponent>();
    // The callback holds a bare pointer, so it must not be called once the sprite is gone.
    component->_languageChangedCallback = [this] { showFrameOfLanguage(); };
    addComponent(component);
    return true;
}

void SpriteI18n::showFrameOfLanguage()
{
    const Value chosen = LocalizationMgrV2::getInstance()->getLocalizationContent(_spriteFrameI18n);
    const ValueVector& place = chosen.asValueVector();
    // Without a proper pair the present picture stays.
    if (place.size() != 2)
        return;
    const std::string sheet = place[0].asString(), name = place[1].asString();

    if (sheet.empty() || sheet == "Use regular file") {
        // The frame spans the whole texture, from its origin to its full size.
        if (Texture2D* texture = Director::getInstance()->getTextureCache()->addImage(name))
            setSpriteFrame(SpriteFrame::create(texture, { {}, texture->getContentSize() }, 1.0f));
        return;
    }
    auto* cache = SpriteFrameCache::getInstance();
    // The sheet has to be loaded before its frame can be found by name.
    cache->addSpriteFramesWithFile(sheet);
    if (SpriteFrame* frame = cache->getSpriteFrameByName(name))
        setSpriteFrame(frame);
}
