/*
 * Collects the ids that the flags ask for into one text and hangs it on the view as a child label.
 */
#include "src/tullo/views/debug_label.h"

#include "platform/engine/text/label.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/model/board_item_model.h"

namespace tullo {

void addDebugLabel(vestra::Node* view, const BaseModel& model)
{
    const int flags = GameConfigLoader::getInstance().debugLabels;
    const auto* bottle = dynamic_cast<const BoardItemModel*>(&model);
    std::string text;
    // Bottles and other models have separate flags for the id. A bottle with id 7 in group 2 and
    // both flags set gets "7,2".
    if (flags & (bottle ? GameConfigLoader::bottleId : GameConfigLoader::otherId))
        text = std::to_string(model.getId());
    if (bottle && flags & GameConfigLoader::groupId)
        text += (text.empty() ? "" : ",") + std::to_string(bottle->getGroupId());
    if (text.empty())
        return;
    const vestra::Size size = model.getSize();
    vestra::Label* label = vestra::Label::create(text, "Arial", 28);
    // Below a bottle, but to the right of anything else.
    label->setPosition(bottle ? vestra::Vec2(size.width / 2, -30) : vestra::Vec2(size.width + 100, size.height / 2));
    view->addChild(label, 1);
}

}
