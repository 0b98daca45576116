/*
 * Draws one subtree through another by rendering both into textures and combining these in a
 * fragment shader. MatteNode holds a background and a mask MatteRenderNode, and its draw() asks
 * both for a fresh texture, sets the textures and four weights on its program state and queues one
 * quad. The render nodes ignore the scene's ordinary visit, so their children are drawn through
 * renderTexture() instead. The size set on MatteNode is passed on to both render nodes and shapes
 * the quad; while it is zero, nothing is drawn.
 */
#include "src/engine_ext/matte_node.h"

#include "platform/engine/render/program.h"
#include "platform/engine/scene/director.h"

#include <cmath>

using namespace vestra;

namespace {

// The four terms share the background's colour and differ in the factor on its alpha. With one
// weight at 1 and the others at 0, the sum is a single term: a mask alpha of 0.25 keeps a quarter
// of the background's alpha under u_alpha and three quarters under u_invert_alpha.
const char* const matteShader = R"(
varying vec2 v_texCoord;
uniform sampler2D u_background;
uniform sampler2D u_mask;
uniform float u_alpha;
uniform float u_invert_alpha;
uniform float u_luma;
uniform float u_invert_luma;
void main()
{
    vec4 background = texture2D(u_background, v_texCoord);
    vec4 mask = texture2D(u_mask, v_texCoord);
    float luma = dot(mask.rgb, vec3(0.299, 0.587, 0.114));
    gl_FragColor = vec4(background.rgb, background.a * mask.a) * u_alpha
        + vec4(background.rgb, background.a * (1.0 - mask.a)) * u_invert_alpha
        + vec4(background.rgb, background.a * luma) * u_luma
        + vec4(background.rgb, background.a * (1.0 - luma)) * u_invert_luma;
}
)";

// The order must follow the values of the enum, because draw() compares the index with the enum
// value.
constexpr const char* weights[] = { "u_alpha", "u_invert_alpha", "u_luma", "u_invert_luma" }; // by AlgorithmType

Program* matteProgram()
{
    ProgramCache& programs = *ProgramCache::getInstance();
    Program* program = programs.getProgram("matteshader");
    // A program that could not be created is not put in the cache, so the next call tries again
    // and this one returns null.
    if (!program && (program = Program::create(Program::texturedVertex, matteShader)))
        programs.addProgram(program, "matteshader");
    return program;
}

}

// --- MatteRenderNode --------------------------------------------------------------------------------------------------

Texture2D* MatteRenderNode::renderTexture()
{
    const Size& size = getContentSize();
    if (size.width == 0 || size.height == 0)
        return nullptr;
    // The texture is kept between frames and replaced when the size changes or an earlier creation
    // failed. targetSize keeps the signed, unrounded size, so that the comparison also holds for a
    // negative or fractional one: 100.7 makes a texture 100 pixels wide but is remembered as
    // 100.7.
    if (!target || targetSize != size) {
        target = RenderTexture::create(static_cast<int>(std::abs(size.width)), static_cast<int>(std::abs(size.height)),
            PixelFormat::RGBA8888, RenderTexture::depth24Stencil8);
        targetSize = size;
    }
    if (!target)
        return nullptr;

    Director* director = Director::getInstance();
    Renderer* renderer = director->getRenderer();
    target->beginWithClear(0, 0, 0, 0, 1);
    renderer->setSkipVisibility(true);
    // The base class is named explicitly because this class's own visit does nothing. The visit
    // has to lie between begin and end to land in the texture, and the visibility flag is reset at
    // once so that it doesn't affect the rest of the scene.
    Node::visit(renderer, director->getMatrix(), TransformChanged);
    renderer->setSkipVisibility(false);
    target->end();
    renderer->render();
    return target->getSprite()->getTexture();
}

// --- MatteNode --------------------------------------------------------------------------------------------------------

MatteNode* MatteNode::create()
{
    MatteNode* node = createFromQuendo();
    if (node) {
        // The first node added becomes the background and the second the mask.
        node->addChild(MatteRenderNode::create());
        node->addChild(MatteRenderNode::create());
    }
    return node;
}

MatteNode* MatteNode::createFromQuendo() { return createWith<MatteNode>(&MatteNode::init); }

bool MatteNode::init()
{
    // Each node has its own: two of them may be drawn in one frame.
    setProgramState(ProgramState::create(matteProgram()));
    setAnchorPoint({ 0.5f, 0.5f });
    // This also gives the quad its first corners. The render nodes don't exist yet and take over
    // the size in addChild().
    setContentSize({ 100, 100 });
    return Node::init();
}

void MatteNode::addChild(Node* child) { addChild(child, static_cast<int>(getChildrenCount())); }

void MatteNode::addChild(Node* child, int localZ)
{
    if (!child)
        return;
    child->setContentSize(getContentSize());
    auto* renderNode = dynamic_cast<MatteRenderNode*>(child);
    if (!renderNode || getChildrenCount() > 1)
        return;
    // The role follows from the count after the insertion: 1 makes the child the background, 2
    // makes it the mask and lets draw() start.
    Node::addChild(child, localZ);
    (getChildrenCount() == 1 ? backgroundNode : maskNode) = renderNode;
    ready |= getChildrenCount() == 2;
}

// Reassigns a role by name without adding a child or changing its size. Other names are ignored.
void MatteNode::updateSubNode(MatteRenderNode* renderNode, const std::string& name)
{
    if (name == "Mask")
        maskNode = renderNode;
    else if (name == "Background")
        backgroundNode = renderNode;
}

void MatteNode::addBackgroundNode(Node* node)
{
    if (backgroundNode)
        backgroundNode->addChild(node);
}

void MatteNode::addMaskNode(Node* node)
{
    if (maskNode)
        maskNode->addChild(node);
}

void MatteNode::setContentSize(const Size& size)
{
    Node::setContentSize(size);
    if (backgroundNode)
        backgroundNode->setContentSize(size);
    if (maskNode)
        maskNode->setContentSize(size);

    // A render texture's first row is at its bottom.
    auto place = [](Vertex& vertex, float x, float y, float u, float v) {
        vertex.x = x;
        vertex.y = y;
        vertex.texCoord = { u, v };
    };
    // For a size of 100 by 50 the top right corner lies at (100, 50) and samples (1, 1), so the
    // whole texture covers the whole quad.
    place(quad.bl, 0, 0, 0, 0);
    place(quad.br, size.width, 0, 1, 0);
    place(quad.tl, 0, size.height, 0, 1);
    place(quad.tr, size.width, size.height, 1, 1);
}

void MatteNode::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    ProgramState* state = getProgramState();
    if (!ready || !backgroundNode || !maskNode || !state)
        return;
    Texture2D* background = backgroundNode->renderTexture();
    Texture2D* mask = maskNode->renderTexture();
    if (!background || !mask)
        return;
    state->setUniformTexture("u_background", background);
    state->setUniformTexture("u_mask", mask);
    // InvertAlpha has the value 1 and thus gives the weights 0, 1, 0, 0. They are all written each
    // time, so none is left over from an earlier type.
    for (int type = 0; type < 4; ++type)
        state->setUniformFloat(weights[type], type == static_cast<int>(algorithmType) ? 1 : 0);
    // The renderer receives pointers to the command and the quad, which is why both are members
    // and not locals of this call.
    command.init(getGlobalZOrder(), background, state, blend, &quad, 1, transform, flags);
    renderer->addCommand(&command);
}
