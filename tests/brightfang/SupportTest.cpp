/*
 * Tests the layers beneath the SDK's interface directly: exception translation, property sets,
 * parameter logging, library loading and USB transport. Failures are mostly judged by type and
 * exact text, so rewording a message in the tested code breaks a test here. Tests that need an
 * instrument use Rig, which puts a simulated one in place; the others do without.
 */
#include "Rig.h"

#include "support/InterfaceLogger.h"
#include "support/LibraryLoader.h"
#include "support/Properties.h"
#include "usb/USBDevice.h"

using namespace OstwickPellam::DeviceDriver::Brightfang;
using namespace Exceptions;
using OstwickPellam::Utilities::Tools::LibraryLoader;
using testing::HasSubstr;
using testing::ThrowsMessage;

TEST(Exceptions, LeaveAGuardAsMembersOfTheFamily) {
    struct Derived : std::runtime_error {
        using runtime_error::runtime_error;
    };
    // Copies the exception into a callable that throws it from inside Guarded, and only when the
    // matcher calls it.
    const auto through = [](auto thrown) { return [=] { Guarded([&] { throw thrown; }); }; };
    EXPECT_THAT(through(std::out_of_range("idx")), ThrowsMessage<OutOfRangeException>("idx"));
    // The expected text is that of a plain std::exception, computed because it differs between
    // standard libraries.
    EXPECT_THAT(through(std::bad_alloc()), ThrowsMessage<BadAllocException>(std::string(std::exception().what())));
    // This type has no counterpart of its own, so the message gets the type's name in front.
    EXPECT_THAT(through(Derived("x")), ThrowsMessage<RuntimeException>(typeid(Derived).name() + std::string(" x")));
    EXPECT_THAT(through(7), ThrowsMessage<RuntimeException>("unkown exception caught"));
    try {
        Guarded([] { throw BrightfangException(7, "ours"); });
    } catch (const BrightfangException& passed) {
        EXPECT_EQ(passed.GetErrorNumber(), 7);
        EXPECT_THAT(passed.Trace(), testing::ElementsAre(HasSubstr("SupportTest.cpp:"), HasSubstr("TestBody(): ")));
    }
}

TEST(Properties, AreFoundInTheirGroupAndDumped) {
    using namespace Utilities::Configuration;
    Properties first(nullptr, "first"), stranger(nullptr, "stranger");
    // second is given first's address; declared later, it is destroyed earlier.
    Properties second(&first, "second");
    GlobalProperties()->AddProperty("Everywhere", "g", true);
    first.AddProperty("A", " 1 ", false);
    first.AddValidatedProperty("Short", "a", [](const std::string& text) { return text.size() < 2; });
    second.AddDynamicProperty("Last", {}, [](const std::string&) {}, true);

    // A comes from the parent with its spaces kept, Everywhere from the global set.
    EXPECT_EQ(second.GetValue("A") + second.GetValue("Everywhere"), " 1 g");
    EXPECT_FALSE(stranger.HasProperty("A"));
    // The parent's validator also holds for a change through the child: four characters fail the
    // limit of one, and the dump below still shows a.
    EXPECT_THAT([&] { second.SetValue("Short", "long"); },
                ThrowsMessage<BrightfangException>("Property value check failed"));
    EXPECT_THAT(GetPropertiesDump(), HasSubstr("  Subset (2)\n    first: enabled (2)\n      A:  1 \n      Short: a\n"
                                               "    second: enabled (1)\n      Last: -\n  Subset (1)\n"));
    first.SetValue("Last", "x");
    EXPECT_EQ(first.GetValue("Last"), "x");
}

TEST_F(Rig, AttemptsToOpenLeaveNothingBehind) {
    operate("unplug");
    // Nonzero means not connected. This first attempt comes before the snapshot, so whatever is
    // set up only once appears in both dumps.
    ASSERT_NE(BQ_IsConnected(), 0);
    const std::string before = option("PropertiesDump");
    ASSERT_NE(BQ_IsConnected(), 0);
    EXPECT_EQ(option("PropertiesDump"), before);
}

TEST(FunctionParameter, ShowsTheVariableAsItIsNow) {
    float lab[3] = {};
    float* pointer = lab;
    const char* text = nullptr;
    // Both parameters are made before the values below are set, so they must read the variables
    // when asked for text.
    const auto array = Utilities::MakeFunctionParameter(pointer, 3), key = Utilities::MakeFunctionParameter(text);
    EXPECT_EQ(key->ToString(), "Null pointer");
    lab[0] = 50.123456f, lab[1] = 0.00001f, text = "";
    // Seven significant digits: 50.123456 becomes 50.12346.
    EXPECT_EQ(array->ToString() + key->ToString(), "50.12346, 1e-05, 0\"\"");
}

TEST(LibraryLoader, SaysWhyThereIsNoLibrary) {
    const std::tuple<const char*, int, const char*> cases[] = {
        {"", 1, "empty library name!"},
        {"x", 5, "Unknown location specified."},
        {"x", 0, "Can't create 'x' bundle. ("},
        {"x", 2, "Could not create bundle from URL."},
        {"x", 4, "No bundle with this identifier exist's: 'x'."},
    };
    for (const auto& row : cases)
        EXPECT_THAT([&] { LibraryLoader(std::get<0>(row), LibraryLoader::LocationType(std::get<1>(row))); },
                    ThrowsMessage<std::exception>(HasSubstr(std::get<2>(row))));

    // The directory is accepted at first, so failure waits until Resolve. The same loader gives
    // the two texts in this order.
    LibraryLoader empty(TEST_DATA_DIR, LibraryLoader::AbsolutePath);
    for (const char* text : {"Can't make bundle executable.", "No bundle available."})
        EXPECT_THAT([&] { empty.Resolve<void()>("f"); }, ThrowsMessage<ResourceNotAvailableException>(text));
}

TEST_F(Rig, TheTransportSaysWhyItFails) {
    using namespace LowLevel;
    const auto fails = [](const char* text) { return ThrowsMessage<BrightfangException>(text); };
    USBDevice first(instrumentIds), second(instrumentIds), foreign({1, 2});
    ByteVector data(2);
    EXPECT_THAT([&] { first.Abort(1); }, fails("Device not open"));
    EXPECT_THAT([&] { foreign.Open(0); }, fails("No devices connected"));
    EXPECT_THAT([&] { first.Open(-1); }, fails("No such device connected"));
    EXPECT_THAT([&] { first.Open(1); }, fails("No device connected?!"));
    // first holds the instrument from here on, which is why second is refused and why unplugging
    // later shows as a failed transfer.
    first.Open(0);
    EXPECT_THAT([&] { second.Open(0); }, fails("Device already open by other process"));
    EXPECT_THAT([&] { first.Write(CommandPipe, data, {}); },
                fails("Device write failed (Pipe has stalled, error needs to be cleared)"));
    std::list<ByteVector> chunks;
    first.ReadUnknownSize(AnswerPipe, chunks, 64, {});
    // No data still gives one empty chunk, not an empty list.
    EXPECT_THAT(chunks, testing::ElementsAre(ByteVector()));
    operate("unplug");
    EXPECT_THAT([&] { first.DeviceIo(0x87, 0, 0, true, data); }, fails("Device IO failed (device not responding)"));
    // The code is split by bits: the top six give 0x38, the next twelve 0, the low fourteen 0x2C0.
    EXPECT_EQ(USBErrorText(0xE00002C0), "Unknown USB error: 0xE00002C0 - system: 0x38 sub: 0x000 code: 0x2C0");
}
