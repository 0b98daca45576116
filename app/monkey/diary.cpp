/*
 * Carries what a monkey knows from one launch to the next. A Diary loads its Memory when it is
 * built, the memory then changes in place, and only keepMemory() brings it to the disk. Steps are
 * appended at once instead. Memory::read() and Memory::write() must use the same JSON keys, or a
 * value is lost between launches.
 */
#include "app/monkey/diary.h"

#include "app/backend/true_time.h"
#include "app/script/screen_steps.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "platform/base/json.h"
#include "platform/engine/scene/director.h"

#include <unistd.h>

namespace monkey {

using json11::Json;

namespace {

std::map<std::string, int> countsIn(const Json& object)
{
    std::map<std::string, int> counts;
    for (const auto& [name, count] : object.object_items())
        counts[name] = count.int_value();
    return counts;
}

}

Memory Memory::read(const std::filesystem::path& folder)
{
    std::string error;
    // Text that does not parse gives a null Json, and json11 then answers each key with 0, an
    // empty string or an empty list. So the error needs no look, and the memory starts out empty.
    const Json stored = Json::parse(os::readFile(folder / "memory.json"), error);
    Memory memory {
        .touches = stored["touches"].int_value(),
        .launches = stored["launches"].int_value(),
        .clock = stored["clock"].number_value(),
        .phoneIsAhead = stored["phoneIsAhead"].int_value(),
        .day = stored["day"].int_value(),
        .presses = countsIn(stored["presses"]),
        .lastPayout = stored["lastPayout"].string_value(),
    };
    for (const Json& scene : stored["scenes"].array_items())
        memory.scenes.insert(scene.string_value());
    for (const Json& goods : stored["goodsAtEnd"].array_items())
        memory.goodsAtEnd.push_back(countsIn(goods));
    for (const Json& button : stored["lastButtons"].array_items())
        memory.lastButtons.push_back(button.string_value());
    return memory;
}

void Memory::write(const std::filesystem::path& folder) const
{
    // json11 converts by itself: the map of presses becomes an object, the set and the vectors
    // become arrays.
    const Json stored = Json::object { { "touches", touches }, { "launches", launches }, { "clock", clock },
        { "phoneIsAhead", phoneIsAhead }, { "day", day }, { "presses", presses }, { "scenes", scenes },
        { "goodsAtEnd", goodsAtEnd }, { "lastPayout", lastPayout }, { "lastButtons", lastButtons } };
    os::replaceFile(folder / "memory.json", stored.dump());
}

// The order of the members matters: folder is declared first, as the other two are made from it.
Diary::Diary(std::filesystem::path place)
    : folder(std::move(place))
    , memory(Memory::read(folder))
    , steps(folder / "steps.txt", std::ios::app)
{
}

void Diary::note(const std::string& line)
{
    steps << memory.touches << " @" << vestra::Director::getInstance()->getFrameCount() << " " << line << std::endl;
}

void Diary::fail(const std::string& fault)
{
    note("FAULT: " + fault + "\n" + describeScreen());
    keepMemory();
    // _exit() runs no destructors and flushes no streams, so the steps and the memory must both be
    // written before it.
    _exit(failed);
}

void Diary::keepMemory()
{
    const int64_t now = backend::trueSeconds();
    memory.clock = static_cast<double>(now);
    // Negative when the phone is behind: a phone at 4600 with a true time of 5000 gives -400.
    memory.phoneIsAhead = static_cast<int>(os::clock::wholeSeconds() - now);
    memory.write(folder);
}

}
