// What a scene does: its steps become the trees that the script runtime runs.
//
//   tell NAME [VALUE] [with node NODE]          ask: the same, and waits for the answer; tell: [NAME, ...]
//   show NODE   hide NODE   [in SECONDS [EASE]]
//   text NODE VALUE   picture NODE PICTURE [from SHEET]   look NODE enabled|disabled
//   bar NODE [from] VALUE [to VALUE in SECONDS [EASE]]   count NODE from VALUE to VALUE in SECONDS [EASE]
//   move NODE [from X Y] to X Y|to node NODE in SECONDS [EASE]     from one point of the screen to another
//   place NODE at X Y                                              within its parent
//   turn NODE to DEGREES   scale NODE to FACTOR   [in SECONDS [EASE]]
//   fade NODE [from SHARE] to SHARE in SECONDS [EASE]
//   play TIMELINE   start TIMELINE   stop   animate NODE ANIMATION [loop]   sound EVENT   burst NODE
//   run FUNCTION [in SCENE]   set VARIABLE VALUE [in SCENE]   wait SECONDS
//   announce SCENE              the game sets the variables of the embedded scene
//   if VALUE is|is not|below|above VALUE: ...   else: ...   repeat N: ...   together: ...
//
// A value is a word, a quoted text with {variables}, A + B, A - B, or a table of the style: tilt({P-方向}, {P-水位}).
// A node of an embedded scene is written SCENE/NODE. A step or node with "coin_[1..8]" stands for eight. Steps that take time are
// waited for; of those in "together" the last.
#pragma once

#include "content/tool/scenes/file.h"
#include "content/tool/scenes/nodes.h"
#include "content/tool/scenes/source.h"

#include <map>
#include <string>
#include <vector>

namespace content {

class StepWriter {
public:
    StepWriter(const SceneStyle& style, SceneFile& scene, const NodeWriter& nodes, std::string sceneName);

    void writeFunction(const Entry& function); // "名字" or "名字(参数, 参数)"; "on NAME" answers a message
    void writeTap(const std::string& button, const Entry& what, bool isFunction);
    bool needsClock() const { return clockUsed; } // a hidden node of the name below, for waiting

    static constexpr const char* clockNode = "计时";
    std::map<std::string, std::string> files; // trees and animations, by their names in the package

private:
    struct Words;
    struct Tween {
        std::string duration; // the name of a local number
        std::string ease;
        bool given = false;
        float seconds = 0; // when it is a plain number
    };
    using Xml = std::string;

    std::string addTree(const Entry& steps, const std::string& name, const std::string& type, const Xml& after = "");
    Xml writeSteps(const Entry& steps);
    void writeStep(const Entry& step, const Entry* next, bool waits);
    void writeIf(Words& words, const Entry& block, const Entry* otherwise);
    void writeRepeat(Words& words, const Entry& block);
    void writeTogether(const Entry& block);

    void tell(Words& words, bool waits);
    void showOrHide(Words& words, bool show);
    void changeText(Words& words);
    void changePicture(Words& words);
    void look(Words& words);
    void bar(Words& words);
    void count(Words& words);
    void move(Words& words, bool waits);
    void place(Words& words);
    void turnOrScale(Words& words, bool turn, bool waits);
    void fade(Words& words, bool waits);
    void runTimeline(Words& words, bool waits);
    void animate(Words& words);
    void sound(Words& words);
    void runFunction(Words& words, bool waits);
    void setVariable(Words& words);
    void waitFor(const Tween& tween);

    // --- Values -------------------------------------------------------------------------------------------------------
    Xml textOf(Words& words, const std::string& expression);
    Xml numberOf(Words& words, const std::string& expression);
    Xml sumOf(Words& words, const std::string& left, bool minus, const std::string& right, bool asNumber);
    std::string lookUp(Words& words, const std::string& function, const std::string& arguments); // gives a local number
    void lookUpIn(const Entry& table, const std::vector<std::string>& keys, size_t depth, const std::string& result, Xml& xml);
    Xml variable(const std::string& name) const;
    std::string keepText(const Xml& source); // in a local text; gives its name
    std::string keepNumber(const Xml& source);
    Tween tweenOf(Words& words);

    // A call on a node, or on a node of an embedded scene, which has operations of its own.
    void onNode(const std::string& method, const std::string& node, const std::vector<Xml>& arguments);
    void runAnimation(const std::string& node, const std::string& file, const std::vector<std::string>& points, bool waits);
    std::string animationFile(const std::string& property, float from, float to, const Tween& tween);
    void emit(const Xml& xml) { out += xml; }
    std::string blockId() const { return std::to_string(line); }

    const SceneStyle& style;
    SceneFile& scene;
    const NodeWriter& nodes;
    const std::string sceneName;
    Xml out; // of the tree that is being written
    size_t line = 0;
    int locals = 0, trees = 0;
    std::vector<std::string> parameters; // of the function that is being written
    bool clockUsed = false;
};

}
