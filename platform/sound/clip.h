// Sound files: kept in memory as they are, decoded while they play.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>

struct sf_private_tag;

namespace sound {

struct Frame {
    float left = 0, right = 0;
};

// The bytes of a WAV or Ogg Vorbis file, mono or stereo.
struct Clip {
    std::string bytes;

    static std::shared_ptr<const Clip> load(const std::string& path); // null when missing, damaged or of another kind
};

// Gives the frames of a clip one by one; a looping one has no end.
class ClipReader {
public:
    ClipReader(std::shared_ptr<const Clip> clip, bool loop);
    ~ClipReader();
    ClipReader(const ClipReader&) = delete; // the decoder holds its address

    bool isReadable() const { return file; }
    int rate() const { return sampleRate; }
    bool next(Frame& frame); // false at the end
    int64_t framesLeft() const { return loop ? INT64_MAX : length - given; }

private:
    friend struct MemoryFile;
    bool refill();

    std::shared_ptr<const Clip> clip;
    bool loop;
    int64_t offset = 0; // of the decoder in the bytes
    sf_private_tag* file = nullptr;
    int sampleRate = 0, channels = 0;
    int64_t length = 0, given = 0; // frames

    std::array<float, 512> buffer;
    int buffered = 0, taken = 0; // frames
};

}
