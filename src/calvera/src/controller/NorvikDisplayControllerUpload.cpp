// Tables and matrix on their way into the monitor.
#include "controller/NorvikDisplayController.h"

#include "controller/NorvikFrames.h"
#include "log/Logger.h"

#include <QScopeGuard>

namespace calvera {

using namespace norvik;

namespace {

constexpr int chunkAttempts = 50, applyAttempts = 10;

void logMatrix(const std::vector<double>& matrix, const Bytes& frame) {
    Logger::getInstance()->matrixMessage(LOG_REFRAX, matrix);
    Logger::getInstance()->message("ColorMatrix{d00, d01, d02, d10, d11, d12, d20, d21, d22}", frame);
}

void logGammaBytes(eLut stage, const Bytes& data) {
    QStringList lines;
    for (const unsigned char byte : data)
        lines << hex2arg(byte) + ',';
    logTopic(stage == PRE_LUT ? LOG_PRELUT : LOG_POSTLUT, lines.join('\n'));
}

} // namespace

bool NorvikDisplayController::sendInitializeColorState() {
    if (!sendDisableControls() ||
        !sendAndSettle({datCommand0, COLOR_STATE, stateInitialize}, "sendInitializeColorState"))
        return false;
    _colorStateOpen = true;
    return true;
}

bool NorvikDisplayController::sendApplyColorState() {
    if (!sendDisableControls())
        return false;
    for (int attempt = 0; attempt < applyAttempts; ++attempt) {
        const bool sent = send({datCommand0, COLOR_STATE, stateApply}, "sendApplyColorState");
        connection().settleCommand(ColorCalibrator::DELAY_STATE);
        if (sent) {
            _colorStateOpen = false;
            return true;
        }
        logLinkMessage("retry ------------------------");
    }
    return false;
}

bool NorvikDisplayController::sendCloseColorState() {
    if (!sendDisableControls() || !send({datCommand0, CLOSE_COLOR_STATE}, "sendCloseColorState"))
        return false;
    _colorStateOpen = false;
    return true;
}

bool NorvikDisplayController::sendLut(eLut stage, eChannel channel, const Table& table) {
    const auto noProgress = qScopeGuard([this] { _lutTotal = _lutSent = 0; });
    try {
        require(sendDisableControls(), "sendDisableControls() failed.");
        _lutTotal = table.size() / blockSize;
        for (std::size_t first = 0; first < table.size(); first += blockSize, ++_lutSent) {
            Table codes(table.begin() + first, table.begin() + std::min(first + blockSize, table.size()));
            if (encodingEnabled)
                for (unsigned short& value : codes)
                    value = encodeLut(stage, value);
            sendGammaChunk(stage, channel, first, codes);
        }
        return true;
    } catch (const CalException& failure) {
        logLinkMessage(failure.message);
        return false;
    }
}

// Again and again, until the monitor names the checksum of these very bytes. Raises CalException.
void NorvikDisplayController::sendGammaChunk(eLut stage, eChannel channel, std::size_t first, const Table& codes) {
    const QString label = text("send %1 %2LUT", channelNames[channel], stage == PRE_LUT ? "Pre" : "Post");
    const Bytes data = lowByteFirst(codes);
    logGammaBytes(stage, data);
    for (int attempt = 0; attempt < chunkAttempts; ++attempt) {
        logLinkMessage(
            text("Gamma Chunk : %1 of %2 (size = %3) -------------", _lutSent + 1, _lutTotal.load(), codes.size()));
        require(!calibrateThread().isWorking() || !calibrateThread().canceled(), "Canceled in sendGammaCommand().");
        if (connection().writeLiteral(blockFrame(stage, channel, first, data), label) &&
            verifyGammaDataChecksum(checksum(data)))
            return logPhase(IMessageObserver::CAL_LUT_DATA_BLOCK);
        logLinkMessage("retry ------------------------");
    }
    logMessage(text("Gamma chunk failed to verify after %1 retries.", chunkAttempts));
    connection().reset();
    throw CalException("Connection reset; try again.");
}

bool NorvikDisplayController::verifyGammaDataChecksum(unsigned char expected) {
    unsigned char received = 0;
    if (!sendGetReadyToReceiveStatus(received))
        return logLinkError("sendGetReadyToReceiveStatus() failed.");
    return received == expected || logLinkError(text("Gamma checksum failure: expected 0x%1, received 0x%2.",
                                                     hexDigits(expected), hexDigits(received)));
}

bool NorvikDisplayController::sendGetReadyToReceiveStatus(unsigned char& dataChecksum) {
    const QString label = "sendGetReadyToReceiveStatus";
    try {
        connection().settleCommand(ColorCalibrator::DELAY_STATUS);
        Bytes reply;
        require(connection().writeLiteral(frame({datCommand1, READY_STATUS}), label),
                "Failed to WRITE sendGetReadyToReceiveStatus command");
        require(readReply(reply, label), "Failed to READ sendGetReadyToReceiveStatus reply");
        logBytes(LOG_CONNECTION, "sendGetReadyToReceiveStatus reply ------------------", reply);
        require(reply.size() >= 7, text("bad reply: expected %1, got %2.", 7, reply.size()));
        require(reply[4] == 1, "sendGetReadyToReceiveStatus: not ready yet.");
        dataChecksum = reply[5];
        return true;
    } catch (const CalException& failure) {
        return logLinkError(failure.message);
    }
}

bool NorvikDisplayController::encodeMatrix(double value, unsigned short& code) {
    const auto encoded = (matrixEncoding == SIGN_MAGNITUDE ? encodeMatrixSignMagnitude : encodeTwosComplement)(value);
    code = encoded.value_or(code);
    return encoded.has_value();
}

unsigned short NorvikDisplayController::encodeOn8BitScale(eLut stage, double value) {
    return encodeLut(stage, qBound(0., value * 65535 / lutFullScale(stage), 65535.));
}

bool NorvikDisplayController::sendColorMatrix(const std::vector<double>& matrix) {
    if (!sendDisableControls())
        return false;
    Table codes(9);
    if (matrix.size() != codes.size())
        return logError(text("Bad matrix size: expected %1, got %2.", codes.size(), matrix.size()));
    for (std::size_t i = 0; i < codes.size(); ++i)
        if (!encodeMatrix(matrix[i], codes[i]))
            return logError(text("Error encoding matrix value [%1] = %2. Matrix not sent.", i, matrix[i]));
    const Bytes bytes = matrixFrame(codes);
    logMatrix(matrix, bytes);
    return faultTolerantWrite(bytes, "sendColorMatrix");
}

bool NorvikDisplayController::receiveColorMatrix() {
    Bytes reply;
    return sendDisableControls() && send({datCommand1, COLOR_MATRIX}, "receiveColorMatrix") &&
           readReply(reply, "receiveColorMatrix");
}

// A matrix without green, in a frame that claims one byte less than it has: a sound monitor drops it.
bool NorvikDisplayController::sendBadLengthCommand() {
    if (!sendDisableControls())
        return false;
    const unsigned short one = *encodeTwosComplement(1);
    Bytes bytes = matrixFrame({one, 0, 0, 0, 0, 0, 0, 0, one});
    --bytes[2];
    bytes.back() ^= checksum(bytes);
    logMatrix({1, 0, 0, 0, 0, 0, 0, 0, 1}, bytes);
    return connection().writeLiteral(bytes, "send SetColorMatrix with bad packet length");
}

} // namespace calvera
