/*
 * Counts the reasons for which the board refuses touches. Input is open only while none is left,
 * so parts that close it for different reasons do not reopen it for each other.
 */
#include "src/tullo/play/game_input_manager.h"

#include "platform/base/singleton.h"
#include "src/kiv_core/log.h"
#include "src/tullo/assert.h"

namespace tullo {

using kivcore::LogLevel;

GameInputManager& GameInputManager::getInstance()
{
    return *os::singleton<GameInputManager>([] { return new GameInputManager; });
}

void GameInputManager::enableInput(bool enable, GameInputType type)
{
    if (enable) {
        kivcore::log(LogLevel::Error, logTag, "[{}] 设置 GameInputManager::enableInput   允许");
        // Erasing through the iterator removes a single entry: after two closings with SWAP, one
        // opening still leaves the input closed.
        if (auto entry = closed.find(type); entry != closed.end())
            closed.erase(entry);
    } else {
        kivcore::log(LogLevel::Error, logTag, "[{}] 设置 GameInputManager::enableInput   不允许");
        closed.insert(type);
    }
}

bool GameInputManager::canInput() const
{
    if (!closed.empty())
        kivcore::log(LogLevel::Error, logTag, "[{}] 请求GameInputManager失败！！！");
    return closed.empty();
}

}
