#pragma once

#include <QSettings>

// The format of the application's settings files: the toolkit's own INI files, but written so that nothing is lost on
// a full disk, where the toolkit would put a truncated file in the place of the old one and report success.
QSettings::Format settingsFormat();

// One setting: its key in the file, and what it is when the file has no such key.
template<class T>
struct Setting {
    const char* key;
    T fallback;
};
