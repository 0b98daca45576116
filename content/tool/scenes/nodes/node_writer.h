// Writes one node of a scene, and all in it.
#pragma once

#include "content/tool/scenes/scene.h"

namespace content {

class NodeWriter {
public:
    struct Parent {
        QuendoInfo::Node& message;
        Extent extent;
        bool arranges = false; // A row, column or grid.
    };
    static void write(Scene& scene, const Entry& entry, Parent parent);

    static constexpr const char* disabledLook = "_停用"; // After a button's name: what covers it while it is disabled.
    static constexpr const char* shiftHolder = "~shift"; // After a node's name: what its "shift" tracks move.

private:
    struct Kind {
        const char* key;
        const char* furtherKeys;
        void (NodeWriter::*write)();
    };
    static const Kind& kindOf(const Entry& entry);

    NodeWriter(Scene& scene, const Entry& entry, Parent parent, SceneNode& node);

    // What all nodes have (nodes.cpp).
    void writeName();
    void writePlace();
    void writeLook();
    void writeWishes();
    void writeRaw();
    void writeSize(const std::string& property);
    void writeSize(const std::string& property, const Entry& size);
    std::pair<Length, Length> place() const;
    std::pair<float, float> anchor() const;
    void setClass(const std::string& name);
    void addChild(const Entry& child);
    void bind(const Entry& steps);
    void bind(const Entry& origin, const std::string& step) { bind(origin.scalar("", step)); }
    // A value with variables, or one that a word picks, is set by a step. Gives what the node begins with, if anything.
    const Entry* follow(const Entry& value, const std::function<std::string(const Entry&)>& stepFor);

    // Pictures and containers (node_kinds.cpp).
    void writePlain();
    void writePicture();
    void writeStretched();
    void writeFrame(const Entry& picture, const std::string& property);
    void writeBar();
    void writeColor();
    void writeGradient();
    void writeSkeleton();
    void writeBaked();
    void writeShield();
    void writeSafeArea();
    void writeClip();
    void writeStack();
    void writePiece();
    void writeScene();
    void embedOwn(Entry written);
    void embed(std::shared_ptr<Scene> other);

    void writeParticles(); // In node_particles.cpp.

    // Texts and buttons (node_texts.cpp).
    void writeText();
    void writeFont(const SceneStyle::TextStyle& look);
    void writeTextBox(const SceneStyle::TextStyle& look);
    Length roomForText() const;
    void writeWords();
    void writeInput();
    void writeButton();
    void writeButtonFace(const Entry& look);
    void writeButtonContent();
    void writeButtonAnswer();

    Scene& scene;
    const SceneStyle& style;
    const Entry& entry;
    const Parent parent;
    SceneNode& node;
    Properties properties;
    std::pair<float, float> defaultAnchor { 0.5f, 0.5f };
};

}
