/*
 * Answers questions about the installed printers. Creating a finder asks for the queues once;
 * callers read names by index and hand a name back to the other functions, which look up its queue
 * each time. Host and numeric address come from the queue's device address, the answers on CMYK
 * and PostScript from a text search in its driver description. textOf() and flagOf() do the lookup
 * inside guarded(), so that a failure becomes a status.
 */
#include "system/PrintQueues.h"

#include "core/Guard.h"
#include "core/Text.h"

#include <algorithm>
#include <memory>

#include <netdb.h>

namespace {

constexpr RFStatus notPresent = 51;

char lowered(char letter) {
    return letter >= 'A' && letter <= 'Z' ? char(letter - 'A' + 'a') : letter;
}

// Only the text is lowered, so the word must come in lower case. An empty word is never found.
bool contains(std::string_view text, std::string_view lowerWord) {
    return !std::ranges::search(text, lowerWord, {}, lowered).empty();
}

// Whether a line of the description whose keyword holds one word holds the other as well.
struct DriverLines {
    int withKeyword = 0, withBoth = 0;
};

DriverLines countLines(std::string_view driver, std::string_view keyword, std::string_view word) {
    DriverLines lines;
    while (!driver.empty()) {
        const std::string_view line = driver.substr(0, driver.find('\n'));
        // The last line may lack its line break, and then there is no further character to remove.
        driver.remove_prefix(std::min(line.size() + 1, driver.size()));
        // The keyword ends at the first space or colon, so a word in the value doesn't make a line
        // count.
        if (!line.starts_with('*') || !contains(line.substr(0, line.find_first_of(" :")), keyword))
            continue;
        ++lines.withKeyword;
        // Searches the whole line, keyword included.
        lines.withBoth += contains(line, word);
    }
    return lines;
}

// The numeric address of a host; empty when nobody knows it.
std::string numericAddress(const std::string& host) {
    addrinfo* found = nullptr;
    if (host.empty() || getaddrinfo(host.c_str(), nullptr, nullptr, &found) != 0)
        return {};
    // Frees the whole list on each way out, though only its first address is used.
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> addresses(found, freeaddrinfo);
    char text[NI_MAXHOST];
    // Asks for the digits alone, so no name is looked up for the address.
    if (getnameinfo(addresses->ai_addr, addresses->ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) != 0)
        return {};
    return text;
}

// The answer to a question about the printer of a name.
template<class Question>
_YKUniString* textOf(_YKPrinterFinderHandle* finder, _YKUniString* printer, RFStatus* status, Question question) {
    return guarded<_YKUniString*>(status, nullptr, [&] {
        require(finder);
        return newText(question(finder->named(printer)));
    });
}

template<class Question>
bool flagOf(_YKPrinterFinderHandle* finder, _YKUniString* printer, RFStatus* status, Question question) {
    return guarded<bool>(status, false, [&] {
        require(finder);
        return question(finder->named(printer));
    });
}

} // namespace

// scheme://user@host:port/path
std::string PrintQueue::host() const {
    // Other schemes, such as those of USB printers, name no host, and the answer is empty.
    constexpr std::string_view networkSchemes[] = {"ipp", "ipps", "http", "https", "socket", "lpd", "smb"};
    const std::size_t schemeEnd = address.find("://");
    if (schemeEnd == address.npos ||
        std::ranges::find(networkSchemes, std::string_view(address).substr(0, schemeEnd)) == std::end(networkSchemes))
        return {};
    std::string_view host = std::string_view(address).substr(schemeEnd + 3);
    // The path goes first, so that an @ or a colon in it isn't taken for the end of a user or the
    // start of a port.
    host = host.substr(0, host.find_first_of("/?"));
    // Without an @, rfind() gives npos, and adding 1 wraps to 0: nothing is removed.
    host.remove_prefix(host.rfind('@') + 1);
    // The colons inside the brackets belong to the address, so it can't be cut at the first colon
    // as below.
    if (host.starts_with('[')) // IPv6
        return std::string(host.substr(1, host.find(']') - 1));
    return std::string(host.substr(0, host.find(':')));
}

// Most drivers that offer CMYK are left on RGB, and then make inks of their own of a chart's.
bool PrintQueue::takesInks() const {
    const auto isLeftOn = [this](std::string_view model) {
        return countLines(driver, "defaultcolormodel", model).withBoth > 0;
    };
    // These come before the others because "cmyk" and "kcmy" both contain "cmy", and would count
    // as a driver without black.
    if (isLeftOn("cmyk") || isLeftOn("kcmy"))
        return true;
    if (isLeftOn("rgb") || isLeftOn("cmy") || isLeftOn("gray"))
        return false;
    // On "Color" or "Auto" it takes what the page brings, if inks are among its models.
    const bool isLeftOpen = isLeftOn(":");
    // The colon matches a default of whatever value. With such a line, CMYK must stand in a line
    // about colour models; without one, a line whose keyword holds "color" is enough.
    return countLines(driver, isLeftOpen ? "colormodel" : "color", "cmyk").withBoth > 0;
}

// Whatever can't be sent as PostScript names the filter, or the device of Ghostscript, that makes something else of it.
bool PrintQueue::takesPostScript() const {
    // A description without filter lines passes, and one PostScript filter among several is
    // enough. An empty description fails, since nothing is known of the printer.
    const DriverLines filters = countLines(driver, "cupsfilter", "postscript");
    return !driver.empty() && (filters.withKeyword == 0 || filters.withBoth > 0) && !contains(driver, "-sdevice=");
}

// The reference points into the finder's own list and is valid only as long as that is. Names must
// match exactly, upper and lower case included.
const PrintQueue& _YKPrinterFinderHandle::named(const _YKUniString* name) const {
    require(name);
    const auto queue = std::ranges::find(queues, name->utf8, &PrintQueue::name);
    require(queue != queues.end(), notPresent);
    return *queue;
}

// The list isn't refreshed afterwards: printers added later appear only in a new finder.
_YKPrinterFinderHandle* YKPrinterFinderObjectCreate(RFStatus* status) {
    return guarded<_YKPrinterFinderHandle*>(status, nullptr,
                                            [] { return new _YKPrinterFinderHandle(installedPrintQueues()); });
}

void YKPrinterFinderObjectRelease(_YKPrinterFinderHandle* finder) {
    releaseHandle(finder);
}

int YKPrinterFinderGetNumberOfPrinters(_YKPrinterFinderHandle* finder, RFStatus* status) {
    return guarded<int>(status, 0, [&] {
        require(finder);
        return int(finder->queues.size());
    });
}

_YKUniString* YKPrinterFinderGetPrinterName(_YKPrinterFinderHandle* finder, int index, RFStatus* status) {
    return guarded<_YKUniString*>(status, nullptr, [&] {
        // The sign is tested before the cast, which would turn -1 into a huge number.
        require(finder && index >= 0 && std::size_t(index) < finder->queues.size());
        return newText(finder->queues[index].name);
    });
}

_YKUniString* YKPrinterFinderGetDriverName(_YKPrinterFinderHandle* finder, _YKUniString* printer, RFStatus* status) {
    return textOf(finder, printer, status, [](const PrintQueue& queue) { return queue.model; });
}

_YKUniString* YKPrinterFinderGetHostName(_YKPrinterFinderHandle* finder, _YKUniString* printer, RFStatus* status) {
    return textOf(finder, printer, status, [](const PrintQueue& queue) { return queue.host(); });
}

// The name is resolved anew on each call, so this can take as long as the network does. A printer
// without a host gives an empty text.
_YKUniString* YKPrinterFinderGetIPAddress(_YKPrinterFinderHandle* finder, _YKUniString* printer, RFStatus* status) {
    return textOf(finder, printer, status, [](const PrintQueue& queue) { return numericAddress(queue.host()); });
}

bool YKPrinterFinderIsCMYKPrinter(_YKPrinterFinderHandle* finder, _YKUniString* printer, RFStatus* status) {
    return flagOf(finder, printer, status, [](const PrintQueue& queue) { return queue.takesInks(); });
}

bool YKPrinterFinderIsPostscriptPrinter(_YKPrinterFinderHandle* finder, _YKUniString* printer, RFStatus* status) {
    return flagOf(finder, printer, status, [](const PrintQueue& queue) { return queue.takesPostScript(); });
}
