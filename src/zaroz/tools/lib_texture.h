// Loads pictures and sheets by their bare name, and lets go of them once nobody shows them any more.
//
// What is to go waits until the engine's cache alone holds it; every frame has another look.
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
    using Loaded = std::function<void(vestra::Texture2D*)>; // told null, whatever came: it only says that loading is over

    struct AsyncTask {
        std::vector<std::string> files;
        Done onComplete;
        int loaded = 0;
    };

    // The sheet of that name, else the picture as a frame of its own. With a callback it loads in the background.
    bool loadTexture(const std::string& name, bool asFrame, const Loaded& callback); // false for a name without a name
    void asyncLoadTextures(const std::string& key, const AsyncTask& task); // nothing while the key's files are loading

    void removeTexture(const std::string& name, bool removeFrames); // with the frames of its sheet
    void removeUnused(const std::string& textureKey, const Done& = {});
    void removeUnused(const std::vector<std::string>& textureKeys, const Done& = {});
    void removeFrame(const std::string& frameName, const Done& = {});
    void releaseBMFontTexture(const std::string& fontName, bool = false);
    void autoRemoveUnused(); // every picture
    void update(float);

    // --- Texts ----------------------------------------------------------------------------------------------------------
    void consoleLog(const std::string& text, char separator) const; // in pieces that the log takes
    std::vector<std::string> splitStr(const std::string& text, char separator) const;
    // No longer than so many bytes and the rest of a character.
    std::vector<std::string> safeSplitStr(const std::string& text, char separator, size_t maxLength) const;
    std::string lrTrim(const std::string& text) const;
    std::string removeSuffix(const std::string& name) const; // the last one
    std::string removePathFast(const std::string& path) const;

private:
    bool releaseFont(const std::string& name); // each: whether there is nothing left to wait for
    bool releaseFrame(const std::string& name);
    bool releaseTexture(const std::string& key);

    std::set<std::string> fonts, frames, textures; // to be released
    std::set<std::string> releasedFonts; // whose pictures still wait
    std::map<std::string, AsyncTask> groups; // being loaded
};

extern LibTexture _LibTexture;
