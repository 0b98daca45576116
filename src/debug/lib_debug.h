// The developers' overlay: a main switch with a column of groups under it, buttons and inputs that screens put into these
// groups, and a log on screen. Until setEnable(true) every call returns at once, so callers need not ask first.
//
//     LibDebug::getInstance()->addClickButton("关卡", layer, { 0, 40 }, { 0, 0.5f }, [this] { win(); }, "胜利");
#pragma once

#include "platform/engine/object/geometry.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace vestra {
class ControlButton;
class EditBox;
class Node;
class Scene;
}

namespace zaroz {

class LibDebug {
public:
    using Action = std::function<void()>;
    enum ReportType { FullLog, EntryCounts, PatternCounts };

    // A fixed text, or a function that is asked in every frame.
    struct Title : std::function<std::string(vestra::ControlButton*)> {
        using function::function;
        Title(std::string text) : function([text](vestra::ControlButton*) { return text; }) { }
        Title(const char* text) : Title(std::string(text)) { }
    };

    static LibDebug* getInstance();
    LibDebug();
    ~LibDebug();

    void setEnable(bool on); // once on, it stays on

    // Each runs the action when its answer is yes.
    bool isEnable(const Action& action = {}) const { return runIf(overlay != nullptr, action); }
    static bool isDebug(const Action& action = {}) { return runIf(false, action); }
    static bool isRelease(const Action& action = {}) { return runIf(true, action); }
    static bool isAndroid(const Action& action = {}) { return runIf(true, action); }
    static bool isMac(const Action& action = {}) { return runIf(false, action); }
    static bool isIOS(const Action& action = {}) { return runIf(false, action); }
    static std::string getProductName() { return {}; }

    // These work only with a desktop's file manager and message boxes; on a phone they have no effect.
    static std::vector<std::string> getListInFinder() { return {}; }
    static void focusFileInFinder(const std::string&) { }
    static void popMessageBox(bool, const std::string&, bool) { }

    // --- Controls: children of the parent, placed in percent of its size, and shown with their group; null while off ----------
    vestra::ControlButton* addClickButton(const std::string& group, vestra::Node* parent, vestra::Vec2 percent,
        vestra::Vec2 anchor, const Action& action, const Title& title);
    vestra::ControlButton* addPressButton(const std::string& group, vestra::Node* parent, vestra::Vec2 percent,
        vestra::Vec2 anchor, const Action& action, const Title& title);
    vestra::ControlButton* addDragButton(const std::string& group, vestra::Node* parent, vestra::Vec2 percent,
        vestra::Vec2 anchor, const Action& up, const Action& down, const Action& release, const Title& title);
    vestra::EditBox* addDebugInput(const std::string& group, vestra::Node* parent, vestra::Vec2 percent, vestra::Vec2 anchor,
        const std::string& text, const std::function<void(vestra::EditBox*)>& tick = {},
        const std::function<void(vestra::EditBox*, const std::string&)>& changed = {});
    void addDebugNodes(const std::string& group, const std::vector<vestra::Node*>& nodes); // while off, they are removed
    void createPanelButton(const std::string& group);
    void setCursorEnable(bool on); // shows where the finger is; once on, it stays on

    // --- The log: each answers whether the overlay is on -----------------------------------------------------------------------
    bool visualLog(const std::string& text);
    bool visualLog(const std::string& platform, const std::string& event, const std::string& params);
    bool visualLog(const std::string& platform, const std::string& event, const std::map<std::string, std::string>& params);
    void visualLogHelp();
    void visualLogMemory();
    void logFilesInBigFile(const std::string& = {});
    void logFilesInAndroidWrite(const std::string& packagedFolder);
    void logFilesInAppleWrite(const std::string& writableFolder);

    void setLogVisible(bool visible);
    void skipScene(); // no log window opens in the scene that is showing
    void skipScene(const std::vector<vestra::Scene*>& scenes);
    void setLogPath(const std::string& folder); // from now on, each text also rewrites the log's files there
    std::string getLogReport(ReportType type) const;

    void clearAppData(const std::vector<std::string>& = {}); // deletes the whole writable folder

private:
    struct Overlay;

    static bool runIf(bool answer, const Action& action);
    template <typename Control> Control* inGroup(const std::string& group, Control* control);
    void logNames(std::vector<std::string> names);

    std::unique_ptr<Overlay> overlay; // null while off
};

}
