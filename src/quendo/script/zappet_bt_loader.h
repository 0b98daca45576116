// The instruction set of the scene scripts, as tree files name it.
#pragma once

namespace tressil {

struct zappetBtLoader {
    static void addMetaToKivLader(); // once, before the first script; the other three are called by the loader
    static void createMeta();
    static void registerMeta();
    static void unRegisterMeta();
};

}
