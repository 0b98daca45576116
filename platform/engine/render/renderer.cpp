/*
 * Collects drawing commands in queues, sorts them by global order and turns them into as few
 * OpenGL calls as it can. addCommand() appends to the queue of the innermost open group; render()
 * then runs queue 0 and descends into a group's queue where its command stands. Quads and
 * triangles are transformed into one shared vertex buffer, which is drawn when it is full, before
 * a custom command, and at the end of render(). Queues hold plain pointers, so a command that goes
 * away must be taken out of them, and the data it points to must last until it has run.
 */
#include "platform/engine/render/renderer.h"

#include "platform/engine/render/draw_order.h"
#include "platform/engine/render/gl.h"
#include "platform/engine/render/program.h"
#include "platform/engine/scene/director.h"
#include "platform/engine/texture/texture.h"

#include <GLES2/gl2.h>
#include <algorithm>
#include <cstddef>
#include <cstring>

namespace vestra {

// --- Commands ---------------------------------------------------------------------------------------------------------

namespace {

// Ids index the renderer's queues. They start at 1 because queue 0 is where render() begins.
struct GroupIds {
    std::vector<int> free;
    int next = 1;
};

GroupIds& groupIds()
{
    static auto* ids = new GroupIds; // groups live in static objects too
    return *ids;
}

}

void RenderCommand::leaveQueue() { renderer->forget(this); }

GroupCommand::GroupCommand() : RenderCommand(Type::Group)
{
    GroupIds& ids = groupIds();
    if (ids.free.empty()) {
        groupId = ids.next++;
        return;
    }
    // Using old ids again keeps the list of queues from growing with every group ever made.
    groupId = ids.free.back();
    ids.free.pop_back();
}

GroupCommand::~GroupCommand()
{
    // What is still waiting in this group's queue must go before the id is free, or the next group
    // with the same id would draw it.
    if (timesQueued > 0)
        Renderer::drop(renderer->queueOf(groupId));
    groupIds().free.push_back(groupId);
}

void TrianglesCommand::init(float globalZ, Texture2D* newTexture, ProgramState* newState, BlendFunc newBlend,
    const Triangles& newTriangles, const Mat4& newTransform, uint32_t)
{
    globalOrder = globalZ;
    texture = newTexture;
    state = newState;
    blend = newBlend;
    triangles = newTriangles;
    transform = newTransform;
}

// Only the pointer to the quads is stored. They are read when the command runs, so changes made
// until then show, and the array must live that long.
void QuadCommand::init(float globalZ, Texture2D* newTexture, ProgramState* newState, BlendFunc newBlend, const Quad* newQuads,
    size_t newCount, const Mat4& newTransform, uint32_t)
{
    globalOrder = globalZ;
    texture = newTexture;
    state = newState;
    blend = newBlend;
    quads = newQuads;
    count = newCount;
    transform = newTransform;
}

// --- Batches ----------------------------------------------------------------------------------------------------------

// Vertices of many commands in one buffer, and which part of it is drawn how.
struct Renderer::Batch {
    static constexpr size_t mostVertices = 65536; // what 16-bit indices reach
    // The first commands of a run that draws alike are parts of their own, and may join earlier calls one by one.
    static constexpr size_t commandsKeptApart = 8;

    // A range of indices with its drawing state. Its vertices run from firstVertex to where the
    // next part begins, which holds only while parts are in the order they were added.
    struct Part {
        Texture2D* texture;
        ProgramState* state;
        BlendFunc blend;
        size_t firstIndex, indexCount;
        size_t firstVertex;

        // States are compared by address, so two states of one program do not join even with equal
        // values.
        bool drawsLike(const Part& other) const
        {
            return texture == other.texture && state == other.state && blend == other.blend;
        }
    };

    Renderer& renderer;
    std::unique_ptr<DrawnVertex[]> vertices { new DrawnVertex[mostVertices] };
    size_t vertexCount = 0;
    // The size of the vector is the room available, and indexCount tells how much is filled. The
    // room is kept between flushes.
    std::vector<uint16_t> indices, gatheredIndices;
    size_t indexCount = 0;
    std::vector<Part> parts;
    size_t runCount = 0, commandsInRun = 0;
    // Stands in for commands without a state; render() sets it before anything is added. It is
    // null when the built-in program could not be made.
    ProgramState* textured = nullptr;
    GLuint vertexBuffer = 0, indexBuffer = 0;

    explicit Batch(Renderer& renderer) : renderer(renderer) { }

    // Room for a command's vertices and indices, drawn like the ones before when everything is equal.
    void begin(Texture2D* texture, ProgramState* state, const BlendFunc& blend, size_t moreVertices, size_t moreIndices)
    {
        // This may reset vertexCount and indexCount to 0, so callers must read them after begin().
        // They must also ask for no more than mostVertices at once.
        if (vertexCount + moreVertices > mostVertices)
            flush();
        if (indexCount + moreIndices > indices.size())
            indices.resize(std::max(indices.size() * 2, indexCount + moreIndices));
        // Done before the comparison, so that commands without a state join those that name the
        // shared one.
        if (!state)
            state = textured;
        const Part next { texture, state, blend, indexCount, 0, vertexCount };
        if (parts.empty() || !parts.back().drawsLike(next)) {
            ++runCount;
            commandsInRun = 0;
        }
        // Ten commands alike make eight parts: the first seven hold one command each, and the
        // eighth takes the last three.
        if (commandsInRun++ < commandsKeptApart)
            parts.push_back(next);
        parts.back().indexCount += moreIndices;
    }

    // Corners come as top left, bottom left, top right, bottom right, and give the triangles 0 1 2
    // and 3 2 1. Must be called before the corners are added, since it counts from vertexCount.
    void addQuadIndices()
    {
        const auto first = static_cast<uint16_t>(vertexCount);
        uint16_t* out = &indices[indexCount];
        out[0] = first;
        out[1] = first + 1;
        out[2] = first + 2;
        out[3] = first + 3;
        out[4] = first + 2;
        out[5] = first + 1;
        indexCount += 6;
    }

    // Transforms on the processor, column by column with the translation in m[12] to m[14].
    // Everything in the buffer is thus in world space, and commands with different transforms can
    // share one call.
    void addVertex(const Vertex& vertex, const Mat4& transform)
    {
        const auto& m = transform.m;
        DrawnVertex& out = vertices[vertexCount++];
        out.x = m[0] * vertex.x + m[4] * vertex.y + m[8] * vertex.z + m[12];
        out.y = m[1] * vertex.x + m[5] * vertex.y + m[9] * vertex.z + m[13];
        out.z = m[2] * vertex.x + m[6] * vertex.y + m[10] * vertex.z + m[14];
        out.color = vertex.color;
        out.texCoord = vertex.texCoord;
    }

    void add(const WorldQuadCommand& command)
    {
        begin(command.texture, command.state, command.blend, 4, 6);
        addQuadIndices();
        // The corners are already transformed and laid out as the buffer needs them.
        std::memcpy(&vertices[vertexCount], command.corners.data(), sizeof command.corners);
        vertexCount += 4;
    }

    void add(const QuadCommand& command)
    {
        for (size_t done = 0; done < command.count;) {
            // Without this a full buffer would leave room for no quads, and the loop would never
            // end.
            if (vertexCount + 4 > mostVertices)
                flush();
            // A long list is split over several flushes: 20000 quads in an empty buffer go as
            // 16384 and then 3616.
            const size_t fitting = std::min((mostVertices - vertexCount) / 4, command.count - done);
            begin(command.texture, command.state, command.blend, fitting * 4, fitting * 6);
            for (const size_t end = done + fitting; done < end; ++done) {
                const Quad& quad = command.quads[done];
                addQuadIndices();
                for (const Vertex* corner : { &quad.tl, &quad.bl, &quad.tr, &quad.br })
                    addVertex(*corner, command.transform);
            }
        }
    }

    void add(const TrianglesCommand& command)
    {
        const Triangles& triangles = command.triangles;
        if (triangles.vertCount > mostVertices || triangles.indexCount == 0)
            return; // more than indices can name
        begin(command.texture, command.state, command.blend, triangles.vertCount, triangles.indexCount);
        // The command's indices count from its own first vertex, so they are shifted: with 100
        // vertices before it, index 2 becomes 102.
        const size_t first = vertexCount;
        for (uint32_t i = 0; i < triangles.indexCount; ++i)
            indices[indexCount++] = static_cast<uint16_t>(first + triangles.indices[i]);
        for (uint32_t i = 0; i < triangles.vertCount; ++i)
            addVertex(triangles.verts[i], command.transform);
    }

    void flush()
    {
        // With a single run all parts draw alike, so they become one call without comparing where
        // they lie.
        if (runCount > 1) {
            gatherParts();
        } else if (runCount == 1) {
            parts.resize(1);
            parts.front().indexCount = indexCount;
        }
        if (!parts.empty() && vertexCount > 0)
            drawParts();
        parts.clear();
        vertexCount = indexCount = runCount = 0;
    }

    // Joins parts that draw alike, wherever the picture stays the same.
    void gatherParts()
    {
        // Only the order of the indices changes; the vertices stay where they are. If parts 0 and
        // 2 share a call and part 1 follows, with 6 indices each, the first call covers 12 indices
        // from 0 and the second 6 from 12.
        std::vector<DrawExtent> extents;
        for (size_t i = 0; i < parts.size(); ++i)
            extents.push_back(extentOf(i));

        std::vector<Part> joined;
        // Takes the full size, not just the filled part, because after the swap begin() relies on
        // it as the room available.
        gatheredIndices.resize(indices.size());
        size_t gathered = 0;
        for (const std::vector<size_t>& call : gatherIntoCalls(extents)) {
            Part& whole = joined.emplace_back(parts[call.front()]);
            whole.firstIndex = gathered;
            for (size_t i : call) {
                std::copy_n(indices.data() + parts[i].firstIndex, parts[i].indexCount, gatheredIndices.data() + gathered);
                gathered += parts[i].indexCount;
            }
            whole.indexCount = gathered - whole.firstIndex;
        }
        parts.swap(joined);
        indices.swap(gatheredIndices);
    }

    // Where another program puts its vertices, or where those off the plane appear, is not known.
    DrawExtent extentOf(size_t index) const
    {
        const Part& part = parts[index];
        // The kind is the position of the first part that draws the same way, so equal kinds mean
        // that two parts could share a call.
        const auto firstAlike = std::ranges::find_if(parts, [&](const Part& other) { return other.drawsLike(part); });
        const DrawExtent anywhere { .kind = static_cast<size_t>(firstAlike - parts.begin()) };
        if (part.state != textured)
            return anywhere;

        // Starts inside out, so the first vertex sets all four edges.
        DrawExtent extent { anywhere.kind, DrawExtent::far, DrawExtent::far, -DrawExtent::far, -DrawExtent::far };
        const size_t end = index + 1 < parts.size() ? parts[index + 1].firstVertex : vertexCount;
        for (size_t i = part.firstVertex; i < end; ++i) {
            const DrawnVertex& vertex = vertices[i];
            if (vertex.z != 0)
                return anywhere;
            extent.left = std::min(extent.left, vertex.x);
            extent.right = std::max(extent.right, vertex.x);
            extent.bottom = std::min(extent.bottom, vertex.y);
            extent.top = std::max(extent.top, vertex.y);
        }
        return extent;
    }

    void drawParts()
    {
        // Made at the first draw, when there is sure to be something for OpenGL to do, and used
        // again for every later one.
        if (!vertexBuffer) {
            glGenBuffers(1, &vertexBuffer);
            glGenBuffers(1, &indexBuffer);
        }
        gl::enableAttributes(7);
        glBindBuffer(GL_ARRAY_BUFFER, vertexBuffer);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertexCount * sizeof(DrawnVertex)), vertices.get(), GL_STREAM_DRAW);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexBuffer);
        glBufferData(
            GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(indexCount * sizeof(uint16_t)), indices.data(), GL_STREAM_DRAW);
        // While a buffer is bound, OpenGL takes these pointers as byte offsets into it.
        auto offset = [](size_t bytes) { return reinterpret_cast<const void*>(bytes); };
        constexpr GLsizei stride = sizeof(DrawnVertex);
        glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, stride, offset(offsetof(DrawnVertex, x)));
        // The colour bytes are normalised, so 255 reaches the shader as 1.0.
        glVertexAttribPointer(1, 4, GL_UNSIGNED_BYTE, GL_TRUE, stride, offset(offsetof(DrawnVertex, color)));
        glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, stride, offset(offsetof(DrawnVertex, texCoord)));

        for (const Part& part : parts) {
            if (!part.state)
                continue; // its shader did not compile
            // The vertices are in world space already, so the model view is the identity.
            part.state->apply();
            gl::bindTexture(part.texture ? part.texture->getName() : 0);
            gl::blendFunc(part.blend);
            glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(part.indexCount), GL_UNSIGNED_SHORT,
                offset(part.firstIndex * sizeof(uint16_t)));
            renderer.addDrawnBatches(1);
        }
        renderer.addDrawnVertices(static_cast<int>(vertexCount));
        // With a buffer still bound, custom code that passes plain arrays would have its pointers
        // read as offsets.
        glBindBuffer(GL_ARRAY_BUFFER, 0);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    }
};

// --- Renderer ---------------------------------------------------------------------------------------------------------

Renderer::Renderer() : batch(std::make_unique<Batch>(*this)) { }

// Commands may outlive the renderer, so their queue counts are brought down first.
Renderer::~Renderer() { clear(); }

// Makes missing queues up to the id. Each queue is allocated by itself, so the reference stays
// good when the list grows.
Renderer::Queue& Renderer::queueOf(int groupId)
{
    while (queues.size() <= static_cast<size_t>(groupId))
        queues.push_back(std::make_unique<Queue>());
    return *queues[groupId];
}

void Renderer::addCommand(RenderCommand* command)
{
    Queue& queue = queueOf(openGroups.back());
    command->renderer = this;
    ++command->timesQueued;
    if (!queue.commands.empty()) {
        const RenderCommand* last = queue.commands.back();
        // Stays true while orders do not fall, which spares run() the sorting. After an entry that
        // was taken out the order is unknown, so the queue counts as unsorted.
        queue.sorted &= last && command->globalOrder >= last->globalOrder;
    }
    queue.commands.push_back(command);
}

// Until the matching popGroup(), addCommand() puts commands into this group's queue.
void Renderer::pushGroup(int groupId) { openGroups.push_back(groupId); }

void Renderer::popGroup()
{
    // The last entry stays, because addCommand() always needs an open group.
    if (openGroups.size() > 1)
        openGroups.pop_back();
}

void Renderer::render()
{
    // A custom command may call render() again. Only the outermost call may clear the flag and
    // drop leftovers.
    const bool outermost = !rendering;
    rendering = true;
    if (projection == Mat4())
        startFrame();
    // Other code may have used OpenGL since the last call, so remembered state is not relied on.
    gl::forgetState();
    batch->textured = ProgramState::shared(Program::textured);
    run(0);
    batch->flush();
    rendering = !outermost;

    // Groups that nobody drew: a node's own command was never queued, or was destroyed.
    if (outermost && openGroups.size() == 1) {
        // Skipped while a group is open, since its commands still wait for their turn.
        for (const auto& queue : queues)
            drop(*queue);
    }
}

// The queue is swapped for an empty one before it runs, so commands added meanwhile are kept apart
// from those being drawn. Calls itself through draw() for groups within groups.
void Renderer::run(int groupId)
{
    if (queueOf(groupId).commands.empty())
        return;
    if (spare.empty())
        spare.push_back(std::make_unique<Queue>());
    // Listed as running so that forget() and dropCommandsOf() also reach commands that are about
    // to be drawn.
    running.push_back(std::move(spare.back()));
    spare.pop_back();
    Queue& queue = *running.back();
    std::swap(queue, *queues[groupId]);

    std::vector<RenderCommand*>& commands = queue.commands;
    if (!queue.sorted) {
        // The comparison reads every entry, so the empty ones must go first. A stable sort keeps
        // commands of equal order as they were added.
        std::erase(commands, nullptr);
        std::stable_sort(commands.begin(), commands.end(),
            [](const RenderCommand* a, const RenderCommand* b) { return a->globalOrder < b->globalOrder; });
    }
    std::vector<RenderCommand*> stillOpen;
    for (size_t i = 0; i < commands.size(); ++i) {
        // Read afresh in every round, because a custom command may have emptied later entries.
        RenderCommand* command = commands[i];
        if (!command)
            continue;
        // Taken out before it is drawn, so the command can be queued again or destroyed while it
        // runs.
        --command->timesQueued;
        commands[i] = nullptr;
        if (command->type == RenderCommand::Type::Group) {
            const int inner = static_cast<GroupCommand*>(command)->groupId;
            // The group is still being filled. What it holds is drawn now, and its command goes
            // back into the queue so that the rest is drawn by a later render().
            if (std::find(openGroups.begin(), openGroups.end(), inner) != openGroups.end()) {
                ++command->timesQueued;
                queues[groupId]->commands.push_back(command); // what joins it later has its place there
            }
        }
        draw(command);
    }

    commands.clear();
    queue.sorted = true;
    spare.push_back(std::move(running.back()));
    running.pop_back();
}

void Renderer::draw(RenderCommand* command)
{
    switch (command->type) {
    case RenderCommand::Type::WorldQuad: batch->add(*static_cast<WorldQuadCommand*>(command)); break;
    case RenderCommand::Type::Quads: batch->add(*static_cast<QuadCommand*>(command)); break;
    case RenderCommand::Type::Triangles: batch->add(*static_cast<TrianglesCommand*>(command)); break;
    // A group's commands are sorted among themselves only; outside, the group's own order counts.
    case RenderCommand::Type::Group: run(static_cast<GroupCommand*>(command)->groupId); break;
    case RenderCommand::Type::Custom:
        // What was added before must be on the screen before the function draws over it.
        // Afterwards the function may have changed any OpenGL state.
        batch->flush();
        if (const auto& function = static_cast<CustomCommand*>(command)->func)
            function();
        gl::forgetState();
        break;
    }
}

// Empties a queue without drawing. The commands belong to others and are only counted down.
void Renderer::drop(Queue& queue)
{
    for (RenderCommand* command : queue.commands) {
        if (command)
            --command->timesQueued;
    }
    queue.commands.clear();
    queue.sorted = true;
}

// Entries are emptied rather than erased, because run() may be walking through the same list by
// index. A command can stand in several queues, so all are searched.
void Renderer::forget(const RenderCommand* command)
{
    for (const auto* all : { &queues, &running }) {
        for (const auto& queue : *all)
            std::replace(queue->commands.begin(), queue->commands.end(), const_cast<RenderCommand*>(command),
                static_cast<RenderCommand*>(nullptr));
    }
}

// Groups and custom commands have no texture of their own and give null.
static const Texture2D* textureOf(const RenderCommand& command)
{
    switch (command.getType()) {
    case RenderCommand::Type::WorldQuad: return static_cast<const WorldQuadCommand&>(command).texture;
    case RenderCommand::Type::Quads: return static_cast<const QuadCommand&>(command).texture;
    case RenderCommand::Type::Triangles: return static_cast<const TrianglesCommand&>(command).texture;
    default: return nullptr;
    }
}

// Compares the command's own texture, not those that its state binds to further units.
void Renderer::dropCommandsOf(const Texture2D* texture)
{
    for (const auto* all : { &queues, &running }) {
        for (const auto& queue : *all) {
            for (RenderCommand*& command : queue->commands) {
                if (!command || textureOf(*command) != texture)
                    continue;
                --command->timesQueued;
                command = nullptr;
            }
        }
    }
}

void Renderer::clear()
{
    for (const auto& queue : queues)
        drop(*queue);
}

void Renderer::startFrame()
{
    drawnBatches = drawnVertices = 0;
    viewSize = Director::getInstance()->getWindowSize();
    // One unit is one unit of the window size, with the origin in the lower left corner.
    projection = Mat4::orthographic(0, viewSize.width, 0, viewSize.height, -10000, 10000);
}

bool Renderer::checkVisibility(const Mat4& transform, const Size& size) const
{
    if (skipVisibility)
        return true;
    // The rectangle starts at the node's own origin and is carried through the transform before
    // its edges are compared with the view.
    const Rect seen = transformRect({ {}, size }, transform);
    return isInView(seen.getMinX(), seen.getMinY(), seen.getMaxX(), seen.getMaxY());
}

}
