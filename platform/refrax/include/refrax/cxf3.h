/*
 * Declares the C interface through which colours, measurement conditions and profile parameters go
 * into a CxF3 document and come out again. Calls meet in a stream handle: the fine-grained ones
 * address groups and conditions within it by name, while the whole-document ones move parallel
 * arrays of targets and readings in one go. Some marshalling calls take no stream and return the
 * text directly. A status pointer, where there is one, comes last and may be left out. C linkage
 * keeps parameter types out of the symbols, so a changed parameter list still links with callers
 * built earlier, which then pass the wrong arguments.
 */
#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- One CxF3 document in memory. Colours read from a stream are borrowed until it is closed.
YKStreamHandle YKCxf3OpenStream(RFStatus* status = nullptr);
// Ends the life of everything borrowed from the stream, the buffer of YKCxf3WriteStream and
// colours that were read included. Copy what is needed longer, colours with YKColorCopy, before
// this call.
void YKCxf3CloseStream(YKStreamHandle stream, RFStatus* status = nullptr);
// Takes the document itself, not a path. No length is passed, so the text has to end with a zero
// byte.
bool YKCxf3ReadStream(YKStreamHandle stream, const char* text, RFStatus* status = nullptr);
// The buffer belongs to the stream.
bool YKCxf3WriteStream(YKStreamHandle stream, char** buffer, int* length, RFStatus* status = nullptr);
// Works on the bare text without a stream. There is no status here, so the returned bool is the
// one sign of failure.
bool YKCxf3GetFileVersionOnly(const char* text, _YKUniString** creator, _YKUniString** application,
                              _YKUniString** version);
void YKCxf3SetAppVersion(YKStreamHandle stream, _YKUniString* application, _YKUniString* version,
                         RFStatus* status = nullptr);

// --- Groups: the objects that share one type. A missing group is a failure, and one without colours is missing. The
// names are new texts in a malloc'ed array: the caller releases each and frees the array.
bool YKCxf3GetRefraxColorGroupNames(YKStreamHandle stream, _YKUniString*** names, int* count,
                                    RFStatus* status = nullptr);
// A group can mix colour spaces, hence a list and not one value. YKCxf3GetColorsByColorSpace then
// picks the colours of one of them.
bool YKCxf3GetColorSpacesForGroupID(YKStreamHandle stream, _YKUniString* group, int** colorSpaces, int* count,
                                    RFStatus* status = nullptr);
// The count is an unsigned long here and in the two calls that follow, but an int in the
// whole-document calls. A pointer to the wrong one does not compile, so keep a separate variable.
void YKCxf3GetColors(YKStreamHandle stream, _YKUniString* group, _YKColor*** colors, unsigned long* count,
                     RFStatus* status = nullptr);
// Narrows YKCxf3GetColors to one space, for a group that holds the same patches as, say, both
// spectra and Lab.
void YKCxf3GetColorsByColorSpace(YKStreamHandle stream, _YKUniString* group, int colorSpace, _YKColor*** colors,
                                 unsigned long* count, RFStatus* status = nullptr);
// Looks up by measurement condition where the two calls before look up by group name. Both keys
// are plain texts, so the compiler does not notice when they are mixed up.
bool YKCxf3GetColorsByMeasurementID(YKStreamHandle stream, _YKUniString* condition, _YKColor*** colors,
                                    unsigned long* count, RFStatus* status = nullptr);
// Leads from a condition to its group; YKCxf3GetMeasurementID leads from a group to its condition.
bool YKCxf3GetColorGroupForMeasurement(YKStreamHandle stream, _YKUniString* condition, _YKUniString** group,
                                       RFStatus* status = nullptr);
// Returns nothing, so a caller that leaves out the status cannot tell whether the colours went in.
void YKCxf3AddColors(YKStreamHandle stream, _YKUniString* group, _YKColor* const* colors, int count,
                     YKProfileParamsRef params, _YKUniString** message, RFStatus* status = nullptr);

// --- Measurement conditions and calibration standards
void YKCxf3GetMeasurementID(YKStreamHandle stream, _YKUniString* group, _YKUniString** id, RFStatus* status = nullptr);
// The id is the one that YKCxf3GetMeasurementID gives for a group, not the group name.
bool YKCxf3GetMeasurementIllumination(YKStreamHandle stream, _YKUniString* id, int* illumination,
                                      RFStatus* status = nullptr);
bool YKCxf3GetMeasurementFilterType(YKStreamHandle stream, _YKUniString* id, int* filter, RFStatus* status = nullptr);
// Keyed by group, unlike illumination and filter, which are keyed by condition. Only the name
// comes back, not the kind that the setter takes.
void YKCxf3GetCalibrationStandard(YKStreamHandle stream, _YKUniString* group, _YKUniString** name,
                                  RFStatus* status = nullptr);
// kind: 0 none, 1 the maker's standard, 2 the named one
void YKCxf3SetCalibrationStandard(YKStreamHandle stream, _YKUniString* group, int kind, _YKUniString* name,
                                  RFStatus* status = nullptr);
void YKCxf3AddMeasurementCondition(YKStreamHandle stream, _YKUniString* condition, RFStatus* status = nullptr);
// Ties the colours to a group and a condition at once, which YKCxf3AddColors has no parameter for.
void YKCxf3AddMeasuredColors(YKStreamHandle stream, _YKUniString* group, _YKUniString* condition,
                             _YKColor* const* colors, int count, _YKUniString** message, RFStatus* status = nullptr);
void YKCxf3SetMeasurementIllumination(YKStreamHandle stream, _YKUniString* condition, int illumination,
                                      RFStatus* status = nullptr);
void YKCxf3SetMeasurementType(YKStreamHandle stream, _YKUniString* condition, int type, int deviceClass,
                              RFStatus* status = nullptr);
void YKCxf3SetMeasurementFilterType(YKStreamHandle stream, _YKUniString* condition, int filter,
                                    RFStatus* status = nullptr);

// --- Attributes and parameters
void YKCxf3GetCustomAttributes(YKStreamHandle stream, _YKNameValueMap* map, RFStatus* status = nullptr);
void YKCxf3AddCustomAttributes(YKStreamHandle stream, _YKNameValueMap* map, RFStatus* status = nullptr);
void YKCxf3AddProfileParams(YKStreamHandle stream, YKProfileParamsRef params, RFStatus* status = nullptr);
void YKCxf3AddSpotColorNames(YKStreamHandle stream, _YKUniString* group, YKProfileParamsRef params,
                             RFStatus* status = nullptr);
// Fills parameters of any kind with whatever the document holds, and sets their kind.
void YKCxf3GetDisplayProfileParams(YKStreamHandle stream, YKProfileParamsRef params, RFStatus* status = nullptr);

// --- The document inside a profile
YKStreamHandle YKCxf3ProfileOpenStream(_YKUniString* profilePath, RFStatus* status = nullptr);
void YKCxf3ProfileGetVersionInfo(YKStreamHandle stream, _YKUniString** creator, _YKUniString** application,
                                 _YKUniString** version, RFStatus* status = nullptr);
_YKUniString* YKCxf3ProfileGetCxfData(YKStreamHandle stream, RFStatus* status = nullptr);

// --- Which groups play which role when a document is read
_YKCxf3ProcessFileParams* YKCxf3ProcessFileParamsCreate(RFStatus* status = nullptr);
void YKCxf3ProcessFileParamsRelease(_YKCxf3ProcessFileParams* process);
// The map gives the group names by role. The two setters below take a role, not a group name.
void YKCxf3ProcessFileParamsSetColorGroupNames(_YKCxf3ProcessFileParams* process, _YKNameValueMap* roles,
                                               RFStatus* status = nullptr);
void YKCxf3ProcessFileParamsSetSelectedColorGroupName(_YKCxf3ProcessFileParams* process, _YKUniString* role,
                                                      RFStatus* status = nullptr);
void YKCxf3ProcessFileParamsSetSelectedColorSpecName(_YKCxf3ProcessFileParams* process, _YKUniString* role,
                                                     RFStatus* status = nullptr);

// --- Whole documents. Arrays stand in patch order; M0 is UV included, M2 UV excluded. Colours belong to the stream,
// parameters to the caller. A message tells more about a failure, where there is more to tell.
bool YKCxf3AddData(YKStreamHandle stream, int count, _YKColor* const* measured, _YKColor* const* targets,
                   YKProfileParamsRef params, _YKUniString** message, RFStatus* status = nullptr);
// Readings come before targets here and in YKCxf3AddData, but after them in the two calls below.
// All are arrays of the same type, so a swap compiles without a word.
void YKCxf3AddMeasurementDataWithCustomAttributes(YKStreamHandle stream, int count, _YKColor* const* m2,
                                                  _YKColor* const* targets, YKProfileParamsRef params,
                                                  _YKNameValueMap* map, _YKUniString** message,
                                                  RFStatus* status = nullptr);
bool YKCxf3AddUvInclUvExclData(YKStreamHandle stream, int count, _YKColor* const* targets, _YKColor* const* m0,
                               _YKColor* const* m2, YKProfileParamsRef params, _YKNameValueMap* map,
                               _YKUniString** message, RFStatus* status = nullptr);
// Two sets of patches, each with its own count. With count 1000 and greyCount 50, the first three
// arrays hold 1000 colours each and the grey ones 50, and greyM0[49] is the reading of
// greyTargets[49].
bool YKCxf3AddOBCData(YKStreamHandle stream, int count, _YKColor* const* targets, _YKColor* const* m0,
                      _YKColor* const* m2, int greyCount, _YKColor* const* greyTargets, _YKColor* const* greyM0,
                      _YKColor* const* greyM2, YKProfileParamsRef params, _YKNameValueMap* map, _YKUniString** message,
                      RFStatus* status = nullptr);
// Hands the arrays back in the order in which YKCxf3AddOBCData takes them. The map is passed as a
// plain pointer, so the caller has to create it beforehand.
void YKOBCDataUnMarshalFromCxf3(YKStreamHandle stream, _YKUniString* text, int* count, _YKColor*** targets,
                                _YKColor*** m0, _YKColor*** m2, int* greyCount, _YKColor*** greyTargets,
                                _YKColor*** greyM0, _YKColor*** greyM2, _YKNameValueMap* map, _YKUniString** message,
                                RFStatus* status = nullptr);
// The process parameters stand after the message and have no default, so they must be passed
// explicitly. The profile parameters come back through a pointer and are the caller's to release.
void YKDataUnmarshalFromCxf3(YKStreamHandle stream, _YKUniString* text, _YKColor*** measured, _YKColor*** targets,
                             int* count, YKProfileParamsRef* params, _YKUniString** message,
                             _YKCxf3ProcessFileParams* process, RFStatus* status = nullptr);
void YKMeasurementDataWithCustomAttributesUnmarshalFromCxf3(YKStreamHandle stream, _YKUniString* text,
                                                            _YKNameValueMap* map, _YKColor*** measured,
                                                            _YKColor*** targets, int* count, _YKUniString** message,
                                                            _YKCxf3ProcessFileParams* process,
                                                            RFStatus* status = nullptr);
// Gives targets without readings, and takes no process parameters, so roles cannot be chosen here.
void YKPatchDataWithCustomAttributesUnmarshalFromCxf3(YKStreamHandle stream, _YKUniString* text, _YKColor*** targets,
                                                      int* count, void** reserved, _YKNameValueMap* map,
                                                      _YKUniString** message, RFStatus* status = nullptr);
_YKUniString* YKAmbientDataMarshalToCxf3(int count, _YKColor* color, YKProfileParamsRef params, _YKUniString** message,
                                         RFStatus* status = nullptr);
void YKAmbientDataUnmarshalFromCxf3(YKStreamHandle stream, _YKUniString* text, _YKColor*** colors, int* count,
                                    YKProfileParamsRef* params, _YKUniString** message, RFStatus* status = nullptr);
_YKUniString* YKMarshalProfileParamsToCxf3(YKProfileParamsRef params, _YKUniString** message,
                                           RFStatus* status = nullptr);
YKProfileParamsRef YKUnmarshalProfileParamsFromCxf3(YKStreamHandle stream, _YKUniString* text, _YKUniString** message,
                                                    RFStatus* status = nullptr);
// Needs no stream: the document comes back as a text. Wedge and reference patches are counted
// separately, and in both sets the targets come before the readings.
_YKUniString* YKPrinterQAWorkflowMarshalToCxf3(int wedgeCount, _YKColor* const* wedgeTargets, _YKColor* const* wedgeM2,
                                               int referenceCount, _YKColor* const* referenceTargets,
                                               _YKColor* const* referenceM2, _YKNameValueMap* map,
                                               _YKUniString** message, RFStatus* status = nullptr);
void YKPrinterQAWorkflowUnMarshalFromCxf3(YKStreamHandle stream, _YKUniString* text, int* wedgeCount,
                                          _YKColor*** wedgeTargets, _YKColor*** wedgeM2, int* referenceCount,
                                          _YKColor*** referenceTargets, _YKColor*** referenceM2, _YKNameValueMap* map,
                                          _YKUniString** message, RFStatus* status = nullptr);
// Two sets again, but with readings before targets, the reverse of the printer call above. With
// count0 5 and count1 3, measured0[4] belongs to targets0[4], and measured1 ends at index 2.
_YKUniString* YKDisplayDataMarshalToCxf3(int count0, _YKColor* const* measured0, _YKColor* const* targets0, int count1,
                                         _YKColor* const* measured1, _YKColor* const* targets1,
                                         YKProfileParamsRef params, _YKUniString** message, RFStatus* status = nullptr);
}
#pragma GCC visibility pop
