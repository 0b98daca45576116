/*
 * Obtains the access token and renews it before it runs out. There is no timer: each call of
 * updateToken() or getToken() compares the clock with two times from the last answer and sends a
 * request when one is due. The answer is decoded, decrypted and checked before it replaces
 * anything, so a bad one leaves the old token in use. The owner is called back when a token
 * arrives where there was none.
 */
#include "src/tarvik_sdk/cloud_log/token_handle.h"

#include "platform/engine/file/encoding.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/json/json_values.h"
#include "src/tarvik_sdk/bridge/sdk_assert.h"
#include "src/tarvik_sdk/config/tarvik_app_config.h"
#include "src/tarvik_sdk/report/http_call.h"
#include "src/tarvik_sdk/report/report_basics.h"
#include "src/tarvik_sdk/report/report_utils.h"
#include "src/tarvik_sdk/store/tarvik_user_data.h"

#include <openssl/pem.h>

namespace kivlog {

namespace {

// Block by block, with PKCS #1 v1.5 padding. Any failure gives "".
std::string rsaDecrypt(std::string_view cipher, const std::string& pem)
{
    const std::unique_ptr<BIO, decltype(&BIO_free)> source(BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())), BIO_free);
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        PEM_read_bio_PrivateKey(source.get(), nullptr, nullptr, const_cast<char*>("")), EVP_PKEY_free);
    if (!key)
        return {};
    const std::unique_ptr<EVP_PKEY_CTX, decltype(&EVP_PKEY_CTX_free)> context(
        EVP_PKEY_CTX_new(key.get(), nullptr), EVP_PKEY_CTX_free);
    if (!context || EVP_PKEY_decrypt_init(context.get()) <= 0)
        return {};

    std::string text;
    std::vector<unsigned char> plain(EVP_PKEY_get_size(key.get()));
    // Each block is as long as the key, 256 bytes for one of 2048 bits. Its text is shorter
    // because of the padding.
    for (size_t start = 0; start < cipher.size(); start += plain.size()) {
        const std::string_view block = cipher.substr(start, plain.size());
        // Passes the room in the buffer in and brings the length of the text back, so it is set
        // anew for each block.
        size_t length = plain.size();
        if (EVP_PKEY_decrypt(context.get(), plain.data(), &length, reinterpret_cast<const uint8_t*>(block.data()), block.size())
            <= 0)
            return {};
        text.append(plain.begin(), plain.begin() + length);
    }
    return text;
}

}

KivLogTokenHandle::KivLogTokenHandle(const TarvikAppConfig& config, std::function<void()> onFirstToken)
    : url(config.getLoggingTokenUrl())
    , digestPieces(config.getConfigStringValue("KivGoolgLog", "digest_pieces"))
    , onFirstToken(std::move(onFirstToken))
{
    constexpr char keyFile[] = "token-key.pem";
    if (vestra::FileUtils::getInstance()->isFileExist(keyFile))
        privateKey = vestra::FileUtils::getInstance()->getStringFromFile(keyFile);
    SDK_ASSERT(!url.empty(), "url不可以为空! 请检查app.txt");
    SDK_ASSERT(url.find('#') == std::string::npos, "url有误,注释和代码不可以写在同一行");
    updateToken();
}

void KivLogTokenHandle::updateToken()
{
    const int now = getTime();
    // Both times start at 0, so the first call asks for a token. With a renewal at 4000 and an
    // expiration of 4600, calls from 4000 on ask for a new token while the old one still serves,
    // and from 4601 on the old one is dropped.
    if (expiration < now)
        token.clear();
    if (expiration < now || prepareTime <= now)
        _sendRequest();
}

std::string KivLogTokenHandle::getToken()
{
    updateToken();
    return token;
}

void KivLogTokenHandle::_sendRequest()
{
    // Every tracked event leads here while a token is due, so isRequesting keeps it to one request
    // at a time. After a failure the next call simply tries again.
    if (isRequesting || url.empty() || privateKey.empty() || digestPieces.size() != 3 || !TarvikPlatform::isNetworkAvailable())
        return;
    isRequesting = true;
    const tarvik::HttpCall call { .url = url, .body = _makePostData(), .headers = { "Content-Type: text/plain" } };
    call.send(lifetime.guard([this](int status, const std::string& body) {
        if (status == tarvik::statusOk)
            takeAnswer(body);
        // Stays set during takeAnswer(), whose callback may come back to updateToken() through a
        // flush and must not send another request.
        isRequesting = false;
    }));
}

std::string KivLogTokenHandle::_makePostData() const
{
    const std::string userId = TarvikUserData::getRandomUUID(), now = std::to_string(getTime());
    // digestPieces is one text, so each index picks a single character. The time is taken once
    // above, so that the digest and the posted "timestamp" agree.
    const std::string validation = vestra::md5Hex(digestPieces[0] + userId + digestPieces[1] + now + digestPieces[2]);
    return json11::Json(json11::Json::object { { "timestamp", now }, { "user_id", userId }, { "validation", validation } })
        .dump();
}

void KivLogTokenHandle::takeAnswer(const std::string& body)
{
    const json11::Json answer
        = kivcore::parseJson(rsaDecrypt(vestra::base64Decode(body).value_or(vestra::Data()).text(), privateKey));
    const std::string& newToken = answer["access_token"].string_value();
    const json11::Json &renewal = answer["timestamp_expire"], &issued = answer["timestamp_get"], &life = answer["expires_in"];
    if (newToken.empty() || newToken.find_first_of("\r\n") != std::string::npos)
        return; // It becomes part of a header.
    // Checked before any member changes, so the token and its two times are replaced together or
    // not at all.
    if (!renewal.is_number() || !issued.is_number() || !life.is_number())
        return;
    // Both times must be set before the callback below: its flush calls getToken(), which would
    // drop the new token again if the old expiration still stood.
    prepareTime = os::toInt<int64_t>(renewal.number_value());
    expiration = os::toInt<int64_t>(std::trunc(issued.number_value()) + std::trunc(life.number_value()));
    if (std::exchange(token, newToken).empty())
        onFirstToken();
}

}
