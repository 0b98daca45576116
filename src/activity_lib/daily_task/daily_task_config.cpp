/*
 * Reads the CSV tables and the JSON settings of the daily tasks into maps and fields, which are
 * then looked up by task id or reward name. A missing file is read as empty text and adds nothing.
 * Rows are parsed one by one, so a damaged row costs only itself. The loaders add to what is
 * there, and the list of days would grow if it were loaded twice.
 */
#include "src/activity_lib/daily_task/daily_task_config.h"

#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/formats/csv_table.h"
#include "src/kiv_core/json/json11_utils.h"
#include "src/kiv_core/text.h"

#include <functional>
#include <stdexcept>

using kivcore::CsvTable;

namespace {

constexpr size_t columnsOfPool = 6;

std::string textOfTaskFile(const std::string& path)
{
    vestra::FileUtils& files = *vestra::FileUtils::getInstance();
    return files.isFileExist(path) ? files.getStringFromFile(path) : "";
}

void forEachGoodRow(const CsvTable& table, const std::function<void(size_t row)>& read)
{
    for (size_t row = 0; row < table.rows().size(); row++) {
        try {
            // The readers build the whole value before they store it, so a row that throws leaves
            // nothing half done. The exceptions of std::stoi are logic errors too.
            read(row);
        } catch (const std::logic_error&) { // A cell is missing, or is no number.
        }
    }
}

}

void DailyTaskConfigData::loadTaskPoolCSV(const std::string& path)
{
    const CsvTable table(textOfTaskFile(path), { .trimCells = true, .lineBreaksInQuotes = true });
    // Column 5 is the last one read, so a narrower table is refused as a whole.
    if (table.columnCount() < columnsOfPool)
        return;
    forEachGoodRow(table, [&](size_t row) {
        table.integer(row, 2); // Nothing uses this column, but a row without a number there is damaged.
        const zq_daily::TaskInfo task { table.integer(row, 0), table.integer(row, 4), parseRewards(table.text(row, 5)) };
        // A repeated id replaces the earlier row.
        if (task.id > 0)
            taskPool[task.id] = task;
    });
}

void DailyTaskConfigData::loadAllDailyTaskCSV(const std::string& path)
{
    const CsvTable table(textOfTaskFile(path));
    forEachGoodRow(table, [&](size_t row) {
        // The index is the row in the file. If row 1 is dropped, row 2 keeps index 2 but stands at
        // position 1 of the list.
        zq_daily::DailyTaskConfig day { static_cast<int>(row), {}, parseRewards(table.text(row, 2)) };
        // "1,,4" gives the ids 1 and 4, while "1,x" throws and drops the day.
        for (const std::string& id : kivcore::split(table.text(row, 1), ",")) {
            if (!id.empty())
                day.taskIds.push_back(std::stoi(id));
        }
        dailyRewards.push_back(std::move(day));
    });
}

void DailyTaskConfigData::loadDisplayNamesCSV(const std::string& path)
{
    const CsvTable table(textOfTaskFile(path));
    forEachGoodRow(table, [&](size_t row) { displayNames.insert_or_assign(table.integer(row, 0), table.text(row, 1)); });
}

void DailyTaskConfigData::loadRewardIcon(const std::string& path)
{
    const CsvTable table(textOfTaskFile(path));
    forEachGoodRow(table, [&](size_t row) { rewardIcons.insert_or_assign(table.text(row, 0), table.text(row, 1)); });
}

void DailyTaskConfigData::loadBaseCfgJson(const std::string& path)
{
    zaroz::Json11Utils settings;
    settings.initWithString(textOfTaskFile(path));
    // The present value is handed in as the fallback, so an absent setting keeps its default.
    entryLevel = settings.getIntegerForKey("任务入口显示需要等级", entryLevel);
    unlockLevel = settings.getIntegerForKey("任务开启需要等级", unlockLevel);
    startCycle = settings.getIntegerForKey("任务开始循环", startCycle);
}

zq_daily::Rewards DailyTaskConfigData::parseRewards(const std::string& text)
{
    zq_daily::Rewards rewards;
    for (const std::string& piece : kivcore::split(text, ",")) {
        // The first colon parts name and amount. A piece without one is skipped, and a name that
        // comes twice keeps its last amount.
        if (const size_t colon = piece.find(':'); colon != std::string::npos)
            rewards[piece.substr(0, colon)] = piece.substr(colon + 1);
    }
    return rewards;
}
