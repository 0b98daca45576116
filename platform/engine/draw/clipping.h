// Drawing only where a mask was drawn. Masks nest, one bit of the stencil buffer each; only their shape counts.
#pragma once

#include "platform/engine/render/renderer.h"
#include "platform/engine/scene/node.h"

namespace vestra {

// To be called from custom commands, in this order, around the mask and the content.
class StencilStateManager {
public:
    void setInverted(bool on) { inverted = on; } // content shows where the mask was not drawn
    bool isInverted() const { return inverted; }

    void beforeVisit();
    void afterDrawStencil();
    void afterVisit();

private:
    friend class RenderTexture;
    static void showWhereAllLayersAllow();
    static int openLayers; // bits in use; a render texture has its own

    bool inverted = false;
    int layer = -1; // Negative when masks are nested too deeply; such a mask does not clip.
};

// Shows its children only where its stencil node draws something.
class ClippingNode : public Node {
public:
    static ClippingNode* create(Node* stencil = nullptr);
    ClippingNode();
    ~ClippingNode() override;

    void setStencil(Node* node); // drawn with this node's transform; on stage when this node is
    Node* getStencil() const { return stencil; }
    void setInverted(bool on) { stencilState.setInverted(on); }
    bool isInverted() const { return stencilState.isInverted(); }

    void onEnter() override;
    void onExit() override;
    using Node::visit;
    void visit(Renderer* renderer, const Mat4& parentTransform, uint32_t parentFlags) override;

protected:
    virtual void visitMask(Renderer* renderer, uint32_t flags); // the stencil node

private:
    RefPtr<Node> stencil;
    StencilStateManager stencilState;
    GroupCommand group;
    CustomCommand beforeVisit, afterDrawStencil, afterVisit;
};

}
