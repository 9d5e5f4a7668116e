/*
 * Opens CxF3 documents in the colour engine, reads single facts out of them, and puts the
 * questions that an import raises to the user. Text from a file or from memory goes through the
 * same parsing step, which yields either a stream with the whole document or no handle. The
 * readers then work on such a stream, or on one of their own that lasts for a single call. Most
 * failures are logged and answered with an empty value, but an unreadable colour group and a
 * cancelled question leave as exceptions. The picker for colour groups runs through the
 * replaceable runDialog, whereas the questions about standards go to MessageBox directly.
 */
#include "engine/CxfWrapper.h"

#include "engine/CxfFile.h"
#include "engine/CxfWrapperSupport.h"
#include "engine/RefraxUtilities.h"
#include "foundation/Customization.h"
#include "foundation/FileUtility.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "vocabulary/Exception.h"
#include "widgets/ComboPickerDialog.h"

#include <refrax/colour.h>
#include <refrax/text.h>

#include <QApplication>
#include <QFile>

#include <algorithm>

// Documents in the colour engine, and what the user is asked about them.

std::function<int(QDialog&)> CxfWrapper::runDialog = [](QDialog& dialog) { return dialog.exec(); };

namespace {

// The whole document, or nothing.
YKStreamHandle parsed(YKStreamHandle stream, const QByteArray& text, RFStatus& status) {
    // The engine gets a plain C string, so it reads no further than the first NUL. The status goes
    // back to the caller by reference, for its log message.
    if (YKCxf3ReadStream(stream, text.constData(), &status))
        return stream;
    // The handle is dead after this, so callers must go on with the returned value and not with
    // the one they passed in.
    YKCxf3CloseStream(stream);
    return CxfWrapper::NOT_A_HANDLE;
}

// Shows the arrow while the question is open, since a command that runs meanwhile may have set
// another cursor.
MessageBox::Button ask(const QString& text, MessageBox::Buttons buttons) {
    const OverrideCursor cursor(Qt::ArrowCursor);
    return MessageBox::question(QApplication::activeWindow(), Customization::instance()->productName(), text, buttons,
                                MessageBox::Button::No);
}

// Leaves by exception, so that a refusal can't be mistaken for a failure that was answered with
// false.
[[noreturn]] void cancelCommand() {
    throw Exception(Exception::CancelledByUser, QStringLiteral("User canceled command."));
}

} // namespace

// --- Streams

YKStreamHandle CxfWrapper::openReadCxfStream(const QString& path) {
    const auto fail = [](const QString& text) {
        cxfError(text);
        return NOT_A_HANDLE;
    };
    if (!QFile::exists(path))
        return fail(QStringLiteral("CxF3 file not found: %1").arg(path));
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return fail(QStringLiteral("Cxf3 file open failed: %1").arg(path));
    RFStatus status = YK_OK;
    YKStreamHandle stream = YKCxf3OpenStream(&status);
    if (status != YK_OK)
        return fail(QStringLiteral("Cxf3 stream open failed: %1").arg(path));
    // Overwrites the handle on purpose: after a failed parse the old one is closed, and the zero
    // that replaces it selects the error branch below.
    stream = parsed(stream, FileUtility::contentOf(file), status);
    return stream ? stream : fail(QStringLiteral("Error %1 while parsing Cxf3 file: %2").arg(status).arg(path));
}

YKStreamHandle CxfWrapper::openCxfStream(const QString& text) {
    RFStatus status = YK_OK;
    YKStreamHandle stream = YKCxf3OpenStream(&status);
    if (status != YK_OK) {
        cxfError(QStringLiteral("Cxf3 stream open failed: %1").arg(status));
        return NOT_A_HANDLE;
    }
    stream = parsed(stream, text.toUtf8(), status);
    // A failed parse is only logged here; the null handle then goes out through the common return.
    if (!stream)
        cxfError(QStringLiteral("Error %1 while parsing Cxf3 stream").arg(status));
    return stream;
}

void CxfWrapper::closeCxfStream(YKStreamHandle stream) {
    YKCxf3CloseStream(stream);
}

// When the file can't be opened, the text keeps what it held before.
bool CxfWrapper::readCxfString(const QString& path, QString& text) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly | QIODevice::Text))
        return cxfError(QObject::tr("Unable to load file: %1").arg(path));
    text = QString::fromUtf8(FileUtility::contentOf(file).constData()); // up to the first NUL, like the engine
    Logger::general().message(QStringLiteral("Read in Cxf file: ") + path);
    return true;
}

// --- What a document holds

QString CxfWrapper::getCustomAttribute(const QString& text, const QString& key) {
    const CxfStream stream;
    if (!stream) {
        cxfNote(QStringLiteral("Error opening stream."));
        return {};
    }
    const EngineMap attributes(YKNameValueMapCreate());
    _YKColor** colors = nullptr;
    int count = 0;
    void* reserved = nullptr;
    CxfMessage message;
    RFStatus status = YK_OK;
    YKPatchDataWithCustomAttributesUnmarshalFromCxf3(stream.handle(), engineText(text).get(), &colors, &count,
                                                     &reserved, attributes.get(), message.out(), &status);
    // Attributes come along with the patches, so a document without colours gives no attribute
    // either, even if the call itself succeeded.
    if (status != YK_OK || !colors || count == 0) {
        cxfNote(QStringLiteral("Error unmarshalling Patch Set info from Cxf. Error: %1").arg(message.text()));
        return {};
    }
    // A key that isn't there gives an empty text as well, so the caller can't tell it from a
    // document that failed to unmarshal.
    return RefraxUtilities::convertYKNameValueMapToQMap(attributes.get()).value(key);
}

// Judges the group by the colour space of its first colour alone; later colours are not looked at.
bool CxfWrapper::hasSpectralData(YKStreamHandle stream, const QString& objectType) {
    // Takes the status by value, so each engine call needs its own check right after it, before
    // the next call overwrites the status.
    const auto check = [&](RFStatus status, const QString& what) {
        if (status != YK_OK)
            throw Exception(Exception::Failure,
                            QStringLiteral("CxfWrapper::hasSpectralData(): Error reading %1.\nObjectType: %2\n"
                                           "     Error: %3")
                                .arg(what, objectType)
                                .arg(status));
    };
    _YKColor** colors = nullptr;
    unsigned long count = 0;
    RFStatus status = YK_OK;
    YKCxf3GetColors(stream, engineText(objectType).get(), &colors, &count, &status);
    check(status, QStringLiteral("CxF colors"));
    const YKColorSpace space = YKColorGetColorSpace(colors[0], &status);
    check(status, QStringLiteral("CxF colorspace"));
    return space == YK_SPECTRAL;
}

bool CxfWrapper::isColorSpacePresent(const int* spaces, int count, YKColorSpace space) {
    // Searches the half-open range from spaces to spaces + count, so a count of 0 answers false.
    return std::find(spaces, spaces + count, space) != spaces + count;
}

// The value is 0 after each false answer, whatever the caller had in it.
bool CxfWrapper::getIntFromYKColorUserMap(_YKColor* color, const QString& map, const QString& key, int& value) {
    value = 0;
    RFStatus status = YK_OK;
    _YKNameValueMap* const entries = YKColorGetUserMap(color, engineText(map).get(), &status); // the colour's own
    if (status != YK_OK || !entries)
        return false;
    // Unlike the map, which stays with the colour, the text of the entry is handed over and has to
    // be released here.
    const EngineText text(YKNameValueMapGetValue(entries, engineText(key).get(), &status));
    if (status != YK_OK || !text)
        return false;
    // Text that isn't a whole number still counts as found: "12" gives 12, while "12.5" gives 0,
    // both with true.
    value = fromEngineText(text.get()).toInt();
    return true;
}

bool CxfWrapper::pickCxfObjectType(const QStringList& objectTypes, const QString&, QString& chosen) {
    // Takes one override cursor off so that the dialog doesn't show a busy one; it isn't set again
    // afterwards.
    QApplication::restoreOverrideCursor();
    ComboPickerDialog dialog(QApplication::activeWindow());
    dialog.setModal(true);
    dialog.setWindowTitle(QObject::tr(" Select measurement data"));
    dialog.setPrompt(QObject::tr("This file contains different types of measurement data. Please select which type you "
                                 "would like to import:"));
    // Works on a copy because replaceInStrings changes the list in place. A group "Spot_A" is
    // offered as "Spot A", but the caller must get the name with its underscore.
    QStringList choices = objectTypes;
    dialog.loadChoices(choices.replaceInStrings(QStringLiteral("_"), QStringLiteral(" ")));
    if (runDialog(dialog) != QDialog::Accepted || dialog.getChoice() < 0)
        return false;
    // The choices keep the order of the groups, so the chosen index also finds the original name.
    chosen = objectTypes.at(dialog.getChoice());
    return true;
}

bool CxfWrapper::pickImportAsIs(const QString& standardName, const QString& details) {
    QString text = QObject::tr("Chromaforge recommends YKGA color measurements.\n\n");
    if (!details.isEmpty())
        text += details + QStringLiteral("\n\n");
    text += QObject::tr("Continue to import as %1?").arg(standardName);
    // Anything but Yes cancels the whole command, so this function returns true or doesn't return.
    if (ask(text, MessageBox::Button::Yes | MessageBox::Button::No) != MessageBox::Button::Yes)
        cancelCommand();
    return true;
}

bool CxfWrapper::pickYKGAConvert(const QString& standardName) {
    const auto answer =
        ask(QObject::tr("The calibration standard for the colors you want to import is '%1'.\n\nConvert "
                        "colors to the YKGA standard (recommended)?")
                .arg(standardName),
            MessageBox::Button::Yes | MessageBox::Button::No | MessageBox::Button::Cancel);
    // Three outcomes: Yes converts, No imports without conversion and answers false, and Cancel
    // ends the command by exception.
    if (answer == MessageBox::Button::Cancel)
        cancelCommand();
    return answer == MessageBox::Button::Yes;
}
