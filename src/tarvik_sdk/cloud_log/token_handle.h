// The token with which the cloud log's uploads are authorised. It lives in memory only, and is never logged.
//
// The token service encrypts its answer for the key in "token-key.pem". Without that file no token is asked for.
#pragma once

#include "platform/engine/object/callbacks.h"

#include <cstdint>
#include <string>

class TarvikAppConfig;

namespace kivlog {

class KivLogTokenHandle {
public:
    KivLogTokenHandle(const TarvikAppConfig& config, std::function<void()> onFirstToken);

    void updateToken(); // drops an expired token, and asks for a new one when that is due
    std::string getToken(); // updates first; "" without one

private:
    void _sendRequest();
    std::string _makePostData() const;
    void takeAnswer(const std::string& body);

    std::string url, digestPieces, privateKey;
    std::function<void()> onFirstToken; // after every time without one
    std::string token;
    int64_t prepareTime = 0;
    int64_t expiration = 0;
    bool isRequesting = false;
    vestra::Lifetime lifetime;
};

}
