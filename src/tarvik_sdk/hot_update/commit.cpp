/*
 * Carries out a finished download and tolerates steps that an earlier attempt has done.
 * commitResources puts each asset of a patch in its place or takes it out, notes the folders and
 * the version in the local state, and checkpoints after each asset. organizeLocalPatch later
 * merges the noted folders into the main folder and empties the lists, so it relies on what the
 * commit has noted. cleanPatch deletes the folders of patches that stand at version 0.
 */
#include "src/tarvik_sdk/hot_update/commit.h"

#include "platform/engine/file/file_utils.h"
#include "src/kiv_core/storage/seal.h"
#include "src/tarvik_sdk/hot_update/patch_files.h"

#include <algorithm>
#include <fmt/core.h>
#include <map>

namespace HotUpdate {

using vestra::FileUtils;

namespace {

bool failAsset(AssetCommitState& asset, const char* reason, Progress& progress)
{
    asset.set_stage(ASSET_COMMIT_ERROR);
    return progress.fail(fmt::format("{}: {}", reason, asset.assetrelativepath()));
}

bool finishAsset(AssetCommitState& asset, bool succeeded, Progress& progress)
{
    // Set first, because failAsset replaces it with the error stage when the operation did not
    // succeed.
    asset.set_stage(ASSET_COMITED);
    return succeeded || failAsset(asset, "资源提交失败", progress);
}

bool moveFile(const std::string& source, const std::string& destination)
{
    return ensureDirectoryExists(destination) && FileUtils::getInstance()->renameFile(source, destination);
}

// Several assets may come from one downloaded file: all but the last one copy it.
bool commitAddOperation(AssetCommitState& asset, const std::string& patchFolder, int remainingUses, Progress& progress)
{
    const auto source = pathInside(patchFolder, asset.assetid());
    const auto destination = pathInside(patchFolder, asset.assetrelativepath());
    if (!destination)
        return finishAsset(asset, false, progress);
    if (FileUtils::getInstance()->isFileExist(*destination))
        return true; // An earlier attempt has placed it.
    if (!source || !FileUtils::getInstance()->isFileExist(*source))
        return failAsset(asset, "Commit错误:下载资源不存在", progress);
    // With three assets from one file, remainingUses is 2, 1 and 0: two copies, then a move.
    // Moving earlier would leave the later ones without a source.
    return finishAsset(asset, remainingUses > 0 ? copyFile(*source, *destination) : moveFile(*source, *destination), progress);
}

bool commitRemoveOperation(AssetCommitState& asset, LocalPatchInfo& installed, Progress& progress)
{
    const auto target = pathInside(installed.mainpath(), asset.assetrelativepath());
    if (!target)
        return finishAsset(asset, false, progress);
    if (!FileUtils::getInstance()->isFileExist(*target))
        return true;

    // The version is still the installed one here, since commitPatch sets the new one last: a
    // patch "core" going from 4 to 5 uses "core___4_delete".
    const std::string deleteFolder = fmt::format("{}___{}_delete", installed.mainpath(), int32_t(installed.version()));
    if (!FileUtils::getInstance()->createFolder(deleteFolder))
        return failAsset(asset, "创建删除文件夹失败", progress);
    // Noted and checkpointed before the move, so that organising knows the folder even if the run
    // ends right after it. Each removed asset notes the same folder again.
    installed.add_needdeletetemppaths(deleteFolder);
    progress.checkpoint();
    return finishAsset(asset, moveFile(*target, *pathInside(deleteFolder, asset.assetrelativepath())), progress);
}

LocalPatchInfo* findOrCreateLocalPatch(const std::string& name, Progress& progress)
{
    auto& patches = *progress.local.mutable_patches();
    if (const auto found = std::ranges::find(patches, name, &LocalPatchInfo::patchname); found != patches.end())
        return &*found;
    const auto mainFolder = pathInside(progress.dataDir, name);
    if (!mainFolder || !FileUtils::getInstance()->createFolder(*mainFolder))
        return nullptr;
    // A new entry has version 0 until a commit succeeds, so cleanPatch would remove its folder.
    LocalPatchInfo* installed = patches.Add();
    installed->set_patchname(name);
    installed->set_mainpath(*mainFolder);
    return installed;
}

bool commitPatch(PatchUpdateInfo& patch, Progress& progress)
{
    LocalPatchInfo* installed = findOrCreateLocalPatch(patch.patchname(), progress);
    if (!installed)
        return progress.fail(fmt::format("创建本地补丁失败: {}", patch.patchname()));

    kivcore::unseal(installed->mainpath());
    std::map<std::string, int> uses;
    for (const AssetCommitState& asset : patch.assetcommitstates())
        ++uses[asset.assetid()];
    bool succeeded = true;
    for (AssetCommitState& asset : *patch.mutable_assetcommitstates()) {
        const int remainingUses = --uses[asset.assetid()];
        // An asset that fails does not stop the others, as &= evaluates the call in any case, but
        // it keeps the whole patch from succeeding.
        succeeded &= asset.operation() == Add ? commitAddOperation(asset, patch.patchfoldername(), remainingUses, progress)
                                              : commitRemoveOperation(asset, *installed, progress);
        progress.checkpoint();
    }
    // Both or neither: if the folder of a failed patch were noted, organising would merge an
    // incomplete version into the main folder.
    if (succeeded) {
        installed->add_temppaths(patch.patchfoldername());
        installed->set_version(patch.toversion());
    }
    return succeeded;
}

void commitKVUpdate(const KVInfo& update, LocalState& installed)
{
    if (std::ranges::count(installed.kvinfos(), update.id(), &KVInfo::id) == 0)
        *installed.add_kvinfos() = update;
}

bool organize(const LocalPatchInfo& patch)
{
    // A later version must be merged last, so nothing is merged after a folder that has failed.
    const auto merge = [&](const std::string& folder) { return moveTempFilesToPatch(folder, patch.mainpath()); };
    const auto remove = [](const std::string& folder) {
        FileUtils::getInstance()->removeFolder(folder);
        // Judged by the folder's absence and not by the call, so a folder that was noted twice
        // passes the second time as well.
        return !FileUtils::getInstance()->isFolderExist(folder);
    };
    return std::ranges::all_of(patch.temppaths(), merge) && std::ranges::all_of(patch.needdeletetemppaths(), remove);
}

}

void commitResources(Progress& progress)
{
    for (PatchUpdateInfo& patch : *progress.run.mutable_patches()) {
        const bool succeeded = commitPatch(patch, progress);
        patch.set_commitstage(succeeded ? PATCH_COMMITED : PATCH_COMMIT_ERROR);
        // The folder's name comes from the state of the run, so it is deleted only if it lies
        // inside the data folder.
        if (!succeeded && liesInside(progress.dataDir, patch.patchfoldername()))
            FileUtils::getInstance()->removeFolder(patch.patchfoldername());
        progress.checkpoint();
    }
    for (const KVInfo& update : progress.run.kvinfos())
        commitKVUpdate(update, progress.local);
    progress.run.set_stage(CommitComplete);
}

bool organizeLocalPatch(Progress& progress)
{
    for (LocalPatchInfo& patch : *progress.local.mutable_patches()) {
        if (patch.version() == 0 || (patch.temppaths().empty() && patch.needdeletetemppaths().empty()))
            continue;
        if (!organize(patch))
            return progress.fail(fmt::format("整理本地补丁失败: {}", patch.mainpath()));
        // Reached only after every merge and removal has succeeded; a patch that fails keeps its
        // lists for another attempt.
        patch.clear_temppaths();
        patch.clear_needdeletetemppaths();
        progress.store();
    }
    return true;
}

void cleanPatch(const LocalState& installed)
{
    for (const LocalPatchInfo& patch : installed.patches()) {
        // Version 0 means that no commit has succeeded yet, or that the last one led to version 0.
        if (patch.version() != 0)
            continue;
        FileUtils::getInstance()->removeFolder(patch.mainpath());
        for (const std::string& folder : patch.temppaths())
            FileUtils::getInstance()->removeFolder(folder);
    }
}

}
