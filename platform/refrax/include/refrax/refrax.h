#pragma once

// The colour engine, whole. Include the header of one area where that is enough.
#include <refrax/chart.h>
#include <refrax/colour.h>
#include <refrax/cxf3.h>
#include <refrax/display.h>
#include <refrax/link.h>
#include <refrax/matching.h>
#include <refrax/preview.h>
#include <refrax/printer.h>
#include <refrax/profile.h>
#include <refrax/scanner.h>
#include <refrax/science.h>
#include <refrax/system.h>
#include <refrax/text.h>
#include <refrax/types.h>
