/*
 * Logs progress and running times; logStr puts the path built by setPart before its text, and
 * every line goes through writeLine.
 */
#include "src/zaroz/tools/lib_bugly.h"

#include "platform/base/clock.h"
#include "platform/engine/object/log.h"

LibBugly _LibBugly;

void LibBugly::setPart(int part, const std::string& name)
{
    if (!enable)
        return;
    parts[part] = name;
    path.clear();
    // Parts 1 "a" and 2 "b" give "a/b/", whichever was set first.
    for (const auto& [number, text] : parts)
        path += text + "/";
    writeLine("setPart:" + path);
}

void LibBugly::logStr(const std::string& text)
{
    if (enable)
        writeLine(path + text);
}

void LibBugly::logTimeStart(const std::string& name)
{
    if (timeEnable)
        startTimes[name] = getMs();
}

void LibBugly::logTimeEnd(const std::string& name)
{
    if (!timeEnable)
        return;
    // Summed even while logStr is switched off, since timing has a switch of its own.
    totals[name] += getMs() - startTimes[name];
    logStr(name + "/" + std::to_string(totals[name]));
}

int64_t LibBugly::getMs() { return os::clock::milliseconds(); }

void LibBugly::writeLine(const std::string& line)
{
    if (line == lastLine)
        return;
    lastLine = line;
    vestra::log("%s", line.c_str());
}
