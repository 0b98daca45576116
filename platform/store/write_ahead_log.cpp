#include "platform/store/write_ahead_log.h"

#include <arpa/inet.h>
#include <array>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <span>
#include <vector>

namespace kv {

namespace {

using WordPair = std::array<uint32_t, 2>;

// Both headers are big-endian. The checksum reads its input in the byte order of the machine that wrote it.
struct LogHeader {
    uint32_t magic, version, pageSize, round;
    WordPair salt, checksum;
};

struct FrameHeader {
    uint32_t page, commitMark;
    WordPair salt, checksum;
};

struct RunningChecksum {
    void add(std::span<const uint32_t> words)
    {
        for (size_t i = 0; i + 1 < words.size(); i += 2) {
            first += words[i] + second;
            second += words[i + 1] + first;
        }
    }
    bool equals(WordPair stored) const { return stored == WordPair { htonl(first), htonl(second) }; }

    uint32_t first = 0, second = 0;
};

bool readInto(std::ifstream& file, void* place, size_t size)
{
    return static_cast<bool>(file.read(static_cast<char*>(place), static_cast<std::streamsize>(size)));
}

}

bool hasDamagedLog(const std::string& databasePath)
{
    constexpr uint32_t largestPage = 65536, smallestMemoryPage = 4096;
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(databasePath + "-wal", error);
    if (error || size == 0)
        return false;
    std::ifstream log(databasePath + "-wal", std::ios::binary);
    LogHeader header {};
    if (!readInto(log, &header, sizeof header))
        return true;
    RunningChecksum sum;
    sum.add(std::array { header.magic, header.version, header.pageSize, header.round, header.salt[0], header.salt[1] });
    const uint32_t pageSize = ntohl(header.pageSize);
    if (!sum.equals(header.checksum) || pageSize == 0 || pageSize > largestPage)
        return true;

    // The log is written again from its start after a checkpoint, and frames of earlier rounds have another salt.
    // A kill in the middle of a frame then leaves one broken frame, and the rest of the earlier round behind it.
    std::vector<uint32_t> page(pageSize / sizeof(uint32_t));
    bool isChainWhole = true;
    for (FrameHeader frame {}; readInto(log, &frame, sizeof frame) && readInto(log, page.data(), pageSize);) {
        const bool wasChainWhole = isChainWhole;
        sum.add(std::array { frame.page, frame.commitMark });
        sum.add(page);
        isChainWhole = isChainWhole && frame.salt == header.salt && sum.equals(frame.checksum);
        const bool isLostCommit = !isChainWhole && frame.commitMark != 0 && frame.salt == header.salt;
        if (isLostCommit && (!wasChainWhole || log.peek() == EOF))
            return true;
    }
    // It may end in the middle of a header or a page, but a kill stops a write only between two pages of memory.
    return log.gcount() > 0 && size % smallestMemoryPage != 0;
}

}
