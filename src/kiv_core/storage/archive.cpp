#include "src/kiv_core/storage/archive.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iomanip>
#include <iostream>
#include <memory>
#include <stdexcept>
#include <zip.h>

namespace fs = std::filesystem;

namespace {

struct Error : zip_error_t {
    Error() { zip_error_init(this); }
    ~Error() { zip_error_fini(this); }
    std::string text() { return zip_error_strerror(this); }
};

using Archive = std::unique_ptr<zip_t, decltype(&zip_discard)>;
using Source = std::unique_ptr<zip_source_t, decltype(&zip_source_free)>;

template <typename... Parts> bool report(const Parts&... parts)
{
    (std::cerr << ... << parts) << std::endl;
    return false;
}

void addTree(zip_t* archive, const fs::path& folder, const std::set<std::string>& names)
{
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
        const std::string name = entry.path().lexically_relative(folder).generic_string();
        if (entry.is_directory()) {
            if (zip_dir_add(archive, name.c_str(), ZIP_FL_ENC_UTF_8) < 0)
                throw std::runtime_error(std::string("Failed to add directory to zip: ") + zip_strerror(archive));
        } else if (entry.is_regular_file() && (names.empty() || names.contains(entry.path().filename()))) {
            zip_source_t* file = zip_source_file(archive, entry.path().c_str(), 0, -1);
            if (!file || zip_file_add(archive, name.c_str(), file, ZIP_FL_ENC_UTF_8) < 0) {
                zip_source_free(file);
                throw std::runtime_error(std::string("Failed to add file to zip: ") + zip_strerror(archive));
            }
        }
    }
}

std::string readAll(zip_source_t* source)
{
    zip_stat_t stat;
    if (zip_source_stat(source, &stat) < 0) {
        report("Error getting zip source size");
        return {};
    }
    if (zip_source_open(source) < 0) {
        report("Error opening zip source");
        return {};
    }
    std::string bytes(stat.size, '\0');
    if (zip_source_read(source, bytes.data(), bytes.size()) != static_cast<zip_int64_t>(bytes.size())) {
        report("Error reading zip data");
        bytes.clear();
    }
    zip_source_close(source);
    return bytes;
}

bool staysInside(const fs::path& name)
{
    return !name.empty() && !name.is_absolute() && std::ranges::find(name, fs::path("..")) == name.end();
}

bool extractFile(zip_t* archive, zip_uint64_t index, const fs::path& path, uint64_t& bytesLeft)
{
    std::unique_ptr<zip_file_t, decltype(&zip_fclose)> entry(zip_fopen_index(archive, index, 0), &zip_fclose);
    if (!entry)
        return report("Error opening zip file: ", zip_strerror(archive));
    std::ofstream output(path, std::ios::binary);
    if (!output)
        return report("Error opening output file: ", std::quoted(path.string()));
    char buffer[8192];
    zip_int64_t length;
    while ((length = zip_fread(entry.get(), buffer, sizeof buffer)) > 0) {
        if (static_cast<uint64_t>(length) > bytesLeft)
            return report("Too large to extract: ", std::quoted(path.string()));
        bytesLeft -= length;
        output.write(buffer, length);
    }
    if (length < 0)
        return report("Error reading zip file: ", zip_file_strerror(entry.get()));
    output.close();
    return output ? true : report("Error writing output file: ", std::quoted(path.string()));
}

bool extractEntry(zip_t* archive, zip_uint64_t index, const fs::path& destination, uint64_t& bytesLeft)
{
    const char* name = zip_get_name(archive, index, 0);
    if (!name)
        return report("Error getting entry name: ", zip_strerror(archive));
    if (!staysInside(name))
        return report("Entry leads out of the folder: ", std::quoted(name));
    const fs::path path = destination / name;
    const bool isFolder = std::string_view(name).ends_with('/');
    std::error_code error;
    fs::create_directories(isFolder ? path : path.parent_path(), error);
    if (error)
        return report("Error creating folder: ", error.message());
    return isFolder || extractFile(archive, index, path, bytesLeft);
}

}

std::string Utils::compress_folder_to_string(const std::string& folder, const std::set<std::string>& names)
{
    Error error;
    Source source(zip_source_buffer_create(nullptr, 0, 0, &error), &zip_source_free);
    if (!source)
        throw std::runtime_error("Failed to create memory zip source: " + error.text());
    Archive archive(zip_open_from_source(source.get(), ZIP_CREATE | ZIP_TRUNCATE, &error), &zip_discard);
    if (!archive) {
        report("Error creating zip archive: ", error.text());
        throw std::runtime_error("Failed to open zip from memory source: " + error.text());
    }
    zip_source_keep(source.get()); // the archive gives its own reference back when it closes

    addTree(archive.get(), fs::weakly_canonical(folder), names);
    if (zip_close(archive.get()) < 0) {
        report("Error closing zip archive");
        return {};
    }
    archive.release();
    return zip_source_is_deleted(source.get()) ? "" : readAll(source.get());
}

bool Utils::extract_zip_from_string(
    const std::string& bytes, const std::string& destination, const std::string& password, uint64_t mostBytes)
{
    Error error;
    Source source(zip_source_buffer_create(bytes.data(), bytes.size(), 0, &error), &zip_source_free);
    if (!source)
        return report("Error creating zip source: ", error.text());
    Archive archive(zip_open_from_source(source.get(), ZIP_RDONLY, &error), &zip_discard);
    if (!archive)
        return report("Error opening zip archive: ", error.text());
    source.release(); // now the archive's
    if (!password.empty())
        zip_set_default_password(archive.get(), password.c_str());

    std::error_code failure;
    fs::create_directories(destination, failure);
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive.get(), 0); ++i) {
        if (!extractEntry(archive.get(), i, destination, mostBytes))
            return false;
    }
    return true;
}
