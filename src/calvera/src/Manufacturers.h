#pragma once

// As monitors name their makers and models. Only the first maker's can be calibrated, all models alike.
namespace calvera {

constexpr char EDID_MANUFACTURER_ID_NORVIK[] = "NVQ";
constexpr char EDID_MANUFACTURER_ID_MARLOW[] = "MLW";
constexpr char EDID_MANUFACTURER_ID_STYLAR[] = "WCX";
constexpr char EDID_MANUFACTURER_ID_FARSIGHT[] = "FSX";

constexpr char MODEL_ID_MARLOW_MQ2030Q[] = "MQ2030Q";
constexpr char MODEL_ID_MARLOW_MQ3140Q[] = "MQ3140Q";
constexpr char MODEL_ID_MARLOW_MX4120W[] = "MX4120W";
constexpr char MODEL_ID_MARLOW_MQ2350K[] = "MQ2350K";
constexpr char MODEL_ID_MARLOW_MQ2150D[] = "MQ2150D";
constexpr char MODEL_ID_MARLOW_MQ2360D[] = "MQ2360D";
constexpr char MODEL_ID_MARLOW_MQ3160Q[] = "MQ3160Q";
constexpr char MODEL_ID_MARLOW_MQ3060Q[] = "MQ3060Q";
constexpr char MODEL_ID_MARLOW_MQ3060[] = "MQ3060";

} // namespace calvera
