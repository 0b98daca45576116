// What a packing job is given, and what it reports.
#pragma once

#include "platform/engine/object/geometry.h"
#include "platform/engine/object/value.h"
#include "platform/engine/texture/texture.h"
#include "src/engine_ext/atlas/packer/pixels.h"

namespace pkr {

struct ImagesInPlist {
    std::string plist;
    std::vector<std::string> frame_names; // empty for all
};

struct PackCfg {
    std::vector<ImagesInPlist> plists;
    std::vector<std::string> image_files;
    std::string pack_mode = "auto"; // or "short-side", "long-side", "best-area", "bottom-left", "contact-point"
    bool power_of_two = false; // the sheets are not cropped to their content
    bool allow_rotation = true;
    bool trim = true; // single images lose their transparent margins
    int padding = 2;
    int width = 0, height = 0; // of every sheet; with max_size only its limits; 0 for any
    bool max_size = false;
    float scale = 1;
    bool measure_only = false;
    std::string output_name;
    bool webp = true;
    std::string output_dir; // empty for the folder of files that stay on the device

    int spacing() const { return padding + 2; } // each picture gets a border of one pixel
};

// The lists have an entry for each sheet.
struct CallBackParam {
    enum Status { ready = 0, written = 1, measured = 4, failed = 5 };

    Status status = failed;
    std::vector<vestra::Size> sizes;
    std::vector<std::string> plist_paths, texture_paths;
    std::vector<Pixels> pixels; // only until they are uploaded; the callback finds them as textures
    std::vector<vestra::RefPtr<vestra::Texture2D>> textures;
    std::vector<vestra::ValueMap> dictionaries;
};

}
