#pragma once

namespace calvera {

// The one place where the library sleeps, so that tests needn't.
void pause(int milliseconds);
void setPauseScaling(int (*scaled)(int milliseconds));

} // namespace calvera
