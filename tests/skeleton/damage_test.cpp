// Files that make no sense are refused; what is accepted can be played.
#include "tests/skeleton/small_skeleton.h"

#include <cmath>
#include <cstdlib>
#include <random>

using namespace vestra;

// Changes the first place where the part occurs. If the part is not in the text, the check names
// it and replace then throws, since npos lies beyond the end, so an outdated case can't pass
// unnoticed.
static std::string replaced(std::string text, const std::string& part, const std::string& by)
{
    const size_t place = text.find(part);
    EXPECT_NE(place, text.npos) << part;
    return text.replace(place, part.size(), by);
}

// The atlas is the intact one, so the fault returned comes from the skeleton text. Accepting the
// text counts as a failure too.
static std::string faultOf(const std::string& text)
{
    std::string error;
    EXPECT_FALSE(skeleton::SkeletonData::parse(text, skeleton::Atlas::parse(smallAtlas, error), 1, error));
    return error;
}

TEST(DamagedSkeleton, saysWhatIsWrong)
{
    // The pieces must match smallSkeleton to the letter, spaces included. In the second case the
    // vessel moves to root while its surface bone still hangs on glass; in the last, water stands
    // twice and hand is left out.
    const struct {
        const char *part, *by, *fault;
    } cases[] = {
        { R"("parent": "upper")", R"("parent": "lower")", R"(bone "lower" is unknown)" }, // no bone hangs on itself
        { R"("bone": "glass", "surface": "surface")", R"("bone": "root", "surface": "surface")",
            R"(bone "surface" cannot be the surface of a vessel)" },
        { "[-20, 100]]", "[1e999, 100]]", "a number is out of range" },
        { R"("region": "hat")", R"("region": "shoe")", R"(picture "shoe" is unknown)" },
        { "#FF800080", "red", R"("red" is no colour like "#FFFFFFFF")" },
        { R"("step")", R"("jump")", R"(ease "jump" is unknown)" },
        { "[[0, 90], [1, 0]]", "[[1, 90], [0, 0]]", "keys are out of order" },
        { R"(["water", "hand"])", R"(["water", "water"])", "a drawing order lacks slots" },
    };
    for (const auto& [part, by, fault] : cases)
        EXPECT_EQ(faultOf(replaced(smallSkeleton, part, by)), fault);
    // The cut falls in the middle of the JSON, while "{}" below is sound JSON with nothing in it.
    EXPECT_NE(faultOf(std::string(smallSkeleton).substr(0, 500)), "");
    EXPECT_NE(faultOf("{}"), "");
}

TEST(DamagedSkeleton, neverReadsOutsideItself)
{
    const char* const rounds = std::getenv("FUZZ_ROUNDS");
    // The fixed seed makes a failing round come back when the same build runs again.
    std::mt19937 random(7);
    auto damage = [&](std::string text) {
        static const std::string pieces[] = { "0", "-1", "1e30", "null", "[]", "{}", "\"root\"", "\"hand\"", "99999" };
        // One to three changes, each taking away at most five characters, so the text can't become
        // empty and the remainder by its size stays defined.
        for (unsigned change = random() % 3 + 1; change > 0; --change) {
            const size_t place = random() % text.size();
            if (random() % 2)
                text[place] = static_cast<char>(random());
            else
                text.replace(place, random() % 6, pieces[random() % std::size(pieces)]);
        }
        return text;
    };
    int accepted = 0;
    for (int i = 0; i < (rounds ? std::atoi(rounds) : 3000); ++i) {
        std::string error;
        // Every fourth round damages the atlas as well. Its result is passed on unchecked, so the
        // skeleton parser has to cope with a refused atlas.
        const auto atlas = skeleton::Atlas::parse(i % 4 ? smallAtlas : damage(smallAtlas), error);
        const auto data = skeleton::SkeletonData::parse(damage(smallSkeleton), atlas, 1, error);
        if (!data)
            continue;
        ++accepted;
        skeleton::Skeleton pose(data);
        for (const skeleton::Animation& animation : data->animations) {
            // In the undamaged file 0.4 lies within both animations and 2 beyond the end of both.
            for (float time : { 0.f, 0.4f, 2.f }) {
                pose.apply(animation, time);
                pose.setUp({ std::sin(time), std::cos(time) });
                skeleton::Mesh mesh;
                for (const skeleton::Slot* slot : pose.getDrawOrder())
                    pose.addTriangles(*slot, { 1, 1, 1, 1 }, mesh);
                for (uint16_t index : mesh.indices)
                    ASSERT_LT(index, mesh.vertices.size());
            }
            pose.reset(animation);
        }
    }
    // Had every text been refused, the loops above would have checked nothing.
    EXPECT_GT(accepted, 0);
}
