// Variants of the game for finding faults. All are off in the game as it is shipped; set them before it starts.
#pragma once

namespace z5 {

inline bool _debugPanelProj = false; // Every level puts its buttons and inputs into the debug overlay.
inline bool _recorderProj = false; // Every level is recorded.
inline bool _playerProj = false; // The game replays a recording, without ads, reports and purchases.

}
