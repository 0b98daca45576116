/*
 * Lets nodes be drawn into a texture, which a sprite then shows. begin and end do not switch the
 * target themselves: they queue two callbacks with a command group between them, and what is added
 * in between lands in that group. When the renderer gets there, open saves the OpenGL state and
 * binds the frame buffer, and close puts the state back. Every begin needs its end, since the pair
 * shares the matrix stack, the group stack and the renderer's view size.
 */
#include "platform/engine/draw/render_texture.h"

#include "platform/base/log.h"
#include "platform/engine/draw/clipping.h"
#include "platform/engine/scene/director.h"

#include <GLES2/gl2.h>
#include <GLES2/gl2ext.h>
#include <algorithm>

namespace vestra {

// All that drawing elsewhere disturbs. The texture may be drawn in the middle of a clipped part of the scene.
struct RenderTexture::SavedState {
    GLint frameBuffer, viewPort[4];
    GLboolean scissor, stencil, colorMask[4];
    GLint stencilFunction, stencilReference, stencilValueMask, stencilWriteMask, onFail, onDepthFail, onPass;
    int openLayers;
    Mat4 projection;

    void save()
    {
        glGetIntegerv(GL_FRAMEBUFFER_BINDING, &frameBuffer);
        glGetIntegerv(GL_VIEWPORT, viewPort);
        glGetBooleanv(GL_COLOR_WRITEMASK, colorMask);
        scissor = glIsEnabled(GL_SCISSOR_TEST);
        stencil = glIsEnabled(GL_STENCIL_TEST);
        glGetIntegerv(GL_STENCIL_FUNC, &stencilFunction);
        glGetIntegerv(GL_STENCIL_REF, &stencilReference);
        glGetIntegerv(GL_STENCIL_VALUE_MASK, &stencilValueMask);
        glGetIntegerv(GL_STENCIL_WRITEMASK, &stencilWriteMask);
        glGetIntegerv(GL_STENCIL_FAIL, &onFail);
        glGetIntegerv(GL_STENCIL_PASS_DEPTH_FAIL, &onDepthFail);
        glGetIntegerv(GL_STENCIL_PASS_DEPTH_PASS, &onPass);
        // Clipping inside the texture starts counting from no open layers; restore gives the outer
        // clip its count back.
        openLayers = std::exchange(StencilStateManager::openLayers, 0);
        // The projection is kept by the renderer and not by OpenGL, so it is saved beside the
        // queried values.
        projection = Director::getInstance()->getRenderer()->getProjection();
    }

    void restore() const
    {
        glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
        glViewport(viewPort[0], viewPort[1], viewPort[2], viewPort[3]);
        glColorMask(colorMask[0], colorMask[1], colorMask[2], colorMask[3]);
        if (scissor)
            glEnable(GL_SCISSOR_TEST);
        if (stencil)
            glEnable(GL_STENCIL_TEST);
        else
            glDisable(GL_STENCIL_TEST);
        glStencilFunc(stencilFunction, stencilReference, stencilValueMask);
        glStencilMask(stencilWriteMask);
        glStencilOp(onFail, onDepthFail, onPass);
        StencilStateManager::openLayers = openLayers;
        Director::getInstance()->getRenderer()->setProjection(projection);
    }
};

RenderTexture* RenderTexture::create(int width, int height, PixelFormat format, uint32_t depthStencil)
{
    return createWith<RenderTexture>(&RenderTexture::initWithSize, width, height, format, depthStencil);
}

RenderTexture::RenderTexture() = default;

bool RenderTexture::initWithSize(int newWidth, int newHeight, PixelFormat format, uint32_t depthStencil)
{
    width = newWidth;
    height = newHeight;
    auto texture = makeRef<Texture2D>();
    if (!texture->load(nullptr, 0, format, width, height))
        return false;
    // What is blended onto a transparent ground ends up with its colours already multiplied by
    // alpha.
    texture->setPremultiplied(true);
    sprite = Sprite::create(texture);

    GLint before = 0;
    // The buffer bound now is remembered and bound again below, because the node may be made while
    // something else is being drawn.
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glGenFramebuffers(1, &frameBuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture->getName(), 0);
    // Any value but zero gives the same packed buffer, attached twice: once for depth and once for
    // stencil.
    if (depthStencil != 0) {
        glGenRenderbuffers(1, &depthStencilBuffer);
        glBindRenderbuffer(GL_RENDERBUFFER, depthStencilBuffer);
        glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8_OES, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depthStencilBuffer);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, depthStencilBuffer);
    }
    const GLenum status = glCheckFramebufferStatus(GL_FRAMEBUFFER);
    glClearColor(0, 0, 0, 0);
    // A texture loaded without data has undefined pixels; clearing makes it transparent until
    // something is drawn.
    if (status == GL_FRAMEBUFFER_COMPLETE)
        clear(0, 0, 0, 0, 1);
    glBindFramebuffer(GL_FRAMEBUFFER, before);
    if (status != GL_FRAMEBUFFER_COMPLETE)
        os::log(
            os::LogError, "drawing", "no texture of " + std::to_string(width) + " x " + std::to_string(height) + " to draw on");

    // The callbacks run when the renderer reaches the commands, which is after begin and end have
    // returned.
    openCommand.func = [this] { open(); };
    closeCommand.func = [this] { close(); };
    return status == GL_FRAMEBUFFER_COMPLETE;
}

RenderTexture::~RenderTexture()
{
    // Zero when initWithSize stopped before making it.
    if (frameBuffer)
        glDeleteFramebuffers(1, &frameBuffer);
    if (depthStencilBuffer)
        glDeleteRenderbuffers(1, &depthStencilBuffer);
}

// --- Drawing into it --------------------------------------------------------------------------------------------------

void RenderTexture::begin()
{
    Director* director = Director::getInstance();
    Renderer* renderer = director->getRenderer();
    // The same command objects serve each picture and can wait in the queue only once, so an
    // earlier picture is rendered out first.
    if (openCommand.isQueued())
        renderer->render(); // the picture before this one is still to be drawn
    clears = false;

    director->pushMatrix();
    // Nodes drawn until end are placed from the texture's own corner and not from where this node
    // stands in the scene.
    director->loadMatrix({});
    openCommand.init(0);
    // Queued before the group is pushed, so it runs in the outer group ahead of everything drawn
    // into the texture.
    renderer->addCommand(&openCommand);
    group.init(0);
    renderer->addCommand(&group);
    renderer->pushGroup(group.getGroupId());
    outerView = renderer->getViewSize();
    renderer->setViewSize({ static_cast<float>(width), static_cast<float>(height) });
}

void RenderTexture::beginWithClear(float r, float g, float b, float a, float depth)
{
    begin();
    // Set after begin for two reasons: begin resets `clears`, and it may first render the previous
    // picture, which still needs its own colour and depth. open reads the values later.
    clears = true;
    clearColor = { r, g, b, a };
    clearDepth = depth;
}

void RenderTexture::end()
{
    Director* director = Director::getInstance();
    Renderer* renderer = director->getRenderer();
    renderer->setViewSize(outerView);
    // The group is closed before the next command is added, so closeCommand lands behind it in the
    // outer group.
    renderer->popGroup();
    closeCommand.init(0);
    renderer->addCommand(&closeCommand);
    director->popMatrix();
}

void RenderTexture::open()
{
    saved = std::make_unique<SavedState>();
    saved->save();
    glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
    glViewport(0, 0, width, height);
    // A clip around this node must not cut the texture's picture. glClear obeys the scissor and
    // the colour mask too, so all this comes before the clearing.
    glDisable(GL_SCISSOR_TEST);
    glDisable(GL_STENCIL_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    if (clears)
        clear(clearColor.r, clearColor.g, clearColor.b, clearColor.a, clearDepth);
    // One unit is one pixel, with (0, 0) at the bottom left.
    Director::getInstance()->getRenderer()->setProjection(
        Mat4::orthographic(0, static_cast<float>(width), 0, static_cast<float>(height), -10000, 10000));
}

void RenderTexture::close()
{
    if (saved)
        saved->restore();
    saved = nullptr;
}

void RenderTexture::clear(float r, float g, float b, float a, float depth)
{
    glClearColor(r, g, b, a);
    glClearDepthf(depth);
    glClearStencil(0);
    // glClear writes only what the masks let through, so the stencil and depth masks are opened
    // first.
    glStencilMask(~0u);
    glDepthMask(GL_TRUE);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

// --- The picture ------------------------------------------------------------------------------------------------------

RefPtr<Image> RenderTexture::readImage()
{
    // Four bytes a pixel, as glReadPixels is asked for RGBA. Only what has been rendered is read;
    // a picture still in the queue is not in it.
    const size_t row = static_cast<size_t>(width) * 4;
    std::vector<uint8_t> bottomUp(row * height), pixels(row * height);
    GLint before = 0;
    glGetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bottomUp.data());
    glBindFramebuffer(GL_FRAMEBUFFER, before);
    // OpenGL starts at the bottom row, the image at the top: with height 3, row 0 goes to row 2.
    for (int y = 0; y < height; ++y)
        std::copy_n(&bottomUp[y * row], row, &pixels[(height - 1 - y) * row]);
    auto image = makeRef<Image>();
    image->loadRaw(pixels.data(), pixels.size(), width, height, 8, true);
    return image;
}

// The sprite is visited by hand with this node's transform, so it shows where this node stands. It
// exists only after initWithSize has loaded the texture.
void RenderTexture::draw(Renderer* renderer, const Mat4& transform, uint32_t flags) { sprite->visit(renderer, transform, flags); }

}
