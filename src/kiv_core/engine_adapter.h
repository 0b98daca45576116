// The two places where the core would be fitted to another engine's Java calls and file access. With this engine both have
// nothing to adapt, so callers use the engine directly.
#pragma once

namespace kivcore::engineadapter {

template <typename Adapter> struct EngineAdapter {
    virtual ~EngineAdapter() = default;
    static Adapter& get()
    {
        static Adapter adapter;
        return adapter;
    }
};

struct JniAdapter : EngineAdapter<JniAdapter> { };
struct FileAdapter : EngineAdapter<FileAdapter> { };

}
