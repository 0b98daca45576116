// Message files of src/kiv_core, which has no messages of its own.
#include "src/kiv_core/formats/protobuf_file.h"

#include "platform/base/log.h"
#include "platform/engine/file/file_utils.h"
#include "src/spine_bake/spine_bake.pb.h"
#include "tests/support/log_lines.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

using KivSpineBakeProto::DataInfo;

// One file is missing, saved, damaged and removed in turn, and each step builds on what the one
// before left.
TEST(ProtobufFile, isReadAsItWasWrittenOrNotAtAll)
{
    const auto folder = std::filesystem::temp_directory_path() / ("protobuf_file_" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    // Bare names such as save are looked up below this path. It outlives the test, so it is reset
    // at the end.
    vestra::FileUtils::getInstance()->setPlatformWritablePath(folder.string() + "/");
    DataInfo info;
    info.set_size(7);
    EXPECT_FALSE(kivutils::protobufLoad("save", &info));
    EXPECT_EQ(info.size(), 7); // a missing file leaves the message alone
    kivutils::protobufSave("save", &info);

    DataInfo read;
    EXPECT_TRUE(kivutils::protobufLoad("save", &read));
    EXPECT_EQ(read.size(), 7);

    // A byte with its top bit set announces another that never comes, so parsing fails.
    std::ofstream(folder / "save", std::ios::app) << '\xFF';
    os::setLogSink([](auto&&...) {});
    EXPECT_FALSE(kivutils::protobufLoad("save", &read));
    os::setLogSink({});
    // Unlike a missing file, a damaged one does empty the message.
    EXPECT_EQ(read.size(), 0);

    // Damage that still parses is reported once.
    kivutils::protobufSave("save", &info);
    // No bytes at all are a valid message with its fields at their defaults, so loading succeeds
    // and only the log tells of the loss.
    std::filesystem::resize_file(folder / "save", 0);
    const LogLines lines;
    for (int start = 0; start < 2; ++start)
        EXPECT_TRUE(kivutils::protobufLoad("save", &read));
    kivutils::protobufSave("save", &info);
    std::filesystem::remove(folder / "save");
    EXPECT_FALSE(kivutils::protobufLoad("save", &read));
    EXPECT_EQ(lines, (std::vector<std::string> { "save is not as it was last saved", "save is missing" }));

    vestra::FileUtils::getInstance()->setPlatformWritablePath({});
    std::filesystem::remove_all(folder);
}
