#pragma once

#include <QComboBox>
#include <QList>
#include <QPair>

// What a combo box offers, in order, and what each entry stands for. The text "-" is a separator.
template<class Key>
class ChoiceList {
public:
    using Choice = QPair<Key, QString>;

    ChoiceList() = default;
    ChoiceList(const QList<Choice>& choices)
        : _choices(choices) {}

    void fill(QComboBox* combo) const {
        combo->clear();
        for (const Choice& choice : _choices) {
            if (isSeparator(choice))
                combo->insertSeparator(combo->count());
            else
                combo->addItem(choice.second);
        }
    }

    // Of the entry with that text
    Key key(const QString& text, Key fallback) const {
        for (const Choice& choice : _choices) {
            if (choice.second == text && !isSeparator(choice))
                return choice.first;
        }
        return fallback;
    }
    // Of the entry that is chosen in the combo box
    Key key(const QComboBox* combo, Key fallback) const { return key(combo->currentText(), fallback); }

    // Entries can be missing in the combo box; then the first one is selected.
    void select(QComboBox* combo, Key key) const { combo->setCurrentIndex(std::max(0, position(combo, key))); }
    void remove(QComboBox* combo, Key key) const { combo->removeItem(position(combo, key)); }
    bool contains(Key key) const { return !text(key).isEmpty(); }

private:
    static bool isSeparator(const Choice& choice) { return choice.second == QLatin1String("-"); }
    int position(const QComboBox* combo, Key key) const {
        return combo->findText(text(key), Qt::MatchFixedString | Qt::MatchCaseSensitive);
    }
    QString text(Key key) const {
        for (const Choice& choice : _choices) {
            if (choice.first == key && !isSeparator(choice))
                return choice.second;
        }
        return {};
    }

    QList<Choice> _choices;
};
