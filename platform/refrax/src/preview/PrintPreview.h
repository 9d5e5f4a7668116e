#pragma once

#include "printer/Separator.h"
#include "profile/Picture.h"
#include "profile/ProfileWriter.h"
#include "profile/Transform.h"

// Shows pictures as an offset press would print them, or the inks that it would take.
struct _YKPrintPreviewTransform : Handle<_YKPrintPreviewTransform> {
    enum class Result { Inks, ScreenColours };

    // For pictures that have the profile of the given one. The Lab profile is the way between that and the press.
    _YKPrintPreviewTransform(const Picture& picture, const std::string& labProfile, const std::string& pressProfile,
                             Result result);

    // Ink limit, black, saturation, contrast and greys are as the parameters say.
    Picture apply(const Picture& picture, const PrinterParams& params) const;

private:
    ProfileTable tableFor(const PrinterParams& params) const;

    const Result result;
    const std::string press; // the profile
    const _YKTransform pictureToLab;
    const ForwardModel model;
};
