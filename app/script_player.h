// Plays a script instead of a person, a line a step:
//
//   tap X Y                  drag X Y X Y SECONDS      key NAME
//   wait SECONDS             screenshot FILE
//   background  foreground   quit                      # a comment, here or on a line of its own
//
// Points are in design units, y up. Time goes in fixed steps, so a run repeats to the pixel. It plays like
// somebody new, unless --data names a folder with progress.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

class ScriptPlayer {
public:
    // Gives an empty text, or what is wrong and where.
    std::string load(const std::filesystem::path& file);
    bool play(); // false when a picture could not be written

private:
    struct Step {
        std::string verb;
        std::vector<float> numbers;
        std::vector<std::string> texts;
        std::string check() const;
    };

    std::vector<Step> steps;
};
