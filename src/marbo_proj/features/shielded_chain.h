// A task chain on the home page. The navigator's touch shield is up from its first task to its end.
#pragma once

#include "src/marbo_proj/features/features.h"

namespace z5 {

struct ShieldedChain {
    const char *name, *shieldTask, *finishTask;

    void run(const Tasks& tasks, Done ended = {}) const; // It may end inside this call.
};

constexpr ShieldedChain launchChain { "app启动->创建任务链", "app启动->覆盖屏蔽层",
    "[Dorl]app启动任务链->去掉屏蔽层 + 清理Debug指针" };
constexpr ShieldedChain foregroundChain { "app启动->创建任务链", "app启动->覆盖屏蔽层",
    "[Dorl]app后台返回任务链->去掉屏蔽层 + 清理Debug指针" };
constexpr ShieldedChain settlementChain { "主页结算任务链", "游戏退出任务链->覆盖屏蔽层",
    "[Dorl]游戏退出任务链->去掉屏蔽层 + 清理Debug指针" };

Task instantTask(const std::string& name, Done body); // It is finished when the body returns.

}
