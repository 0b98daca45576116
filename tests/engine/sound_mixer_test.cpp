/*
 * Checks the path of a sound from WAV bytes through decoding to mixed output, and the audio engine
 * that plays files by name. The WAV files are built in memory, and the engine reads them from a
 * temporary folder. The mixer is asked for its output directly, so its numbers can be compared
 * without a device.
 */
#include "platform/engine/device/sound_mixer.h"

#include "platform/engine/device/audio_engine.h"
#include "tests/engine/temporary_folder.h"

#include <gmock/gmock.h>

using namespace vestra;
using testing::Each;
using testing::ElementsAre;
using testing::FloatNear;

namespace {

// One channel of 16-bit samples.
Data wave(int rate, const std::vector<int16_t>& samples)
{
    std::string file = "RIFF....WAVEfmt ";
    // The type of the argument sets the width of the field, which is why the 16-bit fields below
    // are cast.
    auto add = [&](auto number) { file.append(reinterpret_cast<const char*>(&number), sizeof number); };
    add(16), add(int16_t(1)), add(int16_t(1)), add(rate), add(rate * 2), add(int16_t(2)), add(int16_t(16));
    file += "data";
    add(static_cast<int>(samples.size() * 2));
    for (int16_t sample : samples)
        add(sample);
    // A RIFF size leaves out its own four bytes and the four of the tag before it. It replaces the
    // dots once the whole length is known.
    const int length = static_cast<int>(file.size()) - 8;
    file.replace(4, 4, reinterpret_cast<const char*>(&length), 4);
    return { file.data(), file.size() };
}

std::vector<float> mixed(SoundMixer& mixer, size_t count)
{
    // Filled with 99 so that samples the mixer leaves unwritten do not pass for silence.
    std::vector<float> output(count, 99);
    mixer.mix(output.data(), count);
    return output;
}

TEST(SoundMixer, decodesToStereoAtItsOwnRate)
{
    auto sound = SoundMixer::decode(wave(22050, std::vector<int16_t>(2205, 16384)));
    ASSERT_TRUE(sound);
    // 2205 samples at 22050 a second last 0.1 s, which is 4410 frames of two values at 44100. The
    // sample 16384 is half of 32768, hence 0.5 below.
    EXPECT_NEAR(sound->size(), 2 * 4410, 40);
    EXPECT_NEAR((*sound)[4000], 0.5, 0.01);
    EXPECT_FALSE(SoundMixer::decode(Data("nothing to hear", 15)));
    EXPECT_FALSE(SoundMixer::decode({}));
}

TEST(AudioEngine, playsAFileFromMemoryUntilItIsUncachedAndNothingWhileItIsOff)
{
    const TemporaryFolder folder;
    const Data sound = wave(22050, std::vector<int16_t>(2205, 1));
    TemporaryFolder::write(folder.packaged() + "click.wav", { reinterpret_cast<const char*>(sound.getBytes()), sound.getSize() });
    TemporaryFolder::write(folder.packaged() + "text.wav", "nothing to hear");
    // SDL's dummy driver opens a device on machines that have no sound.
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    EXPECT_EQ(AudioEngine::play("missing.wav"), -1);
    EXPECT_EQ(AudioEngine::play("text.wav"), -1);
    const int first = AudioEngine::play("click.wav", true);
    EXPECT_GE(first, 0);

    AudioEngine::setEnabled(false);
    EXPECT_EQ(AudioEngine::play("click.wav"), -1);
    AudioEngine::setEnabled(true);
    AudioEngine::end();
    // The file is overwritten after this, so the next play can succeed only from the preloaded
    // copy. Once uncached, the name leads to the new content, which is no sound.
    AudioEngine::preload("click.wav");
    TemporaryFolder::write(folder.packaged() + "click.wav", "gone");
    EXPECT_GT(AudioEngine::play("click.wav"), first) << "the device opens again";
    AudioEngine::uncache("click.wav");
    EXPECT_EQ(AudioEngine::play("click.wav"), -1);
    AudioEngine::end();
}

TEST(SoundMixer, addsLoopsAndPauses)
{
    SoundMixer mixer;
    auto once = std::make_shared<SoundMixer::Samples>(SoundMixer::Samples { 0.1f, 0.2f });
    auto looped = std::make_shared<SoundMixer::Samples>(SoundMixer::Samples { 0.5f, 0.25f });
    EXPECT_EQ(mixer.play(once, false, 1), 0);
    EXPECT_EQ(mixer.play(looped, true, 2), 1);
    // The first frame is 0.1 + 2 * 0.5 = 1.1 and 0.2 + 2 * 0.25 = 0.7. Then the single sound is
    // over and the loop goes on alone with 1 and 0.5.
    EXPECT_THAT(mixed(mixer, 6), ElementsAre(FloatNear(1.1f, 1e-6f), FloatNear(0.7f, 1e-6f), 1, 0.5f, 1, 0.5f));
    EXPECT_EQ(once.use_count(), 1) << "a sound that is over is let go";

    mixer.pauseAll();
    EXPECT_THAT(mixed(mixer, 4), Each(0));
    mixer.resumeAll();
    EXPECT_THAT(mixed(mixer, 2), ElementsAre(1, 0.5f));
    mixer.stopAll();
    EXPECT_THAT(mixed(mixer, 2), Each(0));
}

}
