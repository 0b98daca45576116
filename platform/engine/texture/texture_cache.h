// All pictures on the graphics card, by the full path of their file or by the name they were added under.
//
// The cache holds exactly one count of each, so a count of 1 means unused. A removed texture lives on in whoever keeps it.
#pragma once

#include "platform/engine/texture/image.h"
#include "platform/engine/texture/texture.h"

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>

namespace vestra {

enum class Mipmaps;

class TextureCache {
public:
    TextureCache();
    ~TextureCache();

    // The known texture, a new one, or null. For a file that is missing: the placeholder picture, if one is set.
    Texture2D* addImage(const std::string& path);
    Texture2D* addImage(Image* image, const std::string& key); // a key in use keeps its texture
    void addTexture(Texture2D* texture); // under its path, in place of an earlier one

    // Reads on another thread. One callback a request, in their order, on the engine thread, never inside this call.
    void addImageAsync(const std::string& path, std::function<void(Texture2D*)> done);

    Texture2D* reloadImage(const std::string& path); // reads the file again, into the same texture
    void sharpenForLargerScreen(); // Reloads, one a frame, the pictures of which only half the size was kept.
    Texture2D* getTexture(const std::string& key) const; // the key as given, then its full path; null when absent
    void removeTexture(const std::string& key);
    void removeTexture(Texture2D* texture);
    void removeUnused();

    // A line a texture, `"<key>" rc=<count> id=<name> <w> x <h> @ <bits> bpp => <n> KB`, then one with the totals.
    std::string getDescription() const;

private:
    struct Loader;
    using Textures = std::map<std::string, RefPtr<Texture2D>>;
    Textures::const_iterator find(const std::string& key) const;
    Texture2D* addPicture(const Image& image, const std::string& key);
    bool loadPicture(Texture2D& texture, const Image& image, const std::string& path);
    void noteSize(const std::string& path, Mipmaps mipmaps);

    Textures textures;
    std::set<std::string> halfSizes; // the paths of those that lack their largest level, and of some that are gone
    std::unique_ptr<Loader> loader;
};

}
