// Makes a copy of a bitmap font that holds only some of its characters, and writes it into the merge folder.
// The engine thread draws the new page; layout and files are a worker's.
#pragma once

#include "platform/engine/scene/node.h"
#include "platform/engine/texture/image.h"

namespace mtp {

class KivFontTool {
public:
    static KivFontTool* getInstance();
    KivFontTool();

    // The callback comes once and tells whether both files were written. When the job fails at once, as it does for a font
    // without any of the characters, the callback has already come and the answer is false.
    bool createUserLetterWithNewAtlasName(const std::string& fontPath, const std::string& newAtlasName,
        const std::string& characters, std::function<void(bool)> done);

    static vestra::RefPtr<vestra::Image> captureNode(vestra::Node* node, float scale); // premultiplied; null when it fails

private:
    const std::string folder;
};

}
