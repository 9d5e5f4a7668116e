#pragma once

#include <QWidget>

#include <memory>

enum class Verdict;
namespace Ui {
class CriteriaPassFailForm;
}

// The verdict on the whole: PASS, FAIL or N/A.
class CriteriaPassFailWidget : public QWidget {
    Q_OBJECT

public:
    explicit CriteriaPassFailWidget(QWidget* parent = nullptr);
    ~CriteriaPassFailWidget() override;

    void onSetCriteriaResult(Verdict verdict);

private:
    const std::unique_ptr<Ui::CriteriaPassFailForm> ui;
};
