// The three texts of the privacy prompt, in the language that the device had at the start.
#pragma once

#include <string>

class TarvikLanguage {
public:
    static TarvikLanguage* getInstance();
    TarvikLanguage() { init(); }

    void init();

    // English until the first getInstance().
    static std::string _privacyDes;
    static std::string _privacyLink;
    static std::string _privacyButton;
};
