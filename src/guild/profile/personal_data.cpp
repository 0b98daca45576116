/*
 * Turns a CSV table into maps from a number to a picture name, one map for each kind of picture,
 * and answers lookups from them. A lookup outside a map falls back to entry 0, so callers may pass
 * an index that came from the server unchecked. The static front reads the same maps through the
 * director's PersonalData and loads a picture before it returns the name. Random names and looks
 * for new players are drawn here as well, the looks from the sizes of those maps.
 */
#include "src/guild/profile/personal_data.h"

#include "platform/engine/texture/sprite_frame_cache.h"
#include "src/guild/profile/personal_director.h"
#include "src/kiv_core/formats/lib_csv.h"
#include "src/zaroz/tools/lib_texture.h"

namespace guild {

namespace {

constexpr std::pair<const char*, std::string PersonalData::*> sheetColumns[] = {
    { "PublicPlist", &PersonalData::publicPlist },
    { "AvatarPlist", &PersonalData::avatarPlist },
    { "FramePlist", &PersonalData::framePlist },
    { "ThemePlist", &PersonalData::themePlist },
};

// The constructor fills the maps by this list and releaseSingleRes() empties the texture cache by
// it, so a kind of picture added here gets both.
constexpr std::pair<const char*, PersonalData::Pictures PersonalData::*> pictureColumns[] = {
    { "Avatar", &PersonalData::avatars },
    { "Frame", &PersonalData::frames },
    { "Theme", &PersonalData::themes },
    { "ThemeLevel", &PersonalData::themeLevels },
    { "ThemeTitle", &PersonalData::themeTitles },
    { "EditTheme", &PersonalData::themeEdits },
};

// The position is the theme and the value is the key in themeLevels and themeTitles: theme 3 has
// pictures of its own under key 3, while themes 4 and 5 share key 1.
constexpr int trimOfTheme[] = { 0, 2, 0, 3, 1, 1 }; // Themes share the pictures behind the level and the title.
// An index as players choose it, so it stands for key 11 in the avatars' map.
constexpr int avatarNeverDrawn = 10;

std::vector<std::vector<std::string>> rowsOf(const std::string& file)
{
    kivcore::LibCsv table;
    table.setUp({ .path = file });
    table.read();
    return table.getDataByRow();
}

// The bound is the size of the map, which relies on keys that run from 0 without gaps. With 6
// pictures, key 5 is looked up as it is, while 6 and -1 both become 0. The key is 64 bits wide so
// that it is narrowed only after the check.
std::string pictureAt(const PersonalData::Pictures& pictures, int64_t key)
{
    const auto found = pictures.find(0 <= key && key < std::ssize(pictures) ? static_cast<int>(key) : 0);
    return found == pictures.end() ? "" : found->second;
}

// A theme beyond the list, such as 9, uses the pictures of key 0.
int trimKey(int theme) { return 0 <= theme && theme < std::ssize(trimOfTheme) ? trimOfTheme[theme] : 0; }

// An empty table gives 0, because the range would otherwise end at -1.
int randomIndex(int count) { return count > 0 ? DorlFunc::getRandomInt(0, count - 1) : 0; }

const PersonalData& pictureTable() { return PersonalDirector::getDirector()->data; }

// Most pictures are frames of a sheet, and the search for a file of their own would try every search path in vain.
std::string loaded(const std::string& picture)
{
    if (!vestra::SpriteFrameCache::getInstance()->getSpriteFrameByName(picture))
        _LibTexture.loadTexture(picture, true, nullptr);
    return picture;
}

}

PersonalData::PersonalData() : PersonalData(rowsOf("个人信息图片资源配置.csv")) { }

PersonalData::PersonalData(const std::vector<std::vector<std::string>>& pictureRows)
{
    // Row 0 holds the headings, so row 1 becomes key 0. Starting at 1 also keeps a table without
    // rows from reaching pictureRows[0].
    for (size_t row = 1; row < pictureRows.size(); ++row) {
        for (size_t column = 0; column < pictureRows[0].size(); ++column) {
            const std::string& heading = pictureRows[0][column];
            // A row may be shorter than the headings; its absent cells count as empty.
            const std::string cell = column < pictureRows[row].size() ? pictureRows[row][column] : "";
            for (const auto& [name, sheet] : sheetColumns) {
                if (heading == name && row == 1)
                    this->*sheet = cell;
            }
            for (const auto& [name, pictures] : pictureColumns) {
                // The first row is stored even when its cell is empty, so that key 0 exists for
                // the fallback. Later empty cells are left out, which lets columns of different
                // length in one table give each kind its own count.
                if (heading == name && (row == 1 || !cell.empty()))
                    (this->*pictures)[static_cast<int>(row) - 1] = cell;
            }
        }
    }
}

std::string PersonalData::personalAvatar(int index) const { return pictureAt(avatars, int64_t { index } + 1); }

std::string PersonalData::personalFrame(int index) const { return pictureAt(frames, index); }

std::string PersonalData::personalTheme(int index) const { return pictureAt(themes, index); }

std::string PersonalData::personalThemeLevel(int theme) const { return pictureAt(themeLevels, trimKey(theme)); }

std::string PersonalData::personalThemeTitle(int theme) const { return pictureAt(themeTitles, trimKey(theme)); }

// The theme is ignored: one picture, that of key 0, serves them all.
std::string PersonalData::personalThemeEdit(int) const { return pictureAt(themeEdits, 0); }

// Only the textures go. The names stay in the maps, so a picture can be loaded again later.
void PersonalData::releaseSingleRes() const
{
    for (const auto& [name, pictures] : pictureColumns) {
        for (const auto& [key, picture] : this->*pictures)
            _LibTexture.removeTexture(picture, true);
    }
}

std::string PersonalData::generateRandomName()
{
    const auto names = rowsOf("random_english_names.csv");
    // Row 0 takes part in the draw, so this file is read as one without headings, and each row
    // needs at least one cell.
    const std::string name = names.empty() ? "Player" : names[randomIndex(static_cast<int>(names.size()))].at(0);
    return name + std::to_string(DorlFunc::getRandomInt(10, 99));
}

PersonalUpdateAvatar PersonalData::generateRandomLooks() const
{
    // Starting from the excluded index makes the loop draw at least once. It also ends for an
    // empty table, since randomIndex(0) is 0.
    int avatar = avatarNeverDrawn;
    while (avatar == avatarNeverDrawn)
        avatar = randomIndex(avatarCount());
    return { avatar, randomIndex(frameCount()), randomIndex(themeCount()) };
}

// --- The front for other features -------------------------------------------------------------------------------------

std::string PersonalPlistAndPng::personalPublicPlist() { return pictureTable().publicPlist; }

std::string PersonalPlistAndPng::personalAvatarPlist() { return pictureTable().avatarPlist; }

std::string PersonalPlistAndPng::personalFramePlist() { return pictureTable().framePlist; }

std::string PersonalPlistAndPng::personalThemePlist() { return pictureTable().themePlist; }

std::string PersonalPlistAndPng::personalAvatar(int index) { return loaded(pictureTable().personalAvatar(index)); }

std::string PersonalPlistAndPng::personalFrame(int index) { return loaded(pictureTable().personalFrame(index)); }

std::string PersonalPlistAndPng::personalTheme(int index) { return loaded(pictureTable().personalTheme(index)); }

std::string PersonalPlistAndPng::personalThemeLevel(int theme) { return loaded(pictureTable().personalThemeLevel(theme)); }

std::string PersonalPlistAndPng::personalThemeTitle(int theme) { return loaded(pictureTable().personalThemeTitle(theme)); }

std::string PersonalPlistAndPng::personalThemeEdit(int theme) { return loaded(pictureTable().personalThemeEdit(theme)); }

}
