// Runs named tasks at fixed intervals on a thread of its own. The guild client's polls are such tasks.
#pragma once

#include <condition_variable>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>

namespace GuildSDK {

class NotificationManager {
public:
    NotificationManager();
    ~NotificationManager();

    // Replaces a task of that name. The first run is one interval from now.
    void addNotification(const std::string& name, int intervalMs, std::function<void()> callback);
    void stopNotification(const std::string& name);
    void triggerNotificationNow(const std::string& name); // on the calling thread; the interval then starts anew
    void resetNotificationTimer(const std::string& name, int intervalMs);
    void stop(); // waits for a task that is running

    // For a host whose runs must repeat exactly: while driven, tasks run only inside stepAll(), on the calling thread.
    static void setDriven(bool driven);
    static void stepAll();

private:
    struct NotificationTask {
        std::function<void()> callback;
        int64_t nextRun = 0; // nanoseconds on the steady clock
        int64_t interval = 0;
    };

    void _taskProcessor();
    void runDueTasks(std::unique_lock<std::mutex>& lock);

    std::map<std::string, NotificationTask> tasks;
    std::mutex taskMutex;
    std::condition_variable wakeUp;
    bool running = true;
    std::thread worker;
};

}
