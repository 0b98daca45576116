#include "src/tarvik_sdk/core/upgrade_request.h"

#include "platform/base/clock.h"
#include "platform/base/json.h"
#include "platform/engine/file/file_utils.h"
#include "src/engine_ext/text/url_encode_helper.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <algorithm>
#include <iostream>
#include <utility>
#include <vector>

namespace tarvik {

namespace {

using QueryPairs = std::vector<std::pair<std::string, std::string>>;

// What the web address may be told. Without a configuration file the query holds all of it, in this order.
QueryPairs playerFacts(int userGroup)
{
    return {
        { "user_id", TarvikUserData::getRandomUUID() },
        { "level", std::to_string(TarvikUserData::getMaxLevel()) },
        { "device_id", TarvikPlatform::getDeviceName() },
        { "app_version", std::to_string(TarvikUserData::getAppVersion()) },
        { "timestamp", std::to_string(os::clock::wholeSeconds()) },
        { "user_group", std::to_string(userGroup) },
    };
}

std::string configuredValue(const std::string& key, const json11::Json& setting, const QueryPairs& facts)
{
    if (setting.is_number())
        return std::to_string(setting.int_value());
    if (setting.string_value() != "dynamic")
        return setting.string_value();
    const auto fact = std::ranges::find(facts, key, &QueryPairs::value_type::first);
    return fact == facts.end() ? "" : fact->second;
}

QueryPairs migrationPairs(int userGroup)
{
    const QueryPairs facts = playerFacts(userGroup);
    const std::string text = vestra::FileUtils::getInstance()->getStringFromFile("safari_migration_config.json");
    if (text.empty())
        return facts;

    const json11::Json file = kivcore::parseJson(text);
    QueryPairs pairs;
    for (const auto& [key, setting] : file["migration_params"].object_items()) {
        if (std::string value = configuredValue(key, setting, facts); !value.empty())
            pairs.emplace_back(key, std::move(value));
    }
    return pairs;
}

std::string toQuery(const QueryPairs& pairs)
{
    std::string query;
    for (const auto& [key, value] : pairs)
        query += (query.empty() ? "" : "&") + UrlEncodeHelper::url_encode(key) + "=" + UrlEncodeHelper::url_encode(value);
    return query;
}

void migrateTo(const std::string& domain, int userGroup)
{
    std::cout << "【Safari迁移】检测到http或https前缀，开始数据迁移..." << std::endl;
    QueryPairs printed = migrationPairs(userGroup);
    std::erase_if(printed, [](const auto& pair) { return pair.first == "user_id" || pair.first == "device_id"; });
    std::cout << "【Safari迁移】查询字符串: " << toQuery(printed) << std::endl;
    std::cout << "【Safari迁移】Domain: " << domain << std::endl;
    TarvikPlatform::openSafariForMigration(migrationQuery(userGroup), domain);
}

}

void askForUpgrade(const std::string& url, bool isForce, int userGroup)
{
    std::cout << "【热更】Ask for upgrade trigger." << std::endl;
    if (url.starts_with("http://") || url.starts_with("https://"))
        migrateTo(url, userGroup);
    else
        TarvikPlatform::showUpdateGameDialog(url.empty() ? TarvikPlatform::getPackageName() : url, isForce);
}

std::string migrationQuery(int userGroup) { return toQuery(migrationPairs(userGroup)); }

}
