// What a scene does: its steps become the trees that the script runtime runs. docs/content.md lists the steps.
#pragma once

#include "content/tool/scenes/scene.h"
#include "content/tool/scenes/words.h"

namespace content {

using Xml = std::string;

namespace xml {
Xml value(const std::string& text);
Xml method(const std::string& name, const std::vector<Xml>& arguments = {});
Xml call(const std::string& name, const std::vector<Xml>& arguments = {});
Xml check(const char* comparison, const Xml& left, const Xml& right);
Xml sequence(const Xml& steps);
Xml branch(const Xml& condition, const Xml& then, const Xml& otherwise = "");
}

class StepWriter {
public:
    StepWriter(Scene& scene, Package& package) : scene(scene), style(scene.style), package(package) { }

    // The trees of the scene (scripts.cpp).
    void writeAll();

private:
    using Target = Scene::Target;

    void writeFunctions();
    void writeFunction(const Entry& function);
    void writeTap(const Entry& tap);
    void writeBindings();
    void addTree(const std::string& type, const std::string& name, const Xml& body);
    std::string addBody(const Xml& body); // A tree that only other trees run. Gives its key.

    // Steps that hold others (steps.cpp).
    Xml stepsOf(const Entry& steps);
    void writeStep(const Entry& step, const Entry* otherwise);
    void writeBlock(const Entry& block, const Entry* otherwise);
    void writeCase(Words& words, const Entry& block);
    void writeRepeat(Words& words, const Entry& block);
    void writeTogether(const Entry& block);

    // Single steps (steps.cpp).
    void tell(Words& words) { notify(words, false); }
    void ask(Words& words) { notify(words, true); }
    void notify(Words& words, bool waits);
    void run(Words& words);
    void set(Words& words);
    void announce(Words& words);
    void sound(Words& words);
    void play(Words& words) { runTimeline(words, true); }
    void start(Words& words) { runTimeline(words, false); }
    void runTimeline(Words& words, bool waits);
    void stop(Words& words);
    void wait(Words& words);

    // Steps on one node (node_steps.cpp).
    void show(Words& words, const Target& node) { showOrHide(words, node, true); }
    void hide(Words& words, const Target& node) { showOrHide(words, node, false); }
    void showOrHide(Words& words, const Target& node, bool shown);
    void text(Words& words, const Target& node);
    void count(Words& words, const Target& node);
    void picture(Words& words, const Target& node);
    void look(Words& words, const Target& node);
    void bar(Words& words, const Target& node);
    void turn(Words& words, const Target& node) { changeNumber(words, node, "turn"); }
    void scale(Words& words, const Target& node) { changeNumber(words, node, "scale"); }
    void fade(Words& words, const Target& node) { changeNumber(words, node, "fade"); }
    void tint(Words& words, const Target& node) { changeNumber(words, node, "tint"); }
    void changeNumber(Words& words, const Target& node, const std::string& change);
    void place(Words& words, const Target& node);
    void move(Words& words, const Target& node);
    void animate(Words& words, const Target& node);
    void skin(Words& words, const Target& node);
    void burst(Words& words, const Target& node);

    struct Tween {
        Xml seconds; // Empty for a change at once.
        std::string ease;
    };
    Tween tweenOf(Words& words);
    void change(const Target& node, const std::string& change, const Xml& x, const Xml& y, const Tween& tween);
    Xml setShown(const Target& node, bool shown) const;
    // The instructions for a node of an embedded scene have names of their own.
    void onNode(const Target& node, const char* own, const char* embedded, std::vector<Xml> arguments);
    std::optional<Target> embeddedScene(Words& words); // After "in"; nothing when it was dropped.

    // Values (values.cpp).
    Xml conditionOf(Words& words);
    Xml comparisonOf(Words& words);
    Xml textOf(const Entry& entry, const std::string& expression);
    Xml numberOf(const Entry& entry, const std::string& expression);
    Xml shareOf(Words& words);
    Xml lookUp(const Entry& entry, const std::string& table, const std::string& arguments);
    Xml lookUpIn(const Entry& table, std::span<const Xml> keys, const Xml& result);
    Xml variable(const std::string& name);
    Xml keepText(const Xml& source); // For instructions that take the name of a local text.

    void emit(const Xml& steps) { out += steps; }

    static constexpr const char* clockNode = "~clock"; // Waiting is an action, and this node runs it.

    Scene& scene;
    const SceneStyle& style;
    Package& package;
    Xml out; // Of the steps that are being written.
    Xml origin; // File and line of the step, for its error messages.
    std::string currentFunction; // The one that is being written; empty for a tap or a message.
    std::vector<std::string> parameters; // Of that function.
    std::map<std::string, Xml> followers; // By variable; those for the loading have an empty name.
    int locals = 0, bodies = 0;
    bool needsClock = false;
};

}
