/*
 * Clips content to a mask by means of the stencil buffer. ClippingNode::visit() queues commands in
 * one group: open a layer, the mask, switch to showing, the children, close the layer. The stencil
 * state therefore changes when those commands run, not while the tree is visited. The count of
 * open layers is shared by all managers, so each beforeVisit() needs its afterVisit(), innermost
 * first.
 */
#include "platform/engine/draw/clipping.h"

#include "platform/base/log.h"
#include "platform/engine/scene/director.h"

#include <GLES2/gl2.h>

namespace vestra {

namespace {

constexpr int mostLayers = 8; // bits of the stencil buffer

}

int StencilStateManager::openLayers = 0;

// A layer's bit is 1 where its content may show. The outer layers' bits are not touched.
void StencilStateManager::beforeVisit()
{
    if (openLayers >= mostLayers) {
        os::log(os::LogWarning, "clipping", "more than 8 masks inside each other: the innermost does not clip");
        // A negative layer tells afterVisit() that no bit was taken, so the shared count stays
        // right. The mask itself is still drawn, hence the colours are switched off until
        // afterDrawStencil().
        layer = -1;
        glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
        return;
    }
    layer = openLayers++;
    const GLuint bit = 1u << layer;
    glEnable(GL_STENCIL_TEST);
    glStencilMask(bit);
    // The clear obeys the stencil mask and so resets this layer's bit alone. An inverted layer
    // starts at 1 and the mask zeroes it; a normal one starts at 0 and the mask sets it.
    glClearStencil(inverted ? static_cast<GLint>(bit) : 0);
    glClear(GL_STENCIL_BUFFER_BIT);

    // The mask itself never passes the test; failing is what writes the bit.
    glStencilFunc(GL_NEVER, static_cast<GLint>(bit), bit);
    glStencilOp(inverted ? GL_ZERO : GL_REPLACE, GL_KEEP, GL_KEEP);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE); // for targets without a stencil buffer, where all tests pass
}

void StencilStateManager::showWhereAllLayersAllow()
{
    // With three layers open this is (1 << 3) - 1 = 7, so a pixel needs all three bits. With none
    // open it is 0 and everything passes.
    const GLuint bits = (1u << openLayers) - 1;
    glStencilMask(0);
    glStencilFunc(GL_EQUAL, static_cast<GLint>(bits), bits);
    glStencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
}

void StencilStateManager::afterDrawStencil() { showWhereAllLayersAllow(); }

void StencilStateManager::afterVisit()
{
    if (layer >= 0)
        --openLayers;
    layer = -1;
    showWhereAllLayersAllow();
    if (openLayers == 0) {
        glDisable(GL_STENCIL_TEST);
        // Clearing the stencil buffer obeys this mask too, so leaving it at 0 would make later
        // clears do nothing.
        glStencilMask(~0u);
    }
}

// --- ClippingNode -----------------------------------------------------------------------------------------------------

ClippingNode* ClippingNode::create(Node* stencil)
{
    ClippingNode* node = createWith<ClippingNode>(&ClippingNode::init);
    node->setStencil(stencil);
    return node;
}

ClippingNode::ClippingNode()
{
    beforeVisit.func = [this] { stencilState.beforeVisit(); };
    afterDrawStencil.func = [this] { stencilState.afterDrawStencil(); };
    afterVisit.func = [this] { stencilState.afterVisit(); };
}

ClippingNode::~ClippingNode()
{
    if (stencil)
        stencil->onExit();
}

void ClippingNode::setStencil(Node* node)
{
    if (node == stencil)
        return;
    if (stencil && isRunning())
        stencil->onExit();
    stencil = node;
    if (stencil && isRunning())
        stencil->onEnter();
}

void ClippingNode::onEnter()
{
    Node::onEnter();
    if (stencil)
        stencil->onEnter();
}

void ClippingNode::onExit()
{
    if (stencil)
        stencil->onExit();
    Node::onExit();
}

void ClippingNode::visitMask(Renderer* renderer, uint32_t flags)
{
    if (stencil)
        stencil->visit(renderer, modelView, flags);
}

void ClippingNode::visit(Renderer* renderer, const Mat4& parentTransform, uint32_t parentFlags)
{
    if (!isVisible())
        return;
    const uint32_t flags = takeParentFlags(parentTransform, parentFlags);
    Director* director = Director::getInstance();
    director->pushMatrix();
    director->loadMatrix(modelView);

    group.init(getGlobalZOrder());
    renderer->addCommand(&group);
    // From here until popGroup() commands land inside the group, which keeps mask and content
    // together and in order.
    renderer->pushGroup(group.getGroupId());
    auto add = [&](CustomCommand& command) {
        command.init(getGlobalZOrder());
        renderer->addCommand(&command);
    };
    add(beforeVisit);
    visitMask(renderer, flags);
    add(afterDrawStencil);
    sortAllChildren();
    for (const auto& child : RefVector<Node>(getChildren()))
        child->visit(renderer, modelView, flags);
    add(afterVisit);
    renderer->popGroup();
    director->popMatrix();
}

}
