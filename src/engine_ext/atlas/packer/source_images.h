// The pictures that a job packs: found on the engine thread, read and cut out on the worker.
#pragma once

#include "src/engine_ext/atlas/packer/pack_job.h"

namespace pkr {

// Where a picture lies: a frame of a sheet, or a whole file.
struct Image_st {
    std::string path; // of the pixels
    std::string name; // without folders
    bool from_sheet = false;
    rbp::Rect rect; // as it is stored, so with width and height exchanged when it is rotated
    bool rotated = false; // clockwise
    vestra::Vec2 offset; // from the middle of the untrimmed picture, y up
    vestra::Size source_size; // untrimmed
    float scale = 1;
};

// A picture that is ready to be placed.
struct Sprite {
    Image_st source;
    Pixels block; // the stored region with a border of one pixel
};

// Leaves out what does not exist, and pictures from different places that would have the same name on a sheet.
std::vector<Image_st> findImages(const PackCfg& config);

// Decodes each file once. Leaves out what cannot be decoded, or lies outside its file.
std::vector<Sprite> readSprites(const std::vector<Image_st>& images, bool trim);

// The part that is not transparent, with a margin of a pixel, and even or odd like the whole so that the offset is whole.
void deal_trim_metrics(const Pixels& picture, Image_st& image);

}
