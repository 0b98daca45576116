// Plays baked skeletal animations: for every frame it draws the triangles that were recorded.
#pragma once

#include "platform/engine/scene/node.h"
#include "src/spine_bake/mix_animation_bake_model.h"

#include <unordered_map>

// A moment of an animation, as scene files give it.
struct KivBakeNodeFrame {
    std::string name;
    float time = 0; // seconds
    bool loop = false;
};

enum RBN_STATE { RBN_FINISHED = 1, RBN_STOPPED = 2, RBN_PAUSED = 3, RBN_RESUMED = 4, RBN_MIXED = 5 };

class KivBakeNode : public vestra::Node {
public:
    using Listener = std::function<void(const std::string& animation, RBN_STATE state)>;
    using EventCallback = std::function<void(std::string event)>;

    static KivBakeNode* create(); // draws nothing before it plays
    static KivBakeNode* create(const std::string& key); // of a file that is loaded
    KivBakeNode();
    ~KivBakeNode() override;

    void setBakeDataFile(const std::string& path);
    const std::string& getBakeDataFile() const { return dataFile; }
    std::vector<std::string> getAnimations() const;
    float getAnimDuration(const std::string& name) const; // seconds, at its present speed

    // --- Playing ----------------------------------------------------------------------------------------------------
    // Speed 1 is fifteen frames a second. The speed applies to every node that plays the animation.
    bool playAnimation(const std::string& name, bool loop, float speed = 1);
    void setBakeFrame(const KivBakeNodeFrame& frame); // shows that moment
    const KivBakeNodeFrame& getBakeFrame() const { return bakeFrame; }
    bool switchAnimation(const std::string& name, bool loop);
    bool playMixAnimation(const std::string& name, bool loop, float mixTime, const vestra::Vec2& offset = {});
    bool stopCurrentAnimation();
    bool pauseCurrentAnimation();
    bool resumeCurrentAnimation();
    bool IscurrentAnimationFinished() const { return finished; }
    bool currentAnimationIsPaused() const { return paused; }
    void updateLoop(bool on) { loop = on; }
    void updateRealCurrentBakeFrame(float time);
    float getRealCurrentBakeFrame() const { return clock; } // in frames, from 1

    // The node schedules its own update while it plays, unless the caller has scheduled it already.
    void scheduleUpdate(int priority = 0);
    void startAutoDraw();
    void stopAutoDraw();
    void _startSelfDraw() { selfDraw = true; }
    void _stopSelfDraw() { selfDraw = false; }

    void setRBNListener(Listener newListener) { listener = std::move(newListener); }
    void setEventCallBack(EventCallback callback) { onEvent = std::move(callback); }
    void handleEvent(const EventCallback& callback);
    bool animationIsInscreen();

    // --- Look -------------------------------------------------------------------------------------------------------
    void setBakeColor(const std::string& slotName, const vestra::Color4F& color);
    vestra::Color4F getBakeColor(const std::string& slotName) const; // all 0 without one
    void changeSlotTex(const std::string& slotName, const KivSkinInfo& skin); // without any name: hides the slot
    void setTexture(vestra::Texture2D* newTexture);
    void addBigTexMap(const std::string& name, vestra::Texture2D* texture);
    void removeBigTexMap(const std::string& name);
    void setFlipX(bool on) { flipX = on; }
    bool isFlipX() const { return flipX; }
    const vestra::Vec2& getSpeechPos() const { return speechPosition; }

    // --- Other nodes --------------------------------------------------------------------------------------------------
    // Drawn right before a slot and advanced with this node.
    void addAttachNodeBeforeSlot(const std::string& slotName, KivBakeNode* node);
    void removeAttachNode(const std::string& slotName);
    void removeAllAttachNode();

    // Follows an attachment point of another node.
    void addFatherNodeBindMove(const std::string& boneName, KivBakeNode* father);
    void removeFatherNode();
    void setDisPos(const vestra::Vec2& value) { displacement = value; }
    void setBakeScale(const vestra::Vec2& value) { bakeScale = value; }
    vestra::Vec2 getFatherBoneOffset(const std::string& name) const;
    vestra::Vec2 getFatherBoneOffsetByIndex(int index) const;
    int getFatherBoneOffsetIndex(const std::string& name) const;

    void draw(vestra::Renderer* renderer, const vestra::Mat4& transform, uint32_t flags) override;
    void update(float dt) override;
    void drawSelfFunc(vestra::Renderer* renderer, const vestra::Mat4& transform, uint32_t flags);
    void updateSelfFunc(float dt, bool seek);

    // Moves the vertices of `from` towards those of `to` by the part of a frame that has passed, and by the offset.
    void mergeTwoVert(vestra::Vertex* from, const vestra::Vertex* to, int count, vestra::Vec2 offset) const;
    void setBakeSpineID(std::string id) { spineID = std::move(id); } // a name for the owner's own use
    const std::string& getBakeSpineID() const { return spineID; }

    static inline bool updateCalUV = false; // works out texture coordinates anew at every draw

private:
    struct ShownFrame {
        int number;
        float fraction; // The progress from the previous frame to this one, from 0 to 1.
    };

    void setModel(std::shared_ptr<KivAnimationBakeModel> newModel);
    void resetPlayInfo();
    void finishPass(bool seek);
    void tell(RBN_STATE state);
    ShownFrame shownFrame() const;
    template <typename PointAt> vestra::Vec2 pointNow(PointAt pointAt) const;
    vestra::Vec2 fatherOffset();
    void drawBake(vestra::Renderer* renderer, const vestra::Mat4& transform, uint32_t flags);
    void drawMixBake(vestra::Renderer* renderer, const vestra::Mat4& transform, uint32_t flags);
    vestra::Color4B shadeOf(const std::string& slotName, vestra::Color4B color) const;

    std::string fileKey, dataFile;
    KivBakeNodeFrame bakeFrame;
    std::shared_ptr<KivAnimationBakeModel> model;

    int total = -1, frameNumber = -1;
    std::string spineID;
    float clock = -1, fraction = 0; // in frames
    int orderCursor = 0;
    std::map<int, BKAE_FRAME_PLAY> records; // by the slot's index
    std::vector<std::vector<vestra::Vertex>> buffers; // one a slot
    bool loop = false, finished = true, paused = false, refreshNeeded = true;

    bool selfDraw = false;
    bool updatedFromOutside = false, updatedByItself = false;
    Listener listener;
    EventCallback onEvent;

    vestra::RefPtr<vestra::Texture2D> texture;
    std::unordered_map<std::string, vestra::RefPtr<vestra::Texture2D>> namedTextures;
    std::unordered_map<std::string, KivSkinInfo> skins; // by slot, as the tints
    std::unordered_map<std::string, vestra::Color4F> tints;
    bool flipX = false;
    vestra::Vec2 speechPosition;

    std::map<std::string, vestra::Weak<KivBakeNode>> attachedNodes; // by slot
    vestra::Weak<KivBakeNode> father;
    std::string fatherBone;
    int fatherBoneIndex = -1;
    vestra::Vec2 displacement, bakeScale { 1, 1 };
};
