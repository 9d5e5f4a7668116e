/*
 * Settles two standards for a group of measurements: the one its values are declared to be in and
 * the one they are to be imported as. The declared one is read from the stream first, and if it
 * already equals the wanted one, nothing is asked. Otherwise the presence of spectral data, the
 * kind of workflow and whether the group is an anchor decide if the answer follows by rule or from
 * a dialog. Both standards travel as references through these steps, so each step builds on what
 * the one before left in them. False means a failure that the user has already seen, while a
 * refused dialog ends in an exception.
 */
#include "engine/CxfWrapper.h"

#include "colour/DeviceCalibrationStandards.h"
#include "engine/CxfFile.h"
#include "engine/CxfWrapperSupport.h"
#include "foundation/Customization.h"
#include "foundation/MessageBox.h"
#include "foundation/OverrideCursor.h"
#include "records/SharedConstants.h"
#include "vocabulary/Exception.h"
#include "widgets/ImportDeclareAndConvertDialog.h"

#include <QApplication>

// The road that every import of measurements takes: which calibration standard they are in, and which one the workflow
// wants them in.

namespace {

// Being a default argument, the source location is taken where refuse is called, so the log names
// the caller and not this helper.
bool refuse(const QString& text, std::source_location where = std::source_location::current()) {
    cxfError(text, where);
    MessageBox::critical(QApplication::activeWindow(), Customization::instance()->productName(), text);
    return false;
}

// Compares ranges of enum values, so it depends on their order: a workflow inserted between the
// limits counts as a display workflow.
bool isDisplayWorkflow(eWorkflowType workflow) {
    return (workflow >= WorkflowType_DisplayProfile && workflow <= WorkflowType_ProjectorProfileEasy) ||
           (workflow >= WorkflowType_DisplayQA && workflow <= WorkflowType_ProjectorQA);
}

// The words go into the middle of a sentence and are therefore in lower case; the dialog's mode
// gets them capitalized.
QString kindOfFile(bool isAnchor, eWorkflowType workflow) {
    if (isAnchor && workflow == WorkflowType_PrinterProfileOptimization)
        return QObject::tr("profile");
    if (isAnchor && workflow == WorkflowType_PrinterQA)
        return QObject::tr("reference measurement");
    return QObject::tr("measurement file");
}

QString capitalized(const QString& text) {
    return text.left(1).toUpper() + text.mid(1);
}

// How a document names a standard: 1 is the maker's own, 2 another one by its name, 0 none.
struct Declaration {
    int kind;
    QLatin1String name;
};

// Standards without a case of their own, such as as-measured and unknown, are written as kind 0
// without a name.
Declaration declarationOf(eDeviceCalibrationStandard standard) {
    switch (standard) {
    case CalibrationStandard_YKGA:
        return {1, {}};
    case CalibrationStandard_OWDI:
        return {2, cxfCalibrationOldOstwick};
    case CalibrationStandard_YKDI:
        return {2, cxfCalibrationOldCorvane};
    case CalibrationStandard_NIST:
        return {2, cxfCalibrationNIST};
    case CalibrationStandard_Reference:
        return {2, cxfCalibrationREFERENCE};
    default:
        return {0, {}};
    }
}

} // namespace

bool CxfWrapper::getCalibrationStandardOnly(YKStreamHandle stream, const QString& objectType,
                                            eDeviceCalibrationStandard& declared) {
    _YKUniString* name = nullptr;
    RFStatus status = YK_OK;
    YKCxf3GetCalibrationStandard(stream, engineText(objectType).get(), &name, &status);
    // Takes over the name before the status is looked at, so it is released on the error path too.
    // The raw pointer stays usable below as long as this object lives.
    const EngineText owned(name);
    if (status != YK_OK)
        return refuse(QObject::tr("Error reading the calibration standard from the CxF file.\nError: %1").arg(status));
    declared = CxfFile::findCalibrationStandard(fromEngineText(name));
    return true;
}

bool CxfWrapper::setCalibrationStandard(YKStreamHandle stream, const QString& objectType,
                                        eDeviceCalibrationStandard standard) {
    const auto [kind, name] = declarationOf(standard);
    RFStatus status = YK_OK;
    // Only kind 2 passes a name. The converted text is a temporary that lives until the call has
    // returned.
    YKCxf3SetCalibrationStandard(stream, engineText(objectType).get(), kind,
                                 name.isEmpty() ? nullptr : engineText(name).get(), &status);
    return status == YK_OK ||
           cxfError(QStringLiteral("Error setting calibration %1. Error: %2").arg(standard).arg(status));
}

bool CxfWrapper::getCalibrationStandard(YKStreamHandle stream, const QString& objectType,
                                        eDeviceCalibrationStandard& import, eDeviceCalibrationStandard& declared,
                                        bool isAnchor, eWorkflowType workflow) {
    if (!getCalibrationStandardOnly(stream, objectType, declared))
        return false;
    // Ordinary measurements always aim at YKGA, whatever the caller passed. For an anchor the
    // caller's value stays and is what the declared standard is compared with.
    if (!isAnchor)
        import = CalibrationStandard_YKGA;
    if (declared == import)
        return true;

    bool isSpectral = false;
    try {
        isSpectral = hasSpectralData(stream, objectType);
    } catch (const Exception& exception) {
        // Turns the exception into a message and false, so the only exception thrown on purpose
        // from here is the cancellation below.
        return refuse(exception.text());
    }
    if (promptImportCalibration(import, declared, isSpectral, isAnchor, workflow))
        return true;
    const QString cancelled = QStringLiteral("User canceled command.");
    cxfError(cancelled);
    throw Exception(Exception::CancelledByUser, cancelled);
}

bool CxfWrapper::promptImportCalibration(eDeviceCalibrationStandard& import, eDeviceCalibrationStandard& declared,
                                         bool hasSpectralData, bool isAnchor, eWorkflowType workflow) {
    auto choices = DeviceCalibrationStandards::getCalibrationDisplayMap(DevCalStringFormat_Long);
    // Looked up before the choices are changed, because an anchor loses the entry for the unknown
    // standard next.
    const QString wanted = choices.value(import);
    if (isAnchor) {
        choices.remove(CalibrationStandard_Unknown);
        // An anchor with a known standard keeps it without a question. One with an unknown
        // standard goes on, and the dialog then can't offer "unknown" to it.
        if (choices.contains(declared)) {
            import = declared;
            return true;
        }
    }
    // Display measurements are never converted or asked about; the declared standard stays as it
    // was read.
    if (isDisplayWorkflow(workflow)) {
        import = CalibrationStandard_AsMeasured;
        return true;
    }
    const bool isDeclared = declared != CalibrationStandard_Unknown;
    if (!hasSpectralData && isDeclared) {
        import = declared; // nothing to convert
        return true;
    }

    const QString kind = kindOfFile(isAnchor, workflow);
    QString prompt;
    // Without spectral data, only an undeclared group gets this far, so the dialog can just ask
    // for a declaration.
    if (!hasSpectralData) {
        prompt =
            QObject::tr("The %1 you want to import cannot be converted to another standard because spectral data is "
                        "not available.");
    } else {
        // The wanted name has to be filled in before the next sentence is appended. That sentence
        // brings a %1 of its own, which arg would otherwise replace with the same text.
        prompt = QObject::tr("Chromaforge recommends measurements that are calibrated to the %1 standard here. ")
                     .arg(wanted);
        prompt += isDeclared ? QObject::tr("The %1 you want to import uses a different standard.")
                             : QObject::tr("The %1 you want to import does not use a known standard.");
    }
    prompt = prompt.arg(kind);
    if (isDeclared)
        DeviceCalibrationStandards::getCalibrationDisplayMap(declared, choices);
    else
        prompt += QObject::tr("\n\nIf you know the calibration, you can declare it here.");

    const OverrideCursor cursor(Qt::ArrowCursor);
    ImportDeclareAndConvertDialog dialog;
    dialog.setPrompt(prompt);
    if (hasSpectralData)
        dialog.setMode(ImportDialogMode_Import, capitalized(kind));
    else
        dialog.setMode(ImportDialogMode_Declare, {});
    dialog.setImportAsCalibration(import);
    dialog.setDeclareChoices(choices);
    dialog.setDeclareAsCalibration(declared);
    // A refusal leaves both standards as they were; getCalibrationStandard turns this false into
    // the cancellation.
    if (runDialog(dialog) != QDialog::Accepted)
        return false;
    // With spectral data the user sets both ends of a conversion. Without it, the declared choice
    // becomes the import standard, as values that can't be converted stay in the standard they are
    // in.
    if (hasSpectralData) {
        declared = dialog.getDeclareAsCalibration();
        import = dialog.getImportAsCalibration();
    } else {
        import = dialog.getDeclareAsCalibration();
    }
    return true;
}
