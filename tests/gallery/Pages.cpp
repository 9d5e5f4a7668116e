/*
 * Holds the one table of gallery pages, each a title with the function that builds its widget,
 * from which both the tabs and the pictures are made, in this order.
 */
#include "Pages.h"

const QVector<GalleryPage>& galleryPages() {
    // Built on the first call and kept until the program ends, so takePictures() may hold
    // references to single entries. An entry without a third value has to come to rest.
    static const QVector<GalleryPage> pages = {
        {QStringLiteral("Buttons"), buttonsPage},
        {QStringLiteral("Buttons at work"), workPage, true},
        {QStringLiteral("Inputs"), inputsPage},
        {QStringLiteral("Roles"), rolesPage},
        {QStringLiteral("Trees"), treesPage},
        {QStringLiteral("Chromaticity"), chromaticityPage},
        {QStringLiteral("Spectra"), spectraPage},
        {QStringLiteral("Charts"), chartsPage},
        {QStringLiteral("Panels"), panelsPage},
        {QStringLiteral("Overlays"), overlaysPage},
        {QStringLiteral("Mask"), maskPage, true},
        {QStringLiteral("Message"), messagePage},
        {QStringLiteral("Question"), questionPage},
        {QStringLiteral("Confirmation"), confirmationPage},
        {QStringLiteral("Import"), importPage},
        {QStringLiteral("Choice"), choicePage},
        {QStringLiteral("Preferences"), preferencesPage},
        {QStringLiteral("Style sheet"), styleSheetPage},
    };
    return pages;
}
