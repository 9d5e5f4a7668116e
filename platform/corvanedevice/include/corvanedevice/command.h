/*
 * Declares the two halves of a conversation with an instrument. A program makes a command, names
 * it, adds arguments and sends it; the serving side makes a response from that command, fills it
 * in and posts it. The receipt ties the two together, so a sender with several commands under way
 * can tell which one an answer belongs to.
 */
#pragma once

#include <corvanedevice/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- Commands
YKDeviceCommandRef YKDeviceCommandCreate(YKStringRef name);
YKStringRef YKDeviceCommandGetCommandName(YKDeviceCommandRef command);
void YKDeviceCommandSetCommandName(YKDeviceCommandRef command, YKStringRef name);
void YKDeviceCommandSetArgument(YKDeviceCommandRef command, YKStringRef key, YKTypeRef value);
YKStringRef YKDeviceCommandGetArgument(YKDeviceCommandRef command, YKStringRef key); // its text, or null
// Gives the object itself, for arguments whose type matters, where YKDeviceCommandGetArgument
// gives text.
YKTypeRef YKDeviceCommandGetArgumentObject(YKDeviceCommandRef command, YKStringRef key);
YKDictionaryRef YKDeviceCommandGetArguments(YKDeviceCommandRef command);
void YKDeviceCommandSetData(YKDeviceCommandRef command, YKDataRef data);
YKDataRef YKDeviceCommandGetData(YKDeviceCommandRef command);
void YKDeviceCommandSetDeviceName(YKDeviceCommandRef command, YKStringRef name);
YKStringRef YKDeviceCommandGetDeviceName(YKDeviceCommandRef command);
void YKDeviceCommandSetDevicePath(YKDeviceCommandRef command, YKStringRef path);
YKStringRef YKDeviceCommandGetDevicePath(YKDeviceCommandRef command);
// Compare it with YKEqual, not by pointer: the response's command may hold another object for the
// same sending.
YKReceiptRef YKDeviceCommandGetReceipt(YKDeviceCommandRef command); // never null; empty until the command is sent

// --- Receipts: equal when they stand for one sending
YKReceiptRef YKReceiptCreate(YKStringRef context);
YKStringRef YKReceiptGetProcessIdentifier(YKReceiptRef receipt); // one text for all commands of one process
YKStringRef YKReceiptGetSource(YKReceiptRef receipt);
YKStringRef YKReceiptGetContext(YKReceiptRef receipt);
YKStringRef YKReceiptGetTicket(YKReceiptRef receipt);

// --- Responses: they carry the command back, with its receipt and all its arguments
YKDeviceCommandResponseRef YKDeviceCommandResponseCreate(YKDeviceCommandRef command);
void YKDeviceCommandResponseSetCode(YKDeviceCommandResponseRef response, YKError code);
void YKDeviceCommandResponseSetMessage(YKDeviceCommandResponseRef response, YKStringRef message);
void YKDeviceCommandResponseSetMeasurementSet(YKDeviceCommandResponseRef response, YKMeasurementSetRef set);
void YKDeviceCommandResponseSetData(YKDeviceCommandResponseRef response, YKDataRef data);
// The maker's reference isn't used up by posting and still has to be given back with YKRelease.
void YKDeviceCommandResponsePost(YKDeviceCommandResponseRef response);
YKDeviceCommandRef YKDeviceCommandResponseCopyCommand(YKDeviceCommandResponseRef response);
// A null response gives 0 as well, so test the response itself before reading 0 as an outcome.
YKError YKDeviceCommandResponseGetCode(YKDeviceCommandResponseRef response);
YKStringRef YKDeviceCommandResponseGetMessage(YKDeviceCommandResponseRef response);
// Borrowed from the response; retain it to keep the bytes beyond the response's life.
YKDataRef YKDeviceCommandResponseGetData(YKDeviceCommandResponseRef response);
// Hands out no reference, so a caller that only wants to know has nothing to release, unlike after
// YKDeviceCommandResponseCopyMeasurementSet.
bool YKDeviceCommandResponseContainsMeasurementSet(YKDeviceCommandResponseRef response);
YKMeasurementSetRef YKDeviceCommandResponseCopyMeasurementSet(YKDeviceCommandResponseRef response);
YKStringRef YKDeviceCommandResponseGetSourceDeviceName(YKDeviceCommandResponseRef response);
}
#pragma GCC visibility pop
