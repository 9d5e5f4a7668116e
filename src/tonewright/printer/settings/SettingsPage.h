#pragma once

#include <QComboBox>
#include <QMap>

#include <functional>

// What the pages between the measurement and the profile have in common.
namespace SettingsPage {

// Reads or writes documents under the wait cursor. What they throw is logged and answered with false.
bool attempt(const std::function<bool()>& command);

// Whether the workflow at work may take anything from the profile. If not, the user has been told.
bool isUsableProfile(const QString& path);

// Offers to keep a file from elsewhere in the folder; true when it is there now.
bool offerCopy(QString folder, const QString& path);

// --- Combo boxes whose entries stand for the keys of a table of names

template<class Key>
void fill(QComboBox* combo, const QMap<Key, QString>& names) {
    combo->clear();
    for (auto name = names.begin(); name != names.end(); ++name)
        combo->addItem(*name, int(name.key()));
}

inline void select(QComboBox* combo, int key) {
    combo->setCurrentIndex(combo->findData(key));
}

template<class Key>
Key chosen(const QComboBox* combo) {
    return Key(combo->currentData().toInt());
}

} // namespace SettingsPage
