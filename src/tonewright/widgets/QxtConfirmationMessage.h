/*
 * Puts a stored answer in front of a message box. Where answers are kept is decided by static
 * members for all messages together; under which names and key, by the single object.
 * confirmMessage() does everything in one call. Whoever creates an object sets its texts and
 * overrides before exec(), because the lookup comes before the showing.
 */
#pragma once

#include "widgets/ChromaforgeDialog.h"

#include <QSettings>

class QCheckBox;

// A message that the user can silence: once its box is ticked, the answer is remembered in the settings and returned
// without showing the message again. What is remembered belongs to the message's title and texts.
class QxtConfirmationMessage : public ChromaforgeDialog {
    Q_OBJECT
    Q_PROPERTY(QString confirmationText READ confirmationText WRITE setConfirmationText)
    Q_PROPERTY(
        QString overrideSettingsApplication READ overrideSettingsApplication WRITE setOverrideSettingsApplication)
    Q_PROPERTY(QString overrideSettingsKey READ overrideSettingsKey WRITE setOverrideSettingsKey)
    Q_PROPERTY(
        QString overrideSettingsOrganization READ overrideSettingsOrganization WRITE setOverrideSettingsOrganization)
    Q_PROPERTY(bool rememberOnReject READ rememberOnReject WRITE setRememberOnReject)

public:
    explicit QxtConfirmationMessage(QWidget* parent = nullptr);
    QxtConfirmationMessage(const QString& text, const QString& informativeText, QWidget* parent,
                           StandardButtons buttons, const QString& unused = {});
    QxtConfirmationMessage(Icon icon, const QString& title, const QString& text, const QString& confirmationText,
                           StandardButtons buttons, QWidget* parent = nullptr, Qt::WindowFlags unused = {});

    // Returns the button clicked now or remembered from before. With NoButton as the default, an
    // agreeing button is chosen.
    static StandardButton confirmMessage(QWidget* parent, const QString& title, const QString& text,
                                         const QString& confirmationText = {},
                                         StandardButtons buttons = StandardButtons(Yes | No),
                                         StandardButton defaultButton = NoButton);

    // Reads the settings on each call, so it follows a reset() or a change of texts and overrides.
    bool isGoingToShowAgain() const { return showAgain() == NotRemembered; }

    QString confirmationText() const;
    void setConfirmationText(const QString& text);
    QString overrideSettingsApplication() const { return _overrideApplication; }
    // An empty name lifts the override, and the application's own name counts again.
    void setOverrideSettingsApplication(const QString& application) { _overrideApplication = application; }
    QString overrideSettingsKey() const { return _overrideKey; }
    // Messages with the same key share one answer, if they also use the same settings. An empty
    // key returns to the one made from the texts.
    void setOverrideSettingsKey(const QString& key) { _overrideKey = key; }
    QString overrideSettingsOrganization() const { return _overrideOrganization; }
    void setOverrideSettingsOrganization(const QString& organization) { _overrideOrganization = organization; }

    // Also remember an answer that refuses, such as Cancel.
    bool rememberOnReject() const { return _rememberOnReject; }
    void setRememberOnReject(bool remember) { _rememberOnReject = remember; }

    // Where the answers of all messages are kept.
    static QSettings::Format settingsFormat() { return format; }
    static void setSettingsFormat(QSettings::Format newFormat) { format = newFormat; }
    static QSettings::Scope settingsScope() { return scope; }
    static void setSettingsScope(QSettings::Scope newScope) { scope = newScope; }
    static QString settingsPath() { return path; }
    // The group within the settings: with the path "a" and the key "b", the entry is "a/b". Empty
    // means the top level.
    static void setSettingsPath(const QString& newPath) { path = newPath; }

public slots:
    // With a remembered answer, returns it at once and shows nothing.
    int exec() override;
    void reset();

private:
    // Also the default when the settings have no entry. It can't be mistaken for an answer, since
    // standard buttons have positive values and a rejected dialog gives 0.
    static constexpr int NotRemembered = -1;

    void initialize(const QString& confirmationText);
    // Called through finished(), with the result that exec() returns.
    void rememberAnswer(int result);
    int showAgain() const;
    void doNotShowAgain(int result);
    QString key() const;
    QString organizationName() const;
    QString applicationName() const;
    // Opens the settings, enters the group and passes them to the access, whose result it returns.
    // As a template defined in the source file, it can be used only there.
    template<typename Access>
    auto withSettings(Access access) const;

    static QString path;
    static QSettings::Format format;
    static QSettings::Scope scope;

    bool _rememberOnReject = false;
    // Created by initialize() and owned by the dialog as its child, so it is not deleted here.
    QCheckBox* _confirmation = nullptr;
    QString _overrideApplication;
    QString _overrideKey;
    QString _overrideOrganization;
};
