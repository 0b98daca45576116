// Puts a scene file together: texts once each, properties by name and type.
#pragma once

#include "src/quendo/schema/quendo_info.pb.h"

#include <string>
#include <unordered_map>

namespace content {

class SceneFile {
public:
    SceneFile();

    int cached(const std::string& text); // its place in the string cache
    QuendoInfo::KivFile& message() { return file; }
    std::string bytes() const { return file.SerializeAsString(); }

    QuendoInfo::Value& property(QuendoInfo::Node& node, int type, const std::string& name);
    void setText(QuendoInfo::Node& node, int type, const std::string& name, const std::string& text);
    void setFrame(QuendoInfo::Node& node, const std::string& name, const std::string& sheet, const std::string& frame);
    void setColor(QuendoInfo::Node& node, const std::string& name, uint32_t color);
    void setOpacity(QuendoInfo::Node& node, const std::string& name, float share);
    void setSize(QuendoInfo::Node& node, const std::string& name, float width, float height);

private:
    QuendoInfo::KivFile file;
    std::unordered_map<std::string, int> indices;
};

QuendoInfo::Color3 color3(uint32_t color);

}
