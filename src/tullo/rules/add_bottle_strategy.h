// How the add-bottle booster brings one more bottle into play.
#pragma once

#include "src/tullo/config/game_config_loader.h"
#include "src/tullo/rules/board_item_layout.h"

namespace tullo {

class IAddBottleStrategy {
public:
    using CreateBottle = std::function<BoardItemModel*()>; // a new bottle, already part of the board's model

    virtual ~IAddBottleStrategy() = default;
    virtual int add(BoardItemLayout& layout, const CreateBottle& create) = 0; // the id of the bottle, 0 for none
    virtual bool canAdd(const BoardItemLayout& layout) const = 0;
};

// Plain mode: a backup bottle of the level appears.
class UseBackupAddStrategy : public IAddBottleStrategy {
public:
    int add(BoardItemLayout& layout, const CreateBottle& create) override;
    bool canAdd(const BoardItemLayout& layout) const override;
};

// Bag mode: an invisible bottle of the level appears, or else an ad bottle is chosen.
class UseInvisibleAddStrategy : public IAddBottleStrategy {
public:
    int add(BoardItemLayout& layout, const CreateBottle& create) override;
    bool canAdd(const BoardItemLayout& layout) const override;
};

// An invisible bottle appears, or else a new one joins a column. Columns hold up to four and stay balanced around the middle.
class SevenByFourAddStrategy : public IAddBottleStrategy {
public:
    int add(BoardItemLayout& layout, const CreateBottle& create) override;
    bool canAdd(const BoardItemLayout& layout) const override;

    int _pickTargetGroup(const std::vector<int>& counts) const; // -1 when no column can take a bottle

private:
    int lastColumn = -1; // the next search starts after it
};

class AddBottleStrategyFactory {
public:
    static std::unique_ptr<IAddBottleStrategy> createStrategy(GameConfigLoader::PlayMode mode, LayoutType layout);
};

}
