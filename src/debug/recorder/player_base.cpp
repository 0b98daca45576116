/*
 * Replays a parser's records over time and passes them to the players they name. The scheduler
 * calls update(), which plays the parser's current frame and moves it on by one. The position is
 * kept in the parser, so players that share one share the position too.
 */
#include "src/debug/recorder/player_base.h"

#include "platform/engine/action/scheduler.h"
#include "platform/engine/object/log.h"
#include "platform/engine/scene/director.h"

// The scheduler would otherwise go on calling update() on a destroyed player.
z5PlayerBase::~z5PlayerBase() { pauseTimeline(); }

void z5PlayerBase::setBatchParser(z5Parser* newParser)
{
    parser = newParser;
    for (z5PlayerBase* player : batchPlayers) {
        if (player)
            player->setBatchParser(newParser);
    }
}

void z5PlayerBase::startTimeline()
{
    stopTimeline();
    if (parser)
        runTo(parser->getTotolFrame());
}

void z5PlayerBase::pauseTimeline() { vestra::Director::getInstance()->getScheduler()->unscheduleUpdate(this); }

void z5PlayerBase::resumeTimeline() { vestra::Director::getInstance()->getScheduler()->schedulePerFrame(this, 0, false); }

void z5PlayerBase::stopTimeline()
{
    if (parser)
        parser->setNowFrame(0);
    pauseTimeline();
}

void z5PlayerBase::runTo(int frame)
{
    targetFrame = frame;
    resumeTimeline();
}

void z5PlayerBase::jumpTo(int frame)
{
    if (!parser)
        return;
    pauseTimeline();
    // A target at or before the current frame plays nothing. The parser is tested in each round,
    // as playing a record may take it away.
    for (int now = parser->getNowFrame(); now < frame && parser && !parser->isEnd(); ++now) {
        parser->setNowFrame(now);
        playRecorder(parser->getOneFrame(now), true, now);
    }
    resumeTimeline();
}

void z5PlayerBase::update(float)
{
    // The target frame itself is still played: with target 10, frame 10 plays and the call at 11
    // returns. The player stays scheduled.
    if (!parser || parser->isEnd() || targetFrame < parser->getNowFrame())
        return;
    playRecorder(parser->getOneFrame(parser->getNowFrame()), false, parser->getNowFrame());
    if (parser)
        parser->setNowFrame(parser->getNowFrame() + 1);
}

std::string z5PlayerBase::getFrameProgress() const
{
    return parser ? vestra::format("%d/%df", parser->getNowFrame(), parser->getTotolFrame()) : "";
}

std::string z5PlayerBase::getTimeProgress() const
{
    return parser ? vestra::format("%.1f/%.1fs", parser->getNowTime(), parser->getTotolTime()) : "";
}

void z5PlayerBase::playRecorder(const z5Parser::Records& records, bool jump, int frame)
{
    for (z5Record* record : records) {
        if (record->name == playerName) {
            playRecord(*record, jump);
            continue;
        }
        // Goes through a copy, so a record may change batchPlayers while it is played. Only direct
        // players are asked; a record that names none of them is dropped.
        for (z5PlayerBase* player : std::vector(batchPlayers)) {
            if (player && player->getPlayerName() == record->name)
                player->playRecorder({ record }, jump, frame);
        }
    }
}
