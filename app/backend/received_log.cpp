/*
 * Writes each request as one flushed line, under a lock so that requests from several threads do
 * not mix.
 */
#include "app/backend/received_log.h"

#include <iomanip>

namespace backend {

void ReceivedLog::add(std::string_view request)
{
    std::lock_guard lock(mutex);
    for (const char character : request) {
        // The cast keeps bytes from 0x80 up, as in UTF-8, out of this branch. A newline becomes
        // \x0a.
        if (static_cast<unsigned char>(character) < ' ')
            file << "\\x" << std::hex << std::setw(2) << std::setfill('0') << static_cast<int>(character);
        else
            file << character;
    }
    file << std::endl;
}

}
