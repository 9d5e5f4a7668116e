#pragma once

#include "link/LinkProfileModel.h"

#include <QTimer>

// The last page of the device-link workflow: names the link, builds it and says what was linked. A link that is dropped
// on it brings back the profiles and settings that it was made from.
class LinkProfileView : public HotFolderProfileView {
    Q_OBJECT

public:
    explicit LinkProfileView(LinkProfileModel* model, QWidget* parent = nullptr);

    void setProfileModel(IccProfileModel* model) override; // a LinkProfileModel

    void recallProfile(const QString& path) override;
    void onResetView() override;
    void onUpdateView() override;
    void onRunProgressTimer(bool run) override;
    void on_cancelProfileButton_clicked() override;

signals:
    void sgRebuildAssetView(eWorkflowType type);
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool setGreen);
    void sgSourceProfileDropped(const QString& path);
    void sgDestinationProfileDropped(const QString& path);

public slots:
    void onProfileDropped(const QString& path);
    void onClearLinkProfileResults();

protected:
    void followFiles() override;
    void showProfileName() override;
    void showEvent(QShowEvent* event) override;
    QString objectionTo(const QString& name) const override;

private:
    LinkProfileWorkflow* workflow() const; // may be null
    void showProgress();
    void showLink();
    void onLinkFinished(bool result, const QString& error, int status);

    QTimer _progressTimer;
};
