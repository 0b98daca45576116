// Loads a picture together with all its smaller levels, for a screen that shows it smaller than it is.
//
// The levels are computed here: a software driver would first compile a shader for that, which delays the start of the game.
#pragma once

namespace vestra {

class Image;
class Texture2D;

bool loadWithMipmaps(Texture2D& texture, const Image& image);

}
