#pragma once

#include "foundation/OverrideCursor.h"

#include <QString>

class QWidget;

// Asks for the file that a page saves its data to or opens. Empty when the user gives up.
struct PageFiles {
    // The name is what the page proposes, if any. Whatever dots there are in the one that is typed, the file gets the
    // suffix that the filter names, and is found by that name again. The user has agreed to replace a file that exists.
    static QString askToSave(QWidget* page, const QString& title, const QString& folder, const QString& name,
                             const QString& filter);
    // With several formats to choose from. The suffix is that of the chosen filter.
    struct Choice {
        QString path, filter;
    };
    static Choice askToSaveAs(QWidget* page, const QString& title, const QString& folder, const QString& name,
                              const QString& filters, const QString& chosenFilter = {});
    static Choice askToOpenAs(QWidget* page, const QString& title, const QString& folder, const QString& filters,
                              const QString& chosenFilter);
    static QString askToOpen(QWidget* page, const QString& title, const QString& folder, const QString& filter);
};

// Where pictures of charts are saved, which are for other programs: where the last one went, at first among the user's
// documents.
struct ImageFolder {
    static constexpr QLatin1String key{"SaveImagePath"};

    static QString path();
    static void keepThatOf(const QString& file);
};
