// These benchmarks run on Mesa's software renderer, which does a graphics card's work on the game's own processor. The costly
// GL calls pass through here, so that their share can be told apart.
#pragma once

namespace graphics_card {

void setDrawing(bool draws); // It draws unless told otherwise. Textures and shaders are always made.
void finish(); // Otherwise the renderer keeps a frame that is drawn but not shown.
double milliseconds(); // the processor time that this thread has spent in those calls

}
