/*
 * Provides the service tests with a client that can wait and a fixture that owns one service per
 * test. A test calls start() with the settings of its simulated instruments and then talks to them
 * through clients. TearDown() stops the service and checks its exit code and that no host is left.
 */
#pragma once

#include "corvanedevice/Client.h"
#include "support/DeviceService.h"

#include "framework/DeviceCenter.h"
#include "framework/GlobalLock.h"

#include <QDir>
#include <gmock/gmock.h>

// A client that can wait for its instrument, and reads it through the plug-ins' holders.
class User : public Client {
public:
    using Client::Client;

    CorvaneDevice::Device record() const { return CorvaneDevice::Device(CorvaneDevice::Object(device())); }
    bool isServed() const {
        return waitFor([this] { return YKDeviceGetAvailable(device()); });
    }
    // Counts the notices since the client began, so a second loss needs times = 2.
    bool heardItGo(int times = 1) const {
        return waitFor([=, this] { return std::ranges::count(notices, YKDeviceGone, &Notice::kind) >= times; });
    }
    int host() const { return std::atoi(record().attributeForKey("DeviceProcessPID").c_str()); }
    void send(const std::string& command) const { record().sendCommand(CorvaneDevice::Command(command)); }

    // Silence needs a value of its own because answers can be negative too, such as -1022 for a
    // locked instrument.
    static constexpr int noAnswer = -9999;
    int codeOf(const std::string& command, const std::vector<std::pair<std::string, std::string>>& arguments = {}) {
        const Response* response = ask(command, arguments);
        return response ? response->code : noAnswer;
    }
};

// Each test has a service of its own, which must end in good order and leave nothing.
class ServiceTest : public testing::Test {
protected:
    void start(const QByteArray& settings = {}) {
        service.simulate(settings);
        // A failed assertion leaves this method but not the test that called it.
        ASSERT_TRUE(service.start());
    }
    void TearDown() override {
        if (IsSkipped())
            return;
        EXPECT_EQ(service.stop(), 0);
        EXPECT_THAT(service.hosts(), testing::IsEmpty());
        if (HasFailure())
            std::puts(service.logs().right(6000));
        // A client learns with its next pass that the service has gone.
        for (int pass = 0; pass < 100; ++pass)
            YKDeviceCenterRunLoopOnce(center());
    }
    bool isLogged(const QByteArray& text) const {
        // The log may lag behind the event, so the text is waited for.
        return waitFor([&] { return service.logs().contains(text); });
    }
    static bool hasLockFile(const std::string& key) {
        return QFile::exists(yk::GlobalLock::EncodeMutexNameForPlatform(key).c_str());
    }
    static void write(const QString& name, const QByteArray& content) {
        QDir().mkpath(QFileInfo(name).path());
        QFile file(name);
        ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write(content) == content.size());
    }

    const QString home = qEnvironmentVariable("HOME");
    // Must be declared after home, from which it is initialised.
    DeviceService service{home};
};
