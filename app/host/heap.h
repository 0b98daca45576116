// Tunes the allocator for a game whose pictures and textures are buffers of megabytes. Without this, a third of the start
// goes to page faults, one for every 4 kB that is touched for the first time.
#pragma once

void prepareHeap(); // Call it before any thread is started.
void returnFreedMemory(); // Gives back to the system, in the background, what the heap keeps for later.
