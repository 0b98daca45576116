/*
 * Reads the steps of the ladder from a YAML file into a map ordered by level, and keeps the
 * player's progress in a protobuf save file. loadConfigFile() empties the model before it fills
 * it, so nothing of an earlier configuration remains. The ordinary steps and the extra reward are
 * both read by readLadderStep(). The model knows nothing of the progress, so callers take the
 * number of claimed steps from the user data and ask the model for the step they want.
 */
#include "src/activity_lib/endless_energy/endless_energy_model.h"

#include "platform/engine/file/file_utils.h"
#include "src/activity_lib/endless_energy/endless_energy_user_data.pb.h"
#include "src/activity_lib/framework/saving/stored.h"
#include "src/kiv_core/formats/yaml_helper.h"
#include "src/kiv_core/log.h"

#include <algorithm>

using kivcore::YamlHelper;
using kivcore::YamlNode;

namespace actlib {

namespace {

constexpr const char* ladderSaveFile = "endless_energy_userdata.dat";

// Reads a key that may be missing. The readers of YamlHelper would log an error for it.
template <typename Value, typename Read> Value optionalValue(const YamlNode& node, const char* key, Read read)
{
    // A missing key gives Value(), which is 0, false or an empty text.
    return YamlHelper::isReadable(node, key) ? read(node, key, Value()) : Value();
}

std::vector<YamlNode> optionalList(const YamlNode& node, const char* key)
{
    return YamlHelper::isReadable(node, key) ? YamlHelper::readVector(node, key) : std::vector<YamlNode>();
}

EndlessEnergyModel::ItemCfg readLadderStep(const YamlNode& entry)
{
    EndlessEnergyModel::ItemCfg step;
    step.level = optionalValue<int>(entry, "等级", YamlHelper::readInt);
    step.price = optionalValue<double>(entry, "获取奖励所需钻石", YamlHelper::readDouble);
    // A step whose price is missing reads as 0 and so counts as free. An ItemCfg that was never
    // read has the price 0 as well, but its isFree stays false.
    step.isFree = step.price == 0;
    // The text has two decimals: 4.5 becomes "4.50".
    step.priceText = fmt::format("{:.2f}", step.price);
    step.productId = optionalValue<std::string>(entry, "内购版位", YamlHelper::readString);
    for (const YamlNode& item : optionalList(entry, "奖励")) {
        step.items.push_back({
            .name = optionalValue<std::string>(item, "道具", YamlHelper::readString),
            .count = optionalValue<int>(item, "数量", YamlHelper::readInt),
            .showCount = optionalValue<bool>(item, "是否显示数量", YamlHelper::readBool),
            .clickable = optionalValue<bool>(item, "是否可以点击", YamlHelper::readBool),
        });
    }
    return step;
}

}

bool EndlessEnergyModel::loadConfigFile(const std::string& file)
{
    const kivcore::YamlTree tree = YamlHelper::loadYamlFromString(vestra::FileUtils::getInstance()->getStringFromFile(file));
    const YamlNode root = YamlHelper::getRoot(tree);
    *this = {};
    activeLv = optionalValue<int>(root, "激活关卡", YamlHelper::readInt);
    for (const YamlNode& entry : optionalList(root, "等级信息")) {
        const ItemCfg step = readLadderStep(entry);
        // A later entry with the same level replaces the earlier one, and an entry without a level
        // lands at 0.
        stepTable[step.level] = step;
    }
    if (YamlHelper::isReadable(root, "额外奖励"))
        extraItemCfg = readLadderStep(YamlHelper::getNode(root, "额外奖励"));
    // Steps decide alone whether the file counts as good. A missing extra reward leaves
    // extraItemCfg empty and is not reported.
    if (!hasSteps())
        kivcore::log(kivcore::LogLevel::Error, "Activity", "[{}] The configuration {} is missing or damaged", file);
    return hasSteps();
}

const EndlessEnergyModel::ItemCfg& EndlessEnergyModel::getItemCfg(int level) const
{
    // Static, because the caller gets a reference that must outlive this call.
    static const ItemCfg noStep;
    const auto found = stepTable.find(level);
    return found != stepTable.end() ? found->second : noStep;
}

const EndlessEnergyModel::ItemCfg& EndlessEnergyModel::_getItemByLevelIndex(int number) const
{
    // Numbers below 14 are taken as they are. 18 gives 14 + 4 % 4 = 14, and 21 gives 14 + 7 % 4 =
    // 17. If the file lacks one of the steps 14 to 17, its turn gives the empty step.
    constexpr int firstRepeated = 14, repeated = 4;
    return getItemCfg(number < firstRepeated ? number : firstRepeated + (number - firstRepeated) % repeated);
}

// The message is made first and `file` gets a pointer to it, which relies on the order of the two
// members in the class.
EndlessEnergyUserData::EndlessEnergyUserData()
    : message(std::make_unique<EndlessEnergyUserDataProto::EnergylessEnergyUserData>())
    , file(ladderSaveFile, message.get())
{
    constexpr int beyondReach = 1'000'000;
    message->set_user_level(mendSavedNumber(ladderSaveFile, message->user_level(), 0, beyondReach));
}

EndlessEnergyUserData::~EndlessEnergyUserData() = default;

int EndlessEnergyUserData::getUserLevel() const { return message->user_level(); }

// The level and the end of the round share one message, so saving one writes the other too.
void EndlessEnergyUserData::setUserLevel(int level)
{
    message->set_user_level(level);
    file.save();
}

Stamp EndlessEnergyUserData::getRoundEndTime() const { return message->round_end_time(); }

void EndlessEnergyUserData::setRoundEndTime(Stamp end)
{
    message->set_round_end_time(end);
    file.save();
}

void EndlessEnergyUserData::startRound(Stamp end)
{
    // Sets the end without saving, because setUserLevel() then writes both at once. Two separate
    // saves could leave the new end beside the old steps if the game stopped between them.
    message->set_round_end_time(end);
    setUserLevel(0);
}

}
