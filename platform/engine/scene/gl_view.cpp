/*
 * Opens an SDL window with an OpenGL ES 2 context and translates between its pixels and the game's
 * design points. Nearly all conversions, for scissor and touches alike, rest on getViewPort, which
 * centres the design area in the window. Once per frame pollInput empties SDL's queue and passes
 * touches and keys to the event dispatcher, typed text to the registered receiver, and window
 * changes to keepShape and the application. The context attributes must be set before create,
 * because they are read only while the window opens.
 */
#include "platform/engine/scene/gl_view.h"

#include "platform/base/device.h"
#include "platform/base/log.h"
#include "platform/engine/device/display.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/input/text_input.h"
#include "platform/engine/java/jni.h"
#include "platform/engine/render/worker_context.h"
#include "platform/engine/scene/application.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/image.h"
#include "platform/engine/texture/texture_cache.h"

#include <GLES2/gl2.h>
#include <SDL.h>
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <vector>

namespace vestra {

namespace {

GLContextAttributes contextAttributes;

struct PixelSize {
    int width, height;
};

// The window's size when nothing else decides it, and the shape a desktop window is given.
constexpr PixelSize phone { 540, 1170 };
constexpr intptr_t mouseId = 0;
constexpr int firstSafeAreaApiLevel = 28;

PixelSize screenSize(bool onDisplay)
{
    PixelSize size = phone;
    if (const char* wanted = std::getenv("VESTRA_SCREEN")) {
        if (std::sscanf(wanted, "%dx%d", &size.width, &size.height) == 2 && size.width > 0 && size.height > 0)
            return size;
        os::log(os::LogWarning, "view", "VESTRA_SCREEN is not like 1080x2340: " + std::string(wanted));
        // sscanf may have stored a width before it failed on the height, so both are put back.
        size = phone;
    }
    SDL_Rect usable;
    if (onDisplay && SDL_GetDisplayUsableBounds(0, &usable) == 0) {
        const int height = usable.h * 9 / 10;
        // Multiplying first matters in whole numbers, since 540 / 1170 alone would be 0. A usable
        // height of 1000 gives a window 900 high and 900 * 540 / 1170 = 415 wide.
        size = { height * phone.width / phone.height, height };
    }
    return size;
}

KeyCode keyCodeOf(SDL_Keycode key)
{
    // SDL's letter codes are consecutive, and this needs the letters of KeyCode to be so too:
    // SDLK_c lies two past SDLK_a and lands two past KeyCode::A.
    if (key >= SDLK_a && key <= SDLK_z)
        return static_cast<KeyCode>(static_cast<int>(KeyCode::A) + key - SDLK_a);
    switch (key) {
    case SDLK_AC_BACK:
    case SDLK_ESCAPE: return KeyCode::Back;
    case SDLK_RETURN: return KeyCode::Return;
    case SDLK_LSHIFT: return KeyCode::LeftShift;
    case SDLK_LALT: return KeyCode::LeftAlt;
    case SDLK_MENU: return KeyCode::Menu;
    case SDLK_LEFT: return KeyCode::LeftArrow;
    case SDLK_RIGHT: return KeyCode::RightArrow;
    case SDLK_UP: return KeyCode::UpArrow;
    case SDLK_DOWN: return KeyCode::DownArrow;
    case SDLK_MINUS: return KeyCode::Minus;
    case SDLK_EQUALS: return KeyCode::Equal;
    default: return KeyCode::None;
    }
}

// A minimised window is an application in the background.
void followWindowState(int change)
{
    Application* game = Application::getInstance();
    if (game && change == SDL_WINDOWEVENT_MINIMIZED)
        game->enterBackground();
    else if (game && (change == SDL_WINDOWEVENT_RESTORED || change == SDL_WINDOWEVENT_MAXIMIZED))
        game->enterForeground();
}

}

struct GLView::Window {
    SDL_Window* handle = nullptr;
    SDL_GLContext context = nullptr;
    bool mouseDown = false;

    // Takes things down in the reverse order of their making: the worker context, the main
    // context, the window, then the video subsystem. The null checks are for an open that failed
    // halfway.
    ~Window()
    {
        gl::closeWorkerContext();
        if (context)
            SDL_GL_DeleteContext(context);
        if (handle)
            SDL_DestroyWindow(handle);
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    bool open(const std::string& title)
    {
        SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1"); // the other way knows no OpenGL ES
        // SDL can make mouse events out of touches and touches out of mouse events. Because
        // pollInput handles both kinds, one press would then be handed on twice under different
        // ids.
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // one touch is one touch
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
        if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0)
            return false;
        const GLContextAttributes& wanted = contextAttributes;
        // SDL picks the window's pixel format from these, so they have to be set before
        // SDL_CreateWindow. A multisampling of 4 asks for one multisample buffer with 4 samples; 0
        // turns it off.
        const std::array<std::pair<SDL_GLattr, int>, 10> attributes { {
            { SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES },
            { SDL_GL_CONTEXT_MAJOR_VERSION, 2 },
            { SDL_GL_RED_SIZE, wanted.red },
            { SDL_GL_GREEN_SIZE, wanted.green },
            { SDL_GL_BLUE_SIZE, wanted.blue },
            { SDL_GL_ALPHA_SIZE, wanted.alpha },
            { SDL_GL_DEPTH_SIZE, wanted.depth },
            { SDL_GL_STENCIL_SIZE, wanted.stencil },
            { SDL_GL_MULTISAMPLEBUFFERS, wanted.multisampling > 0 },
            { SDL_GL_MULTISAMPLESAMPLES, wanted.multisampling },
        } };
        for (auto [attribute, value] : attributes)
            SDL_GL_SetAttribute(attribute, value);

        // The offscreen driver has no real display to measure, so the window then gets the phone
        // size unless VESTRA_SCREEN names another.
        const bool onDisplay = SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
        const PixelSize size = screenSize(onDisplay);
        handle = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, size.width, size.height,
            SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE);
        context = handle ? SDL_GL_CreateContext(handle) : nullptr;
        // Makes swapBuffers wait for the display's refresh, where the driver allows it.
        if (context)
            SDL_GL_SetSwapInterval(1);
        return context;
    }

    Size pixels() const
    {
        int width = 0, height = 0;
        // Asks for the drawable's size because glViewport and glScissor count in its pixels, while
        // SDL_GetWindowSize may count in other units.
        SDL_GL_GetDrawableSize(handle, &width, &height);
        return { static_cast<float>(width), static_cast<float>(height) };
    }
};

GLView::GLView() = default;

// Defined here and not in the header because unique_ptr can only destroy a Window whose full type
// is known.
GLView::~GLView() = default;

void GLView::setContextAttributes(const GLContextAttributes& attributes) { contextAttributes = attributes; }

GLView* GLView::create(const std::string& name)
{
    auto view = RefPtr<GLView>::adopt(new GLView);
    view->window = std::make_unique<Window>();
    if (!view->window->open(name)) {
        os::log(os::LogError, "view", "no OpenGL ES window: " + std::string(SDL_GetError()));
        return nullptr;
    }
    // Until setDesignResolutionSize is called, one point is one pixel.
    view->designSize = view->getFrameSize();
    glViewport(0, 0, static_cast<int>(view->designSize.width), static_cast<int>(view->designSize.height));
    // The local RefPtr gives up its reference on return. This extra one belongs to the release
    // pool, so the caller must keep its own before the pool is next cleared; Director::setGLView
    // does.
    view->retain();
    view->autorelease();
    return view;
}

// --- Sizes ------------------------------------------------------------------------------------------------------------

void GLView::setDesignResolutionSize(float width, float height, ResolutionPolicy newPolicy)
{
    // The side that is not fixed is computed, and the value passed for it is ignored. In a window
    // of 1080 x 2340 pixels, a fixed width of 720 gives a height of 720 * 2340 / 1080 = 1560.
    policy = newPolicy;
    const Size pixels = getFrameSize();
    if (policy == ResolutionPolicy::WidthFixed)
        height = width * pixels.height / pixels.width;
    else
        width = height * pixels.width / pixels.height;
    designSize = { width, height };
}

Size GLView::getFrameSize() const { return window->pixels(); }

float GLView::getScaleX() const { return getViewPort().size.width / designSize.width; }

float GLView::getScaleY() const { return getViewPort().size.height / designSize.height; }

Rect GLView::getViewPort() const
{
    const Size pixels = getFrameSize();
    // The smaller scale lets the whole design fit. For 720 x 1560 points in 1080 x 1170 pixels it
    // is min(1.5, 0.75) = 0.75, so the picture is 540 wide with a margin of 270 on the left and
    // right.
    const float scale = std::min(pixels.width / designSize.width, pixels.height / designSize.height);
    // Margins are whole pixels. When 5 are left over the margin is 2, and the viewport takes the
    // odd pixel, so the two scales can differ very slightly.
    const Vec2 margin { std::floor((pixels.width - std::round(designSize.width * scale)) / 2),
        std::floor((pixels.height - std::round(designSize.height * scale)) / 2) };
    return { margin.x, margin.y, pixels.width - 2 * margin.x, pixels.height - 2 * margin.y };
}

int GLView::getDPI() const { return Display::getDPI(); }

Vec2 GLView::getSafeAreaShares() const
{
    if (os::apiLevel() < firstSafeAreaApiLevel)
        return { 1, 1 };
    const jni::Method method = jni::findStatic("org/vestra/lib/VestraHelper", "GetSafeAreaPercentage", "()[F");
    if (!method)
        return { 1, 1 };
    const jni::LocalRef shares(static_cast<jfloatArray>(method.env->CallStaticObjectMethod(method.type, method.id)));
    // A pending Java exception has to be cleared before further JNI calls, so this comes before
    // the array is read.
    if (jni::clearException(method.env))
        return { 1, 1 };
    const std::vector<float> values = jni::toFloats(shares);
    // Anything but two positive numbers counts as not known.
    return values.size() == 2 && values[0] > 0 && values[1] > 0 ? Vec2 { values[0], values[1] } : Vec2 { 1, 1 };
}

Rect GLView::getSafeAreaRect() const
{
    const Vec2 shares = getSafeAreaShares();
    const Size safe { designSize.width * shares.x, designSize.height * shares.y };
    // What is cut off is split evenly between opposite sides: a height share of 0.9 on 1560 points
    // leaves 1404, starting at 78.
    return { (designSize.width - safe.width) / 2, (designSize.height - safe.height) / 2, safe.width, safe.height };
}

// --- Scissor ----------------------------------------------------------------------------------------------------------

void GLView::setScissor(const Rect& points)
{
    constexpr float farAway = 1e6f; // whatever a node's size may be
    // Limits the edge before the cast, because converting a float outside int's range is
    // undefined. With fmin and fmax a NaN also ends up as a number.
    auto pixel = [](float edge) { return static_cast<int>(std::fmax(-farAway, std::fmin(std::floor(edge + 0.5f), farAway))); };
    const float x = getScaleX(), y = getScaleY();
    // Edges are rounded, not widths, so neighbours that share an edge leave neither gap nor
    // overlap. At scale 1.5, points 0 to 5 become pixels 0 to 8, and 5 to 10 become 8 to 15.
    const int left = pixel(points.getMinX() * x), right = pixel(points.getMaxX() * x);
    const int bottom = pixel(points.getMinY() * y), top = pixel(points.getMaxY() * y);
    const Vec2 margin = getViewPort().origin;
    // OpenGL rejects a negative width or height, so a reversed rectangle becomes an empty one.
    glScissor(left + pixel(margin.x), bottom + pixel(margin.y), std::max(right - left, 0), std::max(top - bottom, 0));
}

Rect GLView::getScissor() const
{
    GLint box[4];
    glGetIntegerv(GL_SCISSOR_BOX, box);
    const float x = getScaleX(), y = getScaleY();
    const Vec2 margin = getViewPort().origin;
    // The box holds whole pixels, so the result can differ a little from what was set: an edge at
    // 5 points with scale 1.5 sits on pixel 8 and comes back as 5.33.
    return { (box[0] - margin.x) / x, (box[1] - margin.y) / y, box[2] / x, box[3] / y };
}

void GLView::setScissorEnabled(bool on)
{
    if (on)
        glEnable(GL_SCISSOR_TEST);
    else
        glDisable(GL_SCISSOR_TEST);
}

bool GLView::isScissorEnabled() const { return glIsEnabled(GL_SCISSOR_TEST); }

// --- Input ------------------------------------------------------------------------------------------------------------

using Phase = EventDispatcher::TouchPhase;

void GLView::touchesBegan(int count, const intptr_t ids[], const float xs[], const float ys[])
{
    handTouches(static_cast<int>(Phase::Began), count, ids, xs, ys);
}

void GLView::touchesMoved(int count, const intptr_t ids[], const float xs[], const float ys[])
{
    handTouches(static_cast<int>(Phase::Moved), count, ids, xs, ys);
}

void GLView::touchesEnded(int count, const intptr_t ids[], const float xs[], const float ys[])
{
    handTouches(static_cast<int>(Phase::Ended), count, ids, xs, ys);
}

void GLView::touchesCancelled(int count, const intptr_t ids[], const float xs[], const float ys[])
{
    handTouches(static_cast<int>(Phase::Cancelled), count, ids, xs, ys);
}

// The phase travels as an int because the header does not include the dispatcher's enum. Each
// point loses the margin, is scaled to design points and has its y turned up. With a scale of
// 0.75, a left margin of 270 and a design of 720 x 1560, pixel (540, 390) becomes (360, 1040).
void GLView::handTouches(int phase, int count, const intptr_t ids[], const float xs[], const float ys[])
{
    std::vector<int64_t> touchIds(ids, ids + count);
    std::vector<Vec2> points;
    const Vec2 margin = getViewPort().origin;
    for (int i = 0; i < count; ++i)
        points.push_back({ (xs[i] - margin.x) / getScaleX(), designSize.height - (ys[i] - margin.y) / getScaleY() });
    Director::getInstance()->getEventDispatcher()->dispatchTouches(
        static_cast<Phase>(phase), count, touchIds.data(), points.data());
}

void GLView::setTextInputReceiver(TextInputReceiver* receiver)
{
    // The pointer is not owned. SDL sends SDL_TEXTINPUT events only between the start and stop
    // calls below.
    textInput = receiver;
    if (receiver)
        SDL_StartTextInput();
    else
        SDL_StopTextInput();
}

void GLView::pollInput()
{
    // A handler may drop the last other reference to this view while the loop is still using it.
    const RefPtr<GLView> stillHere = this;
    EventDispatcher* dispatcher = Director::getInstance()->getEventDispatcher();
    auto mouse = [this](Phase phase, int x, int y) {
        const float px = static_cast<float>(x), py = static_cast<float>(y);
        handTouches(static_cast<int>(phase), 1, &mouseId, &px, &py);
    };
    auto finger = [this](Phase phase, const SDL_TouchFingerEvent& event) {
        const auto id = static_cast<intptr_t>(event.fingerId) + 1; // 0 is the mouse
        // SDL gives finger positions as shares from 0 to 1, so they are first turned into pixels,
        // the unit handTouches expects.
        const float x = event.x * getFrameSize().width, y = event.y * getFrameSize().height;
        handTouches(static_cast<int>(phase), 1, &id, &x, &y);
    };

    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        switch (event.type) {
        case SDL_QUIT: Director::getInstance()->end("the window was closed"); break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.button == SDL_BUTTON_LEFT) {
                // Remembered so that motion counts as a touch only while the left button is held;
                // bare hovering is ignored.
                window->mouseDown = event.type == SDL_MOUSEBUTTONDOWN;
                mouse(window->mouseDown ? Phase::Began : Phase::Ended, event.button.x, event.button.y);
            }
            break;
        case SDL_MOUSEMOTION:
            if (window->mouseDown)
                mouse(Phase::Moved, event.motion.x, event.motion.y);
            break;
        case SDL_FINGERDOWN: finger(Phase::Began, event.tfinger); break;
        case SDL_FINGERMOTION: finger(Phase::Moved, event.tfinger); break;
        case SDL_FINGERUP: finger(Phase::Ended, event.tfinger); break;
        case SDL_TEXTINPUT:
            if (textInput)
                textInput->insertText(event.text.text);
            break;
        case SDL_KEYDOWN:
            // While a receiver is set, keys go to it and not to the dispatcher. Backspace, return
            // and Ctrl+V are handled here because they do not arrive as typed text.
            if (textInput && event.key.keysym.sym == SDLK_BACKSPACE)
                textInput->deleteBackward();
            else if (textInput && event.key.keysym.sym == SDLK_RETURN)
                textInput->returnPressed();
            else if (textInput && event.key.keysym.sym == SDLK_v && event.key.keysym.mod & KMOD_CTRL) {
                char* pasted = SDL_GetClipboardText();
                textInput->insertText(pasted);
                // SDL allocated the string and leaves it to the caller to free.
                SDL_free(pasted);
            } else if (!event.key.repeat && !textInput)
                dispatcher->dispatchKey(keyCodeOf(event.key.keysym.sym), true);
            break;
        case SDL_KEYUP:
            if (!textInput)
                dispatcher->dispatchKey(keyCodeOf(event.key.keysym.sym), false);
            break;
        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
                keepShape();
            followWindowState(event.window.event);
            break;
        default: break;
        }
    }
}

// The design size is laid out once, so the game only scales. A window that cannot keep the shape gets margins.
void GLView::keepShape()
{
    int width = 0, height = 0;
    SDL_GetWindowSize(window->handle, &width, &height);
    const int fitting = static_cast<int>(std::lround(height * designSize.width / designSize.height));
    // Setting the size raises another size event, which comes back here. The tolerance of one
    // pixel ends that round: a height of 1000 with a design of 720 x 1560 wants 462, and 461 or
    // 463 is left alone. Maximised and fullscreen windows keep their size and get margins.
    if (std::abs(fitting - width) > 1 && !(SDL_GetWindowFlags(window->handle) & (SDL_WINDOW_MAXIMIZED | SDL_WINDOW_FULLSCREEN)))
        SDL_SetWindowSize(window->handle, fitting, height);
    const Rect port = getViewPort();
    glViewport(static_cast<int>(port.origin.x), static_cast<int>(port.origin.y), static_cast<int>(port.size.width),
        static_cast<int>(port.size.height));
    Director::getInstance()->getTextureCache()->sharpenForLargerScreen();
}

void GLView::clear()
{
    glClearColor(0, 0, 0, 1);
    glClearStencil(0);
    // glClear obeys the write masks, so a draw that left them off would let old depth or stencil
    // values survive into this frame.
    glDepthMask(GL_TRUE);
    glStencilMask(~0u);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void GLView::swapBuffers() { SDL_GL_SwapWindow(window->handle); }

RefPtr<Image> GLView::capture() const
{
    const int width = static_cast<int>(getFrameSize().width), height = static_cast<int>(getFrameSize().height);
    const size_t row = static_cast<size_t>(width) * 4;
    // Must run before swapBuffers, after which the back buffer's contents are undefined. Rows of
    // four-byte pixels already meet OpenGL's default alignment of 4, so no padding has to be
    // allowed for.
    std::vector<uint8_t> bottomUp(row * height), pixels(row * height);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, bottomUp.data());
    // OpenGL delivers the bottom row first, so row 0 is copied to height - 1 and the last row to
    // 0.
    for (int y = 0; y < height; ++y)
        std::copy_n(&bottomUp[y * row], row, &pixels[(height - 1 - y) * row]);
    // Blending can leave any alpha in the buffer, which would make parts of the picture
    // see-through. Alpha is the fourth byte of each pixel: 3, 7, 11 and so on.
    for (size_t alpha = 3; alpha < pixels.size(); alpha += 4)
        pixels[alpha] = 255;
    auto image = makeRef<Image>();
    image->loadRaw(pixels.data(), pixels.size(), width, height, 8, true);
    return image;
}

}
