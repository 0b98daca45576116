// A stand-in in a fresh folder, reached as the game reaches it.
#pragma once

#include "app/backend/backend.h"
#include "platform/base/clock.h"
#include "platform/base/file.h"
#include "platform/engine/net/transfer.h"
#include "tests/engine/temporary_folder.h"

#include <gmock/gmock.h>

class BackendTest : public testing::Test {
protected:
    using AddServices = std::function<void(backend::Backend&)>;

    ~BackendTest() override { os::clock::reset(); }

    void start(const AddServices& addServices = [](auto&) {})
    {
        servers = nullptr;
        servers = std::make_unique<backend::Backend>(folder, addServices);
        servers->installRoute();
    }

    // A GET, or with a body a POST. The status is 0 when no whole answer came.
    static backend::Answer ask(const std::string& url, const std::string& body = {}, double seconds = 10)
    {
        backend::Answer answer;
        vestra::Transfer transfer { .url = url, .method = body.empty() ? "GET" : "POST", .body = body, .allSeconds = seconds };
        transfer.receive = [&](int, std::string_view part, uint64_t) { return answer.body += part, true; };
        answer.status = transfer.run().status;
        return answer;
    }

    std::string read(const std::string& file) const { return os::readFile(folder / file); }

    TemporaryFolder temporary;
    const std::filesystem::path folder = temporary.writable() + "backend";
    std::unique_ptr<backend::Backend> servers;
};
