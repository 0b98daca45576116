/*
 * Runs a small TLS server on the local machine and fetches its page twice, first with its
 * certificate unknown and then with it named as a certificate authority. The server makes its key
 * and certificate anew for each run and answers on a thread of its own, one connection after
 * another. Its constructor returns only once the port is listening, so a transfer may start right
 * away.
 */
#include "platform/engine/net/transfer.h"

#include "tests/engine/temporary_folder.h"

#include <arpa/inet.h>
#include <cstdlib>
#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <thread>

using namespace vestra;

namespace {

// Says "hello" over TLS, with a certificate of its own making for 127.0.0.1.
class SecureServer {
public:
    SecureServer()
    {
        // Versions count from zero, so 2 means version 3, the one that allows extensions.
        X509_set_version(certificate, 2);
        // Valid from a minute ago for an hour, so a slight difference in time does no harm.
        X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
        X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
        X509_set_pubkey(certificate, key);
        X509_NAME* name = X509_get_subject_name(certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uint8_t*>("test"), -1, -1, 0);
        // Issuer and subject are the same: the certificate vouches for itself, and no known
        // authority stands behind it.
        X509_set_issuer_name(certificate, name);
        // The address must be named here, since clients compare an IP address with this extension
        // and not with the common name.
        X509_EXTENSION* address = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
        X509_add_ext(certificate, address, -1);
        X509_EXTENSION_free(address);
        // Signing comes after all the fields are set, as the signature covers them.
        X509_sign(certificate, key, EVP_sha256());
        SSL_CTX_use_certificate(context, certificate);
        SSL_CTX_use_PrivateKey(context, key);

        sockaddr_in place {};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t length = sizeof place;
        // The port is still zero, so the system picks a free one, and getsockname tells which.
        bind(listener, reinterpret_cast<sockaddr*>(&place), length);
        getsockname(listener, reinterpret_cast<sockaddr*>(&place), &length);
        url = "https://127.0.0.1:" + std::to_string(ntohs(place.sin_port)) + "/";
        listen(listener, 5);
        thread = std::thread([this] {
            for (int peer; (peer = accept(listener, nullptr, nullptr)) >= 0; close(peer))
                talk(peer);
        });
    }

    ~SecureServer()
    {
        // Makes the waiting accept fail, which ends the thread's loop. The join must come before
        // anything is freed, because the thread may still be using the context.
        shutdown(listener, SHUT_RDWR);
        thread.join();
        close(listener);
        SSL_CTX_free(context);
        X509_free(certificate);
        EVP_PKEY_free(key);
    }

    void writeCertificate(const std::string& path) const
    {
        FILE* file = std::fopen(path.c_str(), "w");
        PEM_write_X509(file, certificate);
        std::fclose(file);
    }

    std::string url;

private:
    void talk(int peer)
    {
        SSL* stream = SSL_new(context);
        SSL_set_fd(stream, peer);
        char request[4096];
        const std::string answer = "HTTP/1.1 200 OK\r\nConnection: close\r\nContent-Length: 5\r\n\r\nhello";
        // A client that rejects the certificate breaks off, so either the handshake or the read
        // fails and nothing is sent.
        if (SSL_accept(stream) == 1 && SSL_read(stream, request, sizeof request) > 0)
            SSL_write(stream, answer.data(), static_cast<int>(answer.size()));
        SSL_free(stream);
    }

    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());
    int listener = socket(AF_INET, SOCK_STREAM, 0);
    std::thread thread;
};

TEST(Transfer, trustsOnlyKnownCertificates)
{
    TemporaryFolder folder;
    SecureServer server;
    std::string body;
    Transfer transfer;
    transfer.url = server.url;
    transfer.receive = [&](int, std::string_view part, uint64_t) {
        body += part;
        return true;
    };
    // Status 0 means that no answer came. The body must be empty as well, since it is appended to
    // and the second run adds to the same string.
    EXPECT_EQ(transfer.run().status, 0);
    EXPECT_EQ(body, "");

    const std::string trusted = folder.writable() + "trusted.pem";
    server.writeCertificate(trusted);
    // OpenSSL takes its default authorities from the file this variable names. It is unset at the
    // end so that later tests in the process are not affected.
    setenv("SSL_CERT_FILE", trusted.c_str(), 1);
    EXPECT_EQ(transfer.run().status, 200);
    EXPECT_EQ(body, "hello");
    unsetenv("SSL_CERT_FILE");
}

}
