// A test with the Java machine and the application layer's stand-in, which begins each test anew.
#pragma once

#include "app/host/java_machine.h"
#include "platform/engine/java/jni.h"
#include "tests/engine/temporary_folder.h"

#include <gtest/gtest.h>

class JavaTest : public testing::Test {
protected:
    static void SetUpTestSuite() { static JavaMachine machine(folder().writable()); }
    void SetUp() override { vestra::jni::callStatic<void>("standin/Recorder", "reset"); }

    static TemporaryFolder& folder()
    {
        static TemporaryFolder instance;
        return instance;
    }

    // The calls without a result since the last take, one a line.
    static std::string takeLog() { return vestra::jni::callStatic<std::string>("standin/Recorder", "takeLog"); }

    // What a method answers from now on, as "common/platform.getAppVersion".
    static void answer(const std::string& method, const std::string& text)
    {
        vestra::jni::callStatic<void>("standin/Recorder", "answer", method, text);
    }
};
