// What the dig game saves, the pickaxes and a record for each level, and the tables of its pictures.
#pragma once

#include "src/activity_lib/dig/level_format.h"
#include "src/activity_lib/framework/saving/message_file.h"

#include <map>
#include <memory>
#include <vector>

namespace ProtoDigData {
class DigData;
class Level;
}

namespace actlib {

class DigModule;

using DigLayout = std::map<int, std::vector<DigGrid>>; // The grids of each buried object, by its id.

// A view of one level's record. It stays valid across a reset. Every setter saves.
class DigLevelData {
public:
    DigLevelData(DigModule& module, std::string key) : module(module), key(std::move(key)) { }

    bool isObjectCollected(int instanceId) const;
    void setObjectCollected(int instanceId);
    bool isItemCleared(DigGrid grid, int layerZorder) const;
    void setItemCleared(DigGrid grid, int layerZorder);
    DigLayout getRandomPostionMap() const;
    void setRandomPostion(const DigLayout& layout);

private:
    ProtoDigData::Level& record() const;

    DigModule& module;
    const std::string key;
};

struct BrickShadowInfo {
    enum Side { left = 2, right = 4, top = 8, bottom = 16 };

    std::string pic; // Empty for no picture.
    bool flip = false;
};

class DigModule {
public:
    struct DigConf {
        int row = 0, tiled_id = 0;
        float scale = 1;
        std::string texture, plist;
    };
    using DigConfMap = std::map<int, DigConf>; // By tiled id.

    static DigModule* getInstance();
    DigModule();
    ~DigModule();

    int getPickaxesCount() const;
    void setPickaxesCount(int count);
    DigLevelData createDigLevelData(const std::string& levelFile) { return { *this, levelFile.substr(0, levelFile.find('.')) }; }
    void reset();
    void saveData() { file.save(); }
    void change(const std::function<void()>& changes) { file.change(changes); } // They are saved together.

    // A row that lacks a value is left out of its table, with a line in the log.
    BrickShadowInfo getBrickShadowInfo(int outerSides) const; // For a brick with these sides on the edge of the board.
    const DigConfMap& getDigConfMap(const std::string& tablePath);

private:
    friend DigLevelData;

    const std::unique_ptr<ProtoDigData::DigData> state;
    MessageFile file;
    std::map<int, BrickShadowInfo> shadows;
    std::map<std::string, DigConfMap> itemTables;
};

}
