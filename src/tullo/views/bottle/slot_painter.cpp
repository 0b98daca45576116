/*
 * Paints, shows and hides slots by name, for skeletons and baked animations behind one interface.
 * A colour id is first turned into a real colour, then passed to the override of the helper in
 * use. Both helpers hold their animation weakly, so a call after it has gone changes nothing.
 */
#include "src/tullo/views/bottle/slot_painter.h"

#include "src/kiv_core/log.h"
#include "src/tullo/assert.h"
#include "src/tullo/config/color_config_loader.h"

namespace tullo {

using kivcore::LogLevel;

void SlotPainter::setColor(const std::string& slot, ColorId color, const std::string& picture)
{
    setColor(slot, ColorConfigLoader::getInstance().getColor(color), picture);
}

// --- Skeletons --------------------------------------------------------------------------------------------------------

void BottleSpineHelper::setColor(const std::string& name, const vestra::Color4F& color, const std::string& picture)
{
    skeleton::Slot* slot = spine ? spine->findSlot(name) : nullptr;
    if (!slot)
        return kivcore::log(LogLevel::Error, logTag, "[{}] slot {} 未找到", name);
    // The setup colour is changed too, because a skeleton reset to its setup pose would otherwise
    // lose the liquid's colour.
    slot->setColor(color);
    slot->setSetupColor(color);
    if (!picture.empty())
        showSlot(name, picture);
}

void BottleSpineHelper::showSlot(const std::string& name, const std::string& picture)
{
    if (skeleton::Slot* slot = spine ? spine->findSlot(name) : nullptr)
        slot->setAttachment(spine->getAttachment(name, picture));
}

void BottleSpineHelper::hideSlot(const std::string& name)
{
    // Takes the attachment away. A later setColor() without a picture does not bring it back.
    if (skeleton::Slot* slot = spine ? spine->findSlot(name) : nullptr)
        slot->setAttachment(nullptr);
}

// --- Baked animations -------------------------------------------------------------------------------------------------

bool BottleBakeHelper::isReady() const
{
    if (!bake)
        kivcore::log(LogLevel::Error, logTag, "[{}] Bake 未初始化");
    return bake.get();
}

void BottleBakeHelper::setColor(const std::string& slot, const vestra::Color4F& color, const std::string& picture)
{
    // Checked before each use, since the node may not be bound yet or may have gone.
    if (!isReady())
        return;
    bake->setBakeColor(slot, color);
    if (!picture.empty())
        showSlot(slot, picture);
}

void BottleBakeHelper::showSlot(const std::string& slot, const std::string& picture)
{
    if (!isReady())
        return;
    KivSkinInfo skin;
    skin.frameName = picture;
    bake->changeSlotTex(slot, skin);
}

}
