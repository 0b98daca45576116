// Stores values on a node, answers questions about its position, and applies settings to its whole subtree.
#pragma once

#include "src/zaroz/node/node_component.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace vestra {
class Program;
class ProgramState;
class SpriteFrame;
class Touch;
}

namespace zaroz {

class CompoBasic : public NodeComponent<CompoBasic> {
public:
    static constexpr const char* Name = "CompoBasic_";

    // --- Notes by key -----------------------------------------------------------------------------------------------------
    void setValue(const std::string& key, const std::string& value) { values[key] = value; }
    std::string getValue(const std::string& key, const std::string& fallback) const;
    void setPtr(const std::string& key, void* pointer) { pointers[key] = pointer; }
    void setRefPtr(const std::string& key, vestra::Ref* object) { references[key] = object; } // not kept alive
    template <typename T> T* getRefPtr(const std::string& key) { return dynamic_cast<T*>(references[key].get()); }

    // --- The node and all below it ------------------------------------------------------------------------------------------
    void setCascade(bool opacity);
    void setOpacity(int opacity);
    void setGlobalZOrder(int z);
    void pauseTree(const std::set<Node*>& except); // exactly these; the node itself always
    void resumeTree(const std::set<Node*>& except);
    void setGreyProgrameStateTree(); // Draws the subtree's sprites in grey.
    void resetProgrameStateTree(); // Draws the subtree's sprites in colour again.
    void resetProgrameState(); // of the node alone
    void modifyRGBRecurvely(bool on); // Applies to all descendants, as does the next function.
    void setParticleRecurvely(int emitterMode, int positionType);

    // --- Its children --------------------------------------------------------------------------------------------------------
    void visualChild(bool visible);
    void unifyChildrenPosY(bool = false); // to the middle of the node's height
    void unifyChildrenScale(float scale, bool = false);
    void unifyChildrenGapX(const std::vector<int>& slots); // the children in order into the slots above 0, evenly

    // --- Where it is ----------------------------------------------------------------------------------------------------------
    bool _isTouchInside(const vestra::Touch* touch) const;
    bool _isTouchInside(const vestra::Vec2& worldPoint) const;
    bool _isPointInNode(const vestra::Vec2& worldPoint) const { return _isTouchInside(worldPoint); }
    vestra::Rect getBoundingBoxInWorld() const;
    vestra::Rect getObb() const { return getObb(getBoundingBoxInWorld()); }
    static vestra::Rect getObb(const vestra::Rect& rect); // with a positive size
    static vestra::Vec2 getRectCenter(const vestra::Rect& rect) { return { rect.getMidX(), rect.getMidY() }; }
    // Returns the move that brings the node onto the screen, and the resulting position. A zero size means the window's.
    void getFitScreenOffset(vestra::Vec2& offset, vestra::Vec2& position, vestra::Size screen) const;
    static vestra::Vec2 posInVisibleSize(float percentX, float percentY);
    vestra::Vec2 getPosByPercent(float percentX, float percentY) const;
    vestra::Vec2 getWorldCenter() const; // The centre of the screen, in the node's space.
    void setMaxWidthByScale(float maxWidth);
    static void centerNode(Node* child, bool anchorMiddle, bool ignoreAnchor); // in its parent

    // --- Its family -----------------------------------------------------------------------------------------------------------
    std::vector<Node*> getParentsArray() const; // the nearest first
    std::set<Node*> getParents() const;
    std::set<Node*> getChilds() const; // Returns the children of all the node's ancestors.
    bool _hasVisibleParents() const { return getOwner()->hasVisibleParents(); }
    bool isAncestor(const Node* other) const; // the node itself counts

    // --- Its looks ------------------------------------------------------------------------------------------------------------
    float getAniTime(const std::string& name) const;
    void playAni(const std::string& name, int track, bool loop) const;
    void setEnable(bool enabled); // Only affects buttons.
    void setTitle(const std::string& text, bool fit); // Only affects buttons and labels.
    void setFontSize(float size);
    void setPic(const std::string& name); // Sets a button's picture for every state.
    static vestra::SpriteFrame* getSpriteFrameU(const std::string& name);

private:
    std::unordered_map<std::string, std::string> values;
    std::unordered_map<std::string, void*> pointers;
    std::unordered_map<std::string, vestra::Weak<vestra::Ref>> references;
};

// Draws pictures in grey: each channel becomes the weighted sum of the three.
class CompoBasicColorScale {
public:
    CompoBasicColorScale();
    vestra::ProgramState* state() const; // shared by all who use it
    void use() const;

    float x = 0, y = 0, z = 0; // the weights of red, green and blue

private:
    vestra::Program* program; // kept by the cache
    int location;
};

}
