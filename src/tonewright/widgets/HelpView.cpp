/*
 * Shows help pages, which lie as files in the folders that Customization lists. setHelpContent()
 * takes a topic, textOf() reads its page and puts the names in, and the text browser displays the
 * result. A clicked link comes back through followLink() to setHelpContent(), and topicOf() finds
 * the topic for a widget in its What's This text.
 */
#include "widgets/HelpView.h"

#include "foundation/Customization.h"
#include "ui_HelpViewForm.h"

#include <QFile>
#include <QStringDecoder>

namespace {

constexpr QLatin1String HtmlExtension(".htm");

// The page as it was written: once the text browser has read it, tags it doesn't know are gone.
QString readPage(const QStringList& folders, const QString& topic) {
    // The first folder with a file that can be opened wins, so the order of the folders decides.
    // Nothing is put between folder and topic, so a folder has to end with its separator.
    for (const QString& folder : folders) {
        QFile file(folder + topic + HtmlExtension);
        if (!file.open(QIODevice::ReadOnly))
            continue;
        const QByteArray bytes = file.readAll();
        // The bytes themselves tell the encoding, by a byte order mark or the charset named in the
        // page; UTF-8 is assumed if they don't.
        return QStringDecoder::decoderForHtml(bytes)(bytes);
    }
    return {};
}

} // namespace

HelpView::HelpView(QWidget* parent)
    : QWidget(parent)
    , _form(std::make_unique<Ui::HelpViewForm>()) {
    _form->setupUi(this);
    setObjectName(QStringLiteral("_helpView"));

    QStringList folders;
    Customization::instance()->getHelpSearchPath(folders);
    // Lets the browser find what a page refers to by a relative name, such as its pictures.
    _form->_textEdit->setSearchPaths(folders);
    connect(_form->_textEdit, &QTextBrowser::anchorClicked, this, &HelpView::followLink);
}

HelpView::~HelpView() = default;

void HelpView::setHelpContent(const QString& topic) {
    // An empty topic, or one that this edition doesn't show, leaves the present page and topic()
    // unchanged.
    if (topic.isEmpty() || !Customization::instance()->shouldShowHelpTopic(topic))
        return;

    // Set even if no page turns up, so topic() then names the one reported as not found.
    _topic = topic;
    if (const QString page = textOf(topic); page.isEmpty())
        _form->_textEdit->setPlainText(tr("Topic '%1' not found.").arg(topic));
    else
        _form->_textEdit->setHtml(page);
}

QString HelpView::textOf(const QString& topic) {
    Customization* const edition = Customization::instance();
    QStringList folders;
    edition->getHelpSearchPath(folders);
    QString page = readPage(folders, topic);
    page.replace(QLatin1String("Chromaforge"), edition->productName(), Qt::CaseInsensitive);
    page.replace(QLatin1String("<monitor>"), edition->hasRGBPrimaries() ? edition->firmName() : QString(),
                 Qt::CaseInsensitive);
    return page;
}

QString HelpView::topicOf(const QWidget* widget) {
    // Climbs from parent to parent until one has a text. A window is the last to be asked, so a
    // dialog without a topic doesn't take that of the window behind it.
    while (widget && widget->whatsThis().isEmpty())
        widget = widget->isWindow() ? nullptr : widget->parentWidget();
    return widget ? widget->whatsThis() : QString();
}

// Links lead to other topics or to a place on the same page.
void HelpView::followLink(const QUrl& link) {
    // An address with a scheme is not relative and isn't followed.
    if (!link.isRelative())
        return;
    // A link to curves.htm#black opens the topic curves and then scrolls to black; the page has to
    // be set first, as the anchor is looked up in it. A link of just #black has an empty path and
    // keeps the page.
    if (link.path().endsWith(HtmlExtension))
        setHelpContent(link.path().chopped(HtmlExtension.size()));
    if (link.hasFragment())
        _form->_textEdit->scrollToAnchor(link.fragment());
}

#include "moc_HelpView.cpp"
