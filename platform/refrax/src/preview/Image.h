#pragma once

#include "core/Handle.h"
#include "profile/Picture.h"

struct _YKRefraxImage : Handle<_YKRefraxImage> {
    explicit _YKRefraxImage(Picture picture)
        : picture(std::move(picture)) {}
    Picture picture;
};

// Every new pixel is the mean of the area it covers.
Picture resized(const Picture& picture, int width, int height);
