/*
 * Tells the number of columns in a text file by counting the words of its first line.
 */
#include "files/ParseTabFile.h"

#include <QFile>

#include <algorithm>

namespace {

// A line that is all comment stays as it is.
QByteArray fetch_line(QFile& file) {
    // Also the limit of what is counted: words further along a longer line are left out.
    constexpr int longestLine = 4094;
    QByteArray line = file.read(longestLine);
    const auto endsLine = [](char letter) { return letter == '\n' || letter == '\r' || letter == '\0'; };
    line.truncate(int(std::find_if(line.cbegin(), line.cend(), endsLine) - line.cbegin()));
    const int comment = line.indexOf('#');
    // "10 20 30 # note" counts as 3 words, and so does "# a b", where the sign is a word itself.
    return comment < 0 || line.trimmed().startsWith('#') ? line : line.left(comment);
}

int countWords(const QByteArray& line) {
    const QByteArray words = line.simplified();
    return words.isEmpty() ? 0 : words.count(' ') + 1;
}

} // namespace

int parseTabFile::getColumns(const char* path) {
    if (!path)
        return 0;
    QFile file(QFile::decodeName(path));
    if (!file.open(QIODevice::ReadOnly) || file.peek(1) == "<")
        return 0;
    return countWords(fetch_line(file));
}
