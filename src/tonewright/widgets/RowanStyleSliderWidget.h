#pragma once

#include <QStringList>
#include <QWidget>
#include <memory>
#include <optional>

namespace Ui {
class RowanStyleSliderWidget;
}

// The number input of the option pages: a slider, two step buttons and an edit box in one row. dataChanged() tells
// only what the user changed, so a page can set values without hearing them back.
class RowanStyleSliderWidget : public QWidget {
    Q_OBJECT
    Q_PROPERTY(float data READ data WRITE setData)
    Q_PROPERTY(float upperLimit MEMBER _upperLimit WRITE setUpperLimit)
    Q_PROPERTY(float lowerLimit MEMBER _lowerLimit WRITE setLowerLimit)
    Q_PROPERTY(int numDecimal MEMBER _numDecimal WRITE setNumDecimal)
    Q_PROPERTY(bool useZeroValueAsFirstValue MEMBER _useZeroValueAsFirstValue WRITE setUseZeroValueAsFirstValue)
    Q_PROPERTY(bool useText MEMBER _useText WRITE setUseText)

public:
    explicit RowanStyleSliderWidget(QWidget* parent = nullptr);
    ~RowanStyleSliderWidget() override;

    // What the box shows: 0 at the lower limit when the first position stands for zero.
    float data() const;
    void setData(float value);
    float upperLimit() const { return _upperLimit; }
    void setUpperLimit(float limit);
    float lowerLimit() const { return _lowerLimit; }
    void setLowerLimit(float limit);
    void setNumDecimal(int decimals);
    void setUseZeroValueAsFirstValue(bool use);
    void setLengthUnit(const QString& unit) { _lengthUnit = unit; } // a number typed with another one doesn't count

    // Show an entry of the text list in place of each whole number.
    void setUseText(bool use);
    void setTextList(const QStringList& texts);

    virtual void setText(float value);
    void updateControl();
    void notify() { emit dataChanged(_value); }

public slots:
    void setFocus();
    void on_btnUp_clicked();
    void on_btnDown_clicked();
    void on_horizontalSlider_actionTriggered(int action);
    void on_horizontalSlider_valueChanged(int position);
    void on_horizontalSlider_sliderReleased();
    void on_lineEdit_editingFinished();

signals:
    void dataChanged(float value);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    bool standsForZero() const;
    double scale() const;
    int position(float value) const;
    std::optional<double> editedValue() const; // nothing for what is no number
    void step(int direction);
    void change(float value);

    float _value = 50;
    float _upperLimit = 100;
    float _lowerLimit = 0;
    int _numDecimal = 0;
    QString _lengthUnit;
    bool _useText = false;
    QStringList _texts;
    std::unique_ptr<Ui::RowanStyleSliderWidget> ui;
    bool _userAction = false;
    bool _useZeroValueAsFirstValue = false;
};
