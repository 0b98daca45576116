// Collects what the nodes want drawn, and draws it: by global z-order, neighbours of one texture and state in one call.
//
// Commands belong to their makers, who initialise them anew every frame. Vertices are read when the renderer runs, not
// when the command is added.
#pragma once

#include "platform/engine/object/matrix.h"
#include "platform/engine/render/vertex.h"

#include <array>
#include <functional>
#include <memory>
#include <vector>

namespace vestra {

class ProgramState;
class Renderer;
class Texture2D;

class RenderCommand {
public:
    enum class Type : uint8_t { Custom, Group, Quads, Triangles, WorldQuad };

    Type getType() const { return type; }
    float getGlobalOrder() const { return globalOrder; }
    bool isQueued() const { return timesQueued > 0; }

protected:
    explicit RenderCommand(Type type) : type(type) { }
    RenderCommand(const RenderCommand& other) : globalOrder(other.globalOrder), type(other.type) { } // the copy is not queued
    RenderCommand& operator=(const RenderCommand& other)
    {
        globalOrder = other.globalOrder;
        return *this;
    }
    ~RenderCommand()
    {
        if (timesQueued > 0)
            leaveQueue();
    }
    float globalOrder = 0;

private:
    friend class Renderer;
    friend class GroupCommand;
    void leaveQueue(); // Removes the command when its owner is destroyed before the renderer runs.

    Renderer* renderer = nullptr;
    int timesQueued = 0;
    Type type;
};

// Runs a function that may call OpenGL as it likes.
class CustomCommand : public RenderCommand {
public:
    CustomCommand() : RenderCommand(Type::Custom) { }
    void init(float globalZ) { globalOrder = globalZ; }
    void init(float globalZ, const Mat4&, uint32_t) { init(globalZ); }
    std::function<void()> func;
};

// Stands for the queue of commands added between pushGroup() and popGroup().
class GroupCommand : public RenderCommand {
public:
    GroupCommand();
    ~GroupCommand();
    GroupCommand(const GroupCommand&) = delete;
    void init(float globalZ) { globalOrder = globalZ; }
    int getGroupId() const { return groupId; }

private:
    friend class Renderer;
    int groupId;
};

class TrianglesCommand : public RenderCommand {
public:
    TrianglesCommand() : RenderCommand(Type::Triangles) { }
    void init(float globalZ, Texture2D* texture, ProgramState* state, BlendFunc blend, const Triangles& triangles,
        const Mat4& transform, uint32_t flags);

    Texture2D* texture = nullptr; // null: the program does without one
    ProgramState* state = nullptr;
    BlendFunc blend;
    Triangles triangles;
    Mat4 transform;
};

class QuadCommand : public RenderCommand {
public:
    QuadCommand() : RenderCommand(Type::Quads) { }
    void init(float globalZ, Texture2D* texture, ProgramState* state, BlendFunc blend, const Quad* quads, size_t count,
        const Mat4& transform, uint32_t flags);

    Texture2D* texture = nullptr;
    ProgramState* state = nullptr;
    BlendFunc blend;
    const Quad* quads = nullptr;
    size_t count = 0;
    Mat4 transform;
};

// One quad whose corners are in world space already. This is the cheapest command for large numbers of sprites.
class WorldQuadCommand : public RenderCommand {
public:
    WorldQuadCommand() : RenderCommand(Type::WorldQuad) { }
    void init(float globalZ, Texture2D* newTexture, ProgramState* newState, const BlendFunc& newBlend)
    {
        globalOrder = globalZ;
        texture = newTexture;
        state = newState;
        blend = newBlend;
    }

    Texture2D* texture = nullptr;
    ProgramState* state = nullptr;
    BlendFunc blend;
    std::array<DrawnVertex, 4> corners; // top left, bottom left, top right, bottom right
};

class Renderer {
public:
    Renderer();
    ~Renderer();

    void addCommand(RenderCommand* command);
    void pushGroup(int groupId);
    void popGroup();

    // Runs and removes all that is queued, also in the middle of a visit; a group still open goes on afterwards.
    // Touches neither stencil nor scissor nor frame buffer.
    void render();
    void clear(); // drops what is queued
    void dropCommandsOf(const Texture2D* texture); // Called when a texture is destroyed while its commands are queued.

    bool isRendering() const { return rendering; }
    void setSkipVisibility(bool skip) { skipVisibility = skip; } // every node then counts as visible
    bool checkVisibility(const Mat4& transform, const Size& size) const;
    bool isInView(float left, float bottom, float right, float top) const // in world points
    {
        return skipVisibility || (right >= 0 && top >= 0 && left <= viewSize.width && bottom <= viewSize.height);
    }

    void startFrame(); // The director calls it before each visit, to reset sizes, projection and counters.

    // Points of world space that are seen. An open render texture puts its own in place: the size while commands are
    // queued, the projection while they run.
    void setViewSize(const Size& size) { viewSize = size; }
    const Size& getViewSize() const { return viewSize; }
    void setProjection(const Mat4& matrix) { projection = matrix; }
    const Mat4& getProjection() const { return projection; }

    void addDrawnBatches(int count) { drawnBatches += count; }
    void addDrawnVertices(int count) { drawnVertices += count; }
    int getDrawnBatches() const { return drawnBatches; }
    int getDrawnVertices() const { return drawnVertices; }

private:
    friend class RenderCommand;
    friend class GroupCommand;
    struct Queue {
        std::vector<RenderCommand*> commands;
        bool sorted = true;
    };
    struct Batch;

    Queue& queueOf(int groupId);
    void run(int groupId);
    void draw(RenderCommand* command);
    void forget(const RenderCommand* command);
    static void drop(Queue& queue);

    std::vector<std::unique_ptr<Queue>> queues; // by group id; 0 is the scene's own
    std::vector<int> openGroups { 0 };
    std::vector<std::unique_ptr<Queue>> running; // The queues being run, from the outermost in.
    std::vector<std::unique_ptr<Queue>> spare; // Emptied queues, kept to reuse their memory.
    std::unique_ptr<Batch> batch;

    Size viewSize { 1e9f, 1e9f }; // everything, until the first frame
    Mat4 projection;
    bool rendering = false;
    bool skipVisibility = false;
    int drawnBatches = 0;
    int drawnVertices = 0;
};

}
