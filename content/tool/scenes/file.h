// Puts a scene file together: texts once each, properties by name and type.
#pragma once

#include "content/tool/scenes/style.h"
#include "src/quendo/loaders/property_type.h"
#include "src/quendo/schema/quendo_info.pb.h"

#include <string>
#include <unordered_map>

namespace content {

using quendo::PropertyType;

// Owns the message of one scene file together with the index of its texts. Names and texts in the
// message are numbers that point into its string cache, so they mean something only within the
// same SceneFile.
class SceneFile {
public:
    SceneFile();

    int cached(const std::string& text); // Its place in the string cache.
    // Gives the message itself for changes. Its string cache must still be filled through
    // cached(), or the indices no longer fit.
    QuendoInfo::KivFile& message() { return file; }
    std::string bytes() const { return file.SerializeAsString(); }

private:
    QuendoInfo::KivFile file;
    // From a text to its place in the message's string cache, so that a repeated text is found
    // without a search.
    std::unordered_map<std::string, int> indices;
};

// The properties of one node, in the order in which the game applies them.
class Properties {
public:
    using List = google::protobuf::RepeatedPtrField<QuendoInfo::Property>;

    // Keeps references to both, so the file and the list must outlive this object.
    Properties(SceneFile& file, List& list) : file(file), list(list) { }

    // The caller fills the member of the value that fits the type.
    QuendoInfo::Value& add(int type, const std::string& name);
    bool has(const std::string& name);

    // Stores the text's place in the cache as a number; the type tells how it is to be read.
    void text(int type, const std::string& name, const std::string& value) { add(type, name).set_intvalue(file.cached(value)); }
    void check(const std::string& name, bool on) { add(PropertyType::Check, name).set_boolvalue(on); }
    void integer(const std::string& name, int value) { add(PropertyType::Integer, name).set_intvalue(value); }
    void choice(const std::string& name, int value) { add(PropertyType::IntegerLabeled, name).set_intvalue(value); }
    void number(const std::string& name, float value, int type = PropertyType::Float) { add(type, name).set_floatvalue(value); }
    void point(const std::string& name, float x, float y, int type = PropertyType::Point);
    void color(const std::string& name, uint32_t color);
    void color(const std::string& name, uint32_t color, float opacity);
    void opacity(const std::string& name, float share);
    void frame(const std::string& name, const std::string& sheet, const std::string& frame);
    void table(const std::string& name, const std::string& table, const std::string& key);
    void size(const std::string& name, const Entry& written, Length width, Length height);
    void position(Length x, Length y);

private:
    SceneFile& file;
    List& list;
};

// Takes the colour as 0xRRGGBB.
QuendoInfo::Color3 color3(uint32_t color);
QuendoInfo::Color4 color4(uint32_t color, float opacity);
int opacityByte(float share);

}
