/*
 * Merges the four method tables into one on first use; of a repeated name, the earlier table's
 * entry stays.
 */
#include "app/backend/guild/rules/methods.h"

namespace backend::guilds {

const Methods& allMethods()
{
    static const Methods all = [] {
        Methods methods = accountMethods();
        methods.merge(membershipMethods());
        methods.merge(giftMethods());
        methods.merge(eventMethods());
        return methods;
    }();
    return all;
}

}
