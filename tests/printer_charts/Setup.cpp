/*
 * Installs one simulated instrument and registers the application environment that its tests
 * share.
 */
#include "support/ApplicationSetup.h"
#include "support/SimulatedInstruments.h"

namespace {

const auto* const instruments = SimulatedInstruments::install("[Sondor]\nSerial=1000001\n");
const auto* const application = testing::AddGlobalTestEnvironment(new ApplicationSetup<PlainRooms>);

} // namespace
