/*
 * Asks a network printer for names over HTTP, once at the start and again whenever another queue
 * is selected, and lists them one to a row when the answer arrives.
 */
#include "link/printing/Management.h"

#include "link/printing/HTTPHandler.h"
#include "link/printing/PrinterList.h"
#include "ui_Management.h"

#include <QRegularExpression>

Management::Management(const QString& printerAddress, quint16 port, QWidget* parent)
    : QWidget(parent)
    , ui(std::make_unique<Ui::Management>())
    , _printerAddress(printerAddress)
    , _port(port) {
    ui->setupUi(this);
    setAttribute(Qt::WA_StyledBackground);
    // Filled before the signal is connected, since the first entry added changes the index and
    // would send a question of its own. The call below asks once, even with an empty list.
    fillPrinterList();
    connect(ui->_printerList, qOverload<int>(&QComboBox::currentIndexChanged), this, &Management::query);
    query();
}

Management::~Management() = default;

// A print queue's name can't hold blanks.
void Management::fillPrinterList() {
    const QRegularExpression model(QStringLiteral("Trellan[ _]K27"), QRegularExpression::CaseInsensitiveOption);
    ui->_printerList->addItems(PrinterList::getPrinters().filter(model));
    if (ui->_printerList->count() == 0)
        ui->label_9->setText(tr("Select Printer:\tNo Quellon Trellan K27 print drivers found!"));
}

void Management::query() {
    ui->_profileList->clearContents();
    // Replacing the handler destroys the former one with its connection, so a late answer to an
    // earlier question can't overwrite the list.
    _handler = std::make_unique<HTTPHandler>();
    connect(_handler.get(), &HTTPHandler::sgDoneParsing, this, &Management::parse);
    _handler->query(QStringLiteral("/get-printer-attributes?requested-attributes="
                                   "undefined-source-cmyk-text-supported,undefined-source-rgb-text-supported"),
                    _printerAddress, _port);
}

void Management::parse(const QStringList& names) {
    // The rows must exist before items are set; no names leave an empty table. The table owns the
    // items.
    ui->_profileList->setRowCount(names.size());
    for (int row = 0; row < names.size(); ++row)
        ui->_profileList->setItem(row, 0, new QTableWidgetItem(names[row]));
    ui->_profileList->resizeColumnToContents(0);
}

#include "moc_Management.cpp"
