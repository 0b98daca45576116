// Collects what the nodes want drawn, and draws it: by global z-order, neighbours of one texture and state in one call.
//
// Commands belong to their makers, who initialise them anew every frame. Vertices are read when the renderer runs, not
// when the command is added.
#pragma once

#include "platform/engine/draw/vertex.h"
#include "platform/engine/object/matrix.h"

#include <functional>
#include <memory>

namespace vestra {

class ProgramState;
class Texture2D;

class RenderCommand {
public:
    enum class Type { Custom, Group, Quads, Triangles };

    Type getType() const { return type; }
    float getGlobalOrder() const { return globalOrder; }

protected:
    explicit RenderCommand(Type type) : type(type) { }
    ~RenderCommand() = default;
    float globalOrder = 0;

private:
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

    bool isRendering() const { return rendering; }
    void setSkipVisibility(bool skip) { skipVisibility = skip; } // every node then counts as visible
    bool checkVisibility(const Mat4& transform, const Size& size) const;

    void addDrawnBatches(int count) { drawnBatches += count; }
    void addDrawnVertices(int count) { drawnVertices += count; }
    int getDrawnBatches() const { return drawnBatches; }
    int getDrawnVertices() const { return drawnVertices; }
    void resetCounters() { drawnBatches = drawnVertices = 0; }

private:
    struct Queues;
    std::unique_ptr<Queues> queues;
    bool rendering = false;
    bool skipVisibility = false;
    int drawnBatches = 0;
    int drawnVertices = 0;
};

}
