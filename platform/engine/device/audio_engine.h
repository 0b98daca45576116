// Plays single sound files, apart from the sound engine and its banks. Engine thread only.
#pragma once

#include <string>

namespace vestra {

class AudioEngine {
public:
    static int play(const std::string& file, bool loop = false, float volume = 1); // an id; -1 when nothing plays
    static void preload(const std::string& file);
    static void uncache(const std::string& file);

    static void pauseAll();
    static void resumeAll();
    static void setEnabled(bool on); // off: everything stops, and nothing plays until it is on again
    static bool isEnabled();
    static void end();
};

}
