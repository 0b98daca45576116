/*
 * Lends out draw commands from a shared pool, so that drawing need not allocate one each time.
 * addCommand() takes the next free command, fills it and passes it to the renderer; once the
 * director has drawn, reset() is called for the next frame.
 */
#include "src/spine_bake/command_buff.h"

#include "platform/engine/input/event_dispatcher.h"
#include "platform/engine/scene/director.h"

using namespace vestra;

static CommandBuff* sharedBuffer = nullptr;

CommandBuff* CommandBuff::getInstance()
{
    if (!sharedBuffer)
        sharedBuffer = new CommandBuff;
    return sharedBuffer;
}

void CommandBuff::destroyInstance()
{
    delete sharedBuffer;
    sharedBuffer = nullptr;
}

CommandBuff::CommandBuff() : commands(10000)
{
    EventDispatcher* events = Director::getInstance()->getEventDispatcher();
    // The listener captures `this`, so the destructor has to remove it.
    afterDraw = events->addCustomEventListener("director_after_draw", [this](CustomEvent*) { reset(); });
}

CommandBuff::~CommandBuff() { Director::getInstance()->getEventDispatcher()->removeEventListener(afterDraw); }

TrianglesCommand* CommandBuff::nextFreeCommand()
{
    if (cursor == commands.size()) {
        // Grows from 10000 to 20001 when full; the + 1 lets even an empty pool grow.
        for (size_t size = commands.size() * 2 + 1; commands.size() < size;)
            commands.emplace_back(); // the others keep their places
    }
    return &commands[cursor++];
}

TrianglesCommand* CommandBuff::addCommand(Renderer* renderer, float globalZOrder, Texture2D* texture, ProgramState* state,
    const BlendFunc& blend, const Triangles& triangles, const Mat4& transform, uint32_t flags)
{
    TrianglesCommand* command = nextFreeCommand();
    command->init(globalZOrder, texture, state, blend, triangles, transform, flags);
    renderer->addCommand(command);
    return command;
}
