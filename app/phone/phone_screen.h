// Shows over the game what the application layer would show on a phone: its dialogs and ads, and a notice wherever another
// application would open or a hot update has changed files. It holds the natives of the Java class standin/Screen; there is one
// at a time.
#pragma once

#include "app/phone/ad_screen.h"
#include "platform/engine/object/callbacks.h"
#include "src/kivutils/script_scene.h"

class PhoneScreen : public vestra::Watchable {
public:
    PhoneScreen(); // once the Java machine runs
    ~PhoneScreen();

    // A new notice or dialog takes the place of the one before it.
    void showNotice(vestra::Node& stage, const std::string& kind, const std::string& detail);
    void showDialog(
        vestra::Node& stage, const std::string& title, const std::string& message, const std::vector<std::string>& buttons);

    AdScreen ads;

private:
    void answerDialog(int button);
    void closeDialog();

    vestra::Connection filesUpdated;
    kivutils::ScriptScene notice, dialog;
    vestra::Weak<vestra::Node> dialogLayer;
};
