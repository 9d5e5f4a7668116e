// The least that a logging library must be.

#include <cstdio>
#include <string>

struct Logger {
    virtual ~Logger() = default;
    virtual void write(int level, const std::string& text) {
        // The text goes in as an argument rather than as the format, so a percent sign in it
        // prints as it stands.
        if (level > 0)
            std::fprintf(stderr, "%s: %s\n", name.c_str(), text.c_str());
    }
    std::string name;
};

extern "C" __attribute__((visibility("default"))) Logger* Loggable_ImplNewInstance(const std::string& name) {
    auto* logger = new Logger;
    logger->name = name;
    return logger;
}

// Pairs with the new in Loggable_ImplNewInstance; null is harmless.
extern "C" __attribute__((visibility("default"))) void Loggable_ImplReleaseInstance(Logger* logger) {
    delete logger;
}
