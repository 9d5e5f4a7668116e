#pragma once

#include <QCoreApplication>
#include <QString>
#include <QVector>

// Installs display profiles, and reads and loads the tables of video cards: 256 values for red, for green and for blue.
// What fails leaves the caller's table alone.
struct DisplayProfileUtil {
    Q_DECLARE_TR_FUNCTIONS(DisplayProfileUtil)

public:
    static constexpr int TableSize = 3 * 256;

    static bool installAndActivateProfile(const QString& path, int displayIndex, QString& error);
    // The fingerprint of the calibration in the monitor's own tables that the profile belongs to, or "none". Empty for
    // profiles that don't say.
    static QString monitorCalibration(const QString& path);
    static bool extractVideoLuts(const QString& path, QVector<unsigned short>& table);
    static bool extractDisplayLuts(const QString& path, QVector<unsigned short>& table); // of the display itself
    // Only of a profile that the application made; any other leaves the display alone and counts as done.
    static bool applyLutsFromProfile(const QString& path, int displayIndex);
    static bool setLinearLUTs(int displayIndex);
    // False where no program can load any, as on most desktops under Wayland.
    static bool hasVideoLuts(int displayIndex);
};
