// All baked files and their animations. A file is read once; an animation when somebody first asks for it.
//
// A file's key is its name without folder and ".rb". Engine thread only, but for the reading of asynchronous loads.
#pragma once

#include "platform/base/errand.h"
#include "platform/engine/object/data.h"
#include "src/spine_bake/kiv_bake_spine_io.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

class KivSpineBakeManage {
public:
    using Model = std::shared_ptr<KivAnimationBakeModel>;

    static KivSpineBakeManage* getInstance();
    static void destoryInstance();

    // The folder ends in "/"; without one the search paths are asked. The bridge reads parts of packaged files in Java.
    void loadAnimationFile(const std::string& key, const std::string& folder = {}, bool useBridge = false);
    void loadAnimationFileAsync(const std::string& key, const std::string& folder = {}, bool useBridge = false);
    Model getAnimateByName(const std::string& key, const std::string& name); // null when unknown or damaged
    void fetchAnimations(const std::string& key, std::vector<std::string>& names) const;
    void releaseAimationFile(const std::string& key); // for good; nodes that still play it keep their animation

    // --- Recording --------------------------------------------------------------------------------------------------
    void setInQuendoToolMode() { toolMode = true; }
    bool isInQuendoToolMode() const { return toolMode; } // whether a scene editor drives it
    void startBake(const std::string& key) { bakeKey = key; }
    void setCurrentAnimationBakeModel(const std::string& name, const Model& model); // the first of a name stays
    void endBakeSaveToFile(const std::string& folder); // every known file, as folder/key.rb

private:
    struct Place {
        int64_t offset = 0, size = 0;
    };
    using Index = std::unordered_map<std::string, Place>;
    struct Content { // of a file that was read
        std::string path;
        bool throughBridge = false;
        Index index;
        vestra::Data bytes; // empty when parts are read on demand
    };
    struct Request {
        std::string key, path;
        bool useBridge;
        os::Errand errand;
    };

    ~KivSpineBakeManage() { _release(); }
    static std::string pathOf(const std::string& key, const std::string& folder);
    static Content _parseProtoData(const std::string& path, bool useBridge);
    static Index parseIndex(const uint8_t* bytes, size_t length, int64_t indexOffset); // only what lies before it
    void _readAnimationFileInThread();

    bool toolMode = false;
    void _release();

    std::unordered_map<std::string, spine::KivBakeSpineIO::Animations> models; // by key
    std::unordered_map<std::string, Content> contents;
    std::string bakeKey;

    std::thread loader;
    std::mutex mutex; // guards the next two
    std::deque<Request> requests;
    bool stopping = false;
    std::condition_variable wake;
};
