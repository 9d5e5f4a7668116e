#pragma once

#include <algorithm>
#include <iterator>

// A value of the application beside the colour engine's number for the same thing.
template<class Value>
struct EngineCode {
    Value value;
    int code;
};

template<class Table, class Value>
constexpr int toEngineCode(const Table& table, Value value, int unknown = -1) {
    const auto row = std::find_if(std::begin(table), std::end(table), [=](const auto& r) { return r.value == value; });
    return row == std::end(table) ? unknown : row->code;
}

// -1 for a number that the table doesn't have.
template<class Value, std::size_t rows>
constexpr Value fromEngineCode(const EngineCode<Value> (&table)[rows], int code) {
    const auto row = std::find_if(std::begin(table), std::end(table), [=](const auto& r) { return r.code == code; });
    return row == std::end(table) ? Value(-1) : row->value;
}
