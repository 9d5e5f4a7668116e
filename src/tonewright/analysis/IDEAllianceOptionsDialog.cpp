/*
 * Lets the user fill in the options of a report, with six names picked from lists that live in the
 * workflow settings. A table of Field entries ties each name to its box, its two buttons and its
 * settings functions, so one pair of methods serves all six. Edits go into _options as they
 * happen, and plus and minus also write the settings at once. Each such change ends in refresh,
 * which rebuilds the box from the settings and the current name.
 */
#include "analysis/IDEAllianceOptionsDialog.h"

#include "foundation/WorkflowSettings.h"
#include "ui_IDEAllianceOptionsForm.h"

#include <QInputDialog>

// A name that is picked from those entered before.
struct IDEAllianceOptionsDialog::Field {
    // Points into the dialog's _options, so an entry may be used only as long as the dialog lives.
    QString* name;
    QComboBox* box;
    QPushButton *plus, *minus;
    QString promptTitle, promptLabel;
    // Member function pointers to the getter and setter of one list, called on the settings
    // instance in kept() and keep().
    QStringList (WorkflowSettings::*read)() const;
    void (WorkflowSettings::*write)(const QStringList&);

    QStringList kept() const { return (WorkflowSettings::getInstance()->*read)(); }
    void keep(const QStringList& names) const { (WorkflowSettings::getInstance()->*write)(names); }
};

IDEAllianceOptionsDialog::IDEAllianceOptionsDialog(const IDEAllianceOptionsInfo& options, QWidget* parent)
    : QDialog(parent)
    , ui(std::make_unique<Ui::IDEAllianceOptionsForm>())
    , _options(options) {
    ui->setupUi(this);
    using S = WorkflowSettings;
    const Field fields[] = {
        {&_options.companyName, ui->cbCompany, ui->btnCompanyPlus, ui->btnCompanyMinus, tr("Add Company"),
         tr("Company name:"), &S::getCompanyNames, &S::setCompanyNames},
        {&_options.location, ui->cbLocation, ui->btnLocationPlus, ui->btnLocationMinus, tr("Add Location"),
         tr("Location name:"), &S::getLocationNames, &S::setLocationNames},
        {&_options.client, ui->cbClient, ui->btnClientPlus, ui->btnClientMinus, tr("Add Client"), tr("Client name:"),
         &S::getClientNames, &S::setClientNames},
        {&_options.brand, ui->cbBrand, ui->btnBrandPlus, ui->btnBrandMinus, tr("Add Program"), tr("Program name:"),
         &S::getBrandNames, &S::setBrandNames},
        {&_options.jobID, ui->cbJobID, ui->btnJobIDPlus, ui->btnJobIDMinus, tr("Add Process"), tr("Process Name:"),
         &S::getJobIDNames, &S::setJobIDNames},
        {&_options.substrate, ui->cbSubstrate, ui->btnSubstratePlus, ui->btnSubstrateMinus, tr("Add Substrate"),
         tr("Substrate name:"), &S::getSubstrateNames, &S::setSubstrateNames},
    };
    for (const Field& field : fields) {
        // Connecting copies the entry into the handlers, because this array ends with the
        // constructor.
        connectField(field);
        refresh(field);
    }
    connect(ui->dateEditPrintedOn, &QDateEdit::dateChanged, this,
            [this](QDate date) { _options.printedOn = date.toString(); });
    // Set after the connection above, so that the change to today also reaches _options. The
    // description goes the other way: its text already comes from _options, so it is connected
    // afterwards.
    ui->dateEditPrintedOn->setDate(QDate::currentDate());
    ui->lineEditDescription->setText(_options.description);
    connect(ui->lineEditDescription, &QLineEdit::textChanged, this,
            [this](const QString& text) { _options.description = text; });
    connect(ui->_buttonBox, &QDialogButtonBox::accepted, this, &QDialog::accept);
    connect(ui->_buttonBox, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

IDEAllianceOptionsDialog::~IDEAllianceOptionsDialog() = default;

void IDEAllianceOptionsDialog::connectField(const Field& field) {
    // textActivated reports only what the user picks. Refilling the box in refresh does not
    // trigger it and so cannot overwrite the name.
    connect(field.box, &QComboBox::textActivated, this, [field](const QString& text) { *field.name = text; });
    connect(field.plus, &QPushButton::clicked, this, [this, field] {
        const QString name = QInputDialog::getText(this, field.promptTitle, field.promptLabel);
        // Cancelling and entering nothing both give an empty text and change nothing.
        if (name.isEmpty())
            return;
        *field.name = name;
        field.keep(field.kept() << name);
        refresh(field);
    });
    connect(field.minus, &QPushButton::clicked, this, [this, field] {
        QStringList names = field.kept();
        names.removeOne(field.box->currentText());
        field.keep(names);
        // Clearing the name makes refresh fall back to the first one left. With "A" and "B" kept,
        // removing "B" selects "A"; removing the last name leaves the option empty.
        field.name->clear();
        refresh(field);
    });
}

// An empty name takes the first kept one, or stays empty if there is none. A name that is not in
// the settings, such as one passed in with the options, is added to the box only and not stored.
void IDEAllianceOptionsDialog::refresh(const Field& field) {
    QStringList names = field.kept();
    if (field.name->isEmpty())
        *field.name = names.value(0);
    else if (!names.contains(*field.name))
        names += *field.name;
    field.box->clear();
    field.box->addItems(names);
    // With no names at all, indexOf gives -1, which leaves the box without a selection.
    field.box->setCurrentIndex(names.indexOf(*field.name));
    field.minus->setEnabled(!names.isEmpty());
}
