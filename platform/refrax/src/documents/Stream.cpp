/*
 * Implements the C functions for document streams. A handle is a number in a table of open
 * streams; nearly every function looks its Stream up with Stream::of and passes the work to the
 * stream's document, inside guarded or explained. Arrays of colours and of codes are lent and stay
 * with the stream, whereas group names and other texts are handed over to the caller. The stream's
 * text is shared: YKCxf3WriteStream puts the written document there, YKCxf3ProfileOpenStream the
 * one from the profile, and YKCxf3ProfileGetCxfData returns whichever came last.
 */
#include "documents/Stream.h"

#include "profile/IccProfile.h"

#include <cstring>
#include <map>
#include <mutex>

namespace {

// Handles are plain numbers, so somebody has to know what they stand for.
struct OpenStreams {
    // Guards the table and the last number alike.
    std::mutex mutex;
    std::map<YKStreamHandle, std::unique_ptr<Stream>> streams;
    YKStreamHandle last = 0;
};

// Never destroyed: a program's own static objects may still close their streams.
OpenStreams& openStreams() {
    // The reference is static but the object is on the heap, so no destructor runs at exit.
    static OpenStreams& all = *new OpenStreams;
    return all;
}

template<class T>
T** newArray(std::vector<Ref<T>> objects) {
    // One element more than needed: calloc leaves it null, which ends the array, and an empty list
    // still gets a real block. The block is the caller's to release, with free.
    auto** array = static_cast<T**>(std::calloc(objects.size() + 1, sizeof(T*)));
    require(array, YK_FAILURE);
    // Each Ref gives up its object to the array. This has to follow the check, so that a failed
    // allocation leaves the texts with their owners, which release them.
    std::ranges::transform(objects, array, &Ref<T>::detach);
    return array;
}

void giveOrigin(const Document::Origin& origin, _YKUniString** creator, _YKUniString** application,
                _YKUniString** version) {
    require(creator && application && version);
    // The first two texts stay in a Ref until the third exists. If one of them can't be made, the
    // others are released and no output has been touched.
    auto first = Ref<_YKUniString>::adopt(newText(origin.creator));
    auto second = Ref<_YKUniString>::adopt(newText(origin.application));
    *version = newText(origin.version);
    *application = second.detach();
    *creator = first.detach();
}

} // namespace

// --- Streams

YKStreamHandle Stream::open() {
    auto stream = std::make_unique<Stream>();
    OpenStreams& all = openStreams();
    const std::lock_guard lock(all.mutex);
    // Skips 0, which YKCxf3OpenStream returns for failure, and the numbers of streams that are
    // still open. The first stream gets 1.
    while (all.last == 0 || all.streams.contains(all.last))
        ++all.last;
    all.streams.emplace(all.last, std::move(stream));
    return all.last;
}

Stream& Stream::of(YKStreamHandle handle) {
    OpenStreams& all = openStreams();
    const std::lock_guard lock(all.mutex);
    const auto found = all.streams.find(handle);
    // Unknown and closed handles, 0 among them, end here as an error.
    require(found != all.streams.end());
    return *found->second;
}

void Stream::close(YKStreamHandle handle) {
    OpenStreams& all = openStreams();
    std::unique_lock lock(all.mutex);
    // extract takes the stream out of the table without destroying it; that happens when this
    // function returns. For an unknown handle the node is empty, which require reports.
    const auto closed = all.streams.extract(handle);
    lock.unlock(); // a large document takes its time to go
    require(bool(closed));
}

// Keeps the references next to the array of pointers, so the colours live as long as the stream
// holds the entry. No colours give null rather than an empty array.
_YKColor** Stream::lend(Colours lent) {
    if (lent.empty())
        return nullptr;
    std::vector<_YKColor*> pointers;
    for (const Ref<_YKColor>& colour : lent)
        pointers.push_back(colour.get());
    return colours.emplace_back(std::move(lent), std::move(pointers)).second.data();
}

// The stream keeps the numbers and the caller gets a pointer into them, which it must not free.
int* Stream::lend(std::vector<int> lent) {
    return codes.emplace_back(std::move(lent)).data();
}

YKStreamHandle YKCxf3OpenStream(RFStatus* status) {
    return guarded<YKStreamHandle>(status, 0, [] { return Stream::open(); });
}

void YKCxf3CloseStream(YKStreamHandle stream, RFStatus* status) {
    guarded(status, [&] { Stream::close(stream); });
}

bool YKCxf3ReadStream(YKStreamHandle stream, const char* text, RFStatus* status) {
    return guarded(status, false, [&] {
        require(text);
        Stream::of(stream).document.read(text);
        return true;
    });
}

bool YKCxf3WriteStream(YKStreamHandle stream, char** buffer, int* length, RFStatus* status) {
    // Cleared before guarded, so that a failing call leaves null and 0 behind instead of old
    // values.
    if (buffer)
        *buffer = nullptr;
    if (length)
        *length = 0;
    return guarded(status, false, [&] {
        require(buffer);
        // The caller gets a pointer into the stream's text. It is good until the next write
        // replaces the text or the stream is closed.
        Stream& open = Stream::of(stream);
        open.text = {}; // large documents needn't be there twice
        open.text = open.document.write();
        *buffer = open.text.data();
        if (length)
            *length = int(open.text.size());
        return true;
    });
}

// --- Who made a document

bool YKCxf3GetFileVersionOnly(const char* text, _YKUniString** creator, _YKUniString** application,
                              _YKUniString** version) {
    // There is no status to fill in, so false is the only sign of failure. No stream is needed
    // either.
    return guarded(nullptr, false, [&] {
        require(text);
        giveOrigin(Document::originOf(text), creator, application, version);
        return true;
    });
}

void YKCxf3SetAppVersion(YKStreamHandle stream, _YKUniString* application, _YKUniString* version, RFStatus* status) {
    guarded(status, [&] { Stream::of(stream).document.setApplication(textOf(application), textOf(version)); });
}

// --- Groups

bool YKCxf3GetRefraxColorGroupNames(YKStreamHandle stream, _YKUniString*** names, int* count, RFStatus* status) {
    return guarded(status, false, [&] {
        require(names && count);
        std::vector<Ref<_YKUniString>> texts;
        for (const Document::Group& group : Stream::of(stream).document.allGroups())
            texts.push_back(Ref<_YKUniString>::adopt(newText(group.name)));
        *count = int(texts.size());
        *names = newArray(std::move(texts));
        return true;
    });
}

bool YKCxf3GetColorSpacesForGroupID(YKStreamHandle stream, _YKUniString* group, int** colorSpaces, int* count,
                                    RFStatus* status) {
    return guarded(status, false, [&] {
        require(colorSpaces && count);
        Stream& open = Stream::of(stream);
        std::vector<int> spaces;
        // Looks at the first object alone and takes it as typical of the group. Each space is
        // listed once, in order of appearance; a Lab value for another light doesn't count, so a
        // group with no other Lab value shows none.
        for (const StoredColour& stored : open.document.group(textOf(group)).objects.front())
            if (!stored.isOfOtherLight && std::ranges::find(spaces, stored.colour->space) == spaces.end())
                spaces.push_back(stored.colour->space);
        *count = int(spaces.size());
        *colorSpaces = open.lend(std::move(spaces));
        return true;
    });
}

namespace {

// Colours are asked for by many roads; none of them may end in an empty success.
template<class Choose>
bool lendColours(YKStreamHandle stream, _YKColor*** colors, unsigned long* count, RFStatus* status, Choose&& choose) {
    // The outputs are cleared first. Then "choose" picks from the document, which it sees as
    // const, and an empty choice becomes the error unknownGroup.
    return guarded(status, false, [&] {
        clearOutputs(colors, count);
        Stream& open = Stream::of(stream);
        Colours found = choose(std::as_const(open.document));
        require(!found.empty(), unknownGroup);
        *count = found.size();
        *colors = open.lend(std::move(found));
        return true;
    });
}

} // namespace

void YKCxf3GetColors(YKStreamHandle stream, _YKUniString* group, _YKColor*** colors, unsigned long* count,
                     RFStatus* status) {
    lendColours(stream, colors, count, status,
                [&](const Document& document) { return document.colours(textOf(group)); });
}

void YKCxf3GetColorsByColorSpace(YKStreamHandle stream, _YKUniString* group, int colorSpace, _YKColor*** colors,
                                 unsigned long* count, RFStatus* status) {
    lendColours(stream, colors, count, status, [&](const Document& document) {
        return document.colours(textOf(group),
                                [=](const StoredColour& stored) { return stored.colour->space == colorSpace; });
    });
}

bool YKCxf3GetColorsByMeasurementID(YKStreamHandle stream, _YKUniString* condition, _YKColor*** colors,
                                    unsigned long* count, RFStatus* status) {
    return lendColours(stream, colors, count, status,
                       [&](const Document& document) { return document.coloursUnder(textOf(condition)); });
}

bool YKCxf3GetColorGroupForMeasurement(YKStreamHandle stream, _YKUniString* condition, _YKUniString** group,
                                       RFStatus* status) {
    return guarded(status, false, [&] {
        require(group);
        *group = newText(Stream::of(stream).document.groupUnder(textOf(condition)));
        return true;
    });
}

// Display colours in XYZ and Yxy are light even if the caller didn't say so, and the flag decides
// which element they are written to. Other spaces, other kinds of profile and null parameters
// change nothing.
Colours withLights(Colours colours, const _YKProfileParams* params) {
    if (params && params->kind == ParamsKind::Display)
        for (Ref<_YKColor>& colour : colours)
            if ((colour->space == YK_XYZ || colour->space == YK_YXY) && !colour->emissive) {
                colour = Ref<_YKColor>::adopt(new _YKColor(*colour)); // the caller's stays as it is
                colour->emissive = true;
            }
    return colours;
}

void YKCxf3AddColors(YKStreamHandle stream, _YKUniString* group, _YKColor* const* colors, int count,
                     YKProfileParamsRef params, _YKUniString** message, RFStatus* status) {
    // Unlike guarded, explained also gets the message, so that a refusal can be put into words.
    explained(message, status, [&] {
        Stream::of(stream).document.addColours(textOf(group), withLights(shareColours(colors, count), params),
                                               inkNames(params));
    });
}

void YKCxf3AddSpotColorNames(YKStreamHandle stream, _YKUniString* group, YKProfileParamsRef params, RFStatus* status) {
    guarded(status, [&] {
        require(params);
        Stream::of(stream).document.nameInks(textOf(group), inkNames(params));
    });
}

// --- Attributes and parameters

void YKCxf3GetCustomAttributes(YKStreamHandle stream, _YKNameValueMap* map, RFStatus* status) {
    guarded(status, [&] {
        require(map);
        Stream::of(stream).document.copyAttributes(*map);
    });
}

void YKCxf3AddCustomAttributes(YKStreamHandle stream, _YKNameValueMap* map, RFStatus* status) {
    guarded(status, [&] {
        require(map);
        Stream::of(stream).document.addAttributes(*map);
    });
}

void YKCxf3AddProfileParams(YKStreamHandle stream, YKProfileParamsRef params, RFStatus* status) {
    guarded(status, [&] {
        require(params);
        Stream::of(stream).document.setParams(*params);
    });
}

void YKCxf3GetDisplayProfileParams(YKStreamHandle stream, YKProfileParamsRef params, RFStatus* status) {
    guarded(status, [&] {
        require(params);
        Stream::of(stream).document.restoreParams(*params);
    });
}

// --- The document inside a profile. A profile without one gives an empty document.

YKStreamHandle YKCxf3ProfileOpenStream(_YKUniString* profilePath, RFStatus* status) {
    return guarded<YKStreamHandle>(status, 0, [&] {
        // The profile is read before a stream is opened, so a profile that can't be read leaves no
        // handle behind.
        std::string text = _YKProfile::open(std::string(textOf(profilePath)))->cxf();
        const YKStreamHandle handle = Stream::open();
        try {
            Stream& stream = Stream::of(handle);
            // An empty text is no document and isn't parsed; the stream just keeps its empty one.
            if (!text.empty())
                stream.document.read(text);
            // Moved only after the parsing, which still needs it. YKCxf3ProfileGetCxfData hands
            // out this text.
            stream.text = std::move(text);
        } catch (...) {
            // The caller never learns the handle if this fails, so nobody else could close the
            // stream.
            Stream::close(handle);
            throw;
        }
        return handle;
    });
}

void YKCxf3ProfileGetVersionInfo(YKStreamHandle stream, _YKUniString** creator, _YKUniString** application,
                                 _YKUniString** version, RFStatus* status) {
    guarded(status, [&] { giveOrigin(Stream::of(stream).document.origin(), creator, application, version); });
}

_YKUniString* YKCxf3ProfileGetCxfData(YKStreamHandle stream, RFStatus* status) {
    return guarded<_YKUniString*>(status, nullptr, [&] {
        const std::string& text = Stream::of(stream).text;
        // Null without an error if there is no text. That is also the case after YKCxf3ReadStream
        // alone, which fills the document but not the text.
        return text.empty() ? nullptr : newText(text);
    });
}
