// What the daily tasks need of the game.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "platform/engine/object/geometry.h"
#include "src/activity_lib/daily_task/daily_task_config.h"
#include "src/activity_lib/framework/activity_utils.h"

class DailyTaskNewDelegate : public vestra::Watchable {
public:
    virtual ~DailyTaskNewDelegate() = default;

    virtual int getLevel() = 0;
    virtual int getDailyTaskVersion() = 0; // Version 2 has the same tasks every day.
    virtual void onShowEntrance() = 0;
    virtual void onHideEntrance() = 0;
    virtual void gotoPlayMetaGame() = 0;
    virtual void onReleaseWindowRes() = 0;

    // A task's rewards are booked inside the call, the chest's in the frame of `claimed`. `done` follows the animation.
    virtual void onCollectSubTaskReward(const zq_daily::Rewards& rewards, vestra::Vec2 positionInWorld, actlib::Done done) = 0;
    virtual void onCollectBigReward(const std::map<std::string, int>& rewards, actlib::Done claimed, actlib::Done done) = 0;
};
