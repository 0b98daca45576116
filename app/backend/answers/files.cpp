/*
 * Serves the files of one folder, whole or from a byte offset to the end, and reads them from disk
 * anew for each request.
 */
#include "app/backend/answers/files.h"

#include "app/backend/backend.h"
#include "platform/base/file.h"

#include <cstdio>

namespace backend {

namespace {

Answer answerWithFile(const Request& request, const std::filesystem::path& folder)
{
    // The path is decoded before its last part is taken, so an encoded slash separates too:
    // "a%2Fb.zip" gives "b.zip".
    const std::filesystem::path file = folder / std::filesystem::path(percentDecoded(request.path)).filename();
    if (!std::filesystem::is_regular_file(file))
        return { .status = 404 };
    const std::string bytes = os::readFile(file);
    size_t first = 0;
    if (std::sscanf(request.header("range").c_str(), "bytes=%zu-", &first) != 1)
        return { .body = bytes };
    // An empty file ends here as well, since 0 >= 0; the size - 1 below would otherwise wrap
    // around.
    if (first >= bytes.size())
        return { .status = 416 };
    // From byte 200 of 1000 this is "200-999/1000".
    const std::string range = std::to_string(first) + '-' + std::to_string(bytes.size() - 1) + '/' + std::to_string(bytes.size());
    return { .status = 206, .body = bytes.substr(first), .headers = { { "Content-Range", "bytes " + range } } };
}

}

void serveFiles(Backend& backend, const std::filesystem::path& folder)
{
    backend.http().serve("/files/", [folder](const Request& request) { return answerWithFile(request, folder); });
}

}
