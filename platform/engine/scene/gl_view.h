// The window: its OpenGL ES 2 context, its shape in design points, and the touches that come through it.
#pragma once

#include "platform/engine/object/geometry.h"
#include "platform/engine/object/ref.h"

#include <cstdint>
#include <memory>
#include <string>

namespace vestra {

class Image;
class TextInputReceiver;

enum class ResolutionPolicy { WidthFixed, HeightFixed }; // the other side follows the screen's shape

struct GLContextAttributes {
    int red = 8, green = 8, blue = 8, alpha = 8, depth = 24, stencil = 8, multisampling = 0;
};

class GLView : public Ref {
public:
    static void setContextAttributes(const GLContextAttributes& attributes);
    static GLView* create(const std::string& name); // Null when no OpenGL context can be created.
    ~GLView() override;

    void setDesignResolutionSize(float width, float height, ResolutionPolicy policy);
    const Size& getDesignResolutionSize() const { return designSize; }
    Size getFrameSize() const; // pixels
    float getScaleX() const; // pixels a point
    float getScaleY() const;
    Rect getViewPort() const; // pixels; in the middle of a window of another shape
    int getDPI() const;
    Vec2 getSafeAreaShares() const; // of width and height; (1, 1) when not known
    Rect getSafeAreaRect() const; // in design points

    void setScissor(const Rect& points);
    Rect getScissor() const;
    void setScissorEnabled(bool on);
    bool isScissorEnabled() const;
    bool hasVRRenderer() const { return false; }

    // The points are in pixels, with y downwards. Real and simulated touches both come through here.
    void touchesBegan(int count, const intptr_t ids[], const float xs[], const float ys[]);
    void touchesMoved(int count, const intptr_t ids[], const float xs[], const float ys[]);
    void touchesEnded(int count, const intptr_t ids[], const float xs[], const float ys[]);
    void touchesCancelled(int count, const intptr_t ids[], const float xs[], const float ys[]);

    // Typed text goes to the receiver; null ends the input. A receiver must unregister before it is destroyed.
    void setTextInputReceiver(TextInputReceiver* receiver);
    TextInputReceiver* getTextInputReceiver() const { return textInput; }

    void pollInput(); // hands the window's events on
    void clear();
    void swapBuffers();
    RefPtr<Image> capture() const; // what is drawn but not yet shown, opaque

private:
    struct Window;
    GLView();
    void keepShape();
    void handTouches(int phase, int count, const intptr_t ids[], const float xs[], const float ys[]);

    std::unique_ptr<Window> window;
    TextInputReceiver* textInput = nullptr;
    Size designSize;
    ResolutionPolicy policy = ResolutionPolicy::WidthFixed;
};

}
