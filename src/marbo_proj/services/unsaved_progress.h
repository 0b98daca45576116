#pragma once

namespace vestra {
class Node;
}

namespace z5 {

// Once the player's store refuses a write, as it does on a full disk, the scene tells him so. It does that once.
void watchForUnsavedProgress(vestra::Node* scene);

}
