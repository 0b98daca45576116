// Makes sounds out of soft bells and water. All of them share one scale, so that whatever sounds together fits.
//
// A note is a step on the scale: 1 is the D above middle C, 6 the next D, -4 the one below.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace content {

constexpr int soundRate = 48000;

struct Stereo {
    std::vector<float> left, right;
    size_t size() const { return left.size(); }
    void resize(size_t frames) { left.resize(frames), right.resize(frames); }
};

// Adds sounds to each other and finishes the whole.
class Synthesiser {
public:
    static bool knows(std::string_view instrument);
    void strike(std::string_view instrument, int step, float seconds); // at that time
    void pour(int fromLevel, int toLevel); // water that rises in a bottle of four units

    Stereo finish(); // with room around it, silence cut away, as loud as every other sound
    Stereo finishLoop(float seconds); // what sounds on beyond the end goes on at the beginning

private:
    void add(size_t frame, float left, float right);
    void addRoom(float share);

    Stereo sound;
};

float loudness(const Stereo& sound); // of the loudest tenth of a second as ears take it, in decibels
float peak(const Stereo& sound); // in decibels below full level

std::string encodeWave(const Stereo& sound); // in one channel, for the engine places it
std::string encodeOgg(const Stereo& sound);

}
