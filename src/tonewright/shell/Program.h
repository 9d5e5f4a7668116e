#pragma once

#include "display/options/DisplayModelFactory.h"
#include "instruments/DeviceSDKWrapper.h"
#include "records/DisplayMeasurementInfo.h"
#include "workflow/ModelFactory.h"

// From the first line of main to the last. Tests and benchmarks put a window together from the same steps.
namespace Program {

// The whole program; answers its exit code. 0: it ran, or runs already; -1: the style sheet is missing; 2: an exception
// ended it.
int run(int argc, char** argv);

// What must be settled before there is an application object, and right after.
void setAttributes();
bool dress(); // names, pictures, colours and style sheet; false without the latter

// The bridge from the edition switchboard to the rooms above it.
void installUpperRooms();

// What the pages work with: made before the main window, gone after it. A room that needs more records or a factory
// for its models adds them here.
struct Services {
    Services();

    DeviceSDKWrapper instruments;
    ModelFactory printerModels;
    DisplayMeasurementInfo displayMeasurements;
    DisplayModelFactory displayModels;
};

} // namespace Program
