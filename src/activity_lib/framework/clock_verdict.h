#pragma once

#include "src/activity_lib/framework/activity_utils.h"
#include "src/activity_lib/framework/saving/stored.h"

namespace actlib {

// Whether to believe the clock when it shows something that would cost the player goods, such as the end of a season. The phone's
// date may be wrong, so a time server must have confirmed it. A phone that is never online finds none; there it is believed once
// the clock has shown the same for some days without being set back.
//
// Every question, whoever asks it, notices a date that was set back: all that the clock had shown until then was its fault. The
// activities ask at each of their checks, so no launch goes unnoticed. They check nothing when the player returns to a level or
// to the album, nor when a time server answers late. So the application also calls look() whenever the player comes or leaves.
class ClockVerdict {
public:
    explicit ClockVerdict(const std::string& name)
        : firstShown(name + ".shown.since")
        , correctionsThen(name + ".shown.after.corrections")
    {
    }
    bool isBelieved(bool isShown) const; // Ask at each visit: what the clock shows no more was its fault.
    static void look(); // Notices the date without a question.

private:
    const Stored<int64_t> firstShown; // Seconds since 1970; 0 for never.
    const Stored<int> correctionsThen; // How often the date had been corrected by then.
};

}
