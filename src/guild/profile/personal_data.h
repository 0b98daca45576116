// The player's own profile, and the table that gives every avatar, frame and theme its pictures.
#pragma once

#include "src/guild/profile/personal_config.h"

#include <map>

namespace guild {

class PersonalData {
public:
    using Pictures = std::map<int, std::string>;

    PersonalData(); // Reads "个人信息图片资源配置.csv". Without it all names are empty.
    explicit PersonalData(const std::vector<std::vector<std::string>>& pictureRows);

    // An index without a picture gets the table's first. That of the avatars is a stand-in which nobody can choose.
    std::string personalAvatar(int index) const;
    std::string personalFrame(int index) const;
    std::string personalTheme(int index) const;
    std::string personalThemeLevel(int theme) const;
    std::string personalThemeTitle(int theme) const;
    std::string personalThemeEdit(int theme) const;
    int avatarCount() const { return std::max(0, static_cast<int>(avatars.size()) - 1); }
    int frameCount() const { return static_cast<int>(frames.size()); }
    int themeCount() const { return static_cast<int>(themes.size()); }
    void releaseSingleRes() const;

    static std::string generateRandomName(); // A first name and two digits.
    PersonalUpdateAvatar generateRandomLooks() const;

    PersonalConfig config;
    std::string publicPlist, avatarPlist, framePlist, themePlist;
    Pictures avatars, frames, themes, themeLevels, themeTitles, themeEdits;
};

// The same names for code outside the profile. Each picture is loaded before its name is returned.
struct PersonalPlistAndPng {
    static std::string personalPublicPlist();
    static std::string personalAvatarPlist();
    static std::string personalFramePlist();
    static std::string personalThemePlist();
    static std::string personalAvatar(int index);
    static std::string personalFrame(int index);
    static std::string personalTheme(int index);
    static std::string personalThemeLevel(int theme);
    static std::string personalThemeTitle(int theme);
    static std::string personalThemeEdit(int theme);
};

}
