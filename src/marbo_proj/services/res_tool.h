// Frees the sprite sheets of a module when the player leaves a place. A sheet that is still shown stays loaded.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

namespace z5 {

enum class z5ResPlace { entry = 1, ui, shopTab, guildTab, cardTab, all };

struct z5OneResInfo {
    std::string moduleName;
    std::unordered_map<z5ResPlace, std::vector<std::string>> sheets;
};

class z5ResTool {
public:
    static z5ResTool* getInstance();

    void setUp(const std::string& tableFile); // A module has as many rows in it as it needs.
    void releaseRes(const std::string& module, z5ResPlace place) const;
    void releaseRes(z5ResPlace place) const; // Of every module.
    z5OneResInfo getMemoryInfo(const std::string& module) const;

private:
    std::unordered_map<std::string, z5OneResInfo> modules;
};

}
