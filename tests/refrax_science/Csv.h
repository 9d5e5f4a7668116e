/*
 * Reads a comma-separated table from the test data folder into rows whose cells are looked up by
 * column name. readCsv takes the first line as the header and pairs the cells of later lines with
 * it by position; they stay text until operator[] parses one as a number.
 */
#pragma once

#include <fstream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

// The published figures that lie in this folder's data.
struct CsvRow {
    std::map<std::string, std::string> cells;

    const std::string& text(const std::string& column) const { return cells.at(column); }
    bool has(const std::string& column) const { return cells.contains(column) && !cells.at(column).empty(); }
    double operator[](const std::string& column) const { return std::stod(cells.at(column)); }
};

inline std::vector<std::string> splitCsv(const std::string& line) {
    std::vector<std::string> cells;
    std::istringstream stream(line);
    // A trailing comma adds no cell: "a,b," gives two, so has() is false for a third column.
    for (std::string cell; std::getline(stream, cell, ',');)
        cells.push_back(cell);
    return cells;
}

inline std::vector<CsvRow> readCsv(const std::string& name) {
    std::ifstream file(std::string(TEST_DATA_DIR) + "/" + name);
    std::string line;
    if (!std::getline(file, line))
        throw std::runtime_error("no figures in " + name);
    const auto header = splitCsv(line);
    std::vector<CsvRow> rows;
    while (std::getline(file, line)) {
        const auto cells = splitCsv(line);
        CsvRow row;
        for (std::size_t i = 0; i < cells.size(); ++i)
            row.cells[header.at(i)] = cells[i];
        rows.push_back(row);
    }
    return rows;
}
