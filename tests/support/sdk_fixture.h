// A fresh installation for tests of the SDK: the Java stand-in, the local backend, and a clock that stands still.
//
// The package holds the files of content/tables/sdk. Everything that comes later, from Java or from a server, comes inside
// pass() and always in the same order. The test program needs game_test_with_application_layer() in CMake.
#pragma once

#include "app/backend/http/http_server.h"
#include "platform/engine/scene/application.h"
#include "tests/engine/temporary_folder.h"
#include "tests/support/stage.h"

#include <memory>
#include <string>
#include <vector>

namespace backend {
class Backend;
}

namespace vestra {
class KeyValueSpace;
}

class SdkTest : public Stage {
protected:
    using Lines = std::vector<std::string>;

    static constexpr int startTime = 1'704'153'000; // 2024-01-01 23:50:00 UTC, which is also the time zone

    SdkTest();
    ~SdkTest() override;
    void SetUp() override;
    void TearDown() override;

    // Frames of a twentieth of a second. Each waits for the requests that are on their way; for a server that never
    // answers, shorten the HTTP client's time-outs first.
    void pass(float seconds = 0.2F);

    void restart(); // the next run of the same installation: what was stored stays, and all singletons are new
    static void detachServices(); // leaves the SDK's core without ads, analytics and the like, until the next restart
    void package(const std::string& name, const std::string& content); // replaces a file of the package

    // --- The application layer ------------------------------------------------------------------------------------
    static Lines takeCalls(); // since the last take, without their class: sendMail("a","b","c")
    static void answer(const std::string& method, const std::string& text); // a name without a class is common/platform's
    static void adCourse(const std::string& key, const std::string& json); // see app/java/standin/AdCourse.java

    // --- The servers ----------------------------------------------------------------------------------------------
    backend::Backend& servers() { return *standIn; }
    backend::HttpServer& http();

    TemporaryFolder folder;

private:
    struct IdleApplication : vestra::Application {
        bool onLaunch() override { return true; }
    };

    IdleApplication application;
    std::unique_ptr<vestra::KeyValueSpace> userDefaults;
    std::unique_ptr<backend::Backend> standIn;
};
