// Keeps the trail of a finger on a node, draws it, and measures how it sped up.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/draw/draw_node.h"
#include "src/zaroz/node/node_component.h"

namespace zaroz::libdebug {

class CompoDraw : public NodeComponent<CompoDraw> {
public:
    static constexpr const char* Name = "CompoDraw_";
    using Vec2 = vestra::Vec2;
    enum DrawType { Begin, Move, End, Cancel };

    struct DrawInfo {
        Vec2 pos;
        vestra::Color4F color;
        float deltaPixel = 0; // from the point before
        float deltaAccelerate = 0; // the change of deltaPixel
        std::map<std::string, json11::Json> userInfo;
        Vec2 slidePos, tpos; // given by the game: where the dragged thing is, and its target
        float deltaTpos = -1; // how far the target has moved
    };

    bool init(Node* node) override;
    void onRemove() override;
    void setDrawEnable(bool on) { drawEnable = on; } // off, points are still kept and measured
    void setDrawZOrder(int z) { drawNode->setLocalZOrder(z); }
    void setTraceLog(bool on) { traceLog = on; }

    void addPoint(Vec2 point, DrawType type);
    void addBeginPoint(Vec2 point) { addPoint(point, Begin); }
    void addMovePoint(Vec2 point) { addPoint(point, Move); }
    void addEndPoint(Vec2 point) { addPoint(point, End); }
    void addCancelPoint(Vec2 point) { addPoint(point, Cancel); }
    void appendUserInfo(const std::string& key, const json11::Json& value); // to the last point
    void setEndDrawInfoForTovan(Vec2 slide, Vec2 target); // the same
    void clear();

    void addRect(const vestra::Rect& rect);
    void addRect(const Node* node) { addRect(node->getBoundingBox()); }
    void addOwnerRect(const vestra::Color4F& color);
    void addTouchListAABB(); // the box around all points

    float getDeltaPixel() const { return points.empty() ? 0 : points.back().deltaPixel; }
    DrawInfo& getDrawInfoByIndex(int index) { return points.at(index); }
    DrawInfo& getDrawInfoByEnd() { return points.at(points.size() - 1); }
    void findFromEndToBegin(const std::function<bool(int index, int count, DrawInfo&)>& goOn);
    float getIntensityByIndex(int index, int range) const; // the way after the point divided by the way before it

    // When the finger jerked away just before it was lifted and the target moved, calls back with the position at the jerk.
    void judgeMissSlideForTovan(const std::function<void(Vec2)>& onMissSlide);

private:
    float wholePixelsBetween(int first, int last) const;
    template <typename... Values> void trace(const char* format, Values... values) const;

    std::vector<DrawInfo> points;
    vestra::RefPtr<vestra::DrawNode> drawNode;
    bool traceLog = false;
    bool drawEnable = true;
};

inline const vestra::Color4F markColor { 1, 0, 0, 1 };
void drawCrossedBox(vestra::DrawNode* canvas, vestra::Size size, const vestra::Color4F& color);

}
