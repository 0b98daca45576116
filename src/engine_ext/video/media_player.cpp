/*
 * Plays one source through a media engine and draws its pictures with a child sprite. Calls such
 * as play() and seekTo() do nothing without both an engine and a source; otherwise they go to the
 * engine and then refresh the controller. Events from the engine's threads set the playing flag
 * and are queued for the listener. While that flag is set, draw() fetches the newest picture, and
 * it arranges the sprite again when something about the layout has changed.
 */
#include "src/engine_ext/video/media_player.h"

#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "src/engine_ext/video/basic_media_controller.h"

namespace vestra {

MediaPlayer* MediaPlayer::create() { return createWith<MediaPlayer>(&MediaPlayer::init); }

MediaPlayer::MediaPlayer() : engine(MediaEngineFactory::getInstance()->createMediaEngine())
{
    if (!engine)
        return;
    addProtectedChild(picture.getSprite());
    // Clearing the unique_ptr empties it before the engine is deleted, so a late event must not
    // reach the engine through the member.
    MediaEngine* decoder = engine.get(); // its threads may still call while it is being destroyed
    // The frame callback runs inside transferVideoFrame(), thus within draw(), and can set
    // layoutDirty without a lock.
    engine->setCallbacks(
        [this, decoder](
            MEMediaEventType event) { onEngineEvent(event, event == MEMediaEventType::Stopped && decoder->isPlaybackEnded()); },
        [this](const MEVideoFrame& frame) { layoutDirty |= picture.show(frame); });
}

MediaPlayer::~MediaPlayer()
{
    // The controller goes first, since it holds a bare pointer to this player. The engine follows
    // while the members its threads use still exist, and the icons come last, when the
    // controller's buttons no longer hold them here.
    removeAllProtectedChildren();
    controller = nullptr;
    if (engine)
        engine->close();
    engine = nullptr;
    MediaPlayerControl::releaseUnusedIcons();
}

bool MediaPlayer::init()
{
    if (!Widget::init())
        return false;
    setUserInputEnabled(userInput);
    return true;
}

// --- What is played ---------------------------------------------------------------------------------------------------

MediaPlayer* MediaPlayer::clone()
{
    MediaPlayer* copy = create();
    // In full screen the content size is not the windowed one, so that is copied instead, and
    // before full screen is set, as setContentSize() overwrites windowedSize. The listener is
    // added last and hears nothing of the copy's own switch.
    copy->setContentSize(fullScreen ? windowedSize : getContentSize());
    copy->setSource(source);
    copy->setLooping(looping);
    copy->setKeepAspectRatioEnabled(keepAspectRatio);
    copy->setFullScreenEnabled(fullScreen);
    copy->setUserInputEnabled(userInput);
    copy->style = style;
    if (listener) // Only the engine thread changes it.
        copy->addEventListener(*listener);
    return copy;
}

void MediaPlayer::setFileName(const std::string& name) { setSource(FileUtils::getInstance()->fullPathForFilename(name)); }

void MediaPlayer::setURL(const std::string& url) { setSource(url); }

void MediaPlayer::setSource(const std::string& newSource)
{
    // The same source again leaves a running video alone. A new one is only noted here; play()
    // opens it when it finds the engine closed.
    if (newSource == source)
        return;
    if (engine)
        engine->close();
    source = newSource;
}

// --- Playing ----------------------------------------------------------------------------------------------------------

void MediaPlayer::play()
{
    if (!canPlay())
        return;
    if (engine->getState() == MEMediaState::Closed) {
        // With autoplay on, the video starts once it is opened, without a call to play() from
        // here.
        engine->setAutoPlay(true);
        engine->open(source);
    } else {
        engine->play();
    }
    updateMediaController();
}

void MediaPlayer::stop()
{
    if (!canPlay())
        return;
    engine->stop();
    updateMediaController();
}

void MediaPlayer::pausePlayback()
{
    if (!canPlay())
        return;
    engine->pause();
    updateMediaController();
}

void MediaPlayer::resumePlayback()
{
    if (!canPlay())
        return;
    const MEMediaState state = engine->getState();
    // Unlike play(), this never opens a source that is closed.
    if (state == MEMediaState::Paused || state == MEMediaState::Stopped)
        engine->play();
    updateMediaController();
}

void MediaPlayer::pause()
{
    Widget::pause();
    pausePlayback();
}

void MediaPlayer::resume()
{
    resumePlayback();
    Widget::resume();
}

void MediaPlayer::seekTo(float seconds)
{
    if (!canPlay())
        return;
    engine->setCurrentTime(seconds);
    updateMediaController();
}

void MediaPlayer::setLooping(bool on)
{
    looping = on;
    if (engine)
        engine->setLoop(on);
}

void MediaPlayer::setPlayRate(float rate)
{
    if (canPlay())
        engine->setRate(rate);
}

MediaPlayer::State MediaPlayer::getState() const
{
    if (!canPlay())
        return State::CLOSED;
    // Mapped by name because the numbers differ: Error is 5 in the engine's enum and 6 in State.
    switch (engine->getState()) {
    case MEMediaState::Preparing: return State::PREPARING;
    case MEMediaState::Playing: return State::PLAYING;
    case MEMediaState::Paused: return State::PAUSED;
    case MEMediaState::Stopped: return State::STOPPED;
    case MEMediaState::Error: return State::ERROR;
    default: return State::CLOSED;
    }
}

float MediaPlayer::getCurrentTime() const { return canPlay() ? static_cast<float>(engine->getCurrentTime()) : 0; }

float MediaPlayer::getDuration() const { return canPlay() ? static_cast<float>(engine->getDuration()) : 0; }

// --- Control and news -------------------------------------------------------------------------------------------------

void MediaPlayer::setUserInputEnabled(bool on)
{
    // Switching off only disables the controller, so switching on again reuses it. The usual one
    // is made only when there is none.
    userInput = on;
    if (controller)
        controller->setEnabled(on);
    else if (on)
        setMediaController(BasicMediaController::create(this));
}

void MediaPlayer::setMediaController(MediaController* newController)
{
    if (controller)
        removeProtectedChild(controller);
    controller = newController;
    if (!controller)
        return;
    controller->setNormalizedPosition({ 0.5f, 0.5f });
    controller->setAnchorPoint({ 0.5f, 0.5f });
    controller->setEnabled(userInput);
    addProtectedChild(controller, 1);
}

void MediaPlayer::updateMediaController()
{
    if (userInput && controller)
        controller->updateControllerState();
}

void MediaPlayer::onEngineEvent(MEMediaEventType event, bool ended)
{
    switch (event) {
    case MEMediaEventType::Playing:
        if (!playing)
            onPlayEvent(EventType::PLAYING);
        break;
    case MEMediaEventType::Paused: onPlayEvent(EventType::PAUSED); break;
    case MEMediaEventType::Stopped: onPlayEvent(ended ? EventType::COMPLETED : EventType::STOPPED); break;
    case MEMediaEventType::Error: onPlayEvent(EventType::ERROR); break;
    }
}

void MediaPlayer::onPlayEvent(EventType event)
{
    // Any other event clears the flag, and draw() then fetches no more pictures. FULLSCREEN_SWITCH
    // goes straight to sendEvent() and so leaves it alone.
    playing = event == EventType::PLAYING;
    sendEvent(event);
}

void MediaPlayer::addEventListener(EventListener newListener)
{
    // Declared before the lock and so destroyed after it. A listener whose destruction led back
    // here would otherwise wait for a mutex that this thread holds.
    std::shared_ptr<const EventListener> next;
    if (newListener)
        next = std::make_shared<const EventListener>(std::move(newListener));
    std::lock_guard lock(listenerMutex);
    std::swap(listener, next); // the old one goes after the lock
}

void MediaPlayer::sendEvent(EventType event)
{
    std::unique_lock lock(listenerMutex);
    std::weak_ptr<const EventListener> target = listener;
    const bool wanted = listener != nullptr;
    lock.unlock();
    if (!wanted)
        return;
    // The queue keeps neither player nor listener alive, so the event is dropped if one has gone
    // by then. Both are held during the call, so the listener may even replace itself.
    runOnEngineThread([self = Weak<MediaPlayer>(this), target = std::move(target), event] {
        const auto call = target.lock(); // replaced meanwhile: nobody waits for it any more
        if (const RefPtr<MediaPlayer> player = self.get(); player && call)
            (*call)(player, event);
    });
}

void MediaPlayer::onExit()
{
    // This also drops events still in the queue, as their weak reference then finds nothing.
    addEventListener({});
    Widget::onExit();
}

// --- Looks ------------------------------------------------------------------------------------------------------------

void MediaPlayer::setContentSize(const Size& size)
{
    Widget::setContentSize(size);
    windowedSize = size;
    if (controller)
        controller->setContentSize(size);
}

void MediaPlayer::setKeepAspectRatioEnabled(bool on)
{
    layoutDirty |= keepAspectRatio != on;
    keepAspectRatio = on;
}

void MediaPlayer::setFullScreenEnabled(bool on)
{
    if (fullScreen == on)
        return;
    fullScreen = on;
    const GLView* view = Director::getInstance()->getGLView();
    // Goes past this class's setContentSize(), which would overwrite the windowedSize needed to
    // come back.
    Widget::setContentSize(on && view ? view->getDesignResolutionSize() : windowedSize);
    sendEvent(EventType::FULLSCREEN_SWITCH);
}

void MediaPlayer::draw(Renderer* renderer, const Mat4& transform, uint32_t flags)
{
    if (engine) {
        // Has to come before the layout test, because a new picture can set layoutDirty through
        // the callback.
        if (playing)
            engine->transferVideoFrame();
        if (layoutDirty || flags & (TransformChanged | SizeChanged))
            arrange();
        layoutDirty = false;
        picture.getSprite()->setVisible(playing && !source.empty() && isVisible());
    }
    Widget::draw(renderer, transform, flags);
}

// Stretches or fits the picture into the widget.
void MediaPlayer::arrange()
{
    Sprite* sprite = picture.getSprite();
    const Size own = sprite->getContentSize();
    Size shown = getContentSize();
    if (own.width <= 0 || own.height <= 0 || shown.width <= 0 || shown.height <= 0)
        return;
    // After a quarter turn the sprite's width runs along the widget's height, and the scale
    // applies to the sprite's own sides.
    if (picture.getRotation() % 180 != 0)
        std::swap(shown.width, shown.height);
    sprite->setRotation(static_cast<float>(picture.getRotation()));

    const float ratio = keepAspectRatio ? engine->getVideoOriginAspectRatio() : 0;
    // A widget of 400 by 300 has a ratio of 1.33. A 16 by 9 video keeps the width and gets a
    // height of 225; a square one becomes 300 by 300.
    if (ratio > 0) {
        if (shown.width / shown.height > ratio)
            shown.width = shown.height * ratio;
        else
            shown.height = shown.width / ratio;
    }
    sprite->setScale(shown.width / own.width, shown.height / own.height);
    fitController(shown);

    // Centres the picture: a height of 225 in 300 leaves 37.5 below, and an anchor of 0.5 adds
    // 112.5, which gives 150.
    const Vec2 anchor = sprite->isIgnoreAnchorPointForPosition() ? Vec2() : sprite->getAnchorPoint();
    const Size room = getContentSize();
    sprite->setPosition(
        (room.width - shown.width) / 2 + anchor.x * shown.width, (room.height - shown.height) / 2 + anchor.y * shown.height);
}

void MediaPlayer::fitController(const Size& shown)
{
    if (!controller)
        return;
    const auto orientation = controller->getOrientation();
    if (orientation == MediaController::Orientation::Default) {
        controller->setContentSize(shown);
        return;
    }
    // The sides are swapped because the turn swaps them back: for a picture of 400 by 225 the
    // controller is 225 by 400 before it is turned.
    controller->setContentSize({ shown.height, shown.width });
    controller->setRotation(orientation == MediaController::Orientation::RotatedRight ? 90 : -90);
}

}
