// The overlay's own reader of the packed files' index, apart from the one that the engine reads through.
#pragma once

#include "src/kiv_core/storage/big_file.h"

namespace zaroz::libdebug {

using LibBigFile = BigFile;

}
