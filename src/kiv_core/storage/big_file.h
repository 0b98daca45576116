// The packed resource files: some lie in the package under other names, some are enciphered. An enciphered index tells
// which. The engine's file access asks here for every file, so nobody else needs to know.
#pragma once

#include "platform/base/json.h"
#include "platform/engine/object/data.h"
#include "platform/engine/object/ref.h"

#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>

// Enciphers and deciphers alike, in place. Close to RC4, but not the same: only this function reads the packed files.
void packCipher(uint8_t* bytes, size_t length, std::string_view key);

class BigFile : public vestra::Ref {
public:
    static BigFile* getInstance(); // reads the index on first use and stands behind the engine's file access from then on
    static inline BigFile* s_sharedBigFile = nullptr;
    static inline bool inited = false;

    explicit BigFile(bool cacheEnabled);

    // Changes folder and file to the place where the package keeps them.
    void targetFileNameFromDirAndFile(std::string& folder, std::string& file) const;
    bool needDecode(const std::string& fullPath) const;
    const json11::Json& getPathCfgRoot() const { return pathMap; } // its members are the paths that the game asks for
    void rc4_crypt(uint8_t* bytes, size_t length) const { packCipher(bytes, length, packageName); }
    vestra::Data read(const std::string& fullPath, const std::function<vestra::Data()>& readStored);

    // Deciphered contents by full path. Does nothing unless enabled.
    vestra::Data getDataFromCache(const std::string& fullPath);
    void saveDataToCache(const std::string& fullPath, const vestra::Data& content);
    void clearDataCache();

private:
    void setupPackName();
    void setupConfFileRoot();

    bool packPresent = false;
    std::string confFileRoot; // what the index's full path has in front: "assets/" in the package
    std::string packPath;
    std::string packageName;
    json11::Json pathMap;
    json11::Json decodeMap;

    bool cacheEnabled;
    std::map<std::string, vestra::Data> dataCache;
    std::mutex cacheMutex;
};

// For the content tool. Packs files of a finished package in place and writes the index: `renamed` leads from the path that
// the game asks for to the one the file is kept under, `enciphered` lists kept paths. Throws when a file is missing.
void packFiles(const std::string& packageFolder, const std::map<std::string, std::string>& renamed,
    const std::set<std::string>& enciphered, const std::string& packageName);
