// Gives the engine's labels the language managers. The application calls it once, before the first label.
#pragma once

void installLocalizedTexts();
