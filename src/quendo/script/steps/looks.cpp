// Script steps that change texts, pictures and skeletons, and play sounds.

#include "platform/engine/draw/sprite.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/texture_cache.h"
#include "platform/skeleton/skeleton_node.h"
#include "src/audio/kiv_audio.h"
#include "src/engine_ext/text/any_label.h"
#include "src/quendo/script/kiv_tressil_tree.h"

using vestra::format;
using vestra::Sprite;

namespace kiv {

namespace {

// Does it to every label that the node consists of.
template <typename Act> void changeText(Node* node, const Text& key, ZappetErrorInfo& error, Act act)
{
    // A null node is passed over without touching error, so whatever the search wrote there stays.
    // A node that exists but for which changeAnyLabel returns false is reported as not being a
    // label.
    if (node && !changeAnyLabel(node, act))
        error = { ZappetErrorInfo::NotFound, format("[%s] 名字对应的节点不是字体", key.c_str()) };
}

}

// --- Texts ------------------------------------------------------------------------------------------------------------

void KivTressilTree::setLabelTitle(const Text& blockId, const File& file, const Text& key, const Text& title)
{
    step(blockId, [&](auto& error) {
        // The title goes to the label as it is given, while updateLabelPlaceHolder takes names of
        // variables and looks up their texts.
        changeText(find(file, key, error), key, error, [&](auto& label) { label.setLocalizationString(title); });
    });
}

void KivTressilTree::updateLabelPlaceHolder(const Text& blockId, const File& file, const Text& key, const Text& firstVar,
    const Text& secondVar, const Text& thirdVar, const Text& fourthVar)
{
    step(blockId, [&](auto& error) {
        // The four texts are read once, in order, before the search. The lambda below may run for
        // several labels of one node, and reading inside it would repeat the lookups and their
        // reports for each label.
        const Text values[] { getLocalTreeString(firstVar), getLocalTreeString(secondVar), getLocalTreeString(thirdVar),
            getLocalTreeString(fourthVar) };
        changeText(find(file, key, error), key, error,
            [&](auto& label) { label.updatePlaceHolderContent(values[0], values[1], values[2], values[3]); });
    });
}

// --- Pictures ---------------------------------------------------------------------------------------------------------

void KivTressilTree::setSpriteImage(const Text& blockId, const File& file, const Text& key, const Text& imageVar)
{
    step(blockId, [&](auto& error) {
        const Text image = getLocalTreeString(imageVar);
        Sprite* sprite = find<Sprite>(file, key, error);
        if (!sprite)
            return;
        // The image is loaded before the sprite is touched, so a picture that cannot be loaded
        // leaves the sprite as it was and ends in the report.
        if (vestra::Director::getInstance()->getTextureCache()->addImage(image))
            sprite->setTexture(image);
        else
            error = { ZappetErrorInfo::NotFound, format("[%s] 没有找到这个纹理", image.c_str()) };
    });
}

void KivTressilTree::setSpritePlist(
    const Text& blockId, const File& file, const Text& key, const Text& sheetVar, const Text& frameVar)
{
    step(blockId, [&](auto& error) {
        const Text sheet = getLocalTreeString(sheetVar), frameName = getLocalTreeString(frameVar);
        Sprite* sprite = find<Sprite>(file, key, error);
        if (!sprite)
            return;
        auto* pictures = managerOf(file, error)->getKIVAnimationManager();
        // The frame is sought by its name within the sheet. If there is none, the sprite keeps the
        // frame it has, and the report names the sheet first, then the frame.
        if (vestra::SpriteFrame* frame = pictures->getSpriteFrameByName(frameName, sheet, true))
            sprite->setSpriteFrame(frame);
        else
            error = { ZappetErrorInfo::NotFound, format("[%s] [%s] 没有找到这个纹理", sheet.c_str(), frameName.c_str()) };
    });
}

// --- Skeletons --------------------------------------------------------------------------------------------------------

void KivTressilTree::setSkeletonSkin(const Text& blockId, const File& file, const Text& key, const Text& skin)
{
    stepOnPart<skeleton::SkeletonRenderer>(blockId, file, key, [&](skeleton::SkeletonRenderer* node) {
        node->setSkin(skin);
        // The slots are reset after the skin is set, so that their attachments come from the new
        // skin. In the other order they would be filled from the old one.
        node->setSlotsToSetupPose();
    });
}

void KivTressilTree::setSkeletonFrame(const Text& blockId, const File& file, const Text& key, const Text& animation, bool loop)
{
    // Track 0 is used for every call, so a new animation takes the place of the one playing there.
    // Nothing here waits for the animation to end.
    stepOnPart<skeleton::SkeletonAnimation>(
        blockId, file, key, [&](skeleton::SkeletonAnimation* node) { node->setAnimation(0, animation, loop); });
}

// --- Sounds -----------------------------------------------------------------------------------------------------------

void KivTressilTree::playWiseSound(const Text& blockId, const Text& bankVar, const Text& eventVar)
{
    step(blockId, [&](auto&) {
        // The bank is read in a statement of its own because C++ does not fix the order in which
        // arguments are evaluated. This way a missing bank is noticed before a missing event.
        const Text bank = getLocalTreeString(bankVar);
        kivprotocol::KivAudio::getInstance()->playAudio(bank, getLocalTreeString(eventVar));
    });
}

}
