// Turns downloaded patches into installed ones, and keeps the installed ones tidy.
//
//   NAME___VERSION/          a download. Committing moves its files to their places in it and records the folder.
//   NAME/                    the main folder. Organising merges the recorded folders into it.
//   NAME___VERSION_delete/   what a commit took out of the main folder, until organising removes it.
#pragma once

#include "src/tarvik_sdk/hot_update/progress.h"

namespace HotUpdate {

// Always ends in CommitComplete. A patch with a failed operation keeps its old version, so the server offers it again.
void commitResources(Progress& progress);

bool organizeLocalPatch(Progress& progress); // false, and Error, at the first patch that cannot be tidied
void cleanPatch(const LocalState& installed); // removes the folders of the patches at version 0

}
