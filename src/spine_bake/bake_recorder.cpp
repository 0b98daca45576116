/*
 * Plays a skeleton's animation in steps of one frame and writes each resulting pose into a bake
 * model. bakeAnimation() drives the node: an update moves the pose and may raise events, then the
 * bones' places are stored, then Recorder::record() stores the draw order and the triangles of
 * each slot. The events go to the model through a listener, and setBakeFinish() closes the
 * recording.
 */
#include "src/spine_bake/bake_recorder.h"

#include <cmath>

using namespace vestra;

namespace {

// Records the pose that a node shows, frame by frame.
class Recorder {
public:
    Recorder(skeleton::Skeleton& skeleton, KivAnimationBakeModel& model) : skeleton(skeleton), model(model)
    {
        for (const skeleton::AtlasPage& page : skeleton.getData().atlas->getPages()) {
            pages.push_back(makeRef<Texture2D>()); // stands for the page: only its name is kept
            pages.back()->setPath(page.name);
        }
        // Slots are numbered by their place in the skeleton's data, and record() later finds them
        // by the same index.
        for (const skeleton::SlotData& slot : skeleton.getData().slots) {
            const int index = static_cast<int>(slots.size());
            slots.push_back(std::make_shared<KivSlotBakeModel>(slot.name, index));
            model.addSlotByName(slots.back());
        }
    }

    void record()
    {
        std::vector<int> order;
        for (const skeleton::Slot* slot : skeleton.getDrawOrder())
            order.push_back(slot->getIndex());
        // The order is stamped with the number of finished frames, so it comes before
        // drawOneFrame(). The slots' content follows, as it belongs to the frame just opened.
        model.updateDrawOrder(order);
        model.drawOneFrame();
        for (const skeleton::Slot* slot : skeleton.getDrawOrder())
            record(*slot);
    }

private:
    void record(const skeleton::Slot& slot)
    {
        mesh.clear();
        skeleton.addTriangles(slot, { 1, 1, 1, 1 }, mesh);
        KivSlotBakeModel& baked = *slots[slot.getIndex()];
        // Leaves before the attachment is dereferenced, and still tells the slot that this frame
        // shows nothing.
        if (mesh.vertices.empty()) {
            baked.bakeFrameSkip();
            return;
        }
        const skeleton::Attachment& attachment = *slot.getAttachment();
        Texture2D* page = pages[attachment.page];
        // The pointers lead into `mesh`, which is cleared for the next slot, so they hold only
        // during this call.
        baked.bakeFrameInfo(attachment.name, page->getPath(), page, slot.getBlendFunc(),
            { mesh.vertices.data(), mesh.indices.data(), static_cast<uint32_t>(mesh.vertices.size()),
                static_cast<uint32_t>(mesh.indices.size()) });
    }

    skeleton::Skeleton& skeleton;
    KivAnimationBakeModel& model;
    RefVector<Texture2D> pages;
    std::vector<std::shared_ptr<KivSlotBakeModel>> slots;
    skeleton::Mesh mesh;
};

}

std::shared_ptr<KivAnimationBakeModel> bakeAnimation(skeleton::SkeletonAnimation& node, const std::string& fileKey,
    const std::string& name, int frameRate, const std::vector<std::string>& bones)
{
    const skeleton::Animation* animation = node.getData() ? node.getData()->findAnimation(name) : nullptr;
    if (!animation)
        return nullptr;
    auto model = std::make_shared<KivAnimationBakeModel>(fileKey, name);
    model->setCurrentFrameRate(frameRate);
    Recorder recorder(*node.getSkeleton(), *model);
    // Set before the animation starts, so that events at its very beginning are caught. The
    // listener refers to the local `model` and is therefore removed before returning.
    node.setEventListener([&](const std::string& event) { model->addEventData(event); });
    // Clears what an earlier animation left in the pose; it must precede setAnimation(), whose
    // track it would otherwise remove.
    node.clearTracks();
    node.setToSetupPose();
    skeleton::TrackEntry* entry = node.setAnimation(0, name, false);

    // The last frame stands at the animation's end, so it may follow sooner than the others.
    const float length = animation->duration * static_cast<float>(frameRate);
    // The margin keeps rounding from adding a frame. At 30 frames a second, 1.01 s gives a length
    // of 30.3 and a last frame of 31, which stands at 1.01 s.
    const int last = static_cast<int>(std::ceil(length - 0.001f));
    for (int frame = 0; frame <= last; ++frame) {
        const float time = std::min(static_cast<float>(frame) / static_cast<float>(frameRate), animation->duration);
        // Stepping by the difference to the track's own time keeps rounding errors from adding up.
        node.update(time - entry->getTrackTime());
        for (const std::string& name : bones) {
            const skeleton::Bone* bone = node.findBone(name);
            // An unknown bone gets (0, 0), so its list still has one entry per frame.
            const Vec2 place = bone ? Vec2 { bone->getWorldX(), bone->getWorldY() } : Vec2();
            if (frame == 0) {
                model->addboneAttachNames(name);
                model->bakeAModePointBeginPos(name, place);
            }
            model->bakeAModePoint(name, place);
        }
        recorder.record();
    }
    node.setEventListener(nullptr);
    // The last frame's share: 30.3 - 30 = 0.3 in the example above. An animation without length
    // has a single frame, which counts as whole.
    model->setBakeFinish(last > 0 ? length - static_cast<float>(last - 1) : 1);
    return model;
}
