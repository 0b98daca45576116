// Requests to servers, several at once. Answers come on the engine thread.
//
//   auto request = makeRef<HttpRequest>();
//   request->url = "https://…";
//   request->callback = [](HttpClient*, HttpResponse* response) { if (response->isSucceeded()) … };
//   HttpClient::getInstance()->send(request);
#pragma once

#include "platform/engine/object/data.h"
#include "platform/engine/object/ref.h"

#include <functional>
#include <string>
#include <vector>

namespace vestra {

class HttpClient;
class HttpResponse;

class HttpRequest : public Ref {
public:
    enum class Type { GET, POST };

    Type type = Type::GET;
    std::string url;
    std::vector<std::string> headers; // "Name: value"
    std::string body; // any bytes
    std::string tag;
    void* userData = nullptr;
    std::function<void(int status)> onAnswer; // runs first, on another thread, even while the game is in the background
    std::function<void(HttpClient*, HttpResponse*)> callback;
};

class HttpResponse : public Ref {
public:
    explicit HttpResponse(RefPtr<HttpRequest> request) : request(std::move(request)) { }

    bool isSucceeded() const { return status >= 200 && status < 300; }
    int getStatus() const { return status; } // 0 when no answer came
    const Data& getData() const { return data; } // as it came, packed or not
    HttpRequest* getRequest() const { return request; }

private:
    friend class HttpClient;
    RefPtr<HttpRequest> request;
    int status = 0;
    Data data;
};

class HttpClient {
public:
    static HttpClient* getInstance(); // never destroyed

    void send(HttpRequest* request); // kept until its callback has returned; nothing is tried again
    void setTimeouts(double connect, double all); // seconds, for later requests; 30 and 60 at first

private:
    HttpClient() = default;
    double connectSeconds = 30;
    double allSeconds = 60;
};

}
