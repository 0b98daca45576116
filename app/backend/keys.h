// The stand-in's certificates and keys, as PEM files. They are made on the player's machine and never leave it.
//
//   client/   ca-cert.pem, client-cert.pem, client-key.pem, token-key.pem   the game finds them in its search paths
//   server/   server-cert.pem, server-key.pem, keys.checksum
#pragma once

#include <filesystem>
#include <string>

namespace backend {

class Keys {
public:
    explicit Keys(std::filesystem::path folder) : folder(std::move(folder)) { }

    void makeIfMissing() const; // all of them afresh when one is missing or damaged; throws when they cannot be written

    std::filesystem::path clientFolder() const { return folder / "client"; }
    std::string authorityCertificate() const;
    std::string serverCertificate() const; // for 127.0.0.1 and the name "local"
    std::string serverKey() const;
    std::string tokenKey() const; // the client's RSA key, with which the log token is encrypted

private:
    std::filesystem::path folder;
};

}
