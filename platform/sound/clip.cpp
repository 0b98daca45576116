/*
 * Keeps a sound file's bytes in memory and lets libsndfile decode them bit by bit. Loading accepts
 * a clip only after a trial reader could open it. Each reader has its own decoder and offset, so
 * several can play one clip at once; the decoder comes back to the reader through callbacks, and
 * frames go out from a small buffer that is refilled when used up.
 */
#include "platform/sound/clip.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sndfile.h>

namespace sound {

// A clip's bytes as the decoder's file.
struct MemoryFile {
    static sf_count_t size(void* user) { return reader(user).clip->bytes.size(); }
    static sf_count_t tell(void* user) { return reader(user).offset; }

    static sf_count_t seek(sf_count_t distance, int whence, void* user)
    {
        int64_t end = size(user);
        int64_t base = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? tell(user) : end;
        // The distance is limited before the sum, which therefore cannot overflow. In 100 bytes,
        // 50 on from 90 ends at 100.
        return reader(user).offset = std::clamp<int64_t>(base + std::clamp(distance, -end, end), 0, end);
    }

    static sf_count_t read(void* to, sf_count_t count, void* user)
    {
        // Near the end fewer bytes are given, at the end 0.
        count = std::clamp<sf_count_t>(count, 0, size(user) - tell(user));
        std::memcpy(to, reader(user).clip->bytes.data() + tell(user), count);
        reader(user).offset += count;
        return count;
    }

    static sf_count_t write(const void*, sf_count_t, void*) { return 0; }
    static ClipReader& reader(void* user) { return *static_cast<ClipReader*>(user); }
};

std::shared_ptr<const Clip> Clip::load(const std::string& path)
{
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    auto clip = std::make_shared<Clip>();
    // A failed size query must not be used as a length. The read below then fails for a missing
    // file.
    clip->bytes.resize(error ? 0 : size);
    if (!std::ifstream(path, std::ios::binary).read(clip->bytes.data(), std::ssize(clip->bytes)))
        return nullptr;
    // libsndfile opens many more formats, so the kind is settled by the first bytes.
    if (!clip->bytes.starts_with("RIFF") && !clip->bytes.starts_with("OggS"))
        return nullptr;
    return ClipReader(clip, false).isReadable() ? clip : nullptr;
}

ClipReader::ClipReader(std::shared_ptr<const Clip> clip, bool loop) : clip(std::move(clip)), loop(loop)
{
    SF_VIRTUAL_IO access { MemoryFile::size, MemoryFile::seek, MemoryFile::read, MemoryFile::write, MemoryFile::tell };
    SF_INFO info {};
    // The decoder keeps `this` for its callbacks, which already run during this call; clip and
    // offset must be set before it.
    file = sf_open_virtual(&access, SFM_READ, &info, this);
    if (file
        && (info.channels < 1 || info.channels > 2 || info.samplerate < 8000 || info.samplerate > 192000 || info.frames < 1)) {
        sf_close(file);
        file = nullptr;
    }
    sampleRate = info.samplerate;
    channels = info.channels;
    length = info.frames;
}

ClipReader::~ClipReader()
{
    if (file)
        sf_close(file);
}

bool ClipReader::next(Frame& frame)
{
    if (taken == buffered && !refill())
        return false;
    const float* sample = &buffer[taken * channels];
    auto sane = [](float value) { return std::isfinite(value) ? std::clamp(value, -1.f, 1.f) : 0; }; // floats can be anything
    // With one channel both indexes are 0, so a mono sample goes to both sides.
    frame = { sane(sample[0]), sane(sample[channels - 1]) };
    ++taken;
    ++given;
    return true;
}

bool ClipReader::refill()
{
    taken = 0;
    auto read = [this] { return buffered = file ? sf_readf_float(file, buffer.data(), buffer.size() / channels) : 0; };
    if (read() > 0)
        return true;
    // Starts over only once per call, so a clip that yields nothing ends instead of looping
    // forever. A buffer holds 512 mono or 256 stereo frames.
    return loop && file && sf_seek(file, 0, SEEK_SET) == 0 && read() > 0;
}

}
