// The tool that builds the package, on a small package of its own.
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {

// Runs the real content tool as a process of its own on a small source tree, and checks its
// messages, its exit status and the files it makes. A test writes sources, calls build and looks
// at what came out. Builds within one test share the same folders, so a later one finds the
// package and the sources that the earlier ones left. The folder bears the process number, which
// keeps test processes that run side by side apart, and it is removed after each test.
class ContentTool : public testing::Test {
protected:
    // These sources build without a fault, so a test has to write only the files it is about.
    void SetUp() override
    {
        write("style/colors.yaml", "red: \"#FF0000\"\n");
        write("style/texts.yaml", "sizes: {}\nfonts: {}\nfiles: {}\n");
        write("style/liquids.yaml", "1: {name: a, color: \"#00FF00\"}\n");
        write("languages/a.plist.yaml", "ok: {en: OK, zh-cn: 好, ar: نعم}\n");
        // No shell sees this name, so the braces stay in it and one file is written, not two.
        write("pictures/icons/{one,two}.svg",
            "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"9\" height=\"9\">"
            "<rect class=\"red\" width=\"4\" height=\"4\"/></svg>");
    }
    void TearDown() override { std::filesystem::remove_all(folder); }

    void write(const std::string& name, const std::string& text)
    {
        std::filesystem::create_directories((folder / "content" / name).parent_path());
        // Replaces the whole file. The stream closes at the end of the statement, so the text is
        // on the disk before the tool starts.
        std::ofstream(folder / "content" / name) << text;
    }
    bool exists(const std::string& name) const { return std::filesystem::exists(folder / "package" / name); }
    std::string read(const std::string& name) const
    {
        std::ifstream file(folder / "package" / name);
        return { std::istreambuf_iterator<char>(file), {} };
    }

    std::string build()
    {
        // The error stream is joined to the output, so that faults and progress arrive in one
        // text.
        std::string command = "ASAN_OPTIONS=detect_leaks=0 " BUILD_FOLDER "/programs/content_tool --content " + folder.string()
            + "/content --output " + folder.string() + "/package 2>&1";
        std::string output;
        FILE* pipe = popen(command.c_str(), "r");
        // The byte is kept as an int, since a char couldn't tell EOF from a byte of 255. Reading
        // to the end before closing also keeps the tool from blocking on a full pipe.
        for (int byte; (byte = fgetc(pipe)) != EOF;)
            output += static_cast<char>(byte);
        // This is the status as wait gives it, not the plain exit code, so the tests compare it
        // only with 0.
        status = pclose(pipe);
        return output;
    }

    std::filesystem::path folder = std::filesystem::temp_directory_path() / ("content_tool_" + std::to_string(getpid()));
    int status = 0;
};

TEST_F(ContentTool, buildsOnlyWhatHasChanged)
{
    EXPECT_NE(build().find("built sheet icons"), std::string::npos);
    EXPECT_EQ(status, 0);
    EXPECT_TRUE(exists("icons.plist") && exists("icons.png") && exists("a.plist"));
    // With nothing changed the tool prints nothing. The outputs are compared whole here and below,
    // so a needless rebuild of anything else would show.
    EXPECT_EQ(build(), "");

    write("languages/a.plist.yaml", "ok: {en: Yes, zh-cn: 好, ar: نعم}\n");
    EXPECT_EQ(build(), "built texts a.plist\n");

    // Two changes at once: a sheet whose pictures are gone must leave the package, and a lost
    // result must be built again though its source is the same.
    std::filesystem::remove_all(folder / "content/pictures/icons");
    std::filesystem::remove(folder / "package/a.plist");
    EXPECT_EQ(build(), "built texts a.plist\n");
    EXPECT_FALSE(exists("icons.png"));
}

TEST_F(ContentTool, namesFileAndLineOfEachFault)
{
    write("languages/a.plist.yaml", "# texts\nok: {en: OK, zh-cn: 好}\n");
    write("pictures/icons/{one,two}.svg", "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"9\" height=\"9\">\n<rect\n</svg>");
    std::string output = build();
    EXPECT_NE(status, 0);
    EXPECT_NE(output.find("content/languages/a.plist.yaml:2: \"ok\" has no text in ar"), std::string::npos) << output;
    EXPECT_NE(output.find("content/pictures/icons/{one,two}.svg:3: "), std::string::npos) << output;

    // The earlier faults are still there, so this also shows that they don't keep the tool from
    // reporting those in other folders.
    write("sounds/a.yaml", "Song: {music: yes, beat: slow, bell: 1}\n");
    write("skeletons/b.yaml", "");
    output = build();
    EXPECT_NE(output.find("content/sounds/a.yaml:1: no length of a beat in seconds: \"slow\""), std::string::npos) << output;
    EXPECT_NE(output.find("content/skeletons/b.yaml: names no folder of pictures"), std::string::npos) << output;

    write("style/colors.yaml", "\nred: blood\n");
    EXPECT_NE(build().find("content/style/colors.yaml:2: \"blood\" is no colour"), std::string::npos);
}

TEST_F(ContentTool, refusesLevelsThatAreNotWonByTheirSolution)
{
    const std::string first = "mode bags\nrepeat 1 2 9\nlevel 1 hard 0 wins 100\nfff f\nplay 21\n\nlevel 2 hard 0 wins 100\n";
    // The last letter of a column is its top, and 13 pours from column 1 to column 3. From "aaab
    // bbba -" this gives "aaa bbba b", then 21 gives "aaaa bbb b" and 32 gives "aaaa bbbb -",
    // which wins. Without the 32 the b's stay apart. Pour 12 fails between two full columns, and
    // 14 has no column to go to.
    for (const auto& [second, fault] : {
             std::pair("aaab bbba -\nplay 13 21 32\n", ""),
             { "aaab bbba -\n", "a.txt:7: no \"play\" line" },
             { "aaab bbba -\nplay 13 21\n", "a.txt:7: its solution does not win this board" },
             { "aaab bbba\nplay 12\n", "a.txt:7: pour 1 of its solution is not possible" },
             { "aaab bbba -\nplay 14\n", "a.txt:7: pour 1 of its solution is not possible" },
             { "aaab bbba -\nplay 13 21 32\nor wins 100\naaab bbba -\n", "a.txt:10: no \"play\" line" },
         }) {
        write("levels/a.txt", first + second);
        const std::string output = build();
        EXPECT_NE(output.find(fault), std::string::npos) << second << output;
        // The status must fit as well: 0 for the row that names no fault, and something else for
        // the others.
        EXPECT_EQ(status == 0, std::string(fault).empty()) << output;
    }
    // The same "repeat" line was accepted above, where level 2 was there.
    write("levels/a.txt", "mode bags\nrepeat 1 2 9\nlevel 1 hard 0 wins 100\nfff f\nplay 21\n");
    EXPECT_NE(build().find("a.txt: \"repeat\" names levels that are not there"), std::string::npos);
}

TEST_F(ContentTool, refusesALevelWhoseHeadIsWrong)
{
    const std::pair<const char*, const char*> cases[] = {
        { "mode bag\nlevel 1 hard 0 wins 100\n", "a.txt:1: the mode is \"bags\" or \"plain\"" },
        { "tutorials\nlevel 1 hard 0 wins 100\n", "a.txt:1: \"tutorials\" needs a number" },
        { "repeat 1 1\nlevel 1 hard 0 wins 100\n", "a.txt:1: \"repeat\" needs three numbers" },
        { "\nlevel 1\n", "a.txt:2: no \"hard\" with a number from 0 to 2" },
        { "\nlevel 1 hard 9 wins 100\n", "a.txt:2: no \"hard\" with a number from 0 to 2" },
        { "\nlevel 1 easy 0 wins 100\n", "a.txt:2: no \"hard\" with a number from 0 to 2" },
        { "\nlevel 1 hard 0\n", "a.txt:2: no \"wins\" with a number from 0 to 100" },
        { "\nlevel 1 hard 0 wins 100 column\n", "a.txt:2: unknown word: column" },
    };
    for (const auto& [head, fault] : cases) {
        write("levels/a.txt", head + std::string("fff f\nplay 21\n"));
        const std::string output = build();
        EXPECT_NE(output.find(fault), std::string::npos) << head << output;
        EXPECT_NE(status, 0) << head;
    }
}

TEST_F(ContentTool, scenesServeUnderSeveralNamesAndNameTheirFaults)
{
    write("style/texts.yaml", "sizes: {}\nfonts: {}\nfiles: {}\nstyles: {}\n");
    // These files define the words of the good scene below: a gap is 24, lift is 0.12, out is an
    // ease and tilt is a table.
    write("style/sizes.yaml", "gap: 24\n");
    write("style/motion.yaml", "durations: {lift: 0.12}\neases: {out: EaseSineOut}\nfunctions: {tilt: {1: 85}}\n");
    write("style/scenes/base.yaml", "parameters: {picture: }\nnodes:\n  a: {picture: $picture, tell: bind}\n");
    const std::string head = "file: [first, second]\nextends: base\nwith: {picture: icon_one}\ndoes:\n  go:\n    - ";
    write("pictures/icons/icon_{one,two}.svg",
        "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"9\" height=\"9\"><rect class=\"red\" width=\"4\" "
        "height=\"4\"/></svg>");

    write("scenes/a.yaml", head + "move a to 1 gap in lift out\n    - picture a icon_{V}\n    - turn a to tilt({V})\n");
    // A fault would begin with the name of the scene's file, so its absence shows that both names
    // and all three steps were accepted.
    EXPECT_EQ(build().find("a.yaml:"), std::string::npos);
    EXPECT_EQ(status, 0);
    EXPECT_TRUE(exists("first.quendo") && exists("second.quendo"));

    // Each step has one fault in an otherwise good scene. In "run go in a" the function exists but
    // the node holds no scene, and "icons_{V}" misses the pictures, which begin with "icon_".
    for (auto [step, complaint] : {
             std::pair("move a 1 2", "move NODE to X Y"),
             { "show b", "no such node: b" },
             { "run gone", "no such function: gone" },
             { "run go in a", "a is no embedded scene" },
             { "play gone", "no such timeline: gone" },
             { "tint a to \"#FF0000\"", "no colour" },
             { "text a ok", "a is no text" },
             { "place a 1 2", "place NODE at X Y" },
             { "picture a icons_{V}", "no such picture" },
             { "sound bell", "no such sound" },
             { "turn a to lean({V})", "no table lean" },
             { "jump a", "no such step: jump" },
         }) {
        write("scenes/a.yaml", head + step + "\n");
        const std::string output = build();
        EXPECT_NE(output.find("content/scenes/a.yaml:6: "), std::string::npos) << output;
        EXPECT_NE(output.find(complaint), std::string::npos) << output;
    }
}

}
