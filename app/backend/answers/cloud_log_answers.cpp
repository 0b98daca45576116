/*
 * Issues a bearer token for the cloud log and checks it when entries are written. Both handlers
 * capture the same token, the MD5 of the token key's text, so nothing has to be remembered between
 * them. A token request must carry a matching digest; its answer is JSON that is encrypted with
 * that key and then put into Base64.
 */
#include "app/backend/answers/cloud_log_answers.h"

#include "app/backend/backend.h"
#include "app/backend/true_time.h"
#include "platform/base/json.h"
#include "platform/engine/file/encoding.h"

#include <openssl/pem.h>

namespace backend {

namespace {

// The answer gives a renewal time 600 seconds before the token's stated life is over: at 10000 it
// names 13000, while 3600 seconds would last until 13600.
constexpr int tokenSeconds = 3600, renewalSeconds = 3000;

// Block by block, with PKCS #1 v1.5 padding; "" when the key cannot be used.
std::string encryptedFor(const std::string& pem, std::string_view text)
{
    constexpr size_t paddingSize = 11;
    BIO* source = BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size()));
    EVP_PKEY* key = PEM_read_bio_PrivateKey(source, nullptr, nullptr, nullptr);
    EVP_PKEY_CTX* context = key ? EVP_PKEY_CTX_new(key, nullptr) : nullptr;
    std::string cipher;
    while (context && EVP_PKEY_encrypt_init(context) > 0 && !text.empty()) {
        // A 2048-bit RSA key gives 256-byte blocks that hold up to 245 bytes of text, so 300 bytes
        // become two blocks, 512 bytes in all.
        std::vector<uint8_t> block(EVP_PKEY_get_size(key));
        size_t length = block.size();
        const std::string_view piece = text.substr(0, length - paddingSize);
        EVP_PKEY_encrypt(context, block.data(), &length, reinterpret_cast<const uint8_t*>(piece.data()), piece.size());
        cipher.append(block.begin(), block.end());
        text.remove_prefix(piece.size());
    }
    EVP_PKEY_CTX_free(context);
    EVP_PKEY_free(key);
    BIO_free(source);
    return cipher;
}

// The three letters are the "digest_pieces" of the package's "app.txt".
bool isValidTokenRequest(const std::string& body)
{
    std::string error;
    const json11::Json request = json11::Json::parse(body, error);
    // The timestamp is expected as text here; a JSON number would enter the digest as "".
    return request["validation"].string_value()
        == vestra::md5Hex("a" + request["user_id"].string_value() + "b" + request["timestamp"].string_value() + "c");
}

}

void serveCloudLog(Backend& backend)
{
    // The token follows from the key, so that it stays good for a guest when the stand-in is started again.
    const std::string key = backend.keys().tokenKey(), token = vestra::md5Hex(key);

    backend.http().serve("/token", [key, token](const Request& request) {
        if (!isValidTokenRequest(request.body))
            return Answer { .status = 403 };
        const int64_t now = trueSeconds();
        const json11::Json answer = json11::Json::object { { "access_token", token }, { "timestamp_get", now },
            { "timestamp_expire", now + renewalSeconds }, { "expires_in", tokenSeconds } };
        return Answer { .body = vestra::base64Encode(encryptedFor(key, answer.dump())) };
    });
    backend.http().serve("/v2/entries:write", [token](const Request& request) {
        return request.header("authorization") == "Bearer " + token ? Answer { .body = "{}" } : Answer { .status = 401 };
    });
}

}
