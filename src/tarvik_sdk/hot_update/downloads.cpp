/*
 * Brings the files of the offered patches into their patch folders, checked by MD5 and unpacked if
 * they are archives. downloadResources first clears away folders and files that nothing names,
 * then goes through the patches; each entry passes through downloadAndExtract, downloadFile and,
 * if needed, downloadFileUsingHttpLib. Stages and sizes are written into the shared progress and
 * checkpointed on the way. What a broken transfer has left stays on disk, so a later run can ask
 * for the rest only.
 */
#include "src/tarvik_sdk/hot_update/downloads.h"

#include "platform/engine/file/encoding.h"
#include "platform/engine/file/file_utils.h"
#include "platform/engine/net/transfer.h"
#include "src/tarvik_sdk/hot_update/patch_files.h"

#include <algorithm>
#include <fmt/core.h>
#include <fstream>
#include <set>

namespace HotUpdate {

using vestra::FileUtils;

namespace {

enum HttpStatus { wholeFile = 200, restOfFile = 206, rangeNotSatisfiable = 416 };

// An entry without an MD5 never matches, so it cannot count as downloaded.
bool checkMD5(const std::string& path, const std::string& md5) { return !md5.empty() && vestra::md5OfFile(path) == md5; }

// Asks for what the file still lacks. The file takes only a body that is the whole or the rest of it.
bool downloadFileUsingHttpLib(const std::string& url, const std::string& path, const DownloadRules& rules)
{
    // Measured before the file is opened for appending. With 1000 bytes present the header is
    // "Range: bytes=1000-"; a 206 answer is appended to them, while a 200 answer brings the whole
    // file and so replaces them.
    const int64_t present = FileUtils::getInstance()->getFileSize(path);
    std::ofstream file(path, std::ios::binary | std::ios::app);
    if (!file)
        return logFailure("Failed to open the file: " + path);

    bool holdsEarlierBytes = present > 0;
    const auto receive = [&](int status, std::string_view part, uint64_t) {
        // The exchange lets the old bytes be cut off once, at the first part; doing so at each
        // part would leave only the last one.
        if (status == wholeFile && std::exchange(holdsEarlierBytes, false))
            file = std::ofstream(path, std::ios::binary | std::ios::trunc);
        // The body of any other status, such as an error page, stays out of the file.
        if (status == wholeFile || status == restOfFile)
            file << part;
        return file.good();
    };
    // A range counts the bytes as they travel, and the file holds them unpacked, so the rest must not be compressed.
    const std::string header = present > 0 ? fmt::format("Range: bytes={}-", present) : "Accept-Encoding: gzip, deflate";
    const vestra::Transfer transfer {
        .url = url,
        .headers = { header },
        .unpack = true,
        .allSeconds = rules.secondsForFile,
        .mostBytes = rules.largestFile,
        .cancelled = &rules.cancelled,
        .receive = receive,
    };
    const auto [status, error, text, isOverLimit] = transfer.run();
    // Closed before the check, because buffered bytes may fail to be written only now, and the
    // stream then shows it.
    file.close();

    if (!file || isOverLimit) {
        FileUtils::getInstance()->removeFile(path);
        return logFailure((isOverLimit ? "Too large or too slow: " : "Failed to write the file: ") + path);
    }
    // The server has nothing from that position on, so the file is fetched from its start. Once it
    // is removed, the second call finds no bytes present and cannot come into this branch again.
    if (status == rangeNotSatisfiable && present > 0)
        return FileUtils::getInstance()->removeFile(path) && downloadFileUsingHttpLib(url, path, rules);
    return status == wholeFile || status == restOfFile
        || logFailure("HTTP error: " + (status ? std::to_string(status) : "unknown"));
}

bool downloadFile(const AssetDownloadState& entry, const std::string& path, const DownloadRules& rules)
{
    // A file that an earlier run completed needs no request.
    if (checkMD5(path, entry.md5()))
        return true;
    if (!downloadFileUsingHttpLib(entry.downloadurl(), path, rules))
        return false;
    if (checkMD5(path, entry.md5()))
        return true;
    // A finished transfer with the wrong sum is deleted, as resuming would only add to wrong
    // bytes. A transfer that broke off has returned above and keeps its file.
    FileUtils::getInstance()->removeFile(path);
    return false;
}

bool downloadAndExtract(AssetDownloadState& entry, const std::string& folder, Progress& progress, const DownloadRules& rules)
{
    const auto path = pathInside(folder, entry.fileid());
    entry.set_stage(ASSET_DOWNLOADING);
    bool succeeded = path ? downloadFile(entry, *path, rules) : logFailure("Failed to open the file: " + entry.fileid());
    entry.set_stage(succeeded ? ASSET_DOWNLOADED : ASSET_DOWNLOAD_ERROR);
    // Measured now, since an archive is deleted after unpacking and its size is needed for the
    // total below.
    if (succeeded)
        entry.set_localfilesize(FileUtils::getInstance()->getFileSize(*path));
    progress.checkpoint();

    if (succeeded && entry.iszip()) {
        succeeded = unzipFile(*path, folder, rules.largestFile);
        FileUtils::getInstance()->removeFile(*path);
        entry.set_stage(succeeded ? ASSET_UNZIPED : ASSET_DOWNLOAD_ERROR);
        progress.checkpoint();
    }

    // A failed entry counts too, as one that has been dealt with.
    progress.run.set_downloadedsize(progress.run.downloadedsize() + entry.localfilesize());
    progress.run.set_downloadedcount(progress.run.downloadedcount() + 1);
    progress.notify();
    return succeeded;
}

// Complete files and what a broken transfer has left are worth keeping, since the next run goes on with them.
bool holdsDownloads(const PatchUpdateInfo& patch)
{
    return std::ranges::any_of(patch.assetdownloadstates(), [&](const AssetDownloadState& entry) {
        const auto path = pathInside(patch.patchfoldername(), entry.fileid());
        return path && FileUtils::getInstance()->getFileSize(*path) > 0;
    });
}

// A folder is installed whole, but an earlier run may have left files there that no patch names any more, or unpacked a part of
// an archive. Two patches may share a folder, so this comes before the first download.
void removeForeignFiles(const Progress& progress)
{
    std::set<std::string> downloads;
    for (const PatchUpdateInfo& patch : progress.run.patches()) {
        for (const AssetDownloadState& entry : patch.assetdownloadstates())
            downloads.insert(pathInside(patch.patchfoldername(), entry.fileid()).value_or(""));
    }
    for (const PatchUpdateInfo& patch : progress.run.patches()) {
        // A patch going to version 0 downloads nothing, and a folder outside the data folder is
        // left alone.
        if (patch.toversion() == 0 || !liesInside(progress.dataDir, patch.patchfoldername()))
            continue;
        for (const std::string& path : FileUtils::getInstance()->listFolder(patch.patchfoldername())) {
            // What cannot be removed as a file is tried as a folder.
            if (!downloads.contains(path) && !FileUtils::getInstance()->removeFile(path))
                FileUtils::getInstance()->removeFolder(path);
        }
    }
}

bool downloadPatch(PatchUpdateInfo& patch, Progress& progress, const DownloadRules& rules)
{
    const std::string& folder = patch.patchfoldername();
    if (!liesInside(progress.dataDir, folder) || !FileUtils::getInstance()->createFolder(folder))
        return logFailure(fmt::format("创建补丁目录失败: {}", folder));

    patch.set_downloadstage(PATCH_DOWNLOADING);
    bool succeeded = true;
    // A failed entry does not stop the rest, which leaves less to do for the next run; a cancelled
    // run skips those that remain.
    for (AssetDownloadState& entry : *patch.mutable_assetdownloadstates())
        succeeded &= !rules.cancelled && downloadAndExtract(entry, folder, progress, rules);
    if (!succeeded && !rules.cancelled && !holdsDownloads(patch))
        FileUtils::getInstance()->removeFolder(folder);
    return succeeded;
}

// An unfinished download whose version the server offers no more would lie there for ever.
void removeForgottenDownloads(const Progress& progress)
{
    std::set<std::string> known;
    for (const PatchUpdateInfo& patch : progress.run.patches())
        known.insert(patch.patchfoldername());
    for (const LocalPatchInfo& patch : progress.local.patches()) {
        known.insert(patch.mainpath());
        known.insert(patch.temppaths().begin(), patch.temppaths().end());
        known.insert(patch.needdeletetemppaths().begin(), patch.needdeletetemppaths().end());
    }
    for (const std::string& path : FileUtils::getInstance()->listFolder(progress.dataDir)) {
        // Only names with "___" are candidates, so main folders without it stay. The search starts
        // behind the data folder's own path, which might contain the same signs.
        if (path.find("___", progress.dataDir.size()) != path.npos && !known.contains(path))
            FileUtils::getInstance()->removeFolder(path);
    }
}

}

void downloadResources(Progress& progress, const DownloadRules& rules)
{
    removeForgottenDownloads(progress);
    removeForeignFiles(progress);
    DownloadState& run = progress.run;
    // With nothing offered there is nothing to commit, so DownloadResourcesComplete is skipped.
    if (run.patches().empty() && run.kvinfos().empty())
        return run.set_stage(HotUpdateComplete);
    for (PatchUpdateInfo& patch : *run.mutable_patches()) {
        const bool succeeded = patch.toversion() == 0 || downloadPatch(patch, progress, rules);
        patch.set_downloadstage(succeeded ? PATCH_DOWNLOADED : PATCH_DOWNLOAD_ERROR);
        // The first failed patch ends the downloads, so DownloadResourcesComplete is reached only
        // when every patch has succeeded.
        if (!succeeded) {
            progress.fail(fmt::format("下载资源失败: {}", patch.patchname()));
            return;
        }
    }
    run.set_stage(DownloadResourcesComplete);
}

}
