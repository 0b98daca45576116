// Replays a recording, one recorded frame in each frame of the engine.
//
// The root of a tree of players runs the timeline. Each record goes to the player whose name is that of its recorder.
#pragma once

#include "src/debug/recorder/parser.h"

class z5PlayerBase : public vestra::Watchable {
public:
    explicit z5PlayerBase(std::string playerName = {}) : playerName(std::move(playerName)) { }
    virtual ~z5PlayerBase();
    void setPlayerName(std::string name) { playerName = std::move(name); }
    const std::string& getPlayerName() const { return playerName; }

    void addBatchPlayer(z5PlayerBase* player) { batchPlayers.push_back(player); } // not owned
    void setBatchParser(z5Parser* newParser); // not owned; without one, the timeline does nothing
    void setSpeed(int) { } // there is only one speed

    void startTimeline();
    void pauseTimeline();
    void resumeTimeline();
    void stopTimeline();
    void runTo(int frame);
    void jumpTo(int frame); // plays the frames before it at once
    void update(float);

    std::string getFrameProgress() const;
    std::string getTimeProgress() const;

    // The records of one frame: this player's own go to playRecord(), the others to the batch players of their name.
    virtual void playRecorder(const z5Parser::Records& records, bool jump, int frame);

protected:
    virtual void playRecord(const z5Record&, bool /*jump*/) { }

private:
    std::string playerName;
    std::vector<vestra::Watched<z5PlayerBase>> batchPlayers;
    vestra::Watched<z5Parser> parser;
    int targetFrame = -1;
};
