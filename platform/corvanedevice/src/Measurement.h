/*
 * Holds measured colours as a tree: a set owns its measurements and a measurement its colours,
 * through counted references to const objects. Each level overrides copy(), because the inherited
 * one hands back the same object and these have fields that can change.
 */
#pragma once

#include "Values.h"

// One representation of a colour: its space, its values as numeric texts, and text attributes.
struct __YKMeasurementColor final : corvane::Object {
    corvane::Ref<const __YKString> space;
    corvane::Ref<const __YKArray> values;
    // Starts as an empty dictionary, while space and values start null. Its entries can change
    // even through a const colour.
    corvane::Ref<__YKDictionary> attributes = corvane::make<__YKDictionary>();

    __YKMeasurementColor()
        : Object(corvane::Type::MeasurementColor) {}
    corvane::Ref<const Object> copy() const override;
};

struct __YKMeasurement final : corvane::Object {
    corvane::Ref<const __YKString> mode;
    std::vector<corvane::Ref<const __YKMeasurementColor>> colors;

    __YKMeasurement()
        : Object(corvane::Type::Measurement) {}
    corvane::Ref<const Object> copy() const override;
};

struct __YKMeasurementSet final : corvane::Object {
    std::vector<corvane::Ref<const __YKMeasurement>> measurements;

    __YKMeasurementSet()
        : Object(corvane::Type::MeasurementSet) {}
    corvane::Ref<const Object> copy() const override;
};

namespace corvane {

using MeasurementColor = __YKMeasurementColor;
using Measurement = __YKMeasurement;
using MeasurementSet = __YKMeasurementSet;

} // namespace corvane
