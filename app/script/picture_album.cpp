#include "app/script/picture_album.h"

#include "app/screen_reader.h"
#include "app/script/scripted_player.h"
#include "platform/engine/scene/gl_view.h"
#include "platform/engine/texture/image.h"
#include "src/kiv_core/text.h"

#include <algorithm>
#include <cstdio>
#include <fstream>

namespace {

constexpr char indexName[] = "index.txt";
constexpr int framesBetweenLooks = 6;
constexpr int looksUntilAtRest = 7; // By then a popup has come in.

std::vector<std::vector<std::string>> indexOf(const std::filesystem::path& folder)
{
    std::vector<std::vector<std::string>> rows;
    std::ifstream index(folder / indexName);
    for (std::string line; std::getline(index, line);)
        rows.push_back(kivcore::split(line, "\t"));
    std::erase_if(rows, [](const auto& row) { return row.size() < 3; });
    return rows;
}

// The scenes, text keys and buttons on the screen, which are the same in every language. Buttons that are covered don't count.
std::set<std::string> marksOfScreen()
{
    std::set<std::string> marks;
    for (const std::string& scene : screen_reader::scenes()) {
        if (scene.find('~') == scene.npos) // Others are pieces of a scene.
            marks.insert(scene);
    }
    for (const screen_reader::Text& text : screen_reader::texts()) {
        if (text.key != text.text) // A number or a name is its own key.
            marks.insert(text.key);
    }
    for (const screen_reader::Button& button : screen_reader::buttonsThatCanBeHit())
        marks.insert("[" + screen_reader::sceneAround(button.node) + "]");
    marks.erase("");
    return marks;
}

}

bool PictureAlbum::begin(const std::filesystem::path& folder)
{
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    for (const auto& row : indexOf(folder))
        std::filesystem::remove(folder / std::filesystem::path(row[0]).filename(), ignored);
    return std::ofstream(folder / indexName).good();
}

PictureAlbum::PictureAlbum(std::filesystem::path where) : folder(std::move(where))
{
    for (const auto& row : indexOf(folder)) {
        pictured.insert(row.begin() + 2, row.end());
        ++pictures;
    }
}

bool PictureAlbum::wantsNextFrame()
{
    if (++framesSinceLook < framesBetweenLooks)
        return false;
    framesSinceLook = 0;
    std::set<std::string> marks = marksOfScreen();
    std::erase_if(marks, [this](const std::string& mark) { return pictured.contains(mark); });
    // Effects come and go, so it is enough that one of the new things has stayed.
    const bool hasStayed = std::ranges::any_of(marks, [this](const std::string& mark) { return fresh.contains(mark); });
    looksUnchanged = hasStayed ? looksUnchanged + 1 : 0;
    fresh = std::move(marks);
    return looksUnchanged >= looksUntilAtRest;
}

void PictureAlbum::keepFrame(const std::string& step)
{
    char name[16];
    std::snprintf(name, sizeof name, "%03d.png", ++pictures);
    if (!vestra::Director::getInstance()->getGLView()->capture()->savePng(folder / name, false))
        throw StepFailure("the picture cannot be written");
    std::ofstream index(folder / indexName, std::ios::app);
    index << name << '\t' << step;
    for (const std::string& mark : fresh)
        index << '\t' << mark;
    index << '\n';
    pictured.merge(fresh);
    looksUnchanged = 0;
}
