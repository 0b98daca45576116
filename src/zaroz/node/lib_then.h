// Steps on a node, one after another:
//
//     LibThen(node, "消失").then("关闭动画", 0, false).then(0.02f).then([=] { node->removeFromParent(); return 0.f; }).exe();
//
// A started chain needs nobody to keep it. It ends with its node.
#pragma once

#include "platform/engine/object/geometry.h"
#include "platform/engine/scene/node.h"

#include <concepts>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace zaroz {

class LibThen {
public:
    enum class Action { None, Show, Hide, DrawDebug, ClearDebug, SwallowOn, SwallowOff };

    struct Task {
        int index = 0; // from 1 on
        float delay = -1;
        std::string aniName;
        int aniTrack = 0;
        bool aniLoop = false;
        bool waitFor = false;
        std::function<bool()> waitCond;
        std::function<bool()> loopCond;
        std::function<float()> loopDelay;
        Action action = Action::None;
        std::function<float()> delayFunc;
    };

    LibThen(vestra::Node* node, const std::string& name);

    LibThen& then(float seconds);
    LibThen& then(std::function<float()> function); // gives the seconds to wait after it
    LibThen& then(const std::string& animation, int track, bool loop); // and waits for its length
    // Asks every frame, from the next one on. (A plain bool only: functions turn into one, too.)
    template <std::same_as<bool> Bool> LibThen& then(Bool expected, std::function<bool()> condition)
    {
        return add({ .waitFor = expected, .waitCond = std::move(condition) });
    }
    LibThen& then(std::function<bool()> condition, std::function<float()> seconds); // waits again and again while it holds
    LibThen& then(Action action);
    LibThen& then(std::vector<Task> tasks);

    std::vector<std::string> exe(); // begins at once; the keys of the steps

    static constexpr const char* DrawName = "__LibThen_DrawNode__";
    static void debugDrawLayer(vestra::Node* node, const vestra::Color4F& color, const std::string& name); // frame and anchor
    static void setLogFunc(std::function<void(const std::string&)> function); // hears the key of each step

private:
    struct Chain : std::enable_shared_from_this<Chain> {
        vestra::Weak<vestra::Node> node;
        std::string name;
        std::deque<Task> tasks;

        void run();
        void waitForCondition(const Task& task, const std::string& key);
        float work(const Task& task, bool& again);
        void act(Action action);
        std::string keyOf(const Task& task) const;
    };
    LibThen& add(Task task);

    std::shared_ptr<Chain> self;
};

}
