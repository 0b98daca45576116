// The loading overlay and the text notice of one area. There is at most one of each.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/guild/screen/page.h"

namespace guild {

class Overlays {
public:
    static constexpr float patience = 8; // Seconds, after which the loading overlay gives way to the time-out text.

    struct Callbacks {
        std::function<void()> onSuccess;
        std::function<void(int errorCode)> onFail;
    };

    // The parent is asked for each time. With an empty text the loading overlay times out silently.
    Overlays(std::function<vestra::Node*()> parent, std::string timeOutText);

    void showLoading();
    void hideLoading() { loading.close(); }
    bool isLoading() const { return static_cast<bool>(loading); }
    // Shows the loading overlay. The first call of either returned callback removes it and is passed on, however late.
    Callbacks await(Callbacks callbacks);

    void notify(const std::string& text);
    void hideNotice() { notice.close(); }

private:
    std::function<vestra::Node*()> parent;
    std::string timeOutText;
    Page loading, notice;
    vestra::Lifetime life;
};

}
