// The navigator's guidance: the pointer of the basic mode, the steps that take a dragged asset, and the hint that
// assets can be dragged at all.

#include "foundation/Customization.h"
#include "foundation/WorkflowSettings.h"
#include "ui_WorkflowViewForm.h"
#include "widgets/ClickableWidget.h"
#include "widgets/DragIntroWidget.h"
#include "widgets/Pictures.h"
#include "widgets/WidgetMask.h"
#include "widgets/WidgetTopLabel.h"
#include "workflow/StepFiles.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowLayouts.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"

#include <QAbstractButton>
#include <QDropEvent>
#include <QGridLayout>
#include <QPainterPath>
#include <QPropertyAnimation>
#include <algorithm>
#include <chrono>

using namespace std::chrono_literals;

namespace {

constexpr int AreasTop = 30;
constexpr int PointerTop = 28;

bool isBasicMode() {
    return WorkflowSettings::getInstance()->getUseEasyMode();
}

// Beneath the title, and so narrow that nothing is seen of it.
QRect restingPlace(int top, int height) {
    return {0, top, 0, height};
}

// Of a page: over the navigator, where it lies without one, it covers all.
bool coversButton(const QWidget& hint, const QWidget* navigator) {
    const QWidget* const page = hint.parentWidget();
    return page != navigator &&
           std::ranges::any_of(page->findChildren<QAbstractButton*>(), [&](const QAbstractButton* button) {
               return button->isVisible() && !hint.isAncestorOf(button) &&
                      hint.geometry().intersects({button->mapTo(page, QPoint()), button->size()});
           });
}

QRegion rounded(const QRect& rect) {
    QPainterPath path;
    path.addRoundedRect(rect, 10, 10);
    return QRegion(path.toFillPolygon().toPolygon());
}

} // namespace

// --- The pointer. The monitor maker's edition has it in every mode.

void WorkflowView::initEasyMode() {
    _leftArea = new ClickableWidget(this);
    _rightArea = new ClickableWidget(this);
    _pointer = new WidgetTopLabel(this);
    _pointer->lower(); // its frame must not cross the mark of a step that is still to be done
    connect(_leftArea, &ClickableWidget::sgClicked, this, &WorkflowView::onAreaClicked);
    connect(_rightArea, &ClickableWidget::sgClicked, this, &WorkflowView::onAreaClicked);

    if (!Customization::isNorvik()) {
        for (ClickableWidget* const area : {_leftArea, _rightArea}) {
            area->setAttribute(Qt::WA_StyledBackground);
            area->setStyleSheet(QStringLiteral("othersteps"));
        }
    }
    for (QWidget* const widget : std::initializer_list<QWidget*>{_pointer, _leftArea, _rightArea}) {
        auto* const animation = new QPropertyAnimation(widget, "geometry");
        animation->setDuration(500);
        animation->setEasingCurve(QEasingCurve::InOutCubic);
        _glide.addAnimation(animation);
        widget->setGeometry(restingPlace(AreasTop, height()));
    }

    _intro = new DragIntroWidget(this);
    _intro->hide();
    _introTimer.setSingleShot(true);
    connect(&_introTimer, &QTimer::timeout, this, &WorkflowView::onHideIntroWidget);
}

// Whoever clicks a step means that one, however far it is. Beside the steps the areas lead one back or on.
void WorkflowView::onAreaClicked(const QPoint& position) {
    const auto* const area = static_cast<QWidget*>(sender());
    if (WorkflowButton* const step = stepAt(area->mapTo(this, position)))
        step->click();
    else if (area == _leftArea)
        emit sgPeviousWorkflowStep();
    else
        emit sgNextWorkflowStep();
}

void WorkflowView::updateEasyModeIndicator() {
    const WorkflowButton* const step = currentStep();
    if (!step || !(isBasicMode() || Customization::isNorvik()))
        return;

    const QSize size = Pictures::size(_pointer->pixmap(Qt::ReturnByValue));
    const int half = size.width() / 2;
    // The pictures of the two editions have their frames in different places.
    const int shift = Customization::isNorvik() ? 10 : 0;
    const int centre = (step->geometry().right() + step->mapTo(this, QPoint(shift, 0)).x()) / 2;
    const int bottom = AreasTop + size.height() - 13;
    const QRect places[] = {
        {QPoint(centre - half, PointerTop), size},
        {QPoint(0, AreasTop), QPoint(centre - half + 9, bottom)},
        {QPoint(centre + half - 2, AreasTop), QPoint(width(), bottom)},
    };
    _glide.stop();
    for (int i = 0; i < _glide.animationCount(); ++i)
        static_cast<QPropertyAnimation*>(_glide.animationAt(i))->setEndValue(places[i]);
    _glide.start();
}

void WorkflowView::turnEasyMode(bool on) {
    buildWorkflowSteps();
    _leftArea->setVisible(on);
    _rightArea->setVisible(on);
    if (on) {
        _intro->hide();
        _leftArea->raise();
        _rightArea->raise();
        goFirst(true);
    } else {
        _glide.stop();
        _pointer->setGeometry(restingPlace(PointerTop, height()));
        offerIntro();
    }
    _currentStep = 0;
    updateEasyModeIndicator();
}

void WorkflowView::resizeEvent(QResizeEvent* event) {
    QFrame::resizeEvent(event);
    placeIntro();
    QTimer::singleShot(50ms, this, &WorkflowView::updateEasyModeIndicator); // once the steps have their places
}

void WorkflowView::showEvent(QShowEvent* event) {
    QFrame::showEvent(event);
    updateEasyModeIndicator();
    offerIntro();
}

void WorkflowView::hideEvent(QHideEvent* event) {
    QFrame::hideEvent(event);
    if (_intro)
        _intro->vanish();
}

// --- Without a mouse, or without seeing the captions

void WorkflowView::prepareForKeyboard() const {
    for (int i = 1; i < _steps.size(); ++i)
        setTabOrder(_steps[i - 1], _steps[i]);
    for (WorkflowButton* const step : _steps)
        step->setAccessibleName(ui->_titleLabel->text()); // the only step has that of the workflow
    for (const QGridLayout* const row : findChildren<QGridLayout*>())
        for (int column = 0; column < row->columnCount(); ++column) {
            const QLayoutItem* const step = row->itemAtPosition(0, column);
            const QLayoutItem* const caption = row->itemAtPosition(row->rowCount() - 1, column);
            if (step && caption && qobject_cast<WorkflowButton*>(step->widget()))
                step->widget()->setAccessibleName(caption->widget()->property("text").toString().simplified());
        }
    for (const WorkflowLink& link : WorkflowLink::all())
        (ui.get()->*link.button)->setAccessibleName((ui.get()->*link.label)->text().simplified());
}

// --- The hint that assets can be dragged, offered once, on the first page that has room for it

void WorkflowView::offerIntro() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const bool isBasicWorkflow = type == WorkflowType_DisplayProfileEasy || type == WorkflowType_ProjectorProfileEasy ||
                                 type == WorkflowType_PrinterProfileEasy;
    const bool hasStep = _workflowModel && _workflowModel->getActiveWorkflowStep() != WorkflowStep_Unknown;
    if (!_isIntroPending || !isVisible() || isBasicWorkflow || !hasStep || !_intro->getHintSetting())
        return;

    placeIntro();
    if (coversButton(*_intro, this))
        return;
    _isIntroPending = false;
    const bool takesAssets = type != WorkflowType_DisplayUniformity && type != WorkflowType_LoadCalibration;
    if (takesAssets)
        onLaunchIntroWidget();
}

void WorkflowView::onLaunchIntroWidget() {
    if (isBasicMode())
        return;
    showIntroWidget(true);
    _introTimer.start(10s);
}

void WorkflowView::onHideIntroWidget() {
    showIntroWidget(false);
}

void WorkflowView::setIntroPlace(QWidget* page) {
    _intro->setParent(page);
    page->installEventFilter(this);
    _intro->hide();
}

void WorkflowView::placeIntro() {
    const QRect page = _intro->parentWidget()->rect();
    const int height = std::min(page.height(), _intro->maximumHeight());
    _intro->setGeometry(0, page.height() - height, page.width(), height);
}

void WorkflowView::showIntroWidget(bool show) {
    if (!show) {
        if (_intro->isVisible())
            _intro->hideIntro();
        return;
    }
    placeIntro();
    _intro->show();
    _intro->raise();
    _intro->showIntro();
    // Another page may come meanwhile, or an instrument with which buttons appear.
    auto* const look = new QTimer(_intro);
    connect(look, &QTimer::timeout, this, [this, look] {
        const bool isInTheWay = _intro->isVisible() && coversButton(*_intro, this);
        if (isInTheWay)
            _intro->vanish();
        _isIntroPending |= isInTheWay;
        if (!_intro->isVisible())
            look->deleteLater();
    });
    look->start(100ms);
}

// --- The steps that take a dragged asset

void WorkflowView::initMaskWidget() {
    _dropMask = new WidgetMask(this);
    _dropMask->setMouseTracking(true);
    _dropMask->show();
    connect(_dropMask, &WidgetMask::sgDropFile, this, &WorkflowView::onDropMask);
}

void WorkflowView::onAssetDragged(const QString& path) {
    _dropTargets.clear();
    QRegion region(rect());
    for (const Step* const its : std::as_const(_workflowSteps)) {
        WorkflowButton* const step = its->button;
        if (!step->isVisible() || !step->takes(path))
            continue;
        _dropTargets.append(step);
        region -= rounded(QRect(step->mapTo(this, QPoint()), step->size()));
    }
    // What is dropped beside them goes to the last one.
    if (WorkflowButton* const meant = findStep(StepFiles::meantStep(WorkflowModel::getWorkflowType(), path));
        _dropTargets.removeOne(meant))
        _dropTargets.append(meant);
    _dropMask->showMask(rect());
    _dropMask->setMask(region);
}

void WorkflowView::onAssetReleased() {
    _dropTargets.clear();
    _dropMask->hideMask();
}

void WorkflowView::onDropMask(QDropEvent* event) {
    WorkflowButton* step = stepAt(event->position().toPoint());
    if (!_dropTargets.isEmpty() && !_dropTargets.contains(step))
        step = _dropTargets.last();
    if (step)
        step->dropEvent(event);
}

// --- Files that are chosen in the asset browser

// The page that is open gets what it can use, and else the last one that the menu offers the file to. Measurements of
// the user's own charts always come to the page that measures, where there is one.
void WorkflowView::onFileOpened(const QString& path) {
    const QString kind = StepFiles::suffixOf(path);
    const bool isOwnChart = kind == QLatin1String("cmxf") || kind == QLatin1String("rmxf");
    WorkflowButton* const measurement = isOwnChart ? findStep(WorkflowStep_Measurement) : nullptr;
    for (WorkflowButton* const step : {measurement, currentStep()})
        if (step && step->take({path}))
            return;
    onFilesChosen(StepFiles::meantStep(WorkflowModel::getWorkflowType(), path), {path});
}

void WorkflowView::onFilesChosen(eWorkflowStep step, const QStringList& paths) {
    if (WorkflowButton* const button = findStep(step))
        button->take(paths);
}

WorkflowButton* WorkflowView::findStep(eWorkflowStep step) const {
    const auto found = std::ranges::find(_steps, sharedStep(step), [](auto* its) { return sharedStep(its->step()); });
    return found == _steps.end() ? nullptr : *found;
}

WorkflowButton* WorkflowView::stepAt(const QPoint& position) const {
    for (WorkflowButton* const step : _steps)
        if (QRect(step->mapTo(this, QPoint()), step->size()).contains(position))
            return step;
    return nullptr;
}
