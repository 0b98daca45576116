// One baked animation, shared by all nodes that play it. Frames count from 1.
#pragma once

#include "src/spine_bake/slot_bake_model.h"

#include <functional>
#include <map>
#include <memory>

namespace vestra {
class Node;
}

struct DrawOrderMD {
    int frame = 0; // the order holds for the frames above it
    int index = 0;
    bool operator==(const DrawOrderMD&) const = default;
};

struct EventMD {
    int frame = 0;
    std::vector<std::string> eventName;
    bool operator==(const EventMD&) const = default;
};

class KivAnimationBakeModel : public std::enable_shared_from_this<KivAnimationBakeModel> {
public:
    using Slots = std::map<int, std::shared_ptr<KivSlotBakeModel>>; // by the slot's index
    using Points = std::map<std::string, std::vector<vestra::Vec2>>; // by name, one a frame
    using Orders = std::vector<std::vector<int>>;

    KivAnimationBakeModel() = default;
    KivAnimationBakeModel(std::string fileName, std::string name) : fileName(std::move(fileName)), name(std::move(name)) { }
    KivAnimationBakeModel(const KivAnimationBakeModel&) = delete;
    virtual ~KivAnimationBakeModel() = default;

    // --- Playing ----------------------------------------------------------------------------------------------------
    virtual int getSlotCount() const { return slotCount; }
    virtual bool isMixAnimation() const { return false; }
    virtual vestra::Vec2 getABakeModePoint(const std::string& name, int frame) const; // counted from 0; unknown: (0, 0)
    vestra::Vec2 getABakeModePoint(int index, int frame) const;
    int getBoneAttachsSearchIndex(const std::string& name) const; // -1 when unknown
    std::vector<std::string> getAllgetBoneAttachs() const; // in the order of that index

    // What is drawn at a place of the frame's order. The cursor follows the changes of the order; 0 at a start.
    KivSlotBakeModel* getSlotByDrawOrder(int place, int frame, int& cursor) const;
    const std::vector<int>& getAllSlotKey() const;
    KivSlotBakeModel* getSlotFromKey(int key) const; // null when absent
    KivSlotBakeModel* findSlotFromKey(int key) const { return getSlotFromKey(key); }

    // Tells the names of the frames' events, each at its time from now; the node's timers do it.
    void handleEventByFrame(vestra::Node* node, const std::function<void(std::string)>& callback) const;
    void cancelEvents(vestra::Node* node) const;

    // --- Content ----------------------------------------------------------------------------------------------------
    const Slots& getSlotArr() const { return slots; }
    void setSlotArr(const Slots& newSlots);
    const Orders& getDrawOrderArr() const { return orders; }
    void setDrawOrderArr(const Orders& newOrders) { orders = newOrders; }
    const std::vector<DrawOrderMD>& getDrawOrderArrIndex() const { return orderChanges; }
    void setDrawOrderArrIndex(const std::vector<DrawOrderMD>& changes) { orderChanges = changes; }
    const std::vector<EventMD>& getEventArr() const { return events; }
    void setEventArr(const std::vector<EventMD>& newEvents) { events = newEvents; }
    const Points& getBoneAttachs() const { return points; }
    void setBoneAttachs(const Points& newPoints);
    const std::vector<std::string>& getAllboneAttachNames() const { return pointNames; } // in the order of adding
    bool isSound() const; // every frame finds what it names

    const std::string& getFileName() const { return fileName; }
    void setFileName(const std::string& value) { fileName = value; }
    const std::string& getAimationName() const { return name; }
    void setAimationName(const std::string& value) { name = value; }
    int getTotalBakeFrame() const { return totalFrames; }
    void setTotalBakeFrame(int value) { totalFrames = value; }
    int getCurrentFrameRate() const { return frameRate; }
    void setCurrentFrameRate(int value) { frameRate = value; } // for everybody who plays it
    float getLastDrawOverTime() const { return lastDrawOverTime; } // how much of a frame the last one lasts
    void setLastDrawOverTime(float value) { lastDrawOverTime = value; }

    int getMaxXPos() const { return maxX; }
    int getMaxYPos() const { return maxY; }
    int getMinXPos() const { return minX; }
    int getMinYPos() const { return minY; }
    void setMaxXPos(int value) { maxX = value; }
    void setMaxYPos(int value) { maxY = value; }
    void setMinXPos(int value) { minX = value; }
    void setMinYPos(int value) { minY = value; }
    const vestra::Vec2& getLeftBottom() const { return leftBottom; }
    const vestra::Vec2& getRightTopPos() const { return rightTop; }
    const vestra::Vec2& getLeftBottomSubSizePos() const { return leftBottomSubSize; }
    const vestra::Vec2& getRightTopSubSizePos() const { return rightTopSubSize; }
    void setLeftBottom(const vestra::Vec2& value) { leftBottom = value; }
    void setRightTopPos(const vestra::Vec2& value) { rightTop = value; }
    void setLeftBottomSubSizePos(const vestra::Vec2& value) { leftBottomSubSize = value; }
    void setRightTopSubSizePos(const vestra::Vec2& value) { rightTopSubSize = value; }

    // --- Recording --------------------------------------------------------------------------------------------------
    // First all slots, from index 0 on, and the points with their places at the start. Then for every frame: its order and
    // events, drawOneFrame(), what each slot shows, the points.
    void addSlotByName(std::shared_ptr<KivSlotBakeModel> slot);
    void addboneAttachNames(const std::string& name);
    void bakeAModePointBeginPos(const std::string& name, const vestra::Vec2& position);
    void bakeAModePoint(const std::string& name, const vestra::Vec2& position);
    void updateDrawOrder(const std::vector<int>& order); // slot indices
    void addEventData(const std::string& name);
    void drawOneFrame();
    void setBeginLastDraw() { lastDrawBegun = true; }
    bool isBeginLastDraw() const { return lastDrawBegun; }
    void setBakeFinish(float lastDrawOverTime); // the manager then knows the animation
    bool isBakeFinish() const { return finished; }

private:
    std::string fileName, name;
    Slots slots;
    std::vector<KivSlotBakeModel*> slotsByIndex;
    int slotCount = 0;
    Orders orders; // each once
    std::vector<DrawOrderMD> orderChanges;
    std::vector<EventMD> events;
    Points points; // from the place at the start
    std::vector<const std::vector<vestra::Vec2>*> pointsByIndex;
    std::vector<std::string> pointNames;
    std::map<std::string, vestra::Vec2> pointStarts;
    int totalFrames = 0;
    int frameRate = 30;
    float lastDrawOverTime = 0;
    int maxX = 0, maxY = 0, minX = 0, minY = 0;
    vestra::Vec2 leftBottom, rightTop, leftBottomSubSize, rightTopSubSize;
    bool lastDrawBegun = false;
    bool finished = false;
};
