/*
 * Keeps a pointer to the file manager that was constructed last; a destructor clears it only if no
 * later manager has taken its place.
 */
#include "platform/behaviour/file_manager.h"

#include <filesystem>

namespace tressil {

namespace {
FileManager* current = nullptr;
}

const HierarchyInfo File::hierarchyInfo { "tressil::File", nullptr };

FileManager::FileManager() { current = this; }

FileManager::~FileManager()
{
    if (current == this)
        current = nullptr;
}

std::string FileManager::GetCurrentWorkingDirectory() { return std::filesystem::current_path(); }

FileManager* FileManager::installed() { return current; }

}
