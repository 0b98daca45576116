/*
 * Carries the names of changed files through one signal shared by the whole process;
 * whenFileUpdated() filters it for a single name.
 */
#include "src/tarvik_sdk/hot_update/updated_files.h"

#include <algorithm>

namespace HotUpdate {

vestra::Signal<const std::vector<std::string>&>& updatedFiles()
{
    static vestra::Signal<const std::vector<std::string>&> signal;
    return signal;
}

vestra::Connection whenFileUpdated(const std::string& name, std::function<void()> reload)
{
    return updatedFiles().connect([name, reload = std::move(reload)](const std::vector<std::string>& names) {
        // A name that is listed twice still reloads once.
        if (std::ranges::count(names, name) > 0)
            reload();
    });
}

}
