// Loads pictures and sheets by their name without a suffix, and releases them once nothing shows them any more.
//
// A release is put off until only the engine's cache holds the picture. That is checked on every frame. A picture that is still
// loading in the background is released when it arrives, unless it has been asked for again.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace vestra {
class Texture2D;
}

class LibTexture {
public:
    using Done = std::function<void()>;
    using Loaded = std::function<void(vestra::Texture2D*)>; // Always called with null; it only signals that loading has ended.

    struct AsyncTask {
        std::vector<std::string> files;
        Done onComplete;
        int loaded = 0;
    };

    // Loads the sheet of that name, or else the single picture as a frame. With a callback it loads in the background.
    bool loadTexture(const std::string& name, bool asFrame, const Loaded& callback); // Returns false for an empty name.
    void asyncLoadTextures(const std::string& key, const AsyncTask& task); // Ignored while the key's files are loading.

    void removeTexture(const std::string& name, bool removeFrames); // Optionally removes its sheet's frames too.
    void removeUnused(const std::string& textureKey, const Done& = {});
    void removeUnused(const std::vector<std::string>& textureKeys, const Done& = {});
    void removeFrame(const std::string& frameName, const Done& = {});
    void releaseBMFontTexture(const std::string& fontName, bool = false);
    void autoRemoveUnused(); // Queues every picture for release.
    void update(float);

    // --- Texts ----------------------------------------------------------------------------------------------------------
    void consoleLog(const std::string& text, char separator) const; // Splits the text into pieces that fit a log line.
    std::vector<std::string> splitStr(const std::string& text, char separator) const;
    // Pieces are cut at the given number of bytes, but never inside a character.
    std::vector<std::string> safeSplitStr(const std::string& text, char separator, size_t maxLength) const;
    std::string lrTrim(const std::string& text) const;
    std::string removeSuffix(const std::string& name) const; // Removes only the last suffix.
    std::string removePathFast(const std::string& path) const;

private:
    struct Loading {
        int requests = 0;
        bool isWanted = true;
    };

    bool releaseFont(const std::string& name); // These return true when nothing is left to wait for.
    bool releaseFrame(const std::string& name);
    bool releaseTexture(const std::string& key);

    std::set<std::string> fonts, frames, textures; // to be released
    std::set<std::string> releasedFonts; // Their pictures have yet to be released.
    std::map<std::string, AsyncTask> groups; // being loaded
    std::map<std::string, Loading> loading; // by picture, in the background
};

extern LibTexture _LibTexture;
