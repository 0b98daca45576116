// Keeps a picture of each distinct screen that a script passes, for the option --pictures.
//
// A screen is distinct when it shows a scene file, a text key or a button that no earlier picture has. The folder's
// "index.txt" names each picture with its step and with what is new on it; later launches go on from there.
#pragma once

#include <filesystem>
#include <set>
#include <string>

class PictureAlbum {
public:
    static bool begin(const std::filesystem::path& folder); // Removes an earlier album there. False when it cannot be written.
    explicit PictureAlbum(std::filesystem::path folder);

    bool wantsNextFrame(); // Ask before each frame.
    void keepFrame(const std::string& step); // The frame must have been drawn.

private:
    const std::filesystem::path folder;
    std::set<std::string> pictured, fresh;
    int pictures = 0;
    int framesSinceLook = 0, looksUnchanged = 0;
};
