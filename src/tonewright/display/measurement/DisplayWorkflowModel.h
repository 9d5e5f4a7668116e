/*
 * Declares the model that moves display workflows between files and the running program, and tells
 * listeners by signals when one has been loaded.
 */
#pragma once

#include "workflow/PageModels.h"

#include <QObject>

class DisplayMeasurementInfo;
class DisplayMeasurementModel;
class DisplayProfileOptionsInfo;

// Whole display workflows in files: targets, patch sets and measurements.
class DisplayWorkflowModel : public QObject, public DisplayWorkflowFiles {
    Q_OBJECT

public:
    DisplayWorkflowModel(DisplayMeasurementModel* measurementModel, DisplayProfileOptionsInfo& options,
                         DisplayMeasurementInfo& measurements);

    bool saveWorkFlow(const QString& path, const AttributeMap& attributes) override;
    bool workflowDropped(const QString& path, AttributeMap& attributes) override;

signals:
    void sgWorkflowDropped();
    void sgUpdateIndependentTitleString(const QString& title);

private:
    DisplayMeasurementModel* const _measurementModel;
    // Neither copied nor owned: both referenced objects have to outlive the model, and loading
    // writes into them.
    DisplayProfileOptionsInfo& _options;
    DisplayMeasurementInfo& _measurements;
};
