#pragma once

#include <QString>
#include <QVector>

class QWidget;

// One page of the gallery: a family of widgets, each in all its states, or a dialog.
struct GalleryPage {
    QString name;
    QWidget* (*make)();
    bool moves = false; // something on it is animated
};

const QVector<GalleryPage>& galleryPages();

QWidget* buttonsPage();
QWidget* workPage();
QWidget* inputsPage();
QWidget* rolesPage();
QWidget* treesPage();
QWidget* chromaticityPage();
QWidget* spectraPage();
QWidget* chartsPage();
QWidget* panelsPage();
QWidget* overlaysPage();
QWidget* maskPage();
QWidget* messagePage();
QWidget* questionPage();
QWidget* confirmationPage();
QWidget* importPage();
QWidget* choicePage();
QWidget* preferencesPage();
QWidget* styleSheetPage();
