/*
 * Makes a local certificate authority, a server and a client certificate signed by it, and a
 * separate RSA key, and hands them out as PEM text. makeIfMissing compares a stored checksum with
 * one taken over the six files, and when the two differ it replaces the whole set. The other
 * methods keep nothing in memory: each call reads its file from the folder, so makeIfMissing has
 * to run before them.
 */
#include "app/backend/keys.h"

#include "platform/base/checksum.h"
#include "platform/base/file.h"
#include "platform/base/log.h"

#include <memory>
#include <openssl/pem.h>
#include <openssl/rsa.h>
#include <openssl/x509v3.h>

namespace backend {

namespace {

constexpr char authorityFile[] = "client/ca-cert.pem";
constexpr char clientCertificateFile[] = "client/client-cert.pem";
constexpr char clientKeyFile[] = "client/client-key.pem";
constexpr char tokenKeyFile[] = "client/token-key.pem";
constexpr char serverCertificateFile[] = "server/server-cert.pem";
constexpr char serverKeyFile[] = "server/server-key.pem";
constexpr char checksumFile[] = "server/keys.checksum";
// checksumOfKeys reads the files in this order, so moving or adding an entry changes the sum, and
// sets already on disk are then made anew.
constexpr const char* keyFiles[]
    = { authorityFile, clientCertificateFile, clientKeyFile, tokenKeyFile, serverCertificateFile, serverKeyFile };
constexpr size_t tokenKeyBits = 1024; // the game decrypts blocks of 128 bytes

// The deleter is a function pointer, so each Owned must be given the OpenSSL function that frees
// its type. It is not called for null, so a failed creation can be held here and tested later.
template <typename T> using Owned = std::unique_ptr<T, void (*)(T*)>;

void require(bool succeeded)
{
    if (!succeeded)
        throw std::runtime_error("the keys cannot be made");
}

std::string checksumOfKeys(const std::filesystem::path& folder)
{
    std::string all;
    for (const char* file : keyFiles)
        all += os::readFile(folder / file);
    return std::to_string(os::checksum(all));
}

// Both members are created on construction and may be null; certify tests them before it uses
// them.
struct Identity {
    Owned<EVP_PKEY> key { EVP_PKEY_Q_keygen(nullptr, nullptr, "EC", "P-256"), EVP_PKEY_free };
    Owned<X509> certificate { X509_new(), X509_free };
};

// Without an issuer, the certificate signs itself. It holds at any date that a player or a test may set.
Identity certify(const char* name, long serial, const Identity* issuer, int extensionId, const char* extensionValue)
{
    Identity identity;
    X509* certificate = identity.certificate.get();
    // For a certificate that signs itself, this refers to the identity still being built, so its
    // name and key are used before it is returned.
    const Identity& signer = issuer ? *issuer : identity;
    const Owned<X509_EXTENSION> extension(
        X509V3_EXT_conf_nid(nullptr, nullptr, extensionId, extensionValue), X509_EXTENSION_free);
    const auto* nameBytes = reinterpret_cast<const unsigned char*>(name);
    // The chain stops at the first failure, and its order counts. The null tests come first, the
    // subject is set before the issuer's name is copied because the two are the same for the
    // authority, and the signature comes last because it covers all the other fields.
    require(identity.key && certificate && extension && X509_set_version(certificate, X509_VERSION_3)
        && ASN1_INTEGER_set(X509_get_serialNumber(certificate), serial)
        && ASN1_TIME_set_string_X509(X509_getm_notBefore(certificate), "20000101000000Z")
        && ASN1_TIME_set_string_X509(X509_getm_notAfter(certificate), "99991231235959Z")
        && X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC, nameBytes, -1, -1, 0)
        && X509_set_issuer_name(certificate, X509_get_subject_name(signer.certificate.get()))
        && X509_set_pubkey(certificate, identity.key.get()) && X509_add_ext(certificate, extension.get(), -1)
        && X509_sign(certificate, signer.key.get(), EVP_sha256()));
    return identity;
}

std::string printed(const auto& print)
{
    const Owned<BIO> memory(BIO_new(BIO_s_mem()), BIO_free_all);
    require(memory && print(memory.get()));
    char* bytes = nullptr;
    const long size = BIO_get_mem_data(memory.get(), &bytes);
    // The bytes belong to the BIO, which is freed on return, and have no terminator, so they are
    // copied by length.
    return { bytes, static_cast<size_t>(size) };
}

std::string pemOf(const Owned<X509>& certificate)
{
    return printed([&](BIO* out) { return PEM_write_bio_X509(out, certificate.get()); });
}

std::string pemOf(const Owned<EVP_PKEY>& key)
{
    // The traditional form names the key type in its PEM heading, unlike PKCS#8.
    return printed(
        [&](BIO* out) { return PEM_write_bio_PrivateKey_traditional(out, key.get(), nullptr, nullptr, 0, nullptr, nullptr); });
}

}

void Keys::makeIfMissing() const
{
    namespace fs = std::filesystem;
    if (os::readFile(folder / checksumFile) == checksumOfKeys(folder))
        return;
    // A first run has no client folder yet and so gives no warning.
    if (fs::exists(folder / "client"))
        os::log(os::LogWarning, "backend", "the keys are incomplete or damaged, and are made anew");
    for (const char* part : { "client", "server" }) {
        fs::create_directories(folder / part);
        fs::permissions(folder / part, fs::perms::owner_all);
    }

    // The authority comes first because it signs the other two. Its key is not among the files
    // below and is gone when this method returns, so a single certificate cannot be replaced
    // later, only the whole set.
    const Identity authority = certify("local authority", 1, nullptr, NID_basic_constraints, "critical,CA:TRUE");
    const Identity server = certify("local", 2, &authority, NID_subject_alt_name, "IP:127.0.0.1,DNS:local");
    const Identity client = certify("player", 3, &authority, NID_ext_key_usage, "clientAuth");
    const Owned<EVP_PKEY> token(EVP_PKEY_Q_keygen(nullptr, nullptr, "RSA", tokenKeyBits), EVP_PKEY_free);
    require(token != nullptr);
    // All texts are complete before the first file is replaced, so a failure in OpenSSL leaves the
    // earlier files as they were.
    const std::pair<const char*, std::string> files[] = {
        { authorityFile, pemOf(authority.certificate) },
        { clientCertificateFile, pemOf(client.certificate) },
        { clientKeyFile, pemOf(client.key) },
        { tokenKeyFile, pemOf(token) },
        { serverCertificateFile, pemOf(server.certificate) },
        { serverKeyFile, pemOf(server.key) },
    };
    for (const auto& [file, content] : files)
        require(os::replaceFile(folder / file, content));
    require(os::replaceFile(folder / checksumFile, checksumOfKeys(folder))); // Last, so that it vouches for a whole set.
}

std::string Keys::authorityCertificate() const { return os::readFile(folder / authorityFile); }

std::string Keys::serverCertificate() const { return os::readFile(folder / serverCertificateFile); }

std::string Keys::serverKey() const { return os::readFile(folder / serverKeyFile); }

std::string Keys::tokenKey() const { return os::readFile(folder / tokenKeyFile); }

}
