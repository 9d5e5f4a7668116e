/*
 * Selects a workflow, gives each listed file a twin under another name, and takes the pair to the
 * steps by drop, double click, context menu and key. Drops, double clicks and keys go through
 * arrives(): prepare, load _next.first, check with looksLoaded(), swap the pair. Because of the
 * swap, a page that still shows the previous load doesn't pass for a new one. The window has to be
 * on screen, as steps are found through visible buttons.
 */
#pragma once

#include "assets/AssetTreeView.h"
#include "shell/MainFrame.h"
#include "widgets/WidgetMask.h"
#include "workflow/Program.h"
#include "workflow/StepFiles.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowLayouts.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"

#include <QContextMenuEvent>
#include <QFileInfo>
#include <QMenu>
#include <QScrollArea>
#include <QTest>
#include <QTimer>
#include <gmock/gmock.h>

// Takes every file that the asset browser lists for a workflow to every step, by every way that there is, and looks
// whether its data is on the page that the user expects it on. Files that it doesn't list come from the desktop.
class EveryWay {
public:
    // Keeps references, so both have to outlive this object. The messages are emptied after each
    // check.
    EveryWay(MainFrame& window, std::vector<std::string>& messages)
        : _window(window)
        , _messages(messages) {}

    // Pages show the names of their files. For those that don't: something of the files that no new workflow has, and
    // the step that shows it.
    struct Mark {
        // May differ from the step that the file is taken to: looksLoaded() turns to this page
        // before it reads the text.
        eWorkflowStep step;
        QString text;
    };
    using Marks = std::map<eWorkflowStep, Mark>;

    QStringList fromDesktop; // further kinds of files, for every workflow

    using Prepare = std::function<void(const QString& path, eWorkflowStep step)>; // that it is taken to

    // Answers the kinds of files that there were.
    std::set<std::string> go(eWorkflowType type, TestChartColorSpace space, const Marks& marks = {},
                             const Prepare& prepare = {}) {
        _marks = marks;
        _prepare = prepare;
        _type = type;
        _space = space;
        _window.selectWorkflow(type, space);
        // Listed before the twins exist, so that a twin isn't taken for a file that needs a twin
        // of its own.
        const QStringList files = tree().rootIsDecorated() ? listedFiles() : QStringList(); // of an earlier workflow
        for (const QString& path : files)
            EXPECT_TRUE(QFile::copy(path, twinOf(path)));
        // The twins were copied on disk only. Double clicks and the menu need rows for them as
        // well, or rowOf() reports a failure.
        emit _window.sgRebuildAssetView(type);
        std::set<std::string> kinds;
        for (const QString& path : files) {
            const std::string trace = WorkflowModel::workflowTypeString(type).toStdString() + ' ' + path.toStdString();
            SCOPED_TRACE(trace);
            kinds.insert(StepFiles::kindOf(type, path).toStdString());
            const QString hint = rowOf(path).data(Qt::ToolTipRole).toString();
            EXPECT_TRUE(hint.contains(WorkflowFiles::areOf(type, path) ? "to load the workflow" : "to load the data"));
            _next = {path, twinOf(path)};
            const QList<eWorkflowStep> bright = brightSteps(path);
            EXPECT_FALSE(bright.isEmpty());
            if (!bright.isEmpty())
                takeEverywhere(bright);
        }
        // Listed kinds have been through the drops already. Kinds met here aren't added to the
        // set, so two desktop files of one unlisted kind are both taken, and the answer names
        // listed kinds only.
        for (const QString& path : std::as_const(fromDesktop))
            if (const std::string kind = StepFiles::kindOf(type, path).toStdString(); !kinds.contains(kind))
                takeFromDesktop(path);
        // A twin left behind could be listed by the next go(). Its own twin would have the same
        // name, as the last character is a ~ already, and the copy onto itself would fail.
        for (const QString& path : files)
            QFile::remove(twinOf(path));
        return kinds;
    }

private:
    AssetTreeView& tree() const { return *_window.findChild<AssetTreeView*>(); }
    WorkflowView& navigator() const { return *_window.findChild<WorkflowView*>(); }

    // With another name: each time the other of the two is loaded.
    static QString twinOf(const QString& path) {
        // Replaces the last character: chart.cmxf becomes char~.cmxf. A twin called chart~ would
        // contain the name chart, and looksLoaded() would find the first file's name on a page
        // that shows the twin. Names in one folder that differ in their last character alone get
        // the same twin, and the second copy fails, since QFile::copy doesn't overwrite.
        const QFileInfo file(path);
        return file.path() + '/' + file.completeBaseName().chopped(1) + "~." + file.suffix();
    }

    void takeFromDesktop(const QString& path) {
        const std::string trace = WorkflowModel::workflowTypeString(_type).toStdString() + ' ' + path.toStdString();
        SCOPED_TRACE(trace);
        QFile::copy(path, twinOf(path));
        _next = {path, twinOf(path)};
        // Steps that take the file have to show it, the others have to refuse the drop. A refused
        // drop doesn't go through arrives(), so the pair isn't swapped for it.
        for (const eWorkflowStep step : steps())
            if (StepFiles::takes(_type, step, path))
                arrives(step, "from the desktop", [&](const QString& next) {
                    EXPECT_TRUE(DroppedFiles::fromDesktop({next}).dropOn(buttonOf(step)));
                });
            else
                EXPECT_FALSE(DroppedFiles::fromDesktop({path}).dropOn(buttonOf(step))) << step;
        QFile::remove(twinOf(path));
    }

    void takeEverywhere(const QList<eWorkflowStep>& bright) {
        const bool isOwnChart = _next.first.endsWith("cmxf") || _next.first.endsWith("rmxf"); // always measurements
        for (const eWorkflowStep step : bright)
            arrives(step, "dropped", [&](const QString& path) { drop(path, step); });
        // A double click names no step, so the expected one follows from the page that is open. If
        // that step is bright, it gets the file. Otherwise it's the last of the file's uses that
        // has a text: with such uses at steps 2 and 5, and step 7 open, step 5 is meant. Without
        // such a use, the open step remains the expected one.
        for (const eWorkflowStep open : steps()) {
            eWorkflowStep meant = open;
            for (const StepFiles& use : StepFiles::uses(_type, _next.first))
                if (!bright.contains(open) && use.text)
                    meant = use.step;
            // Overrules the open step even where that one is bright.
            if (isOwnChart && bright.contains(WorkflowStep_Measurement))
                meant = WorkflowStep_Measurement;
            arrives(meant, "double click at " + std::to_string(open), [&](const QString& path) {
                // Has to happen in here and not before arrives(), whose prepare() can select the
                // workflow anew and so change the page.
                show(open);
                emit tree().doubleClicked(rowOf(path));
            });
        }
        useMenu(bright);
    }

    QList<QModelIndex> rows() const {
        // Finds files by the dot in their names, at any depth; -1 lifts the limit on hits. Folders
        // without a dot are left out. The indexes hold until the model changes, so callers look
        // them up again instead of keeping them.
        return tree().model()->match(tree().model()->index(0, 0), Qt::DisplayRole, ".", -1,
                                     Qt::MatchContains | Qt::MatchRecursive);
    }
    QStringList listedFiles() const {
        QStringList paths;
        for (const QModelIndex& row : rows())
            if (const QString path = AssetTreeView::pathOf(row); !path.isEmpty())
                paths += path;
        return paths;
    }
    QModelIndex rowOf(const QString& path) const {
        for (const QModelIndex& row : rows())
            if (AssetTreeView::pathOf(row) == path)
                return row;
        // Records the failure and goes on with an invalid index; the test isn't stopped here.
        ADD_FAILURE() << "isn't listed any more";
        return {};
    }

    QList<WorkflowButton*> buttons() const {
        QList<WorkflowButton*> visible;
        for (WorkflowButton* const button : navigator().buttons())
            if (button->isVisible())
                visible += button;
        // From left to right on the screen, whatever order the navigator keeps. steps() takes over
        // this order.
        std::ranges::sort(visible, {}, [](const WorkflowButton* button) { return button->x(); });
        return visible;
    }
    QList<eWorkflowStep> steps() const {
        QList<eWorkflowStep> steps;
        for (const WorkflowButton* const button : buttons())
            steps += sharedStep(button->step());
        return steps;
    }
    void show(eWorkflowStep step) const {
        // A checked button isn't pressed again. Steps are compared in their shared form, but the
        // window gets the button's own step.
        for (const WorkflowButton* const button : buttons())
            if (sharedStep(button->step()) == step && !button->isChecked())
                _window.onWorkflowButtonPressed(button->step());
    }
    // childAt() in brightSteps() expects the navigator's coordinates, not the button's.
    QPoint placeOf(const WorkflowButton* button) const { return button->mapTo(&navigator(), button->rect().center()); }

    QList<eWorkflowStep> brightSteps(const QString& path) const {
        QList<eWorkflowStep> bright;
        // During a drag, a step counts as bright unless a WidgetMask lies over the centre of its
        // button. childAt() answers the topmost child there, so it finds the mask and not the
        // button below. The buttons have to be looked at before the release is signalled.
        emit tree().sgAssetDragged(path);
        for (const WorkflowButton* const button : buttons())
            if (!qobject_cast<WidgetMask*>(navigator().childAt(placeOf(button))))
                bright += sharedStep(button->step());
        emit tree().sgAssetReleased();
        return bright;
    }
    WorkflowButton* buttonOf(eWorkflowStep step) const {
        const QList<WorkflowButton*> all = buttons();
        // The step needs a visible button at this moment, because the result of the search is
        // dereferenced as it is.
        return *std::ranges::find(all, step, [](auto* button) { return sharedStep(button->step()); });
    }
    void drop(const QString& path, eWorkflowStep step) const {
        // The navigator hears of the drag first, so the drop meets the same state that
        // brightSteps() looked at.
        emit tree().sgAssetDragged(path);
        EXPECT_TRUE(DroppedFiles::fromAssets({path}).dropOn(buttonOf(step)));
        emit tree().sgAssetReleased();
    }

    // Every entry, and then its key
    void useMenu(const QList<eWorkflowStep>& bright) {
        eWorkflowStep step = WorkflowStep_Unknown;
        // Learns from the signal which step an entry or a key leads to. The lambda refers to the
        // local step, so it has to be disconnected before this method returns.
        const auto listener = QObject::connect(&tree(), &AssetTreeView::sgFilesChosen, &tree(),
                                               [&](eWorkflowStep its, const QStringList&) { step = its; });
        bool isOver = false;
        for (int entry = 0; !isOver; ++entry) {
            QKeySequence key;
            const auto choose = [&](const QString& path) {
                select(path);
                // Queued before the menu is opened, so that it runs in the menu's own event loop
                // while the event below is still being handled. It refers to locals, which is why
                // it has to run before they go.
                QTimer::singleShot(0, &tree(), [&] {
                    auto* const menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
                    QAction* const action = menu ? menu->actions().value(entry) : nullptr;
                    // With 5 actions, 5 - 3 leaves the entries 0 and 1, and the loop ends at 2. No
                    // menu at all ends it too, so action is used only after this test.
                    isOver = !menu || entry >= menu->actions().size() - FileActions;
                    if (menu)
                        menu->close();
                    if (isOver)
                        return;
                    key = action->shortcut();
                    action->trigger();
                });
                QContextMenuEvent event(QContextMenuEvent::Mouse, {5, 5}, tree().mapToGlobal(QPoint(5, 5)));
                QCoreApplication::sendEvent(tree().viewport(), &event);
            };
            const QString path = _next.first;
            // The step isn't known until the entry has been chosen.
            prepare(WorkflowStep_Unknown);
            choose(path);
            if (isOver) {
                EXPECT_GT(entry, 0) << "nothing can be done with it";
                break;
            }
            // Done by hand, as this load didn't go through arrives(). The key then brings the
            // twin, and the swap in arrives() restores the pair for the next entry.
            std::swap(_next.first, _next.second);
            EXPECT_TRUE(bright.contains(step)) << entry;
            const eWorkflowStep chosen = step;
            looksLoaded(path, chosen, "menu entry " + std::to_string(entry));
            arrives(chosen, "key " + key.toString().toStdString(), [&](const QString& next) {
                select(next);
                // Sends the release alone, with Alt in place of whatever modifiers the shortcut
                // has.
                QTest::keyRelease(&tree(), Qt::Key(key[0].key()), Qt::AltModifier);
            });
            // If the key led to another step than its entry, the listener has overwritten step by
            // now.
            EXPECT_EQ(step, chosen) << entry;
        }
        QObject::disconnect(listener);
    }
    void select(const QString& path) const {
        tree().selectionModel()->select(rowOf(path), QItemSelectionModel::ClearAndSelect);
    }

    void arrives(eWorkflowStep step, const std::string& way, const std::function<void(const QString& path)>& load) {
        // The order matters: preparation sees the path that is about to be loaded, and the swap
        // waits until that path has been checked.
        prepare(step);
        load(_next.first);
        looksLoaded(_next.first, step, way);
        std::swap(_next.first, _next.second);
    }
    void prepare(eWorkflowStep step) const {
        // A mark proves something only if it wasn't there before the load, so the workflow starts
        // anew each time. File names don't need this, as the twins alternate.
        if (!_marks.empty())
            _window.selectWorkflow(_type, _space);
        if (_prepare)
            _prepare(_next.first, step);
    }
    void looksLoaded(const QString& path, eWorkflowStep step, const std::string& way) {
        // These two texts are forgiven; any other message fails the check. Clearing the rest keeps
        // it from being reported again for the next way.
        std::erase_if(_messages, [](const std::string& text) { // on pages whose settings are spent by then
            return text == "The workflow contains measured data." || text == "You currently have measured data.";
        });
        EXPECT_THAT(_messages, testing::IsEmpty()) << way;
        _messages.clear();
        const QString name = QFileInfo(path).completeBaseName();
        // A workflow file is recognised by its full path, without a look at the pages.
        if (WorkflowFiles::areOf(_type, path)) {
            EXPECT_EQ(WorkFlow::getInstance()->_file.path().toStdString(), path.toStdString()) << way;
            return;
        }
        // Without a mark, the step's own page has to show the name. If step A has the mark {B,
        // "x"}, a file taken to A is looked for on page B, where either x or its name will do.
        const Mark mark = _marks.contains(step) ? _marks.at(step) : Mark{step, name};
        show(mark.step);
        QString words;
        // Reads properties, so that labels, buttons and line edits (text) and combo boxes
        // (currentText) need no cases of their own. Widgets without them add empty lines. Hidden
        // ones are skipped, or pages that aren't open would count.
        for (const QWidget* const part : _window.findChild<QScrollArea*>("_scrollArea")->findChildren<QWidget*>())
            if (part->isVisible())
                words += part->property("text").toString() + '\n' + part->property("currentText").toString() + '\n';
        EXPECT_TRUE(words.contains(name) || words.contains(mark.text))
            << way << ", step " << step << ": " << words.simplified().toStdString();
    }

    static constexpr int FileActions = 3; // at the end of each menu

    MainFrame& _window;
    std::vector<std::string>& _messages;
    Marks _marks;
    Prepare _prepare;
    // The file to load next, and its counterpart. Both are set anew for each file.
    std::pair<QString, QString> _next;
    eWorkflowType _type = WorkflowType_Unknown;
    TestChartColorSpace _space = TestChartColorSpace_Unset;
};
