/*
 * Holds the process-wide registry of agent class metadata, type creators and the behavior loader.
 * Property and method names are kept only as stringId hashes, so storing and lookup must both go
 * through that function, while types are kept by their full name. createAgent first lets the
 * loader fill the registry and only then looks for the creator.
 */
#include "platform/behaviour/metadata.h"

#include "platform/behaviour/runtime.h"

namespace tressil {

namespace {

// Never destroyed: agents may live to the end of the process.
struct Registry {
    uint32_t totalSignature = 0;
    std::unordered_map<uint32_t, AgentMeta> classes;
    std::unordered_map<std::string, Creator> types;
    BehaviorLoader* loader = nullptr;
    bool loaded = false;
};

Registry& registry()
{
    // Made on first use, so a loader or type registered during static initialization finds it
    // ready.
    static auto* instance = new Registry;
    return *instance;
}

constexpr std::array<uint32_t, 256> crcTable = [] {
    std::array<uint32_t, 256> table {};
    for (uint32_t byte = 0; byte < 256; byte++) {
        uint32_t rest = byte;
        // One round for each bit: byte 128 shifts down to 1 in seven rounds, and the eighth gives
        // 0xEDB88320 itself.
        for (int bit = 0; bit < 8; bit++)
            rest = rest & 1 ? rest >> 1 ^ 0xEDB88320 : rest >> 1;
        table[byte] = rest;
    }
    return table;
}();

template <typename T> const T* find(const std::unordered_map<uint32_t, T>& table, uint32_t id)
{
    auto found = table.find(id);
    return found == table.end() ? nullptr : &found->second;
}

Agent* createNothing() { return nullptr; }

void vectorAdd() { }
void vectorClear() { }
bool vectorContains() { return false; }
int vectorLength() { return 0; }
void vectorRemove() { }

}

uint32_t stringId(std::string_view text)
{
    uint32_t id = 0xFFFFFFFF;
    auto add = [&](uint8_t byte) { id = id >> 8 ^ crcTable[(id ^ byte) & 0xFF]; };
    for (char byte : text)
        add(static_cast<uint8_t>(byte));
    add(static_cast<uint8_t>(text.size()));
    return id;
}

const Property* AgentMeta::findProperty(std::string_view name) const { return find(properties, stringId(name)); }

const Method* AgentMeta::findMethod(std::string_view name) const { return find(methods, stringId(name)); }

void setTotalMetaSignature(uint32_t signature) { registry().totalSignature = signature; }

uint32_t totalMetaSignature() { return registry().totalSignature; }

AgentMeta& storeMeta(uint32_t classId, AgentMeta meta)
{
    // References into an unordered_map survive later insertions, so a caller can go on filling the
    // returned metadata.
    return registry().classes.insert_or_assign(classId, std::move(meta)).first->second;
}

const AgentMeta* findMeta(uint32_t classId) { return find(registry().classes, classId); }

void addVectorOperations(AgentMeta& meta)
{
    meta.addMethod<&vectorAdd>("VectorAdd");
    meta.addMethod<&vectorClear>("VectorClear");
    meta.addMethod<&vectorContains>("VectorContains");
    meta.addMethod<&vectorLength>("VectorLength");
    meta.addMethod<&vectorRemove>("VectorRemove");
}

void registerType(const std::string& className, Creator creator)
{
    registry().types.emplace(className, creator);
    // The vector entry counts as registered but creates null. removeType takes one exact name, so
    // this entry has to be removed by its own call.
    registry().types.emplace("vector<" + className + ">", createNothing);
}

void removeType(const std::string& name) { registry().types.erase(name); }

bool isTypeRegistered(const std::string& name) { return registry().types.count(name); }

BehaviorLoader::BehaviorLoader() { registry().loader = this; }

BehaviorLoader::~BehaviorLoader()
{
    if (registry().loader == this)
        registry().loader = nullptr;
}

void loadBehavior()
{
    if (registry().loaded || !registry().loader)
        return;
    // Set before load() runs, so that an agent created while loading does not start it again.
    registry().loaded = true;
    registry().loader->load();
}

void unloadBehavior()
{
    if (registry().loaded && registry().loader)
        registry().loader->unLoad();
    // Cleared even when the loader is gone, so that the next one installed is asked.
    registry().loaded = false;
}

Agent* createAgent(const std::string& className)
{
    loadBehavior();
    auto type = registry().types.find(className);
    return type == registry().types.end() ? nullptr : type->second();
}

}
