#pragma once

#include "profile/Picture.h"

// A picture as users have them: TIFF, JPEG or PNG, with its profile. It has the samples of its colour space and no
// others. Where a PNG is transparent it is white.
Picture readPicture(const std::string& path);
