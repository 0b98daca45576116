/*
 * Keeps its state in one Overlay object whose absence means off, so methods test the pointer
 * before they touch the panel or the log. Controls are built on the caller's node and then filed
 * with the panel under a group. Log calls narrow down to the one-text visualLog, which stores the
 * text and queues it; the overlay's per-frame update later opens one window for all that has
 * queued up. Settings made while the overlay is off are not remembered, so setEnable(true) has to
 * come first.
 */
#include "src/debug/lib_debug.h"

#include "platform/base/singleton.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/texture_cache.h"
#include "src/debug/overlay/compo_debug_button.h"
#include "src/debug/overlay/compo_debug_input.h"
#include "src/debug/overlay/cursor.h"
#include "src/debug/overlay/lib_big_file.h"
#include "src/debug/overlay/lib_key.h"
#include "src/debug/overlay/log_window.h"
#include "src/debug/overlay/panel.h"
#include "src/debug/overlay/placing.h"
#include "src/debug/visual_log.h"

#include <algorithm>
#include <filesystem>

namespace zaroz {

using namespace libdebug;
using vestra::ControlButton;
using vestra::EditBox;
using vestra::FileUtils;
using vestra::Vec2;

struct LibDebug::Overlay {
    Overlay() { scheduler().schedulePerFrame(this, vestra::Scheduler::firstPriority, false); }
    // The scheduler was given a bare pointer to this object, so it has to be withdrawn before the
    // memory goes.
    ~Overlay() { scheduler().unscheduleUpdate(this); }
    static vestra::Scheduler& scheduler() { return *vestra::Director::getInstance()->getScheduler(); }

    bool showsLog() const { return logVisible && panel.isShown(Panel::logGroup); }

    void update(float)
    {
        vestra::Scene* scene = getVisualScene();
        // The scene is asked last, when there is text to show. The exchange empties the queue in
        // the same step, so no text opens a second window; if a condition fails, the text stays
        // queued for a later frame.
        if (showsLog() && !pendingLogs.empty() && takesLogWindows(scene))
            openLogWindow(scene, std::exchange(pendingLogs, {}));
        panel.update(scene);
    }

    Panel panel;
    LibKey keys;
    VisualLog log;
    std::string pendingLogs; // they wait for the next log window
    bool logVisible = true;
    bool cursorOn = false;
};

LibDebug* LibDebug::getInstance() { return os::singleton<LibDebug>(); }

LibDebug::LibDebug() = default;

LibDebug::~LibDebug() = default;

void LibDebug::setEnable(bool on)
{
    // A second call must not replace the overlay, since its groups, log and queued text would be
    // lost.
    if (!on || overlay)
        return;
    overlay = std::make_unique<Overlay>();
    overlay->keys.setEnable(true);
}

// --- Controls ---------------------------------------------------------------------------------------------------------

ControlButton* LibDebug::addClickButton(
    const std::string& group, Node* parent, Vec2 percent, Vec2 anchor, const Action& action, const Title& title)
{
    // Tested before GetOrCreateFrom, so that a parent gets no button component while the overlay
    // is off.
    if (!overlay || !parent)
        return nullptr;
    return inGroup(group, CompoDebugButton::GetOrCreateFrom(parent)->addDebugClickButton(percent, anchor, action, title));
}

ControlButton* LibDebug::addPressButton(
    const std::string& group, Node* parent, Vec2 percent, Vec2 anchor, const Action& action, const Title& title)
{
    if (!overlay || !parent)
        return nullptr;
    return inGroup(group, CompoDebugButton::GetOrCreateFrom(parent)->addDebugPressButton(percent, anchor, action, title));
}

ControlButton* LibDebug::addDragButton(const std::string& group, Node* parent, Vec2 percent, Vec2 anchor, const Action& up,
    const Action& down, const Action& release, const Title& title)
{
    if (!overlay || !parent)
        return nullptr;
    auto* buttons = CompoDebugButton::GetOrCreateFrom(parent);
    return inGroup(group, buttons->addDebugDragButton(percent, anchor, up, down, release, title));
}

EditBox* LibDebug::addDebugInput(const std::string& group, Node* parent, Vec2 percent, Vec2 anchor, const std::string& text,
    const CompoDebugInput::Tick& tick, const CompoDebugInput::Changed& changed)
{
    constexpr int width = 200;
    if (!overlay || !parent)
        return nullptr;
    auto* inputs = CompoDebugInput::GetOrCreateFrom(parent);
    return inGroup(group, inputs->addDebugInput(percent, anchor, text, tick, changed, CompoDebugButton::fontSize, width));
}

void LibDebug::addDebugNodes(const std::string& group, const std::vector<Node*>& nodes)
{
    // The group is made first and even for an empty list, so a group can exist before it has
    // nodes.
    createPanelButton(group);
    for (Node* node : nodes) {
        if (overlay)
            overlay->panel.addNode(group, node);
        else
            node->removeFromParent();
    }
}

void LibDebug::createPanelButton(const std::string& group)
{
    if (overlay)
        overlay->panel.addGroup(group);
}

void LibDebug::setCursorEnable(bool on)
{
    // The exchange is reached only when the overlay exists and on is true, so a call made too
    // early leaves the flag alone, and repeated calls add no second cursor.
    if (overlay && on && !std::exchange(overlay->cursorOn, true))
        addCursor(overlay->panel.getMainSwitch());
}

// --- The log ----------------------------------------------------------------------------------------------------------

bool LibDebug::visualLog(const std::string& text)
{
    if (!overlay)
        return false;
    const std::string& entry = overlay->log.add(text);
    // Decided at the moment of logging: a text that arrives while the log is hidden is kept for
    // reports but does not turn up in a window later. Texts of the same frame share a window, a
    // line break after each.
    if (overlay->showsLog())
        overlay->pendingLogs += entry + "\n";
    return true;
}

bool LibDebug::visualLog(const std::string& platform, const std::string& event, const std::string& params)
{
    // The overlay is tested first to spare joining the strings while off.
    return overlay && visualLog("平台:" + platform + "\n事件:" + event + "\n参数:" + params);
}

bool LibDebug::visualLog(const std::string& platform, const std::string& event, const std::map<std::string, std::string>& params)
{
    if (!overlay)
        return false;
    // The map yields its keys in sorted order, so { b: 2, a: 1 } becomes "a:1,b:2," with a comma
    // at the end, and then takes the route of a ready-made text.
    std::string text;
    for (const auto& [key, value] : params)
        text += key + ":" + value + ",";
    return visualLog(platform, event, text);
}

void LibDebug::visualLogHelp() { visualLog(LibKey::help); }

void LibDebug::visualLogMemory()
{
    // visualLog would refuse by itself, but the texture cache's description would already have
    // been built by then.
    if (overlay)
        visualLog(shortTextureSummary(vestra::Director::getInstance()->getTextureCache()->getDescription()));
}

void LibDebug::logFilesInBigFile(const std::string&)
{
    std::vector<std::string> names;
    const LibBigFile pack(true);
    for (const auto& [name, place] : pack.getPathCfgRoot().object_items())
        names.push_back(name);
    logNames(std::move(names));
}

void LibDebug::logFilesInAndroidWrite(const std::string& packagedFolder)
{
    std::vector<std::string> names;
    std::error_code missing;
    // With the error code, a folder that cannot be opened gives an empty list instead of an
    // exception.
    for (const auto& entry : std::filesystem::directory_iterator(FileUtils::diskPath("assets/" + packagedFolder), missing)) {
        // The path turns into a std::string implicitly, which compiles only where paths consist of
        // char, so not on Windows.
        if (!entry.is_directory())
            names.push_back(entry.path().filename());
    }
    logNames(std::move(names));
}

void LibDebug::logFilesInAppleWrite(const std::string& writableFolder)
{
    const FileUtils* files = FileUtils::getInstance();
    std::vector<std::string> names = files->listFolder(files->getWritablePath() + writableFolder);
    // The results overwrite the paths in place; logNames sorts afterwards, so the order follows
    // the shortened names.
    std::ranges::transform(names, names.begin(), getLastCompo);
    logNames(std::move(names));
}

void LibDebug::setLogVisible(bool visible)
{
    // A new overlay starts with the log visible, whatever was asked for before it existed.
    if (overlay)
        overlay->logVisible = visible;
}

void LibDebug::skipScene() { skipScene({ getVisualScene() }); }

void LibDebug::skipScene(const std::vector<vestra::Scene*>& scenes)
{
    if (overlay)
        std::ranges::for_each(scenes, keepLogWindowsOut);
}

void LibDebug::setLogPath(const std::string& folder)
{
    if (overlay)
        overlay->log.setLogPath(folder);
}

std::string LibDebug::getLogReport(ReportType type) const { return overlay ? overlay->log.report(type) : ""; }

void LibDebug::clearAppData(const std::vector<std::string>&)
{
    if (overlay)
        FileUtils::getInstance()->removeFolder(FileUtils::getInstance()->getWritablePath());
}

// An empty action is skipped, as calling an empty std::function would throw. The answer is passed
// through, so callers can use the result as a plain condition.
bool LibDebug::runIf(bool answer, const Action& action)
{
    if (answer && action)
        action();
    return answer;
}

// Shared last step of the add methods: it files the control and returns it with its own type. The
// template can be defined here, outside the header, because it is private and used in this file
// alone.
template <typename Control> Control* LibDebug::inGroup(const std::string& group, Control* control)
{
    addDebugNodes(group, { control });
    return control;
}

void LibDebug::logNames(std::vector<std::string> names)
{
    // Directory iteration has no fixed order; sorting makes two listings comparable. The names "b"
    // and "a" are logged as "\na\nb\n", so the list starts on a line of its own.
    std::ranges::sort(names);
    std::string text;
    for (const std::string& name : names)
        text += "\n" + name;
    visualLog(text + "\n");
}

}
