#pragma once

#include <QLabel>
#include <QVBoxLayout>
#include <QWidget>

// A page of the gallery under construction: rows of widgets, each with its state written below it.
class Exhibits : public QWidget {
public:
    Exhibits() {
        setAttribute(Qt::WA_StyledBackground);
        setStyleSheet(QStringLiteral("setuppage"));
        _rows.setSpacing(12);
    }

    void startRow(const QString& title = {}) {
        if (!title.isEmpty()) {
            auto* label = new QLabel(title, this);
            label->setStyleSheet(QStringLiteral("headline"));
            _rows.addWidget(label);
        }
        _row = new QHBoxLayout;
        _row->setSpacing(16);
        _rows.addLayout(_row);
        _row->addStretch();
    }

    template<typename Widget>
    Widget* add(Widget* widget, const QString& state, const QSize& size = {}) {
        if (size.isValid())
            widget->setFixedSize(size);
        auto* cell = new QVBoxLayout;
        cell->addWidget(widget, 0, Qt::AlignLeft);
        cell->addWidget(new QLabel(state, this));
        cell->addStretch();
        _row->insertLayout(_row->count() - 1, cell);
        return widget;
    }

    // Keeps what has been added at the top.
    Exhibits* finish() {
        _rows.addStretch();
        return this;
    }

private:
    QVBoxLayout _rows{this};
    QHBoxLayout* _row = nullptr;
};

// As if the pointer were over the widget.
inline void hover(QWidget* widget) {
    widget->setAttribute(Qt::WA_UnderMouse);
}
