#pragma once

// What a spectrum describes. The numbers stand in saved measurements.
enum SpectralType : int {
    eSpectralReflectance = 0,
    eSpectralEmission = 1,
    eSpectralAmbient = 2,
};
