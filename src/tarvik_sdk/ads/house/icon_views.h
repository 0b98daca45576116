// The icons of the other games, in a row inside a house ad. A touch on one switches to its ad.
#pragma once

#include "platform/engine/widget/table_view.h"
#include "src/tarvik_sdk/ads/house/builder_view.h"
#include "src/tarvik_sdk/ads/house/bundle_folder.h"

class TarvikIconLayer : public ad::BuilderView<vestra::Node> {
public:
    static TarvikIconLayer* load(const std::string& iconFile); // The file's root class is named like the file.
    void toParentLayer(Node& parent); // As wide as the parent, and cut off at its edges.
    void onEnter() override;
};

class TarvikTableViewCell : public ad::BuilderView<vestra::TableViewCell> {
public:
    static TarvikTableViewCell* load(const IconPloxPathData& icon);

private:
    bool onAssignMember(const std::string& name, Node* node) override;

    vestra::Weak<Node> iconHost;
};

class TarvikTableViewLayer : public ad::BuilderView<vestra::Layer>,
                             private vestra::TableViewDataSource,
                             private vestra::TableViewDelegate {
public:
    static TarvikTableViewLayer* load();

private:
    struct Item {
        vestra::RefPtr<TarvikTableViewCell> cell;
        int adIndex;
    };

    bool onAssignMember(const std::string& name, Node* node) override;
    void setContent();
    void addTable();

    int64_t numberOfCellsInTableView(vestra::TableView*) override { return std::ssize(items); }
    vestra::Size tableCellSizeForIndex(vestra::TableView*, int64_t) override { return items.front().cell->getContentSize(); }
    vestra::TableViewCell* tableCellAtIndex(vestra::TableView* table, int64_t index) override;
    void tableCellTouched(vestra::TableView*, vestra::TableViewCell* cell) override;

    vestra::Weak<Node> slide;
    std::vector<Item> items;
};
