#include "src/tarvik_sdk/valuation/ad_statistics.h"

#include "platform/base/clock.h"
#include "platform/base/singleton.h"
#include "src/engine_ext/text/url_encode_helper.h"
#include "src/kiv_core/storage/sqlite_manager.h"
#include "src/kiv_core/text.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/tarvik_net.h"
#include "src/tarvik_sdk/store/installation_age.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "src/tarvik_sdk/valuation/ad_worth_statistic.h"

#include <cmath>
#include <fmt/core.h>

namespace {

constexpr int clicksOfAValuableUser = 10;
constexpr int reportResends = 1;
constexpr int reportDelaySeconds = 5;

// The index over both columns finds the first, the latest and today's displays of a type without a scan of the table.
constexpr std::pair<const char*, const char*> displayIndexes[]
    = { { "ad_show_time_stamp", "time_stamp" }, { "ad_show_type", "type" }, { "ad_show_type_time_stamp", "type, time_stamp" } };

SQLiteManager& database() { return *SQLiteManager::getInstance(); }

int64_t numberOf(ad::AdShowType type) { return static_cast<int64_t>(type); }

int64_t utcMidnight() { return os::clock::wholeSeconds() / tarvik::secondsPerDay * tarvik::secondsPerDay; }

// Displays of the same second keep the order in which they were booked.
float overFirstOrLatest(const char* function, const char* order, ad::AdShowType type, int count)
{
    return database().getOneLineOneFloat(
        fmt::format("SELECT {0}(worth) FROM (SELECT worth FROM ad_show WHERE type = ? ORDER BY time_stamp {1}, id {1} LIMIT ?);",
            function, order),
        { numberOf(type), count });
}

float overFirstOfToday(const char* function, ad::AdShowType type, int count)
{
    return database().getOneLineOneFloat(
        fmt::format("SELECT {}(worth) FROM (SELECT worth FROM ad_show WHERE type = ? AND worth > 0 AND time_stamp >= ?"
                    " AND time_stamp < ? ORDER BY time_stamp ASC, id ASC LIMIT ?);",
            function),
        { numberOf(type), utcMidnight(), utcMidnight() + tarvik::secondsPerDay, count });
}

int countOf(const char* query, const SQLiteManager::Values& values)
{
    int count = -1;
    database().run(query, values, [&](int, char** texts, char**) {
        count = kivcore::leadingInt(texts[0]);
        return 0;
    });
    return count;
}

void sendReport(NET_ACT act, const std::string& payload, TarvikNet::Callback answered = {})
{
    TarvikNet::getInstance()->sendHttp(act, payload, std::move(answered), reportResends, reportDelaySeconds);
}

}

TarvikAdStatistics* TarvikAdStatistics::getInstance() { return os::singleton<TarvikAdStatistics>(); }

TarvikAdStatistics::TarvikAdStatistics()
{
    if (!database().tableIsExist("ad_show")) {
        database().createTable("CREATE TABLE ad_show (id INTEGER PRIMARY KEY AUTOINCREMENT, time_stamp INTEGER NOT NULL,"
                               " type INTEGER NOT NULL, platform TEXT NOT NULL, worth REAL NOT NULL, priority INTEGER NOT NULL,"
                               " bid INTEGER NOT NULL);",
            "ad_show");
    }
    for (const auto& [name, columns] : displayIndexes) {
        if (!database().indexIsExist(name))
            database().createIndex(name, "ad_show", columns);
    }
}

void TarvikAdStatistics::recordAdShow(const std::string& adKey, bool isBid, float worth) const
{
    const ad::AdIdInfo* unit = ad::AdWorthStatistic::getInstance()->getAdIdInfo(adKey);
    if (!unit)
        return SDK_ASSERT(false, "AdID未记录,检查配置文件");
    const auto insert = [&] {
        const SQLiteManager::Values row { os::clock::wholeSeconds(), numberOf(unit->showType), unit->platform,
            std::round(worth * 1000.0) / 1000, unit->priority, isBid ? 1 : 0 };
        return database().insertData(
                   "INSERT INTO ad_show (time_stamp, type, platform, worth, priority, bid) VALUES (?, ?, ?, ?, ?, ?);", row)
            == 0;
    };
    if (insert())
        return;
    database().initDefaultDB();
    SDK_ASSERT(insert(), "[TarvikAdStatistics]插入失败!");
}

float TarvikAdStatistics::getAvgPriceOfAdShow(ShowType type, int latest) const
{
    return overFirstOrLatest("AVG", "DESC", type, latest);
}

float TarvikAdStatistics::getMaxPriceOfAdShow(ShowType type, int latest) const
{
    return overFirstOrLatest("MAX", "DESC", type, latest);
}

float TarvikAdStatistics::getAvgPriceOfAdShowAfterRegister(ShowType type, int first) const
{
    return overFirstOrLatest("AVG", "ASC", type, first);
}

float TarvikAdStatistics::getMaxPriceOfBeginAdShow(ShowType type, int first) const
{
    return overFirstOrLatest("MAX", "ASC", type, first);
}

float TarvikAdStatistics::getAvgPriceOfAdShowAfterRegisterInDays(ShowType type, int firstPerDay, int firstDays) const
{
    return database().getOneLineOneFloat(
        "WITH shown AS (SELECT time_stamp / 86400 AS day, time_stamp, id, worth FROM ad_show WHERE type = ?),"
        " first_days AS (SELECT day FROM shown GROUP BY day ORDER BY day ASC LIMIT ?),"
        " ranked AS (SELECT row_number() OVER (PARTITION BY day ORDER BY time_stamp ASC, id ASC) AS rank, worth FROM shown"
        " WHERE day IN (SELECT day FROM first_days))"
        " SELECT AVG(worth) FROM ranked WHERE rank <= ?;",
        { numberOf(type), firstDays, firstPerDay });
}

float TarvikAdStatistics::getHistoryMaxPriceOfAdShow(ShowType type) const
{
    return database().getOneLineOneFloat("SELECT MAX(worth) FROM ad_show WHERE type = ?;", { numberOf(type) });
}

float TarvikAdStatistics::getAvgPriceOfTodayBeginAdSHow(ShowType type, int first) const
{
    return overFirstOfToday("AVG", type, first);
}

float TarvikAdStatistics::getMaxPriceOfTodayBeginAdShow(ShowType type, int first) const
{
    return overFirstOfToday("MAX", type, first);
}

int TarvikAdStatistics::queryAdShowCount(ShowType type) const
{
    return countOf("SELECT COUNT(*) FROM ad_show WHERE type = ?;", { numberOf(type) });
}

int TarvikAdStatistics::queryAdShowCountInDay(ShowType type) const
{
    return countOf("SELECT COUNT(*) FROM ad_show WHERE type = ? AND time_stamp >= ? AND time_stamp < ?;",
        { numberOf(type), utcMidnight(), utcMidnight() + tarvik::secondsPerDay });
}

int TarvikAdStatistics::queryAdShowDays() const
{
    return countOf("SELECT COUNT(DISTINCT date(time_stamp, 'unixepoch', 'localtime')) FROM ad_show;", {});
}

int TarvikAdStatistics::queryInterVideoShowCount(int64_t from, int64_t to) const
{
    return countOf("SELECT COUNT(*) FROM ad_show WHERE type IN (1, 2) AND time_stamp BETWEEN ? AND ?;", { from, to });
}

void TarvikAdStatistics::sendAdPositionShow(const std::string& position)
{
    if (!reportsPositions)
        return;
    TarvikFile* file = TarvikFile::getInstance();
    const std::string package = TarvikPlatform::getPackageName();
    const int today = tarvik::dayOfUse();
    file->setAdShowForDay(today, file->getAdShowForDay(today) + 1);

    const int pendingDay = file->getLastSendAdShowDay();
    if (pendingDay == 0) {
        file->setLastSendAdShowDay(today);
    } else if (pendingDay != today) {
        sendReport(NET_ACT::AdPositionDay,
            fmt::format("packname={}&times={}&spareDay={}", package, file->getAdShowForDay(pendingDay), pendingDay),
            [today](const std::string& answer) {
                if (answer == "1")
                    TarvikFile::getInstance()->setLastSendAdShowDay(today);
            });
    }
    sendReport(NET_ACT::AdPosition,
        fmt::format("packname={}&pos={}_{}", package, UrlEncodeHelper::url_encode(position), ++displaysByPosition[position]));
}

void TarvikAdStatistics::sendAdVipUser()
{
    TarvikFile* file = TarvikFile::getInstance();
    if (file->getAdVipUserSend() || file->getTotalInterstitialAdClickNum() < clicksOfAValuableUser)
        return;
    const json11::Json user
        = json11::Json::object { { "pn", TarvikPlatform::getPackageName() }, { "gghm", file->getDeviceId() } };
    sendReport(NET_ACT::AdVipUser, tarvik::encodeWithRandomFillers(user.dump()), [](const std::string& answer) {
        if (tarvik::isAcceptedAnswer(answer))
            TarvikFile::getInstance()->setAdVipUserSend();
    });
}
