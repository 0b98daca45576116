/*
 * Holds a baked animation as tables by frame: slots, draw orders, attachment points and events.
 * The recording methods fill them, with totalFrames as the clock that stamps order changes and
 * events, and the playing methods look them up. slotsByIndex and pointsByIndex are raw pointers
 * into the owning maps, so setSlotArr() and setBoneAttachs() rebuild them whenever those maps are
 * replaced. setBakeFinish() closes a recording: it drops slots that are not to be drawn, computes
 * the bounds and registers the model with the manager.
 */
#include "src/spine_bake/animation_bake_model.h"

#include "platform/engine/scene/node.h"
#include "src/spine_bake/kiv_spine_bake_manage.h"

#include <algorithm>

using vestra::Vec2;

// --- Playing ----------------------------------------------------------------------------------------------------------

static Vec2 pointAt(const std::vector<Vec2>& points, int frame)
{
    // A frame outside the list takes the nearest end: with 3 points, frame 7 gives the third and
    // frame -1 the first.
    return points.empty() ? Vec2() : points[std::clamp(frame, 0, static_cast<int>(points.size()) - 1)];
}

Vec2 KivAnimationBakeModel::getABakeModePoint(const std::string& pointName, int frame) const
{
    const auto found = points.find(pointName);
    return found == points.end() ? Vec2() : pointAt(found->second, frame);
}

Vec2 KivAnimationBakeModel::getABakeModePoint(int index, int frame) const
{
    return index >= 0 && static_cast<size_t>(index) < pointsByIndex.size() ? pointAt(*pointsByIndex[index], frame) : Vec2();
}

// The index is the name's place in the sorted map, the order in which setBoneAttachs() fills
// pointsByIndex. Adding a name that sorts earlier shifts it, so an index is good only while the
// set of names stays the same.
int KivAnimationBakeModel::getBoneAttachsSearchIndex(const std::string& pointName) const
{
    const auto found = points.find(pointName);
    return found == points.end() ? -1 : static_cast<int>(std::distance(points.begin(), found));
}

std::vector<std::string> KivAnimationBakeModel::getAllgetBoneAttachs() const
{
    std::vector<std::string> names;
    for (const auto& [pointName, list] : points)
        names.push_back(pointName);
    return names;
}

KivSlotBakeModel* KivAnimationBakeModel::getSlotByDrawOrder(int place, int frame, int& cursor) const
{
    const int last = static_cast<int>(orderChanges.size()) - 1;
    if (last < 0)
        return nullptr;
    cursor = std::clamp(cursor, 0, last);
    // A change made at frame 4 holds from frame 5 on, hence the strict comparison. The cursor
    // moves only forward, which saves searching from the front at each call; a caller that jumps
    // back has to set it to 0.
    while (cursor < last && orderChanges[cursor + 1].frame < frame)
        ++cursor;
    const std::vector<int>& order = orders[orderChanges[cursor].index];
    if (place < 0 || static_cast<size_t>(place) >= order.size())
        return nullptr;
    // Relies on orders that name known slots, which isSound() checks, and on setSlotArr() having
    // filled the table.
    return slotsByIndex[order[place]];
}

const std::vector<int>& KivAnimationBakeModel::getAllSlotKey() const
{
    // Static, because the method returns a reference that must outlive the call.
    static const std::vector<int> none;
    return orders.empty() ? none : orders.front();
}

KivSlotBakeModel* KivAnimationBakeModel::getSlotFromKey(int key) const
{
    const auto found = slots.find(key);
    return found == slots.end() ? nullptr : found->second.get();
}

// The frame makes the timer's key, which works because addEventData() keeps a single entry per
// frame.
static std::string timerOf(const EventMD& event) { return "spine-wwise:" + std::to_string(event.frame); }

void KivAnimationBakeModel::handleEventByFrame(vestra::Node* node, const std::function<void(std::string)>& callback) const
{
    if (!callback || frameRate <= 0)
        return;
    for (const EventMD& event : events) {
        // Names and callback are captured by value, so the timer needs nothing from the model when
        // it fires.
        auto tell = [names = event.eventName, callback](float) {
            for (const std::string& eventName : names)
                callback(eventName);
        };
        // Replaces a timer still pending from an earlier start. An event at frame 15 fires after
        // 0.5 s at 30 frames a second.
        node->unschedule(timerOf(event));
        node->scheduleOnce(tell, static_cast<float>(event.frame) / static_cast<float>(frameRate), timerOf(event));
    }
}

// Finds the timers through the events' frames, so the events must be the same as when they were
// scheduled.
void KivAnimationBakeModel::cancelEvents(vestra::Node* node) const
{
    for (const EventMD& event : events)
        node->unschedule(timerOf(event));
}

// --- Content ----------------------------------------------------------------------------------------------------------

static constexpr int highestSlot = 65535; // in a file that makes sense

void KivAnimationBakeModel::setSlotArr(const Slots& newSlots)
{
    slots = newSlots;
    slotCount = static_cast<int>(slots.size());
    int highest = 1;
    // The cap bounds the table's size. Indices 0 and 3 give four entries with null at 1 and 2; an
    // index of 70000 gives 65536 entries and is itself left out of the table.
    for (const auto& [key, slot] : slots)
        highest = std::max(highest, std::min(slot->getSlotIndex(), highestSlot));
    slotsByIndex.assign(highest + 1, nullptr);
    for (const auto& [key, slot] : slots) {
        if (slot->getSlotIndex() >= 0 && slot->getSlotIndex() <= highestSlot)
            slotsByIndex[slot->getSlotIndex()] = slot.get();
    }
}

void KivAnimationBakeModel::setBoneAttachs(const Points& newPoints)
{
    points = newPoints;
    pointsByIndex.clear();
    // Elements of a std::map stay in place when others are added, so these pointers last until the
    // map is assigned anew.
    for (const auto& [pointName, list] : points)
        pointsByIndex.push_back(&list);
}

// Checks what the lookups take for granted: keys that equal the slots' indices and fit the table,
// one entry per frame in every slot, and orders and changes that refer to something present.
bool KivAnimationBakeModel::isSound() const
{
    for (const auto& [key, slot] : slots) {
        const bool hasAllFrames = slot->getFrameChangeArr().size() == static_cast<size_t>(totalFrames);
        if (slot->getSlotIndex() != key || key < 0 || key > highestSlot || !hasAllFrames || !slot->isSound())
            return false;
    }
    for (const std::vector<int>& order : orders) {
        if (!std::all_of(order.begin(), order.end(), [&](int slot) { return slots.contains(slot); }))
            return false;
    }
    return std::all_of(orderChanges.begin(), orderChanges.end(),
        [&](const DrawOrderMD& change) { return change.index >= 0 && static_cast<size_t>(change.index) < orders.size(); });
}

// --- Recording --------------------------------------------------------------------------------------------------------

void KivAnimationBakeModel::addSlotByName(std::shared_ptr<KivSlotBakeModel> slot)
{
    // Read before the pointer is moved from. emplace() keeps the first slot if an index comes
    // twice. The slot can't be found by draw order until setSlotArr() runs at the end.
    const int key = slot->getSlotIndex();
    slots.emplace(key, std::move(slot));
}

void KivAnimationBakeModel::addboneAttachNames(const std::string& pointName)
{
    pointNames.push_back(pointName);
    // Only a new name rebuilds the index, though pointNames takes the name at every call.
    if (points.try_emplace(pointName).second)
        setBoneAttachs(Points(points));
}

void KivAnimationBakeModel::bakeAModePointBeginPos(const std::string& pointName, const Vec2& position)
{
    pointStarts[pointName] = position;
}

void KivAnimationBakeModel::bakeAModePoint(const std::string& pointName, const Vec2& position)
{
    if (!points.contains(pointName)) {
        points.try_emplace(pointName);
        setBoneAttachs(Points(points));
    }
    const auto start = pointStarts.find(pointName);
    // Stored as the distance from the start: with a start at (10, 5), the place (12, 9) becomes
    // (2, 4).
    points[pointName].push_back(start == pointStarts.end() ? position : position - start->second);
}

void KivAnimationBakeModel::updateDrawOrder(const std::vector<int>& order)
{
    if (!orderChanges.empty() && orders[orderChanges.back().index] == order)
        return;
    const auto known = std::find(orders.begin(), orders.end(), order);
    // Must run before drawOneFrame(), as totalFrames still counts the finished frames. The orders
    // A, A, B, A are stored as A and B, with changes at 0, 2 and 3. For an unknown order the index
    // equals orders.size(), the place that push_back() fills next.
    orderChanges.push_back({ totalFrames, static_cast<int>(known - orders.begin()) });
    if (known == orders.end())
        orders.push_back(order);
}

void KivAnimationBakeModel::addEventData(const std::string& event)
{
    const auto sameFrame
        = std::find_if(events.begin(), events.end(), [&](const EventMD& known) { return known.frame == totalFrames; });
    if (sameFrame == events.end())
        events.push_back({ totalFrames, { event } });
    else
        sameFrame->eventName.push_back(event);
}

void KivAnimationBakeModel::drawOneFrame()
{
    ++totalFrames;
    // Slots that show nothing are told too, since isSound() expects as many entries in each as
    // there are frames.
    for (const auto& [key, slot] : slots)
        slot->startBakeOneFrame();
}

void KivAnimationBakeModel::setBakeFinish(float newLastDrawOverTime)
{
    finished = true;
    lastDrawOverTime = newLastDrawOverTime;
    Slots drawn;
    for (const auto& [key, slot] : slots) {
        slot->finishBake();
        if (!slot->slotShoudBeDrawSlot())
            continue;
        drawn.emplace(key, slot);
        // The bounds start from the members' values, 0 by default, so the box then takes in the
        // origin: slots between x = 20 and x = 50 give 0 to 50.
        maxX = std::max(maxX, slot->getMaxXPos());
        maxY = std::max(maxY, slot->getMaxYPos());
        minX = std::min(minX, slot->getMinXPos());
        minY = std::min(minY, slot->getMinYPos());
    }
    setSlotArr(drawn);
    // Dropped slots must leave the orders as well, or getSlotByDrawOrder() would look up missing
    // ones. An order that becomes empty stays in the list, because orderChanges refers to orders
    // by index.
    for (std::vector<int>& order : orders)
        std::erase_if(order, [&](int slot) { return !drawn.contains(slot); });

    leftBottom = rightTopSubSize = { static_cast<float>(minX), static_cast<float>(minY) };
    rightTop = leftBottomSubSize = { static_cast<float>(maxX), static_cast<float>(maxY) };
    KivSpineBakeManage* manager = KivSpineBakeManage::getInstance();
    // An animation already registered under this file and name is kept. The model has to be owned
    // by a shared_ptr, or lock() yields null.
    if (!manager->getAnimateByName(fileName, name))
        manager->setCurrentAnimationBakeModel(name, weak_from_this().lock());
}
