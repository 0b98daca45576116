// Keeps a label showing the time left until a fixed moment, and calls back when that has come.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/activity_lib/framework/activity_utils.h"

class CountdownLabel : public vestra::Ref {
public:
    static std::string formatTimeString(float seconds); // "01:01:01", or from a day on "1d 01h".

    ~CountdownLabel() override { stop(); }

    void init(vestra::Node* label, actlib::Stamp end); // Adds a label of either kind, and fills it at once.
    void setFinishCallback(const actlib::Done& callback) { onFinish = callback; } // It may release this object.
    void start(); // Ticks once a second until the end.
    void stop();
    void update(float);

private:
    vestra::RefVector<vestra::Node> labels;
    actlib::Stamp endTime = 0;
    bool running = false;
    actlib::Done onFinish;
};
