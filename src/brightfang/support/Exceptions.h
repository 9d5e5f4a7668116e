#pragma once

#include <source_location>
#include <stdexcept>
#include <string>
#include <typeinfo>
#include <vector>

// The SDK's exceptions. Each is a standard exception and, at the same time, a TraceableException that knows the places
// it has passed.
namespace OstwickPellam::Utilities::Exceptions {

// "Class::Function(): /src/File.cpp:12"; without an argument, of the caller.
std::string MakeTraceLine(const std::source_location& place = std::source_location::current());

class TraceableException {
public:
    explicit TraceableException(std::string traceLine)
        : _trace{std::move(traceLine)} {}
    virtual ~TraceableException() = default;
    virtual const char* what() const noexcept = 0;

    void AddTrace(std::string line) { _trace.push_back(std::move(line)); }
    const std::vector<std::string>& Trace() const { return _trace; } // the oldest line first

private:
    std::vector<std::string> _trace;
};

template<class E>
class ExceptionAdapter : public E, public TraceableException {
    static constexpr bool hasMessage = std::is_constructible_v<E, std::string>;

public:
    explicit ExceptionAdapter(const std::string& message, std::string traceLine = MakeTraceLine())
    requires hasMessage
        : E(message)
        , TraceableException(std::move(traceLine)) {}
    explicit ExceptionAdapter(std::string traceLine = MakeTraceLine())
    requires(!hasMessage)
        : TraceableException(std::move(traceLine)) {}

    const char* what() const noexcept override { return hasMessage ? E::what() : std::exception::what(); }
};

using RuntimeException = ExceptionAdapter<std::runtime_error>;
using OverflowException = ExceptionAdapter<std::overflow_error>;
using UnderflowException = ExceptionAdapter<std::underflow_error>;
using RangeException = ExceptionAdapter<std::range_error>;
using LogicException = ExceptionAdapter<std::logic_error>;
using DomainException = ExceptionAdapter<std::domain_error>;
using InvalidArgumentException = ExceptionAdapter<std::invalid_argument>;
using LengthException = ExceptionAdapter<std::length_error>;
using OutOfRangeException = ExceptionAdapter<std::out_of_range>;
using BadAllocException = ExceptionAdapter<std::bad_alloc>;
using BadTypeidException = ExceptionAdapter<std::bad_typeid>;
using BadCastException = ExceptionAdapter<std::bad_cast>;

class NullPointerException : public RuntimeException {
public:
    template<class T>
    explicit NullPointerException(const T*, std::string traceLine = MakeTraceLine())
        : RuntimeException("accessed null pointer (" + std::string(typeid(T).name()) + ")", std::move(traceLine)) {}
};

class ResourceException : public RuntimeException {
public:
    using RuntimeException::RuntimeException;
};

class ResourceNotAvailableException : public ResourceException {
public:
    using ResourceException::ResourceException;
};

// Throws the member of the family that stands for exactly this type of standard exception.
[[noreturn]] void RethrowAsTraceable(const std::string& traceLine, const std::exception& caught);

// The boundary rule: whatever leaves the body is a member of the family and has this place in its trace.
template<class Body>
auto Guarded(Body body, const std::source_location& place = std::source_location::current()) {
    try {
        return body();
    } catch (TraceableException& ours) {
        ours.AddTrace(MakeTraceLine(place));
        throw;
    } catch (const std::exception& foreign) {
        RethrowAsTraceable(MakeTraceLine(place), foreign);
    } catch (...) {
        throw RuntimeException("unkown exception caught", MakeTraceLine(place));
    }
}

// For clearing up, where a failure has nobody to be told to.
template<class Body>
void IgnoringExceptions(Body body) noexcept {
    try {
        body();
    } catch (...) {
    }
}

} // namespace OstwickPellam::Utilities::Exceptions
