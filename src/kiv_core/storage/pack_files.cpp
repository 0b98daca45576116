/*
 * Renames files in a package folder, enciphers some of them with the package name as the key, and
 * writes a manifest that tells where each file went and which ones need deciphering.
 */
#include "src/kiv_core/storage/big_file.h"

#include "platform/base/file.h"

#include <filesystem>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

void write(const fs::path& path, std::string content, const std::string* key)
{
    // The cipher works in place, on this function's own copy of the content.
    if (key)
        packCipher(reinterpret_cast<uint8_t*>(content.data()), content.size(), *key);
    fs::create_directories(path.parent_path());
    if (!os::replaceFile(path, content))
        throw std::runtime_error("cannot write " + path.string());
}

std::string read(const fs::path& path)
{
    std::string content;
    if (!os::readFile(path, content))
        throw std::runtime_error("cannot read " + path.string());
    return content;
}

}

void packFiles(const std::string& packageFolder, const std::map<std::string, std::string>& renamed,
    const std::set<std::string>& enciphered, const std::string& packageName)
{
    const fs::path folder = packageFolder;
    json11::Json::object paths, decode;
    for (const auto& [asked, kept] : renamed) {
        fs::create_directories((folder / kept).parent_path());
        fs::rename(folder / asked, folder / kept);
        paths[asked] = json11::Json::object { { "fileName", kept } };
    }
    // These are the names after renaming, so this loop has to follow the other one.
    for (const std::string& kept : enciphered) {
        write(folder / kept, read(folder / kept), &packageName);
        decode[kept] = true;
    }
    // With "a.png" renamed to "x/1", "path" holds {"a.png": {"fileName": "x/1"}}. The manifest is
    // enciphered as well.
    write(folder / "bin/Data/mainData", json11::Json(json11::Json::object { { "path", paths }, { "decode", decode } }).dump(),
        &packageName);
}
