// Writes a small archive for a test. Its members are stored uncompressed unless asked otherwise.
#pragma once

#include <filesystem>
#include <string>
#include <vector>
#include <zip.h>

using ZipEntries = std::vector<std::pair<std::string, std::string>>; // name and content; a folder's name ends in "/"

inline void writeZipFile(
    const std::string& path, const ZipEntries& entries, const char* password = nullptr, int method = ZIP_CM_STORE)
{
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    zip_t* archive = zip_open(path.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    for (const auto& [name, content] : entries) {
        const int64_t index = name.ends_with('/')
            ? zip_dir_add(archive, name.c_str(), ZIP_FL_ENC_UTF_8)
            : zip_file_add(
                archive, name.c_str(), zip_source_buffer(archive, content.data(), content.size(), 0), ZIP_FL_ENC_UTF_8);
        zip_set_file_compression(archive, index, method, 0);
        if (password)
            zip_file_set_encryption(archive, index, ZIP_EM_TRAD_PKWARE, password);
    }
    zip_close(archive);
}
