// The package as it is handed out: renamed and enciphered, and read like any other.
#include "platform/base/device.h"
#include "platform/base/file.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/storage/big_file.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <iostream>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

const fs::path original = SOURCE_FOLDER "/build/content";

// Reads every file of the original from the copy, and looks whether the copy hides it.
int compareWith(const fs::path& copy)
{
    os::setAssetFolder(copy);
    BigFile::getInstance();
    int hidden = 0, different = 0;
    for (const auto& entry : fs::recursive_directory_iterator(original)) {
        if (!entry.is_regular_file())
            continue;
        const std::string name = entry.path().lexically_relative(original);
        hidden += !fs::exists(copy / name);
        if (vestra::FileUtils::getInstance()->getStringFromFile(name) != os::readFile(entry.path()) && ++different < 5)
            std::cerr << name << " differs\n";
    }
    return hidden > 0 && different == 0 ? 0 : 1;
}

TEST(PackedPackage, holdsEveryFileOfThePackage)
{
    const fs::path copy = fs::temp_directory_path() / ("packed_" + std::to_string(getpid()));
    const std::string command = "ASAN_OPTIONS=detect_leaks=0 " BUILD_FOLDER "/programs/content_tool --pack " + copy.string();
    ASSERT_EQ(std::system(command.c_str()), 0);
    EXPECT_EXIT(_exit(compareWith(copy)), testing::ExitedWithCode(0), ""); // packed files can't be given up again
    fs::remove_all(copy);
}

}
