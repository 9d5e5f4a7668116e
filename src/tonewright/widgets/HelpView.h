#pragma once

#include <QWidget>

#include <memory>

namespace Ui {
class HelpViewForm;
}

// The help pane: shows the page that belongs to a topic, with the product's and the monitor maker's names in it.
class HelpView : public QWidget {
    Q_OBJECT

public:
    explicit HelpView(QWidget* parent = nullptr);
    ~HelpView() override;

    void setHelpContent(const QString& topic);
    QString topic() const { return _topic; }
    static QString textOf(const QString& topic);   // empty where there is none
    static QString topicOf(const QWidget* widget); // its own, or that of what it is a part of
    void setHelpPointerPosition(int) {}

private:
    void followLink(const QUrl& link);

    std::unique_ptr<Ui::HelpViewForm> _form;
    QString _topic;
};
