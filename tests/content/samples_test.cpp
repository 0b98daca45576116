// Every sample of every scene, with one test for each folder of content/scenes/.
#include "tests/content/sample_stage.h"

#include <filesystem>

namespace {

// Makes one test for each top folder with a YAML scene in it, and reports the faults of every
// scene there before the test ends.
class Samples : public SampleStage, public testing::WithParamInterface<std::string> { };

TEST_P(Samples, passTheirChecks)
{
    const std::vector<std::string> scenes = samples::scenesIn(GetParam() + '/');
    ASSERT_FALSE(scenes.empty());
    for (const std::string& name : scenes) {
        if (const std::string faults = faultsOf(name); !faults.empty())
            ADD_FAILURE() << faults;
    }
}

std::set<std::string> sceneFolders()
{
    const std::filesystem::path scenes = SOURCE_FOLDER "/content/scenes";
    std::set<std::string> folders;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(scenes)) {
        // The first part of the relative path names the folder: home/popups/a.yaml gives home, and
        // the set keeps it once however many scenes it holds.
        if (entry.path().extension() == ".yaml")
            folders.insert(*entry.path().lexically_relative(scenes).begin());
    }
    return folders;
}

INSTANTIATE_TEST_SUITE_P(, Samples, testing::ValuesIn(sceneFolders()), [](const auto& folder) { return folder.param; });

}
