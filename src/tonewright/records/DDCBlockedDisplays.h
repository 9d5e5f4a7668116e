#pragma once

class QString;

// Displays that don't stand being adjusted over DDC/CI: the lines of a text file in the application's data folder.
struct DDCBlockedDisplays {
    static bool isDisplayBlocked(const QString& displayName);
};
