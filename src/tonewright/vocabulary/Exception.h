#pragma once

#include <QString>

#include <stdexcept>

// The program's exception. Whoever asks the user or the colour engine deep inside a command throws it; the command's
// slot catches it and ends the command.
class Exception : public std::runtime_error {
public:
    enum Code : int {
        Failure = 0,
        CancelledByUser = 1, // the user refused a question
    };

    explicit Exception(int code = Failure, const QString& text = {})
        : std::runtime_error(text.toStdString())
        , _code(code) {}

    int code() const { return _code; }
    QString text() const { return QString::fromUtf8(what()); }

private:
    int _code;
};
