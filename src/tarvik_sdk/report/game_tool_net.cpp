/*
 * Supplies ReportClient with the addresses of the attribution and daily reports, and offers the
 * payload codec and the random source as static helpers. A request finds its row by the act, and
 * the row decides where it goes and how its answer is read. gzDecompress() stands apart from the
 * class and works on the caller's raw buffers.
 */
#include "src/tarvik_sdk/report/game_tool_net.h"

#include "platform/base/singleton.h"
#include "src/tarvik_sdk/tools/payload_codec.h"
#include "src/tarvik_sdk/tools/random_values.h"

#include <zlib.h>

using tarvik::Endpoint;

namespace {

// The number in a target is not the NET_ACT value, and 114 occurs under two paths. A GET appends
// its payload directly: after "&data=" it is the bare value, while the other rows need one that
// brings its own "&", as urlEncodedData() does.
constexpr Endpoint gameToolEndpoints[] = {
    { NET_ACT::Statistics, "statistics", "/statistics/gateway.php?act=109&data=", Endpoint::Gzipped | Endpoint::StatusTested },
    { NET_ACT::AttributionRequest, "ad_tracking", "/ad-tracking/gateway.php?act=114" },
    { NET_ACT::AttributionSuperseded, "ad_tracking", "/ad-tracking/gateway.php?act=112" },
    { NET_ACT::AttributionLog, "retention", "/retention/gateway.php?act=307" },
    { NET_ACT::DayData, "statistics", "/statistics/gateway.php?act=113&data=", Endpoint::Gzipped | Endpoint::StatusTested },
    { NET_ACT::Props, "statistics", "/statistics/gateway.php?act=111&data=", Endpoint::Gzipped },
    { NET_ACT::Purchases, "statistics", "/statistics/gateway.php?act=114&data=", Endpoint::Gzipped },
    { NET_ACT::NetworkCheck, "statistics", "/statistics/gateway.php?act=115&data=", Endpoint::Gzipped },
};

}

GameToolNet* GameToolNet::getInstance() { return os::singleton<GameToolNet>(); }

GameToolNet::GameToolNet() : ReportClient(gameToolEndpoints) { }

void GameToolNet::downloadFile(const std::string& url, const std::string& storagePath, Callback callback)
{
    // While the same address is being downloaded, a further call starts nothing and its callback
    // is not called.
    download(url, storagePath, std::move(callback), nullptr);
}

std::string GameToolNet::encrypt(const std::string& text)
{
    // The fillers are random, so the same text can give different payloads. Decoding skips them by
    // position, whatever they are.
    return tarvik::encodePayload(text.c_str(), [] { return randomString(1).front(); });
}

std::string GameToolNet::decrypt(const std::string& payload) { return tarvik::decodePayload(payload); }

std::string GameToolNet::gzip(const std::string& text) { return tarvik::gzip(text.c_str()); }

std::vector<uint8_t> GameToolNet::zip(const std::string& text)
{
    const std::string packed = gzip(text);
    // The two iterators select the range constructor, which copies every byte, zeros included.
    return { packed.begin(), packed.end() };
}

std::string GameToolNet::UnGzip(const std::string& packed) { return tarvik::unzip(packed); }

std::string GameToolNet::randomString(int length)
{
    constexpr std::string_view alphabet = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";
    std::string text;
    // The alphabet has 62 characters, so the highest index is 61. A length of zero or less gives
    // an empty text.
    for (int i = 0; i < length; ++i)
        text += alphabet[randomInt(0, alphabet.size() - 1)];
    return text;
}

int GameToolNet::randomInt(int min, int max) { return tarvik::RandomValues::getInstance()->randomInt(min, max); }

int GameToolNet::randomIntEx(int min, int max) { return tarvik::RandomValues::getInstance()->randomIntEx(min, max); }

int gzDecompress(const char* source, int sourceLength, char* destination, int capacity)
{
    // 15 for the largest window plus 16 for the gzip format alone; a plain zlib stream is refused
    // as damaged.
    constexpr int gzipOnly = 31;
    z_stream stream { .next_in = reinterpret_cast<Bytef*>(const_cast<char*>(source)),
        .avail_in = static_cast<uInt>(sourceLength),
        .next_out = reinterpret_cast<Bytef*>(destination),
        .avail_out = static_cast<uInt>(capacity) };
    if (const int problem = inflateInit2(&stream, gzipOnly); problem != Z_OK)
        return problem;
    // Z_FINISH expects to do everything in this one call. A buffer that is too small or input that
    // ends early gives Z_BUF_ERROR. No terminating zero is added to the destination.
    const int result = ::inflate(&stream, Z_FINISH);
    inflateEnd(&stream);
    return result;
}
