// Posts JSON over plain HTTP on one of two worker threads.
#pragma once

#include <functional>
#include <string>

namespace ad {

struct PostResult {
    int status = 0; // 0 when no answer came.
    std::string body; // Already unpacked.
};

// The callback is always called, on the worker. The end of the process does not wait for a post.
void asyncPost(const std::string& host, const std::string& path, std::string body, std::function<void(PostResult)> callback);

}
