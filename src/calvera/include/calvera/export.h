/*
 * Makes marked classes and functions visible outside the shared library.
 */
#pragma once

#define CALVERA_EXPORT __attribute__((visibility("default")))
