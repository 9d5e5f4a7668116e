// With TW_BEHIND_SERVICE set, the simulated instruments of a test program are served by the device service. Nothing
// changes for the tests but the setting "Transport".

#include "DeviceService.h"
#include "SimulatedInstruments.h"

namespace {

class BehindService final : public testing::EmptyTestEventListener {
    void OnEnvironmentsSetUpStart(const testing::UnitTest&) override {
        SimulatedInstruments::transport = "daemon";
        _service = std::make_unique<DeviceService>(qEnvironmentVariable("HOME"));
        if (!_service->start())
            throw std::runtime_error("no device service");
    }
    void OnEnvironmentsTearDownStart(const testing::UnitTest&) override {
        EXPECT_FALSE(_service->hosts().isEmpty()) << "no instrument was behind the service";
        EXPECT_EQ(_service->stop(), 0);
        if (testing::UnitTest::GetInstance()->Failed())
            std::puts(_service->logs().right(6000));
        _service.reset();
    }

    std::unique_ptr<DeviceService> _service;
};

[[maybe_unused]] const bool installed = [] {
    if (qEnvironmentVariableIsSet("TW_BEHIND_SERVICE"))
        testing::UnitTest::GetInstance()->listeners().Append(new BehindService);
    return true;
}();

} // namespace
