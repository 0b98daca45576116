// Loads a picture together with all its smaller levels, for a screen that shows it smaller than it is.
//
// The levels are computed here: a software driver would first compile a shader for that, which delays the start of the game.
#pragma once

namespace vestra {

class Image;
class Texture2D;

enum class Mipmaps {
    None,
    All,
    FromHalfSize, // The largest level is left out, which saves three quarters. The texture still tells the full size.
};

bool loadWithMipmaps(Texture2D& texture, const Image& image, Mipmaps levels);

}
