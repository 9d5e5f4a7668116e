#pragma once

#pragma GCC visibility push(default)
extern "C" {
// The built-in display at that point of the desktop; 0 when there is none.
unsigned DisplayBrightnessFindService(int x, int y);
// From 0 to 1. They answer 0, or an error.
int DisplayBrightnessGet(unsigned service, float* brightness);
int DisplayBrightnessSet(unsigned service, float brightness);
}
#pragma GCC visibility pop
