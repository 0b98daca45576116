// What the player has, for the steps "count" and "check". They throw a StepFailure.
#pragma once

#include <map>
#include <string>

class ScriptedPlayer;

class Belongings {
public:
    static bool isCheck(const std::string& text); // like "coins +50"; script.h lists the forms

    void count(); // Later checks compare with this moment.
    void check(ScriptedPlayer& player, const std::string& text) const;
    static std::string describe();

private:
    std::map<std::string, int> counted;
};
