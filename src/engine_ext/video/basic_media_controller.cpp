/*
 * Builds the playback controls over a video and turns touches on them into calls on the player.
 * The nodes are made in a deferred step, and until then root is null, so the methods that size or
 * refresh them return early. A press on the widget fades root and veil in and starts a timer that
 * fades them out when no further press comes. Buttons and seek bar react only while root is opaque
 * enough, and update() keeps the progress bar moving.
 */
#include "src/engine_ext/video/basic_media_controller.h"

#include "platform/base/clock.h"
#include "platform/engine/action/composite_actions.h"
#include "platform/engine/action/instant_actions.h"
#include "platform/engine/action/interval_actions.h"
#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/scene/gl_view.h"
#include "src/engine_ext/video/media_player.h"

#include <algorithm>

namespace vestra {

namespace {

const std::string createKey = "__create_video_controls";
const std::string faderKey = "__media_controller_fader";
constexpr float fadeTime = 0.5f;
// Tested once a second by fadeWhenIdle(), so the fade starts at the first check past this time.
// With checks 1.2, 2.2 and 3.2 seconds after the last press, it starts at 3.2.
constexpr double idleTime = 2.501;
constexpr uint8_t veilOpacity = 150;
// Out of 255. A fade of 0.5 seconds from 0 passes it after 0.1 seconds, and the fade out drops
// below it after 0.4.
constexpr uint8_t leastOpacity = 51; // of controls that react

// A white line of 12 points, to be stretched into bars.
constexpr const char* whiteImage = "iVBORw0KGgoAAAANSUhEUgAAAAwAAAABCAAAAADPgBDlAAAAC0lEQVR42mP4jwQATb8L9UULHnIAAAAASUVORK5CYII=";

constexpr Vec2 middle { 0.5f, 0.5f };

// Scale from points to screen pixels, 1 while there is no view. Sizes meant in pixels are divided
// by it: at a scale of 2, a bar of 12 pixels is 6 points high.
float pixelsAPoint()
{
    const GLView* view = Director::getInstance()->getGLView();
    return view ? view->getScaleY() : 1;
}

Sprite* createBar(const Vec2& anchor, const Vec2& place)
{
    Sprite* bar = Sprite::createFromBase64(whiteImage, "/__bodyImage");
    bar->setAnchorPoint(anchor);
    bar->setStretching(true);
    bar->setNormalizedPosition(place);
    bar->setCascadeOpacityEnabled(true);
    return bar;
}

}

BasicMediaController* BasicMediaController::create(MediaPlayer* player)
{
    auto* controller = vestra::adoptForFrame(new BasicMediaController(player));
    return controller->init() ? controller : nullptr;
}

bool BasicMediaController::init()
{
    if (!MediaController::init())
        return false;
    setTouchEnabled(true);
    // The veil stops at 150 while root goes on to 255, so each has its own fade and takes none
    // from the controller.
    setCascadeOpacityEnabled(false);
    updateControllerState();
    if (player)
        setContentSize(player->getContentSize());
    return true;
}

void BasicMediaController::initRenderer()
{
    MediaController::initRenderer();
    // A delay of 0 leaves the work to the scheduler. A size set before it runs is not lost, as
    // arrange() reads the content size afresh.
    scheduleOnce(
        [this](float) {
            createControls();
            arrange();
            updateControllerState();
        },
        0, createKey);
}

void BasicMediaController::onEnter()
{
    MediaController::onEnter();
    scheduleUpdate();
}

void BasicMediaController::update(float dt)
{
    MediaController::update(dt);
    updateProgress();
}

// --- The parts --------------------------------------------------------------------------------------------------------

void BasicMediaController::createControls()
{
    if (root)
        return;
    veil = Layout::create();
    veil->setBackGroundColor(Color3B::BLACK);
    veil->ignoreContentAdaptWithSize(false);
    veil->setAnchorPoint(middle);
    veil->setNormalizedPosition(middle);
    veil->setOpacity(0);
    addProtectedChild(veil, 1);

    root = Widget::create();
    root->setAnchorPoint(middle);
    root->setNormalizedPosition(middle);
    root->setCascadeOpacityEnabled(true);
    root->setOpacity(0);
    addProtectedChild(root, 10);

    panel = Widget::create();
    panel->setContentSize({ 150, 60 });
    panel->setAnchorPoint(middle);
    panel->setNormalizedPosition(middle);
    panel->setCascadeOpacityEnabled(true);
    root->addProtectedChild(panel);

    // Play and pause share one place, because updateControllerState() never shows both at once.
    play = addButton(panel, MediaPlayerControl::Play, { 0.25f, 0.5f }, &BasicMediaController::pressPlay);
    stopButton = addButton(panel, MediaPlayerControl::Stop, { 0.75f, 0.5f }, &BasicMediaController::pressStop);
    pauseButton = addButton(panel, MediaPlayerControl::Pause, { 0.25f, 0.5f }, &BasicMediaController::pressPause);
    fullScreen = addButton(root, MediaPlayerControl::FullScreen, { 0.03f, 0.97f }, &BasicMediaController::pressFullScreen);
    exitFullScreen
        = addButton(root, MediaPlayerControl::ExitFullScreen, { 0.03f, 0.97f }, &BasicMediaController::pressExitFullScreen);
    fullScreen->setAnchorPoint({ 0, 1 });
    exitFullScreen->setAnchorPoint({ 0, 1 });
    createTimeline();
}

MediaPlayerControl* BasicMediaController::addButton(
    Widget* parent, MediaPlayerControl::Icon icon, const Vec2& place, void (BasicMediaController::*press)())
{
    MediaPlayerControl* button = MediaPlayerControl::create(MediaPlayerControl::frameOf(icon));
    button->setTouchEnabled(true);
    // The touch can go on to the controller below, where a press renews lastPress and keeps the
    // controls from fading.
    button->setSwallowTouches(false);
    button->setCascadeOpacityEnabled(true);
    button->setNormalizedPosition(place);
    button->setVisible(false);
    // Opacity does not stop touches, so a faded button would still act. With this test the first
    // touch only brings the controls up.
    button->setClickListener([this, press](Ref*) {
        if (isShown())
            (this->*press)();
    });
    parent->addProtectedChild(button, 1);
    return button;
}

void BasicMediaController::createTimeline()
{
    timeline = createBar({ 0.5f, 0 }, { 0.5f, 0.1f });
    timeline->setColor({ 128, 128, 128 });
    timeline->setVisible(false);
    root->addProtectedChild(timeline, 1);

    progress = createBar({ 0, 0.5f }, { 0, 0.5f });
    timeline->addChild(progress, 5);

    knob = Sprite::createWithSpriteFrame(MediaPlayerControl::frameOf(MediaPlayerControl::Knob));
    knob->setAnchorPoint(middle);
    knob->setStretching(true);
    knob->setNormalizedPosition({ 1, 0.5f }); // rides on the end of the progress
    knob->setCascadeOpacityEnabled(true);
    knob->setVisible(false);
    progress->addChild(knob, 10);

    TouchListener* listener = TouchListener::create();
    listener->setSwallowTouches(true);
    listener->onTouchBegan = [this](Touch* touch, Event*) {
        // The seek happens at touch down, before any movement. Refusing a touch that misses the
        // bar leaves it to others.
        if (!isShown() || !timeline->isVisible() || !seekTo(touch))
            return false;
        knob->setVisible(true);
        return true;
    };
    listener->onTouchMoved = [this](Touch* touch, Event*) { seekTo(touch); };
    listener->onTouchEnded = [this](Touch*, Event*) { knob->setVisible(false); };
    listener->onTouchCancelled = listener->onTouchEnded;
    Director::getInstance()->getEventDispatcher()->addListener(listener, timeline);
}

// --- Looks ------------------------------------------------------------------------------------------------------------

void BasicMediaController::updateControllerState()
{
    if (!player || !root)
        return;
    const auto state = player->getState();
    const bool playing = state == MediaPlayer::State::PLAYING;
    const bool paused = state == MediaPlayer::State::PAUSED;
    const bool stopped = state == MediaPlayer::State::STOPPED;
    // False while closed, preparing or after an error, which hides every button and the timeline.
    const bool opened = playing || paused || stopped;
    play->setVisible(paused || stopped);
    pauseButton->setVisible(playing);
    stopButton->setVisible(playing || paused);
    timeline->setVisible(opened);
    fullScreen->setVisible(opened && !player->isFullScreenEnabled());
    exitFullScreen->setVisible(opened && player->isFullScreenEnabled());
}

void BasicMediaController::updateProgress()
{
    if (!player || !root)
        return;
    const float duration = player->getDuration();
    // The duration is 0 when nothing can be played and must not be divided by. Otherwise 30 of 120
    // seconds give a share of 0.25, or 100 points of a bar 400 wide.
    const float share = duration > 0 ? std::clamp(player->getCurrentTime() / duration, 0.f, 1.f) : 0;
    progress->setContentSize({ share * timeline->getContentSize().width, timeline->getContentSize().height });
}

void BasicMediaController::setContentSize(const Size& size)
{
    MediaController::setContentSize(size);
    arrange();
    updateControllerState();
}

void BasicMediaController::setTimelineBarHeight(float height)
{
    barHeight = std::max(height, leastBarHeight);
    arrange();
}

void BasicMediaController::setGlobalZOrder(float z)
{
    MediaController::setGlobalZOrder(z);
    if (!player || !root)
        return;
    for (Node* node : std::initializer_list<Node*> { root, timeline, progress, knob })
        node->setGlobalZOrder(z);
}

// Leaves 20 points free on either side of the centred bar. A width of 640 at a scale of 2 gives
// 600 by 6 points with the least height.
Size BasicMediaController::barSize() const { return { getContentSize().width - 40, barHeight / pixelsAPoint() }; }

Size BasicMediaController::knobSize() const { return Size { 1, 1 } * (1.5f * barHeight / pixelsAPoint()); }

void BasicMediaController::arrange()
{
    if (!root)
        return;
    veil->setContentSize(getContentSize());
    root->setContentSize(getContentSize());
    for (Node* node : std::initializer_list<Node*> { panel, fullScreen, exitFullScreen })
        node->setScale(1 / pixelsAPoint());
    // Sized before updateProgress(), which derives the progress bar's size from it.
    timeline->setContentSize(barSize());
    knob->setContentSize(knobSize());
    updateProgress();
}

// --- Touch ------------------------------------------------------------------------------------------------------------

bool BasicMediaController::isShown() const { return root->getOpacity() >= leastOpacity; }

// The player needs no test here: buttons start hidden, and updateControllerState() shows them only
// when there is one.
void BasicMediaController::pressPlay()
{
    player->setPlayRate(1);
    player->play();
    updateControllerState();
}

void BasicMediaController::pressStop()
{
    player->setPlayRate(1);
    player->stop();
    updateControllerState();
}

void BasicMediaController::pressPause()
{
    player->setPlayRate(1);
    player->pause();
    updateControllerState();
}

void BasicMediaController::pressFullScreen()
{
    player->setFullScreenEnabled(true);
    updateControllerState();
}

void BasicMediaController::pressExitFullScreen()
{
    player->setFullScreenEnabled(false);
    updateControllerState();
}

// Returns whether the touch was on the bar and seeks only then. Touching x 100 of a bar 400 wide
// in a video of 120 seconds seeks to 30.
bool BasicMediaController::seekTo(const Touch* touch)
{
    const Vec2 point = timeline->touchToNodeSpace(touch);
    if (!Rect({}, timeline->getContentSize()).containsPoint(point))
        return false;
    player->seekTo(point.x / timeline->getContentSize().width * player->getDuration());
    return true;
}

void BasicMediaController::onPressStateChangedToPressed()
{
    // Noted before the early return, so that touching controls already in full view puts off their
    // fading.
    lastPress = os::clock::steadySeconds();
    if (!root || root->getOpacity() == 255)
        return;
    updateControllerState();
    // A fade out may still be running and would pull against the new fade in.
    veil->stopAllActions();
    veil->runAction(FadeTo::create(fadeTime, veilOpacity));
    root->stopAllActions();
    root->runAction(Sequence::create(FadeIn::create(fadeTime), CallFunc::create([this] {
        if (!root->isScheduled(faderKey))
            root->schedule([this](float) { fadeWhenIdle(); }, 1, faderKey);
    })));
}

void BasicMediaController::fadeWhenIdle()
{
    if (os::clock::steadySeconds() - lastPress < idleTime)
        return;
    // The timer must end here, or later checks would start further fades. The next press that
    // fades the controls in starts it again.
    root->unschedule(faderKey);
    root->runAction(FadeOut::create(fadeTime));
    veil->runAction(FadeOut::create(fadeTime));
}

}
