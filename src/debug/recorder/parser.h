// A loaded recording, and the frame that its replay has reached.
#pragma once

#include "platform/engine/object/callbacks.h"
#include "src/debug/recorder/record.h"

#include <vector>

class z5Parser : public vestra::Watchable {
public:
    using Records = std::vector<z5Record*>; // valid until the next uncompress()

    void setPlayerFile(std::string path) { playerFile = std::move(path); }
    void setPlayerRecord(std::string text) { recordText = std::move(text); } // used when there is no readable file
    void uncompress(); // loads; a damaged text gives version 0 and no records
    int getVersion() const { return version; }

    Records getOneFrame(int frame);
    Records getNextFrame(int frame); // the first later frame that has records

    void setNowFrame(int frame) { nowFrame = frame; }
    int getNowFrame() const { return nowFrame; }
    int getTotolFrame() const { return records.empty() ? 0 : records.back().frame; }
    float getNowTime() const { return nowFrame / framesASecond; }
    float getTotolTime() const { return getTotolFrame() / framesASecond; }
    bool isEnd() const { return nowFrame > getTotolFrame(); }

private:
    static constexpr float framesASecond = 60;

    std::string playerFile;
    std::string recordText;
    int nowFrame = 0;
    int version = 0;
    std::vector<z5Record> records; // ascending by frame
};
