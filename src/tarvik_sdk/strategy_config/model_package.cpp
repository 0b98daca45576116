#include "src/tarvik_sdk/strategy_config/model_package.h"

#include "platform/base/clock.h"
#include "platform/engine/file/encoding.h"
#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/storage/archive.h"
#include "src/tarvik_sdk/tools/file_names.h"

#include <algorithm>

namespace ad {

namespace {

using vestra::FileUtils;

std::string packageFolder() { return FileUtils::getInstance()->getWritablePath() + dynamicAdFolder; }

std::string packagePath() { return packageFolder() + "rc_config.zip"; }

bool _verifyFile(const std::string& path, const std::string& md5)
{
    return FileUtils::getInstance()->isFileExist(path) && !md5.empty() && vestra::md5OfFile(path) == md5;
}

}

bool ModelPackage::isDownLoadConfigExisting(Text md5) { return _verifyFile(packagePath(), md5) && _unzipFile(packagePath()); }

void ModelPackage::startDownloadRCConfigFile(Text url, Text md5, std::function<void(bool)> done)
{
    const vestra::Once<void(bool)> finish = std::move(done);
    if (url.empty() || md5.empty())
        return finish(false);

    const auto end = [finish](const vestra::DownloadTask& task, bool hasArrived) {
        const auto kept = finish; // The callback may start another download, which destroys this function.
        const bool isInstalled = hasArrived && install(task);
        if (FileUtils::getInstance()->isFileExist(task.storagePath))
            FileUtils::getInstance()->removeFile(task.storagePath);
        kept(isInstalled);
    };
    downloader = std::make_unique<vestra::Downloader>();
    downloader->onSuccess = [end](const vestra::DownloadTask& task) { end(task, true); };
    downloader->onError = [end](const vestra::DownloadTask& task, int, int, Text) { end(task, false); };
    downloader->createFileTask(url, packageFolder() + "rc_config_" + std::to_string(os::clock::wholeSeconds()) + ".zip", md5);
}

bool ModelPackage::install(const vestra::DownloadTask& task)
{
    return _verifyFile(task.storagePath, task.identifier) && FileUtils::getInstance()->renameFile(task.storagePath, packagePath())
        && _unzipFile(packagePath());
}

// The files move in only when all of them have come out sound, so a damaged package never mixes with the one in use.
bool ModelPackage::_unzipFile(Text path)
{
    FileUtils* files = FileUtils::getInstance();
    const std::string beside = packageFolder() + "unpacking/";
    files->removeFolder(beside);
    const bool isUnpacked = Utils::extract_zip_from_string(files->getStringFromFile(path), beside);
    const std::vector<std::string> entries = files->listFolder(beside);
    const bool isInPlace = isUnpacked && std::ranges::all_of(entries, [&](Text entry) { return files->isFileExist(entry); })
        && std::ranges::all_of(
            entries, [&](Text entry) { return files->renameFile(entry, packageFolder() + tarvik::lastPartOf(entry)); });
    files->removeFolder(beside);
    return isInPlace;
}

}
