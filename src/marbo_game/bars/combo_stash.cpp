/*
 * Counts a combo and the time left to continue it. Each collect raises the count, looks up the
 * matching entry from Combos.json, refills the window and passes the stars on to the StarStash. A
 * repeating timer calls tick, which drains the window and sets the count back to 0 once it is used
 * up. Pausing and freezing only make tick return early, so the remaining time is kept.
 */
#include "src/marbo_game/bars/combo_stash.h"

#include "platform/base/json.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/scene/node.h"
#include "src/kiv_core/json/json_values.h"
#include "src/marbo_game/ab_test/kiv_ab_test.h"

#include <algorithm>

using json11::Json;
using kivutils::ScriptScene;

namespace z5 {
namespace {

constexpr char comboTimer[] = "连消combo", freezeTimer[] = "冻结倒计时";
// These two belong together, as 0.05 seconds are 0.5 tenths. Changing only one would make the
// window run too fast or too slow.
constexpr float comboTickSeconds = 0.05F, tenthsPerComboTick = 0.5F;
constexpr double freezeTickSeconds = 0.1;
constexpr int highestComboSound = 11;

// A number with a fraction becomes 0 and is not rounded: 2.5 has the int value 2, which differs
// from it.
int wholeNumberOrZero(const Json& value) { return value.int_value() == value.number_value() ? value.int_value() : 0; }

// In some groups the jumping word brings its own sound.
bool wordHasSound() { return KivABTest::getInstance()->isComboAudioEnabled(); }

}

bool ComboConfig::init(const std::string& json)
{
    const Json table = kivcore::parseJson(json);
    entries.clear();
    for (const Json& entry : table.array_items()) {
        if (!entry.is_object())
            continue;
        entries.push_back({
            .combo = wholeNumberOrZero(entry["combo"]),
            .time = static_cast<float>(entry["time"].number_value()),
            .timeBuff = static_cast<float>(entry["timeBuff"].number_value()),
            .word = entry["word"].string_value(),
            .star = wholeNumberOrZero(entry["star"]),
        });
    }
    // getDataByCombo falls back on the last entry, and sorting makes that the highest combo. With
    // entries for 1, 2 and 5, a combo of 3 gets the entry for 5, and so does a combo of 9.
    std::ranges::sort(entries, {}, &ComboData::combo);
    return table.is_array();
}

ComboData ComboConfig::getDataByCombo(int combo) const
{
    if (entries.empty())
        return {};
    const auto found = std::ranges::find(entries, combo, &ComboData::combo);
    return found == entries.end() ? entries.back() : *found;
}

void ComboStash::build()
{
    window = remaining = 0;
    isPaused = isFrozen = false;
    config.init(vestra::FileUtils::getInstance()->getStringFromFile("Combos.json"));

    scene = ScriptScene::open(parent.get(), "JRQ_收集栏模块_连消进度栏.quendo");
    scene.set("P-是否连消", false);
    scene.run("更新连消进度");
    word = ScriptScene::open(
        flyLayer.get(), wordHasSound() ? "JRQ_收集栏模块_连击跳字.quendo" : "JRQ_收集栏模块_连击跳字_无音效.quendo");
    if (word) {
        word.node()->setAnchorPoint({ 0.5F, 0.5F });
        word.node()->setVisible(false);
    }
    sound = ScriptScene::open(parent.get(), "JRQ_收集栏模块_接口_元素_消除音效.quendo");
}

void ComboStash::tearDown()
{
    word.close();
    sound.close();
}

void ComboStash::collect(vestra::Vec2 position)
{
    if (!isEnabled)
        return;
    const ComboData entry = config.getDataByCombo(++count);
    window = remaining = entry.time * 10;
    // The timer stays live as long as the combo lasts, so only its first bottle starts it.
    if (count == 1)
        every(comboTickSeconds, vestra::Scheduler::forever, comboTimer, [this] { tick(); });

    scene.set("P-是否连消", true);
    scene.set("P-连消数", count);
    scene.run("更新连消进度");
    showProgress();
    stars.collect(position, entry.star, count);
    showWord(entry.word, position);
    if (!wordHasSound())
        sound.run("播放声音", {}, { { "事件名", "元素连消" + std::to_string(std::min(count, highestComboSound)) } });
}

void ComboStash::showWord(const std::string& text, vestra::Vec2 position) const
{
    if (!word)
        return;
    word.node()->setVisible(!text.empty());
    word.node()->setPosition(position);
    word.set("P-跳字内容", text);
    word.run("展示跳字");
}

void ComboStash::tick()
{
    if (isPaused || isFrozen)
        return;
    // A time of 1 second gives 10 tenths, which 20 ticks use up; the tick after that ends the
    // combo.
    if (remaining > 0) {
        remaining -= tenthsPerComboTick;
        return showProgress();
    }
    count = 0;
    stop(comboTimer);
    scene.set("P-是否连消", false);
    scene.run("更新连消进度");
}

void ComboStash::showProgress() const
{
    scene.set("P-进度值", window > 0 ? static_cast<double>(remaining) / window * 100 : 0.0);
    scene.run("更新进度条");
}

void ComboStash::onFreeze(float seconds)
{
    frozenSeconds = seconds;
    isFrozen = true;
    // The function reads frozenSeconds from the bar, so a second freeze during the first just sets
    // a new time and the live timer goes on with it.
    every(static_cast<float>(freezeTickSeconds), vestra::Scheduler::forever, freezeTimer, [this] {
        frozenSeconds = static_cast<float>(frozenSeconds - freezeTickSeconds);
        if (frozenSeconds <= 0)
            onDefreeze();
    });
}

void ComboStash::onDefreeze()
{
    stop(freezeTimer);
    isFrozen = false;
}

}
