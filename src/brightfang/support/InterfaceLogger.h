#pragma once

#include "Loggable.h"

#include <charconv>
#include <map>

namespace OstwickPellam::DeviceDriver::Brightfang::Utilities {

class FunctionParameterBase {
public:
    virtual ~FunctionParameterBase() = default;
    virtual std::string ToString() const = 0;
};

// An argument of a call. It points at the caller's variable, so that an output shows its value at the call's end.
template<class T>
class FunctionParameter : public FunctionParameterBase {
public:
    FunctionParameter(const T& variable, unsigned count)
        : _variable(&variable)
        , _count(count) {}

    std::string ToString() const override {
        const T& value = *_variable;
        if constexpr (!std::is_pointer_v<T>)
            return TextOf(value);
        else if (!value)
            return "Null pointer";
        else if constexpr (std::is_same_v<T, const char*>)
            return '"' + std::string(value) + '"';
        else if constexpr (std::is_function_v<std::remove_pointer_t<T>>)
            return "1";
        else {
            std::string list;
            for (unsigned i = 0; i < _count; ++i)
                list += (i > 0 ? ", " : "") + TextOf(value[i]);
            return list;
        }
    }

private:
    template<class Number>
    static std::string TextOf(Number number) {
        if constexpr (std::is_same_v<Number, float>) {
            char text[32];
            return {text, std::to_chars(text, std::end(text), number, std::chars_format::general, 7).ptr};
        } else if constexpr (std::is_same_v<Number, unsigned char>) {
            return {char(number)};
        } else {
            return std::to_string(number);
        }
    }

    const T* _variable;
    unsigned _count; // of an array's elements
};

template<class T>
std::shared_ptr<FunctionParameterBase> MakeFunctionParameter(const T& variable, unsigned count = 1) {
    return std::make_shared<FunctionParameter<T>>(variable, count);
}

enum class ParameterDirection { In, Out, InOut };

// Holds a logger for the length of one call, with the call's outputs and whether it has come to a result. It writes no
// text: all that the logging library sees of it is that a logger is asked for and handed back.
class InterfaceLogger : public OstwickPellam::Utilities::Logging::Loggable {
public:
    using Parameters = std::map<std::string, std::shared_ptr<FunctionParameterBase>>;

    explicit InterfaceLogger(std::string loggerName, std::string function = {})
        : Loggable(std::move(loggerName))
        , _function(std::move(function)) {}

    void AddParameter(const std::string& name, std::shared_ptr<FunctionParameterBase> parameter,
                      ParameterDirection direction) {
        if (direction != ParameterDirection::In)
            _outputs[name] = std::move(parameter);
    }
    template<class Result>
    const Result& SetReturnValue(const Result& result) {
        _hasResult = true;
        return result;
    }

    const std::string& Function() const { return _function; }
    const Parameters& Outputs() const { return _outputs; }
    bool HasResult() const { return _hasResult; }

private:
    const std::string _function;
    Parameters _outputs;
    bool _hasResult = false;
};

} // namespace OstwickPellam::DeviceDriver::Brightfang::Utilities
