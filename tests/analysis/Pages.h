#pragma once

#include "Measurements.h"
#include "printer_patchsets/Pages.h"

#include "workflow/WorkFlow.h"

#include <QLocale>
#include <QProcess>

// Pages and reports write numbers with the decimal sign of the user's language.
inline std::string asShown(const char* numbers) {
    return QString::fromLatin1(numbers).replace('.', QLocale::system().decimalPoint()).toStdString();
}

// The window of the general edition, and what the user reads on the page that compares.
template<class Window>
class WithReport : public Window {
protected:
    using Window::folder, Window::pressAndName, Window::text, Window::window;

    void go(eWorkflowStep step) const { window->onWorkflowButtonPressed(step); }
    QString save(const char* name, const Patches& patches) const {
        return saveMeasurements(folder.filePath(name), patches);
    }

    double value(int line) const { // shown with the decimal sign of the user's language
        return std::stod(QString::fromStdString(cell(line, "Value")).replace(',', '.').toStdString());
    }
    int count(int line) const { return std::stoi(cell(line, "Value").substr(cell(line, "Value").find('(') + 1)); }
    std::string cell(int line, const char* column) const {
        return text(("line" + std::to_string(line) + column).c_str());
    }

    // The text of the saved report.
    std::string report(const char* name, const char* filterWord = "HTML") const {
        const QString path = folder.filePath(name);
        pressAndName("btnSaveReport", path, filterWord);
        if (QString(filterWord) == "PDF") {
            QProcess reader;
            reader.start("pdftotext", {"-layout", path, "-"});
            reader.waitForFinished();
            return reader.readAllStandardOutput().toStdString();
        }
        QFile file(path);
        return file.open(QFile::ReadOnly) ? file.readAll().toStdString() : "";
    }
};

using AnalysisPagesTest = WithReport<PrinterPagesTest>;
