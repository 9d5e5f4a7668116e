/*
 * Finds the language to load texts for and a short code for the language in use, both from Qt's
 * locale data.
 */
#include "foundation/YKLocale.h"

#include "foundation/Customization.h"

#include <QCoreApplication>
#include <QDir>
#include <QLocale>

QString YKLocale::languageId(const QString& prefix) {
    const QDir translations(QCoreApplication::applicationDirPath() + QStringLiteral("/Translations"));
    const QString fileName = Customization::instance()->localizationFileName() + QStringLiteral("%1.qm");
    for (QString language : QLocale::system().uiLanguages()) {
        // uiLanguages() gives names such as "pt-BR", but the files are looked up as "pt_BR".
        language.replace('-', '_');
        if (translations.exists(fileName.arg(language)))
            return prefix + '_' + language;
    }
    return prefix + QStringLiteral("_en"); // the language of the source texts
}

QString YKLocale::shortName() {
    const QLocale locale;
    // Two letters would be "zh" for both scripts, so Chinese gets longer codes.
    if (locale.language() != QLocale::Chinese)
        return locale.name().left(2);
    const bool traditional = QLocale::system().name().compare(QLatin1String("zh_TW"), Qt::CaseInsensitive) == 0;
    return traditional ? QStringLiteral("ZH-CHT") : QStringLiteral("ZH-CHS");
}
