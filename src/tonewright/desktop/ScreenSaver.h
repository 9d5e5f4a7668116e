#pragma once

// What the desktop does when nobody touches the computer: its screen saver comes, the displays and the computer sleep.
namespace ScreenSaver {

void inhibit(); // until release(); asking twice is the same as once
void release();

void reportActivity(); // as if the user had touched the mouse

} // namespace ScreenSaver
