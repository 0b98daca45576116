/*
 * Unrolls the repeated groups into one flat row of cells and answers questions about sizes and
 * frames from it. Each answer walks the active cells from the front, adding up or subtracting as
 * it goes, so nothing is cached and a changed list counts at once. The expansion has to run first
 * unless the active list is filled in another way.
 */
#include "src/kivutils/list/cell_config.h"

#include <cstdlib>

namespace kivutils {

void CellConfig::expandConfig()
{
    const auto most = static_cast<size_t>(maxCellCount);
    for (const auto& [cells, repeat] : cellGroups) {
        // The sign of the repeat is ignored. Three cells repeated four times with a limit of 10
        // grow to 3, 6, 9, 12 and are cut back to 10.
        for (int i = 0; i < std::abs(repeat); ++i) {
            activeCellInfos->insert(activeCellInfos->end(), cells.begin(), cells.end());
            if (activeCellInfos->size() >= most) {
                activeCellInfos->resize(most);
                return;
            }
        }
    }
}

vestra::Size CellConfig::TableSize() const
{
    vestra::Size size;
    for (const CellInfo& cell : *activeCellInfos) {
        // Only the direction of the layout is summed; the first cell alone sets the other side.
        size.width = verticalLayout ? activeCellInfos->front().size.width : size.width + cell.size.width;
        size.height = verticalLayout ? size.height + cell.size.height : activeCellInfos->front().size.height;
    }
    return size;
}

int CellConfig::FrameCount() const
{
    int frames = 0;
    for (const CellInfo& cell : *activeCellInfos)
        frames += cell.frameCount;
    return frames;
}

// With cells of 3, 3 and 4 frames, 5 frames need 2 cells and 11 give -1. Asking for 0 still counts
// the first cell.
int CellConfig::CellCount(int frames) const
{
    int count = 0;
    for (const CellInfo& cell : *activeCellInfos) {
        frames -= cell.frameCount;
        ++count;
        if (frames <= 0)
            break;
    }
    return frames < 1 ? count : -1;
}

int CellConfig::FrameNeedCountForFullCell(int frames) const
{
    for (const CellInfo& cell : *activeCellInfos) {
        frames -= cell.frameCount;
        if (frames <= 0)
            return -frames;
    }
    // Too many frames give 0 as well, just like an exact fit.
    return 0;
}

// With cells of 3, 3 and 4 frames, frame 4 is local frame 1 of cell 1. Past the last frame both
// results keep their old values.
void CellConfig::get_cell_and_localFrameIndex_by_globalFrameIndex(int& cell, int& local, int frame) const
{
    for (int i = 0; i < CellCount(); ++i) {
        const int count = (*activeCellInfos)[i].frameCount;
        if (frame < count) {
            cell = i;
            local = frame;
            return;
        }
        frame -= count;
    }
}

void CellConfig::getCellIndexByFrameGlobalIndex(int frame, int& out) const
{
    out = 0;
    for (const CellInfo& cell : *activeCellInfos) {
        frame -= cell.frameCount;
        ++out;
        if (frame < 0)
            return;
    }
}

void CellConfig::getGlobalIndexForFirstFrameInCell(int cell, int& out) const
{
    out = 0;
    for (int i = 0; i < cell; ++i)
        out += (*activeCellInfos)[i].frameCount;
}

void CellConfig::getOffsetByCellGlobalIndex(int cell, float& out) const
{
    out = 0;
    for (int i = 0; i <= cell; ++i)
        out += (*activeCellInfos)[i].size.width;
}

void CellConfig::get_type_and_count_by_cellIdx(int cell, int& count, std::string& type) const
{
    count = (*activeCellInfos)[cell].frameCount;
    type = (*activeCellInfos)[cell].type;
}

}
