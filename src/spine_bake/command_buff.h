// Triangles commands for all baked slots, used anew every frame.
#pragma once

#include "platform/engine/input/event.h"
#include "platform/engine/render/renderer.h"

#include <deque>

class CommandBuff {
public:
    static CommandBuff* getInstance();
    static void destroyInstance();

    // Vertices and indices must stay as they are until the frame is drawn.
    vestra::TrianglesCommand* addCommand(vestra::Renderer* renderer, float globalZOrder, vestra::Texture2D* texture,
        vestra::ProgramState* state, const vestra::BlendFunc& blend, const vestra::Triangles& triangles,
        const vestra::Mat4& transform, uint32_t flags);
    vestra::TrianglesCommand* nextFreeCommand();
    size_t getSize() const { return commands.size(); }
    void reset() { cursor = 0; } // after each drawn frame
    void update(float) { reset(); }

private:
    CommandBuff();
    ~CommandBuff();

    std::deque<vestra::TrianglesCommand> commands;
    size_t cursor = 0;
    vestra::RefPtr<vestra::CustomEventListener> afterDraw;
};
