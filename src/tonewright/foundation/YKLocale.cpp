#include "foundation/YKLocale.h"

#include "foundation/Customization.h"

#include <QCoreApplication>
#include <QDir>
#include <QLocale>

QString YKLocale::languageId(const QString& prefix) {
    const QDir translations(QCoreApplication::applicationDirPath() + QStringLiteral("/Translations"));
    const QString fileName = Customization::instance()->localizationFileName() + QStringLiteral("%1.qm");
    for (QString language : QLocale::system().uiLanguages()) {
        language.replace('-', '_');
        if (translations.exists(fileName.arg(language)))
            return prefix + '_' + language;
    }
    return prefix + QStringLiteral("_en"); // the language of the source texts
}
