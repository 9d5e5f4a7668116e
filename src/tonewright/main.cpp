/*
 * Hands the command line to Program::run and returns its result as the exit code.
 */
#include "shell/Program.h"

int main(int argc, char** argv) {
    return Program::run(argc, argv);
}
