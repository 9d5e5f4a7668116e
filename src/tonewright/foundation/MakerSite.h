#pragma once

#include <QString>

// The maker's web site: update feed, support pages and training videos.
namespace MakerSite {

inline constexpr const char* DEFAULT_HOST = "www.corvane.example";

// The host as set in the user's settings ("MakerHost").
QString host();

// The address of an update feed. A feed decides which program is installed, so it is never read in the clear.
QString feedAddress(const QString& path);

} // namespace MakerSite
