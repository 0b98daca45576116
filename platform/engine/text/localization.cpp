/*
 * Keeps the service that labels ask for texts; null brings back the default one.
 */
#include "platform/engine/text/localization.h"

namespace vestra {

static LabelTexts keysAsTexts;
static LabelTexts* installed = &keysAsTexts;

void setLabelTexts(LabelTexts* texts) { installed = texts ? texts : &keysAsTexts; }
LabelTexts& labelTexts() { return *installed; }

}
