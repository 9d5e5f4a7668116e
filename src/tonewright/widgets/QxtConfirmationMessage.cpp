/*
 * Runs a message box whose answer can be kept. exec() first looks for a stored result and returns
 * it unseen; otherwise the dialog runs, and its finished() signal leads to rememberAnswer(), which
 * stores the result if the box is ticked. Reading, writing and removing all go through
 * withSettings() and key(), so they meet at the same entry as long as texts, overrides and the
 * shared settings stay unchanged.
 */
#include "widgets/QxtConfirmationMessage.h"

#include "foundation/SettingsFormat.h"

#include <QCheckBox>
#include <QCoreApplication>
#include <QPushButton>

namespace {

// The last resort, when neither an override nor the application gives a name. Answers stored under
// these names are lost to the program if they change.
const QLatin1String DEFAULT_ORGANIZATION("Corvane");
const QLatin1String DEFAULT_APPLICATION("Chromaforge");

QString firstNonEmpty(const QString& first, const QString& second, const QString& last) {
    if (!first.isEmpty())
        return first;
    return second.isEmpty() ? last : second;
}

} // namespace

// Shared by all messages, so set them before the first one is asked: answers stored elsewhere are
// not found afterwards.
QString QxtConfirmationMessage::path;
QSettings::Format QxtConfirmationMessage::format = QSettings::NativeFormat;
QSettings::Scope QxtConfirmationMessage::scope = QSettings::UserScope;

QxtConfirmationMessage::QxtConfirmationMessage(QWidget* parent)
    : QxtConfirmationMessage({}, {}, parent, Ok | Cancel) {}

QxtConfirmationMessage::QxtConfirmationMessage(const QString& text, const QString& informativeText, QWidget* parent,
                                               StandardButtons buttons, const QString&)
    : ChromaforgeDialog(text, informativeText, parent, buttons) {
    initialize({});
}

QxtConfirmationMessage::QxtConfirmationMessage(Icon icon, const QString& title, const QString& text,
                                               const QString& confirmationText, StandardButtons buttons,
                                               QWidget* parent, Qt::WindowFlags)
    : ChromaforgeDialog(icon, title, text, parent, buttons) {
    initialize(confirmationText);
}

// Every constructor ends up here. If the message has both Yes and Ok, Ok comes later in the loop
// and becomes the default.
void QxtConfirmationMessage::initialize(const QString& confirmationText) {
    // Only a null text gets the standard words; one that is empty but not null leaves the box
    // without any.
    _confirmation = new QCheckBox(confirmationText.isNull() ? tr("Do not show again.") : confirmationText, this);
    QPalette palette = _confirmation->palette();
    palette.setBrush(QPalette::WindowText, Qt::white);
    _confirmation->setPalette(palette);
    setCheckBox(_confirmation);
    // Else the check box has the focus, and Enter does nothing.
    for (const StandardButton agreeing : {Yes, Ok})
        if (button(agreeing))
            setDefaultButton(agreeing);

    // Not done(): a click on a button doesn't pass there.
    connect(this, &QDialog::finished, this, &QxtConfirmationMessage::rememberAnswer);
}

QMessageBox::StandardButton QxtConfirmationMessage::confirmMessage(QWidget* parent, const QString& title,
                                                                   const QString& text, const QString& confirmationText,
                                                                   StandardButtons buttons,
                                                                   StandardButton defaultButton) {
    // No buttons yet: the loop adds them one by one, to see the role of each.
    QxtConfirmationMessage message(NoIcon, title, text, confirmationText, NoButton, parent);
    // Each standard button is a single bit, so doubling the value walks through them all.
    for (int value = FirstButton; value <= LastButton; value <<= 1) {
        const auto standardButton = static_cast<StandardButton>(value);
        if (!buttons.testFlag(standardButton))
            continue;
        QPushButton* button = message.addButton(standardButton);
        const ButtonRole role = message.buttonRole(button);
        const bool agrees = role == AcceptRole || role == YesRole;
        // Without a wish of the caller, the first agreeing button becomes the default: Yes for Yes
        // | No. Otherwise it is the one asked for, provided it is among the buttons.
        if (!message.defaultButton() && (defaultButton == NoButton ? agrees : standardButton == defaultButton))
            message.setDefaultButton(button);
    }
    const int answer = message.exec();
    // -1 stands for no button, so callers get Cancel instead.
    return answer == NotRemembered ? Cancel : static_cast<StandardButton>(answer);
}

int QxtConfirmationMessage::exec() {
    const int remembered = showAgain();
    return remembered == NotRemembered ? ChromaforgeDialog::exec() : remembered;
}

void QxtConfirmationMessage::rememberAnswer(int result) {
    // Closed by its frame, the message was not answered.
    if (!_confirmation->isChecked() || (!clickedButton() && result == 0))
        return;
    // Cancel has the reject role and is kept only on request. No has a role of its own, NoRole,
    // and is therefore remembered like Yes.
    if (_rememberOnReject || buttonRole(clickedButton()) != RejectRole)
        doNotShowAgain(result);
}

QString QxtConfirmationMessage::confirmationText() const {
    return _confirmation->text();
}

void QxtConfirmationMessage::setConfirmationText(const QString& text) {
    _confirmation->setText(text);
}

// The return type is deduced from the access, so this definition has to stand above the methods
// that call it.
template<typename Access>
auto QxtConfirmationMessage::withSettings(Access access) const {
    // The application's own form of the toolkit's files; see there.
    const QSettings::Format fileFormat = format == QSettings::NativeFormat ? settingsFormat() : format;
    // Lives for one access only; its destructor writes what was changed, and the group needs no
    // explicit end.
    QSettings settings(fileFormat, scope, organizationName(), applicationName());
    if (!path.isEmpty())
        settings.beginGroup(path);
    return access(settings);
}

int QxtConfirmationMessage::showAgain() const {
    return withSettings([this](QSettings& settings) { return settings.value(key(), NotRemembered).toInt(); });
}

void QxtConfirmationMessage::doNotShowAgain(int result) {
    withSettings([&](QSettings& settings) { settings.setValue(key(), result); });
}

// Removes the entry for the present texts or override key; other messages keep theirs.
void QxtConfirmationMessage::reset() {
    withSettings([this](QSettings& settings) { settings.remove(key()); });
}

QString QxtConfirmationMessage::key() const {
    if (!_overrideKey.isEmpty())
        return _overrideKey;
    // A changed word, or another language, gives another number, and the message is shown again.
    // An override key survives such changes.
    const QByteArray texts = (windowTitle() + text() + informativeText()).toLocal8Bit();
    return QString::number(qChecksum(texts));
}

QString QxtConfirmationMessage::organizationName() const {
    return firstNonEmpty(_overrideOrganization, QCoreApplication::organizationName(), DEFAULT_ORGANIZATION);
}

QString QxtConfirmationMessage::applicationName() const {
    return firstNonEmpty(_overrideApplication, QCoreApplication::applicationName(), DEFAULT_APPLICATION);
}
