#pragma once

#include <refrax/types.h>

#include <QVector>

// Reads back what a finished device link does. Failures are told in its own log.
class LinkProfileReader {
public:
    LinkProfileReader() = default;
    ~LinkProfileReader() { CloseLinkProfile(); }
    Q_DISABLE_COPY_MOVE(LinkProfileReader)

    bool OpenLinkProfile(const QString& path); // in place of the one before
    bool CloseLinkProfile();

    int GetInputColorSpace() const; // YK_UNDEFINED without a link
    int GetOutputColorSpace() const;
    int GetNumberInputChannels() const;  // 3 for RGB, 4 for CMYK, else -1
    int GetNumberOutputChannels() const; // 4 for CMYK, else -1

    // All values are shares of 1, and a failure leaves the caller's alone. Curves: the first value of each input, the
    // second of each, and so on. Table: the outputs of each node, the last input running fastest.
    bool GetInputCurve(QVector<double>& values) const;
    bool GetLUTData(QVector<double>& values, int& gridPoints) const;

private:
    _YKLink* _link = nullptr;
};
