/*
 * Reads and changes a node through a component that sits on it, walking the scene tree up or down
 * from the owner. Settings for a subtree go through two helpers that call a function on the
 * descendants, with or without the owner itself. Measurements start from the owner's content size
 * and world transform, and fitting to the screen builds on the box these give. Drawing in grey
 * relies on a shader program that is built once, kept in the program cache and shared through one
 * program state; resetting puts the textured program back.
 */
#include "src/zaroz/node/compo_basic.h"

#include "platform/engine/draw/draw_node.h"
#include "platform/engine/draw/particle_system.h"
#include "platform/engine/draw/sprite.h"
#include "platform/engine/render/gl.h"
#include "platform/engine/render/program.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/widget/control_button.h"
#include "src/zaroz/node/node_animation.h"
#include "src/zaroz/node/touch_component.h"
#include "src/zaroz/tools/control_looks.h"

#include <algorithm>

namespace zaroz {

using vestra::Rect;
using vestra::Size;
using vestra::Vec2;

namespace {

void forDescendants(const Node* node, const std::function<void(Node*)>& change)
{
    // Returning false lets the search go on to the next descendant instead of stopping at the
    // first match.
    node->enumerateChildren("//.*", [&](Node* descendant) {
        change(descendant);
        return false;
    });
}

void forTree(Node* node, const std::function<void(Node*)>& change)
{
    change(node);
    forDescendants(node, change);
}

bool isPicture(Node* node) { return dynamic_cast<vestra::Sprite*>(node) || dynamic_cast<vestra::Scale9Sprite*>(node); }

// Lines that somebody has drawn among the children stay where they are.
vestra::RefVector<Node> movableChildren(const Node* node)
{
    // A copy, so leaving out the draw nodes does not take them from the node itself.
    vestra::RefVector<Node> children = node->getChildren();
    std::erase_if(children, [](const auto& child) { return dynamic_cast<vestra::DrawNode*>(child.get()); });
    return children;
}

}

std::string CompoBasic::getValue(const std::string& key, const std::string& fallback) const
{
    // A key that was stored with an empty value gives that empty value, not the fallback.
    const auto found = values.find(key);
    return found == values.end() ? fallback : found->second;
}

// --- The node and all below it ----------------------------------------------------------------------------------------

void CompoBasic::setCascade(bool opacity)
{
    forTree(getOwner(), [=](Node* node) { node->setCascadeOpacityEnabled(opacity); });
}

void CompoBasic::setOpacity(int opacity)
{
    // Expects 0 to 255. The cast keeps the low eight bits, so 256 would come out as 0.
    forTree(getOwner(), [=](Node* node) { node->setOpacity(static_cast<uint8_t>(opacity)); });
}

void CompoBasic::setGlobalZOrder(int z)
{
    forTree(getOwner(), [=](Node* node) { node->setGlobalZOrder(static_cast<float>(z)); });
}

void CompoBasic::pauseTree(const std::set<Node*>& except)
{
    getOwner()->pause();
    forDescendants(getOwner(), [&](Node* node) { except.contains(node) ? void() : node->pause(); });
}

void CompoBasic::resumeTree(const std::set<Node*>& except)
{
    getOwner()->resume();
    forDescendants(getOwner(), [&](Node* node) { except.contains(node) ? void() : node->resume(); });
}

void CompoBasic::modifyRGBRecurvely(bool on)
{
    forDescendants(getOwner(), [=](Node* node) { node->setOpacityModifyRGB(on); });
}

void CompoBasic::setParticleRecurvely(int emitterMode, int positionType)
{
    forDescendants(getOwner(), [=](Node* node) {
        if (auto* particles = dynamic_cast<vestra::ParticleNode*>(node)) {
            particles->emitterMode = emitterMode;
            particles->positionType = positionType;
        }
    });
}

void CompoBasic::setGreyProgrameStateTree()
{
    CompoBasicColorScale grey;
    // The three weights add up to 1, so white stays white and brightness does not drift. Pure red
    // becomes a grey of 0.7126, pure green one of 0.0152.
    grey.x = 0.7126f;
    grey.y = 0.0152f;
    grey.z = 0.2722f;
    vestra::ProgramState* state = grey.state();
    forTree(getOwner(), [=](Node* node) {
        if (isPicture(node))
            node->setProgramState(state);
    });
}

void CompoBasic::resetProgrameStateTree()
{
    // Each node is reset through its own CompoBasic, because resetProgrameState works on its owner
    // alone. Nodes without the component get one on the way.
    forTree(getOwner(), [](Node* node) { GetOrCreateFrom(node)->resetProgrameState(); });
}

void CompoBasic::resetProgrameState()
{
    // The same test as when turning grey, so nodes that are not pictures keep whatever program
    // state they have.
    if (isPicture(getOwner()))
        getOwner()->setProgramState(vestra::ProgramState::shared(vestra::Program::textured));
}

// --- Its children -----------------------------------------------------------------------------------------------------

void CompoBasic::visualChild(bool visible)
{
    // Walks a copy that holds the children, so the loop stays valid even if a change of visibility
    // alters the list.
    for (const auto& child : vestra::RefVector<Node>(getOwner()->getChildren()))
        child->setVisible(visible);
}

void CompoBasic::unifyChildrenPosY(bool)
{
    for (const auto& child : movableChildren(getOwner()))
        child->setPositionY(getOwner()->getContentSize().height * 0.5f);
}

void CompoBasic::unifyChildrenScale(float scale, bool)
{
    for (const auto& child : movableChildren(getOwner()))
        child->setScale(scale);
}

// A slot of 0 or less leaves a gap and uses up no child. With a width of 300 and slots 1, 0, 1,
// each slot is 100 wide and the first two children go to x 50 and 250. Children left over when the
// slots run out stay where they are. With no slots the loop does not run, so the width computed
// from zero slots is not used.
void CompoBasic::unifyChildrenGapX(const std::vector<int>& slots)
{
    const vestra::RefVector<Node> children = movableChildren(getOwner());
    const float slotWidth = getOwner()->getContentSize().width / static_cast<float>(slots.size());
    auto child = children.begin();
    for (size_t i = 0; i < slots.size() && child != children.end(); ++i) {
        if (slots[i] > 0)
            (*child++)->setPositionX(slotWidth * (static_cast<float>(i) + 0.5f));
    }
}

// --- Where it is ------------------------------------------------------------------------------------------------------

bool CompoBasic::_isTouchInside(const vestra::Touch* touch) const { return isTouchedInNode(getOwner(), touch); }

bool CompoBasic::_isTouchInside(const Vec2& worldPoint) const { return isPointInNode(getOwner(), worldPoint); }

Rect CompoBasic::getBoundingBoxInWorld() const
{
    return vestra::transformRect({ {}, getOwner()->getContentSize() }, getOwner()->nodeToWorld());
}

Rect CompoBasic::getObb(const Rect& rect)
{
    // A negative width puts the far edge left of the origin: x 10 with width -4 has edges at 10
    // and 6, and becomes x 6 with width 4.
    const Vec2 low { std::min(rect.getMinX(), rect.getMaxX()), std::min(rect.getMinY(), rect.getMaxY()) };
    return { low, { std::abs(rect.size.width), std::abs(rect.size.height) } };
}

void CompoBasic::getFitScreenOffset(Vec2& offset, Vec2& position, Size screen) const
{
    if (screen == Size())
        screen = vestra::Director::getInstance()->getWindowSize();
    // Gives the move along one axis. On a screen 800 wide, a box from -30 to 50 gets 30, one from
    // 780 to 850 gets -50, and one that lies wholly inside gets 0.
    const auto intoScreen = [](float low, float high, float end) { return std::max(0.f, -low) - std::max(0.f, high - end); };
    const Rect box = getObb();
    offset.x = intoScreen(box.getMinX(), box.getMaxX(), screen.width);
    offset.y = intoScreen(box.getMinY(), box.getMaxY(), screen.height);
    // This is where the centre of the box goes, so it suits setPosition for a node anchored in its
    // middle. It is worked out in world space first and stays there if the node has no parent.
    position = getRectCenter(box) + offset;
    if (const Node* parent = getOwner()->getParent())
        position = parent->convertToNodeSpace(position);
}

Vec2 CompoBasic::posInVisibleSize(float percentX, float percentY)
{
    const Size size = vestra::Director::getInstance()->getVisibleSize();
    return { size.width * percentX / 100, size.height * percentY / 100 };
}

Vec2 CompoBasic::getPosByPercent(float percentX, float percentY) const
{
    const Size size = getOwner()->getContentSize();
    return { size.width * percentX / 100, size.height * percentY / 100 };
}

Vec2 CompoBasic::getWorldCenter() const { return getOwner()->convertToNodeSpace(posInVisibleSize(50, 50)); }

void CompoBasic::setMaxWidthByScale(float maxWidth)
{
    // The width is taken without the node's scale, so a second call gives the same result.
    // Fractions are cut off first: 200.9 against a limit of 200 changes nothing, while 400 gives a
    // scale of 0.5. A node that is narrow enough keeps the scale it has.
    const float width = std::trunc(getOwner()->getContentSize().width);
    if (width > maxWidth)
        getOwner()->setScale(maxWidth / width);
}

void CompoBasic::centerNode(Node* child, bool anchorMiddle, bool ignoreAnchor)
{
    // The centre comes from the parent's size, so a child without a parent is left untouched.
    if (!child || !child->getParent())
        return;
    if (anchorMiddle)
        child->setAnchorPoint({ 0.5f, 0.5f });
    child->setIgnoreAnchorPointForPosition(ignoreAnchor);
    const Size size = child->getParent()->getContentSize();
    child->setPosition(size.width * 0.5f, size.height * 0.5f);
}

// --- Its family -------------------------------------------------------------------------------------------------------

std::vector<Node*> CompoBasic::getParentsArray() const
{
    std::vector<Node*> parents;
    for (Node* parent = getOwner()->getParent(); parent; parent = parent->getParent())
        parents.push_back(parent);
    return parents;
}

std::set<Node*> CompoBasic::getParents() const
{
    // Good for membership tests; the order from nearest to farthest is lost, since the set sorts
    // by address.
    const std::vector<Node*> parents = getParentsArray();
    return { parents.begin(), parents.end() };
}

std::set<Node*> CompoBasic::getChilds() const
{
    // The owner itself is in the result, as are its siblings and every ancestor except the
    // topmost. The owner's own children are not. Without a parent the set is empty.
    std::set<Node*> children;
    for (const Node* parent : getParentsArray())
        children.insert(parent->getChildren().begin(), parent->getChildren().end());
    return children;
}

bool CompoBasic::isAncestor(const Node* other) const
{
    // Climbs until it meets the other node or runs off the top. A null argument matches nothing on
    // the way and gives false.
    const Node* node = getOwner();
    while (node && node != other)
        node = node->getParent();
    return node;
}

// --- Its looks --------------------------------------------------------------------------------------------------------

float CompoBasic::getAniTime(const std::string& name) const { return zaroz::getAniTime(getOwner(), name); }

void CompoBasic::playAni(const std::string& name, int track, bool loop) const { zaroz::playAni(getOwner(), name, track, loop); }

void CompoBasic::setEnable(bool enabled)
{
    if (auto* button = dynamic_cast<vestra::ControlButton*>(getOwner()))
        button->setEnabled(enabled);
}

void CompoBasic::setTitle(const std::string& text, bool fit) { looks::setTitle(getOwner(), text, fit); }

void CompoBasic::setFontSize(float size) { looks::setFontSize(getOwner(), size); }

void CompoBasic::setPic(const std::string& name) { looks::setBackground(getOwner(), name); }

vestra::SpriteFrame* CompoBasic::getSpriteFrameU(const std::string& name) { return looks::getSpriteFrameU(name); }

// --- In grey ----------------------------------------------------------------------------------------------------------

CompoBasicColorScale::CompoBasicColorScale()
{
    static constexpr const char* name = "CompoBasicColorScale";
    // The texture colour is multiplied by the vertex colour before weighing, so tint and opacity
    // still count. All three channels get the same sum, and alpha passes through unchanged.
    static constexpr const char* fragment = R"(#ifdef GL_ES
    precision mediump float;
#endif

varying vec4 v_fragmentColor;
varying vec2 v_texCoord;
uniform vec3 ColorScale;

void main(void)
{
    vec4 c = texture2D(u_texture0, v_texCoord);
    c = v_fragmentColor * c;
    gl_FragColor.xyz = vec3(ColorScale.x * c.r + ColorScale.y * c.g + ColorScale.z * c.b);
    gl_FragColor.w = c.w;
}
)";
    // The program is compiled for the first object and found by name for later ones, so making
    // another CompoBasicColorScale is cheap.
    vestra::ProgramCache& cache = *vestra::ProgramCache::getInstance();
    if (!cache.getProgram(name))
        cache.addProgram(vestra::Program::create(vestra::Program::texturedVertex, fragment), name);
    program = cache.getProgram(name);
    location = program->getUniformLocation("ColorScale");
}

vestra::ProgramState* CompoBasicColorScale::state() const
{
    vestra::ProgramState* shared = vestra::ProgramState::shared(program);
    // The weights are written into the shared state, not into a copy. Asking for a state with
    // other weights therefore also changes the nodes that already draw with it.
    shared->setUniformVec3("ColorScale", { x, y, z });
    return shared;
}

void CompoBasicColorScale::use() const
{
    vestra::gl::blendFunc(vestra::BlendFunc::ALPHA_PREMULTIPLIED);
    // The program has to be in use before its uniforms are set, since OpenGL writes uniforms to
    // the current program.
    program->use();
    program->setBuiltInUniforms();
    program->setVec3(location, x, y, z);
}

}
