#pragma once

// The desktop's screen saver, which also lets the displays sleep. Without one, nothing of this has an effect.
namespace ScreenSaver {

void inhibit(); // until release(); asking twice is the same as once
void release();

void reportActivity(); // as if the user had touched the mouse

} // namespace ScreenSaver
