// The game's life as its host drives it. The game derives one object and makes it in vestraStart().
#pragma once

#include <functional>
#include <string>

void vestraStart(); // defined by the game, called once when the library is started

namespace vestra {

enum class LanguageType {
    ENGLISH,
    CHINESE,
    FRENCH,
    ITALIAN,
    GERMAN,
    SPANISH,
    DUTCH,
    RUSSIAN,
    KOREAN,
    JAPANESE,
    HUNGARIAN,
    PORTUGUESE,
    ARABIC,
    NORWEGIAN,
    POLISH,
    TURKISH,
    UKRAINIAN,
    ROMANIAN,
    BULGARIAN,
    THAI,
    HINDI,
    MALAY,
    INDONESIAN,
    VIETNAMESE,
    FILIPINO
};

class Application {
public:
    static Application* getInstance(); // null before the game has made it
    Application();
    virtual ~Application();

    // The life cycle hooks, in their order. The last three are never called before onLaunch() has returned.
    virtual void onGLContext() { }
    virtual bool onLaunch() = 0;
    virtual void onBackground() { }
    virtual void onForeground() { }
    virtual void onTerminate() { }

    // What the host calls.
    bool launch();
    void enterBackground(); // the hook, then the events "appEnterBackground" and "appDataSaved"; no frames run afterwards
    void enterForeground();
    // Runs frames until the game ends, then calls close(). `beforeFrame` is called in the background too.
    void run(const std::function<void()>& beforeFrame);
    void close(); // Goes to the background, then calls onTerminate().

    LanguageType getCurrentLanguage() const;
    std::string getCurrentLanguageCode() const; // "en"
    std::string getCurrentLanguageFullCode() const; // as the platform gives it: "zh-cn"
    bool openURL(const std::string& url);

private:
    bool inBackground = false;
};

}
