#pragma once

#include <memory>
#include <string>

struct tiff;

// The sizes in a picture's file are claims, and the libraries that read pictures believe them: they take the memory
// first and look for the content later. So whoever opens a picture that isn't the suite's own asks here before.
namespace picturecheck {

// Whether it is a TIFF, JPEG or PNG file that can hold the picture, the texts and the profile that it claims.
bool isSound(const std::string& path);

// Opens a TIFF file quietly. One to be read must be sound, too: otherwise null.
using Tiff = std::unique_ptr<tiff, void (*)(tiff*)>;
Tiff openTiff(const std::string& path, const char* mode);

} // namespace picturecheck
