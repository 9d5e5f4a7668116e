#pragma once

#include <refrax/types.h>

#include <memory>

// Owners for what the colour engine creates around printer profiles, beside those of colour/EngineHandles.h.
struct EngineObjectRelease {
    void operator()(_YKInkLimit* limit) const;
    void operator()(_YKBlackGeneration* black) const;
    void operator()(_YKInkGeneration* ink) const;
    void operator()(_YKProfileOBCParams* obc) const;
    void operator()(_YKCxf3ProcessFileParams* process) const;
    void operator()(_YKDeviceProfile* profile) const;
    void operator()(_YKGamutBoundary3D* boundary) const;
    void operator()(_YKRefraxImage* image) const;
    void operator()(_YKPrintPreviewTransform* transform) const;
};

template<class T>
using EngineObject = std::unique_ptr<T, EngineObjectRelease>;

// An array of colours that the engine made and the caller owns.
class EngineColorArray {
public:
    EngineColorArray() = default;
    ~EngineColorArray();
    EngineColorArray(const EngineColorArray&) = delete;
    EngineColorArray& operator=(const EngineColorArray&) = delete;

    explicit operator bool() const { return colors && count > 0; }
    _YKColor** begin() const { return colors; }
    _YKColor** end() const { return colors + (colors ? count : 0); }

    // Filled by the engine call that makes the array.
    _YKColor** colors = nullptr;
    int count = 0;
};
