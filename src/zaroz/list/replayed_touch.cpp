/*
 * Feeds made-up touches into the GL view's own touch functions. The id that begin hands out is
 * sent again by the matching end or cancel, and whichever of those two comes first closes the
 * touch; tap sends both halves at once under an id of its own.
 */
#include "src/zaroz/list/replayed_touch.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "src/zaroz/tools/call_back_node.h"

#include <utility>

namespace zaroz {

using vestra::GLView;
using vestra::Vec2;

namespace {

using Phase = void (GLView::*)(int count, const intptr_t ids[], const float xs[], const float ys[]);

intptr_t newId()
{
    static intptr_t last = 0;
    return --last;
}

void send(Phase phase, intptr_t id, const Vec2& point)
{
    vestra::runOnEngineThread([=] {
        const vestra::Director& director = *vestra::Director::getInstance();
        GLView* view = director.getGLView();
        // The point is scaled, then shifted: pixel 300 with a view scale of 0.5 and a viewport
        // origin of 100 gives 250.
        const Vec2 pixels = director.toGLPoint(point);
        const float x = view->getViewPort().origin.x + pixels.x * view->getScaleX();
        const float y = view->getViewPort().origin.y + pixels.y * view->getScaleY();
        (view->*phase)(1, &id, &x, &y);
    });
}

void sendLater(Phase phase, intptr_t id, const Vec2& point)
{
    addCallBack([=] { send(phase, id, point); }, 0.1f);
}

}

void ReplayedTouch::tap(const Vec2& point)
{
    const intptr_t id = newId();
    send(&GLView::touchesBegan, id, point);
    send(&GLView::touchesEnded, id, point);
}

void ReplayedTouch::begin(const Vec2& point)
{
    id = newId();
    down = true;
    // Noted before the send, so that isArrival can recognise the touch when it comes in.
    onTheWay.insert(id);
    send(&GLView::touchesBegan, id, point);
}

void ReplayedTouch::end(const Vec2& point)
{
    if (std::exchange(down, false))
        sendLater(&GLView::touchesEnded, id, point);
}

void ReplayedTouch::cancel(const Vec2& point)
{
    if (std::exchange(down, false))
        sendLater(&GLView::touchesCancelled, id, point);
}

}
