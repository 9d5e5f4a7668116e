#pragma once

#include <QString>

struct YKLocale {
    // The prefix, "_" and the language that the application is shown in, such as "prefix_de": the first of the user's
    // languages that it has texts for.
    static QString languageId(const QString& prefix);
    static QString shortName(); // two letters, "ZH-CHT" or "ZH-CHS"
};
