// The rows of a list as a configuration gives them: kinds of cells, each holding a number of frames (items), in groups that
// repeat. Positions are the caller's to check.
#pragma once

#include "platform/engine/object/geometry.h"

#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace kivutils {

struct CellInfo {
    int frameCount = 0;
    std::string type;
    vestra::Size size;
    std::string sceneFile;
    std::unordered_map<std::string, std::string> properties;
};

class CellConfig {
public:
    std::vector<std::pair<std::vector<CellInfo>, int>> cellGroups; // with how often each repeats
    int maxCellCount = 0; // the expansion ends here
    int verticalLayout = 0;
    std::vector<CellInfo> cellInfos; // expanded
    std::vector<CellInfo>* activeCellInfos = &cellInfos; // what all questions are about

    CellConfig() = default;
    CellConfig(const CellConfig&) = delete;

    void expandConfig(); // appends

    vestra::Size TableSize() const;
    int CellCount() const { return static_cast<int>(activeCellInfos->size()); }
    int FrameCount() const;
    bool checkCellExist(int cell) const { return cell < CellCount(); }
    bool checkFrameExist(int frame) const { return frame < FrameCount(); }

    int CellCount(int frames) const; // leading cells that hold so many frames; -1 when all together hold fewer
    int FrameNeedCountForFullCell(int frames) const; // that the cell in which they end has room for
    void get_cell_and_localFrameIndex_by_globalFrameIndex(int& cell, int& local, int frame) const;
    void getCellIndexByFrameGlobalIndex(int frame, int& out) const; // counted from 1
    void getGlobalIndexForFirstFrameInCell(int cell, int& out) const;
    void getOffsetByCellGlobalIndex(int cell, float& out) const; // the cell's far edge
    void getCellWidth(int cell, float& out) const { out = (*activeCellInfos)[cell].size.width; }
    void get_type_and_count_by_cellIdx(int cell, int& count, std::string& type) const;
    std::string getCellQSB(int cell) const { return (*activeCellInfos)[cell].sceneFile; }
};

}
