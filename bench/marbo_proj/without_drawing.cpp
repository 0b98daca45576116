// The frames of the game are measured up to the GL calls too.
#include "bench/engine/without_drawing.cpp"
