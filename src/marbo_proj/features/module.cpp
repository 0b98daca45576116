/*
 * Joins the modules' sheet lists in visiting order; a sheet named by two modules appears twice.
 */
#include "src/marbo_proj/features/module.h"

namespace z5 {

std::vector<std::string> preloadResOf(ModuleOrder modules)
{
    std::vector<std::string> all;
    for (z5Module* module : modules) {
        const std::vector<std::string> sheets = module->getPreloadRes();
        all.insert(all.end(), sheets.begin(), sheets.end());
    }
    return all;
}

}
