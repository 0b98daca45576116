/*
 * Shows a bottle's units through the height and width of skeleton bones. planStages says which
 * stages a change passes; moveBones carries the bones to their rows and reports once they have
 * arrived. A filling crosses several stages in one animation, while draining plays one stage at a
 * time and calls itself for the next. Both plan from currentStage and move it on, so it has to
 * match what the bones show. initUI must run first, because it loads the config and creates the
 * skeleton that the animations use.
 */
#include "src/tullo/views/special/heart_view.h"

#include "platform/base/completion.h"
#include "src/audio/kiv_wise.h"
#include "src/tullo/config/color_config_loader.h"
#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/views/game_view.h"

#include <limits>

namespace tullo {
namespace {

constexpr Frames framesOfOnePart { 0, 16 }, framesOfDraining { 0, 10 };
const HeartBoneNames bonesOfOnePart { "瓶子_水位_程序控制", "瓶子_水面_程序控制" };

// The slots that show liquid, of all shapes. Each skeleton has only some of them.
constexpr const char* liquidSlots[] = { "水_层级1_调色", "水面_调色", "倒出_调色", "水花_1_调色", "水花_2_调色", "水波10_调色",
    "水波9_调色", "水波8_调色", "水波7_调色", "水波6_调色", "水波5_调色", "水波4_调色", "水波3_调色", "水波2_调色", "水波_调色",
    "水花_2_调色2", "水花_1_调色2", "倒出_调色2", "水面_调色2", "水_层级1_调色2", "葫芦_水流2_调色", "葫芦_水流1_调色",
    "水面_调色3", "倒出_调色3", "水_层级1_调色3", "水花_2_调色3", "水花_1_调色3" };
constexpr const char* surfaceSlots[] = { "水面渐变_调色", "水面渐变_调色2", "水面渐变_调色3" };

void postSound()
{
    const UiVersion::Sounds sounds = GameConfigLoader::getInstance().ui().sounds;
    if (sounds == UiVersion::Sounds::thirdWater)
        KivWise::getInstance()->postEventByBnk("water_ingam2_grp3.bnk", "six_au_gameplay_liquid_pourunit_1_3");
    else
        KivWise::getInstance()->postEvent(sounds == UiVersion::Sounds::sand ? "Sand_pour_1_3" : "Bottle_waterpour_1_3", true);
}

}

void HeartView::initUI()
{
    setLocalZOrder(std::numeric_limits<int>::max());
    if (skeleton)
        return;
    config.load(getModel()->getComplicatedType());
    const std::string& name = config.getSkeletonName();
    skeleton = spine4::SkeletonAnimation::createWithBinaryFile(name + ".skel", name + ".atlas");
    skeleton->setAnimation(0, "程序调整_水位待机", false);
    addChild(skeleton);
    setScale(getModel()->getScale());
    painter.setSpine(skeleton);
    setColors(getModel()->isEmpty() ? getModel()->getComplicatedColorId() : getModel()->getTopItemColor());

    // The bones of the config first go to row 0, or to the unit count in a shape of one part. The
    // planned rows must come after them, since the later jump wins.
    std::vector<BoneWay> places;
    for (int bone : config.getBoneIds())
        places.push_back({ bone, config.hasOnePart() ? getUnitCount() : 0, {} });
    for (const HeartAnimStageInfo& plan : planStages(config.getStages(), 0, getUnitCount(), false)) {
        for (const auto& [bone, way] : plan.levels)
            places.push_back({ bone, way.level, {} });
        // With spans 3 and 2 and 4 units, stage 0 is complete and stage 1 is not, so currentStage
        // becomes 1.
        currentStage += plan.complete;
    }
    moveBones("", places, nullptr);
    for (ItemModel* unit : getModel()->getItems()) {
        waterViews.push_back(WaterView::create(unit, 0, 0));
        waterViews.back()->initUI();
    }
}

void HeartView::push(const WaterViews& added)
{
    for (auto water = added.rbegin(); water != added.rend(); ++water)
        waterViews.push_back(static_cast<WaterView*>(water->get()));
}

void HeartView::setColors(ColorId color)
{
    if (!skeleton->getSkeleton())
        return;
    for (const char* slot : liquidSlots)
        if (skeleton->findSlot(slot))
            painter.setColor(slot, color);
    for (const char* slot : surfaceSlots)
        if (skeleton->findSlot(slot))
            painter.setColor(slot, ColorConfigLoader::getInstance().getSurfaceColor(color));
}

HeartBoneNames HeartView::boneNamesOf(int bone) const { return config.hasOnePart() ? bonesOfOnePart : config.getBoneNames(bone); }

// Moves the bones to their new levels while the animation plays. Without an animation they jump there.
void HeartView::moveBones(const std::string& animation, const std::vector<BoneWay>& ways, const Done& done)
{
    PlayedTrack track { skeleton.get(), animation.empty() ? nullptr : skeleton->setAnimation(0, animation, false) };
    // Each way reports twice, for its level bone and its surface bone. A bone that the skeleton
    // lacks reports at once; otherwise the count would not be reached and done would not run.
    const Done arrived = os::afterAll(
        static_cast<int>(ways.size()) * 2, done ? done : [] {});
    for (const BoneWay& way : ways) {
        const HeartWaterLevelProperty target = config.getWaterProperty(way.bone, way.level);
        const HeartBoneNames names = boneNamesOf(way.bone);
        const std::string key = std::to_string(way.bone);
        if (skeleton::Bone* bone = skeleton->findBone(names.levelBoneName)) {
            // The start is read here, so a bone caught halfway goes on from where it is. From 40
            // to 100, a share of 0.5 gives 70.
            const float from = bone->getY();
            runWithTrack(
                this, "heightListener" + key, track, way.frames,
                [=](float share) { bone->setY(from + (target.y - from) * share); }, arrived);
        } else {
            arrived();
        }
        if (skeleton::Bone* bone = skeleton->findBone(names.surfaceBoneName)) {
            const float scale = bone->getScaleX(), x = bone->getX();
            auto move = [=](float share) {
                bone->setScaleX(scale + (target.scaleX - scale) * share);
                if (target.hasX)
                    bone->setX(x + (target.x - x) * share);
            };
            runWithTrack(this, "waterSurfaceListener" + key, track, way.frames, move, arrived);
        } else {
            arrived();
        }
    }
}

// --- Filling --------------------------------------------------------------------------------------------------------

void HeartView::playWaterInAnimation(float, ColorId color, int before, int count, PourState state, Done done, Done filled)
{
    const int units = before + count;
    filledCallback = std::move(filled);
    unitCallbacks[units] = std::move(done);
    setColors(color);
    postSound();

    std::string animation = state.isFirstPourer ? "程序调整_水位上涨" : "程序调整_满水柱水位上涨";
    if (config.hasOnePart())
        return moveBones(animation, { { 1, units, framesOfOnePart } }, [this, units] { onFillingEnded(units); });

    const auto plans = planStages(config.getStages(), currentStage, units, false);
    if (plans.empty())
        return onFillingEnded(units);
    // The plans are not empty, so currentStage is a valid index here: planStages yields nothing
    // for a stage outside the list.
    const HeartAnimStage& stage = config.getStages()[static_cast<size_t>(currentStage)];
    // A filling within one stage uses timeline, and one that crosses into another uses
    // crossTimeline. Number 1 adds no suffix, while 2 gives a name ending in 2.
    if (const int number = plans.size() == 1 ? stage.timeline : stage.crossTimeline; number != 1)
        animation += std::to_string(number);
    // A bone that occurs in several stages keeps only the row of the last one, so it makes one
    // movement.
    std::map<int, BoneWay> ways;
    for (const HeartAnimStageInfo& plan : plans)
        for (const auto& [bone, way] : plan.levels)
            ways[bone] = { bone, way.level, state.isFirstPourer ? way.rise : way.riseOfFullColumn };
    std::vector<BoneWay> list;
    for (const auto& [bone, way] : ways)
        list.push_back(way);
    // Ending in stage 1 makes currentStage 2 if that stage is complete, and 1 if not. It changes
    // only when the bones have arrived, so a filling started meanwhile still plans from the old
    // stage.
    moveBones(animation, list, [this, units, stageAfter = plans.back().stage + plans.back().complete] {
        currentStage = stageAfter;
        onFillingEnded(units);
    });
}

// A later filling takes over the bones of those before it, and ends them too.
void HeartView::onFillingEnded(int units)
{
    // When the filling to 5 units ends, callbacks waiting at 3 and 5 both run, 3 first. Each
    // leaves the map before it runs, so it may start another filling.
    while (!unitCallbacks.empty() && unitCallbacks.begin()->first <= units) {
        const Done done = unitCallbacks.extract(unitCallbacks.begin()).mapped();
        if (done)
            done();
    }
}

void HeartView::onFinished(bool)
{
    auto* entry = skeleton->addAnimation(0, "完成反馈", false);
    // The controller is asked when the animation is over, so filledCallback is left alone if the
    // bottle is no longer finished by then.
    auto onOver = vestra::guard(this, [this] {
        if (controller->isFinished())
            takeAndRun(filledCallback);
    });
    if (!entry)
        return onOver();
    entry->setStartListener([](auto*) { KivWise::getInstance()->postEvent("Bottle_full", true); });
    entry->setCompleteListener([onOver](auto*) { onOver(); });
}

// --- Draining -------------------------------------------------------------------------------------------------------

void HeartView::playRollbackAnimation(ColorId, int change, Done done) { playPopAnimation(-change, std::move(done)); }

void HeartView::playPopAnimation(int count, Done done)
{
    popDone = std::move(done);
    const int units = getUnitCount(); // they have left the model already
    if (config.hasOnePart())
        return moveBones("程序调整_水位回退", { { 1, units, framesOfOnePart } }, [this, units] {
            onFillingEnded(units);
            takeAndRun(popDone);
        });
    // A full stage has moved currentStage one too far for draining. With spans 3 and 2 and 3 units
    // before the pop, currentStage is 1 and there is no plan, so it goes back to 0; with 4 units
    // it stays 1. While popping is set, drain looks after currentStage, so a pop that overlaps
    // must not step back again.
    if (!std::exchange(popping, true) && planStages(config.getStages(), currentStage, units + count, false).empty())
        --currentStage; // it was full to the brim
    drain(units);
}

// Drains one stage after the other, from the top.
void HeartView::drain(int units)
{
    // Only the first plan is played, and the rest is planned anew after it. From 5 units to 2 with
    // spans 3 and 2, stage 1 empties first, then stage 0 sinks to 2 rows above its levelFrom.
    const auto plans = planStages(config.getStages(), currentStage, units, true);
    std::vector<BoneWay> ways;
    if (!plans.empty())
        for (const auto& [bone, way] : plans.front().levels)
            ways.push_back({ bone, way.level, framesOfDraining });
    moveBones("程序调整_水位回退", ways, [this, units, isLast = plans.size() < 2] {
        if (!isLast) {
            --currentStage;
            return drain(units);
        }
        popping = false;
        takeAndRun(popDone);
    });
}

vestra::Vec2 HeartView::getStarStartWorldPos() const
{
    const skeleton::Bone* plug = skeleton->findBone("大塞子上");
    // A skeleton without this bone gives the origin of the view instead.
    return plug ? skeleton->convertToWorldSpace({ plug->getWorldX(), plug->getWorldY() }) : convertToWorldSpace({});
}

}
