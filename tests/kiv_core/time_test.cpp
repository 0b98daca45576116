/*
 * Checks the NTP query, the clock built on it and the calendar functions without a real time
 * server or real waiting for hours. TimeServer answers on a loopback socket from its own thread,
 * and its constructor points the global NTP settings at that socket. The fixture collects log
 * lines and afterwards undoes the clock shifts, but not the NTP settings, so a query after a
 * server's end goes to a port that has been closed. Clock tests shift os::clock and compare with a
 * tolerance of 2 seconds, as real time goes on meanwhile.
 */
#include "src/kiv_core/time/kiv_time.h"
#include "src/kiv_core/time/net_time.h"
#include "src/kiv_core/time/ntp.h"

#include "platform/base/clock.h"
#include "platform/base/log.h"

#include <arpa/inet.h>
#include <cstdlib>
#include <functional>
#include <gmock/gmock.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

using kivcore::KivTime;

namespace {

constexpr int64_t someTime = 1'704'067'200;

std::vector<uint8_t> packetWith(int64_t secondsSince1970, size_t length = 48)
{
    std::vector<uint8_t> packet(48);
    packet[0] = 0x1C; // version 3, from a server
    // NTP counts from 1900, which is 2'208'988'800 seconds before 1970. The cast keeps the lower
    // 32 bits, as the packet has room for no more.
    auto since1900 = static_cast<uint32_t>(secondsSince1970 + 2'208'988'800);
    // Bytes 40 to 43 hold the seconds at which the server sent its answer, highest byte first.
    for (int i = 0; i < 4; ++i)
        packet[40 + i] = static_cast<uint8_t>(since1900 >> (24 - 8 * i));
    packet.resize(length);
    return packet;
}

// Answers as it is told: with these bytes, or not at all.
class TimeServer {
public:
    using Answer = std::function<std::vector<uint8_t>(int question)>; // counted from 1

    explicit TimeServer(Answer answer) : socket(::socket(AF_INET, SOCK_DGRAM, 0))
    {
        sockaddr_in address { .sin_family = AF_INET, .sin_addr = { htonl(INADDR_LOOPBACK) } };
        socklen_t length = sizeof address;
        // The port is still 0 here, so the system picks a free one, which getsockname then writes
        // into `address` for NTP_PORT.
        bind(socket, reinterpret_cast<sockaddr*>(&address), length);
        getsockname(socket, reinterpret_cast<sockaddr*>(&address), &length);
        kivcore::NTP_SERVER = "127.0.0.1";
        kivcore::NTP_PORT = ntohs(address.sin_port);
        thread = std::jthread([this, answer = std::move(answer)](std::stop_token stop) { serve(stop, answer); });
    }
    ~TimeServer()
    {
        // The thread has to end before the socket is closed, because it still polls it; left to
        // itself, the jthread would be joined only after this body.
        thread.request_stop();
        thread.join();
        close(socket);
    }

    // Raised in the server's thread and read by the test, hence atomic.
    std::atomic<int> questions { 0 };

private:
    void serve(std::stop_token stop, const Answer& answer)
    {
        while (!stop.stop_requested()) {
            pollfd readable { .fd = socket, .events = POLLIN };
            // Waits 10 ms at most, so that a stop request is noticed even if nobody asks.
            if (poll(&readable, 1, 10) <= 0)
                continue;
            uint8_t question[64];
            sockaddr_in asker {};
            socklen_t length = sizeof asker;
            ssize_t size = recvfrom(socket, question, sizeof question, 0, reinterpret_cast<sockaddr*>(&asker), &length);
            EXPECT_EQ(size, 48);
            // Version 3 again, but from a client: the lowest three bits are 3, where a server
            // sends 4.
            EXPECT_EQ(question[0], 0x1B);
            std::vector<uint8_t> bytes = answer(++questions);
            // No bytes means no reply, and the asker runs into its timeout.
            if (!bytes.empty())
                sendto(socket, bytes.data(), bytes.size(), 0, reinterpret_cast<sockaddr*>(&asker), length);
        }
    }

    int socket;
    std::jthread thread;
};

class Time : public testing::Test {
protected:
    Time()
    {
        kivcore::NTP_TIMEOUT = 200;
        KivTime::pauseBetweenRounds = std::chrono::milliseconds(20);
        os::setLogSink([this](int, const std::string&, const std::string& text) {
            // Lines can also come from the worker thread of the clock while the test is searching
            // them.
            std::lock_guard lock(mutex);
            lines += text + "\n";
        });
    }
    ~Time() override
    {
        // The sink holds `this` and must be gone before `lines` and `mutex` are.
        os::setLogSink({});
        os::clock::reset();
        kivcore::ElapsedTime::pretendedSleep = 0;
    }

    bool logged(const std::string& text)
    {
        std::lock_guard lock(mutex);
        return lines.find(text) != std::string::npos;
    }
    void waitUntil(const std::function<bool()>& condition)
    {
        // Gives up after 1000 pauses of 10 ms, about ten seconds; the test then fails but goes on.
        for (int i = 0; i < 1000 && !condition(); ++i)
            usleep(10'000);
        EXPECT_TRUE(condition());
    }

    std::mutex mutex;
    std::string lines;
};

TEST_F(Time, onlyASoundAnswerCounts)
{
    int64_t time = 0;
    {
        TimeServer server([](int) { return packetWith(someTime); });
        EXPECT_TRUE(kivcore::queryNtpTime(time));
        EXPECT_EQ(time, someTime);
    }
    {
        TimeServer server([](int) { return packetWith(int64_t { 1 } << 32); }); // the seconds since 1900 began anew in 2036
        EXPECT_TRUE(kivcore::queryNtpTime(time));
        // The shift binds before the mask, so 0 is expected: of 2^32 + 2'208'988'800 the packet
        // keeps 2'208'988'800, which is second 0 of 1970.
        EXPECT_EQ(time, int64_t { 1 } << 32 & 0xFFFFFFFF);
    }
    // A mark that the failing queries below must leave alone; it is checked at the end.
    time = 5;
    {
        TimeServer server([](int) { return packetWith(someTime, 47); });
        EXPECT_FALSE(kivcore::queryNtpTime(time));
        EXPECT_TRUE(logged("接收到的 NTP 响应不完整，字节数: 47"));
    }
    {
        // Cancels the offset to 1900, so the four time bytes are all zero, which counts as no
        // time.
        TimeServer withoutTime([](int) { return packetWith(-2'208'988'800); });
        EXPECT_FALSE(kivcore::queryNtpTime(time));
    }
    {
        TimeServer anotherClient([](int) {
            std::vector<uint8_t> packet = packetWith(someTime);
            packet[0] = 0x1B;
            return packet;
        });
        EXPECT_FALSE(kivcore::queryNtpTime(time));
    }
    {
        // The answer is sound but comes after 400 ms, when the query has given up.
        TimeServer late([](int) {
            usleep(400'000);
            return packetWith(someTime);
        });
        EXPECT_FALSE(kivcore::queryNtpTime(time));
    }
    {
        TimeServer silent([](int) { return std::vector<uint8_t>(); });
        EXPECT_FALSE(kivcore::queryNtpTime(time));
    }
    EXPECT_FALSE(kivcore::queryNtpTime(time)); // nobody there
    EXPECT_EQ(time, 5);
}

TEST_F(Time, theClockKeepsToItsEstimateAndIsCalibratedOnRequest)
{
    KivTime& clock = *KivTime::getInstance();
    const int64_t start = clock.getTimeInfo().timestamp;
    EXPECT_FALSE(clock.getTimeInfo().deviceClockOff);

    os::clock::shiftWall(3600); // the player changes the device clock
    EXPECT_TRUE(clock.getTimeInfo().deviceClockOff);
    EXPECT_NEAR(clock.getTimeInfo().timestamp, start, 2);
    // Unlike shiftWall, this counts as time gone by, and the estimate moves along.
    os::clock::shift(100);
    EXPECT_NEAR(clock.getTimeInfo().timestamp, start + 100, 2);

    clock.addTime(60);
    EXPECT_NEAR(clock.getTimeInfo().timestamp, start + 160, 2);
    // addTime moves `timestamp` only: that is 100 + 60 ahead of the start, `utc` just 100.
    EXPECT_NEAR(os::clock::fromUtcTime(clock.getTimeInfo().utc), start + 100, 2);
    clock.resetTime();

    { // three rounds of three attempts, then it gives up
        TimeServer server([](int) { return std::vector<uint8_t>(48); });
        clock.calibrateTime();
        waitUntil([&] { return logged("达到最大校准轮次"); });
        EXPECT_EQ(server.questions, 9);
        EXPECT_FALSE(clock.isCalibrated());
    }
    // The first question gets no reply, so the calibration is still waiting when the second
    // request arrives and is turned away; question 2 then succeeds.
    TimeServer server([](int question) { return question == 2 ? packetWith(someTime) : std::vector<uint8_t>(); });
    usleep(50'000); // the worker has come to rest
    clock.calibrateTime();
    waitUntil([&] { return server.questions > 0; });
    clock.calibrateTime();
    EXPECT_TRUE(logged("正在校准时间，请稍后再试"));
    waitUntil([&] { return clock.isCalibrated(); });
    EXPECT_NEAR(clock.getTimeInfo().timestamp, someTime, 2);
    EXPECT_TRUE(clock.getTimeInfo().deviceClockOff);
}

TEST_F(Time, theClockGoesOnWhileTheDeviceSleeps)
{
    constexpr int64_t night = 8 * 3600;
    kivcore::NetworkClock clock([](std::stop_token, os::Errand&) {});
    const int64_t evening = clock.read().timestamp;
    os::clock::shiftWall(night);
    // The wall clock and the time slept advance by the same 28800 seconds, so the device clock
    // isn't held to be wrong.
    kivcore::ElapsedTime::pretendedSleep = night;
    EXPECT_FALSE(clock.read().deviceClockOff);
    EXPECT_NEAR(clock.read().timestamp, evening + night, 2);
}

TEST_F(Time, calendarQuestionsAreAnsweredInLocalTime)
{
    setenv("TZ", "Europe/Berlin", 1);
    kivutils::NetTime clock;
    const auto at = [](int year, int month, int day, int hour) {
        // tm counts months from 0 and years from 1900.
        return os::clock::fromLocalTime({ .tm_hour = hour, .tm_mday = day, .tm_mon = month - 1, .tm_year = year - 1900 });
    };
    const int wednesday = static_cast<int>(at(2024, 4, 10, 15));
    // Weekday 3 is the same Wednesday, though 8 o'clock is already over at 15. Tuesday has passed,
    // so the next line expects the one of the following week.
    EXPECT_EQ(clock.getTimeInThisWeek(wednesday, 3, 8), at(2024, 4, 10, 8));
    EXPECT_EQ(clock.getTimeInThisWeek(wednesday, 2, 8), at(2024, 4, 16, 8));
    // April has 30 days, so day 31 runs over into the first of May.
    EXPECT_EQ(clock.getTimeInTheMonth(wednesday, 31, 0), at(2024, 5, 1, 0));
    EXPECT_EQ(clock.getMonthlySecond(at(2024, 12, 5, 10)), 31 * 86400);

    // Saturday, 23:30. Clocks go forward that Sunday, which lasts 23 hours, but its midnight lies
    // before the change and must not be moved by an hour.
    const int nightBeforeSummerTime = static_cast<int>(at(2024, 3, 30, 23)) + 1800;
    EXPECT_EQ(clock.getTimeInThisWeek(nightBeforeSummerTime, 0, 0), at(2024, 3, 31, 0));
    unsetenv("TZ");
}

TEST_F(Time, daysAreCountedFrom1970InLocalTime)
{
    setenv("TZ", "Asia/Shanghai", 1);
    // Shanghai is 8 hours ahead: (1'709'222'400 + 28'800) / 86'400 = 19783, whereas the UTC day
    // would still be 19782.
    os::clock::shiftWall(1'709'222'400 - os::clock::seconds()); // 2024-02-29 16:00 UTC, the first of March there
    EXPECT_EQ(kivutils::getLocalToday(), 19783);
    unsetenv("TZ");
}

}
