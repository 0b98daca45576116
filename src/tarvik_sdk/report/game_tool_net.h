// The requests of the install attribution and of the daily user report, and the tools that build their payloads.
#pragma once

#include "src/tarvik_sdk/report/report_client.h"

#include <cstdint>
#include <vector>

class GameToolNet : public tarvik::ReportClient {
public:
    static GameToolNet* getInstance();
    GameToolNet();

    void downloadFile(const std::string& url, const std::string& storagePath, Callback callback); // tells only its end

    // The three that pack take the text up to its first zero byte; the two that unpack give "" for what is damaged.
    static std::string encrypt(const std::string& text);
    static std::string decrypt(const std::string& payload);
    static std::string gzip(const std::string& text);
    static std::vector<uint8_t> zip(const std::string& text);
    static std::string UnGzip(const std::string& packed);

    static std::string randomString(int length); // letters of both cases, and digits
    static int randomInt(int min, int max);
    static int randomIntEx(int min, int max);
};

// Inflates gzip data into the caller's buffer. Returns zlib's code: 1 when all of it fitted.
int gzDecompress(const char* source, int sourceLength, char* destination, int capacity);
