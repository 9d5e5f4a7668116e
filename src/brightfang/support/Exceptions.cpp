#include "Exceptions.h"

namespace OstwickPellam::Utilities::Exceptions {
namespace {

template<class E>
void ThrowIfExactly(const std::string& traceLine, const std::exception& caught) {
    if (typeid(caught) != typeid(E))
        return;
    if constexpr (std::is_constructible_v<E, std::string>)
        throw ExceptionAdapter<E>(caught.what(), traceLine);
    else
        throw ExceptionAdapter<E>(traceLine);
}

template<class... E>
void ThrowIfOneOf(const std::string& traceLine, const std::exception& caught) {
    (ThrowIfExactly<E>(traceLine, caught), ...);
}

} // namespace

std::string MakeTraceLine(const std::source_location& place) {
    std::string_view function = place.function_name();
    if (const auto bracket = function.find('('); bracket != function.npos) {
        function = function.substr(0, bracket);
        function.remove_prefix(function.rfind(' ') + 1);
    }
    std::string_view file = place.file_name();
    if (const auto sources = file.rfind("/src/"); sources != file.npos)
        file.remove_prefix(sources);
    return std::string(function) + "(): " + std::string(file) + ':' + std::to_string(place.line());
}

void RethrowAsTraceable(const std::string& traceLine, const std::exception& caught) {
    ThrowIfOneOf<std::runtime_error, std::overflow_error, std::underflow_error, std::range_error, std::logic_error,
                 std::domain_error, std::invalid_argument, std::length_error, std::out_of_range, std::bad_alloc,
                 std::bad_typeid, std::bad_cast>(traceLine, caught);
    throw RuntimeException(std::string(typeid(caught).name()) + ' ' + caught.what(), traceLine);
}

} // namespace OstwickPellam::Utilities::Exceptions
