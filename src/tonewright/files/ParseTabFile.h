#pragma once

// Text files of values that are separated by tabs or blanks.
struct parseTabFile {
    // How many words the first line has, without a comment at its end; 0 for XML and for what can't be read.
    static int getColumns(const char* path);
};
