// A session manager as desktops have one: programs that find SESSION_MANAGER in their environment are asked before the
// session ends. It first says where it listens. A line of its input begins a log-out, or ends one that was begun:
//   log out | force    the latter lets no program ask its user
//   end | stay         whether the programs are to end, or the log-out was cancelled elsewhere
// What a program does is told in lines, too: "asks", "cancels", "saved", "not saved".

#include <X11/ICE/ICElib.h>
#include <X11/ICE/ICEutil.h>
#include <X11/SM/SMlib.h>

#include <poll.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <utility>
#include <vector>

extern "C" int _IceTransNoListen(const char* protocol);

namespace {

std::vector<IceConn> connections;
SmsConn client = nullptr; // the last one that came
bool isJoining = false;   // until it has saved itself for the first time
bool isLoggingOut = false;

void tell(const char* what) {
    std::puts(what);
    std::fflush(stdout);
}

Status registerClient(SmsConn connection, SmPointer, char* previousId) {
    client = connection;
    char* const id = previousId ? previousId : SmsGenerateClientID(connection);
    SmsRegisterClientReply(connection, id);
    std::free(id);
    SmsSaveYourself(connection, SmSaveLocal, False, SmInteractStyleNone, False); // the protocol wants it
    isJoining = true;
    return True;
}

void letInteract(SmsConn connection, SmPointer, int) {
    tell("asks");
    SmsInteract(connection);
}

void interactDone(SmsConn connection, SmPointer, Bool cancels) {
    if (!cancels)
        return;
    tell("cancels");
    SmsShutdownCancelled(connection);
}

void saveDone(SmsConn connection, SmPointer, Bool success) {
    isJoining = false;
    if (std::exchange(isLoggingOut, false))
        tell(success ? "saved" : "not saved");
    else
        SmsSaveComplete(connection);
}

void closeConnection(SmsConn connection, SmPointer, int count, char** reasons) {
    SmFreeReasons(count, reasons);
    IceConn const ice = SmsGetIceConnection(connection);
    std::erase(connections, ice);
    SmsCleanUp(connection);
    IceSetShutdownNegotiation(ice, False);
    IceCloseConnection(ice);
    client = nullptr;
    isJoining = false;
}

Status newClient(SmsConn, SmPointer, unsigned long* mask, SmsCallbacks* callbacks, char**) {
    *mask = SmsRegisterClientProcMask | SmsInteractRequestProcMask | SmsInteractDoneProcMask |
            SmsSaveYourselfRequestProcMask | SmsSaveYourselfP2RequestProcMask | SmsSaveYourselfDoneProcMask |
            SmsCloseConnectionProcMask | SmsSetPropertiesProcMask | SmsDeletePropertiesProcMask |
            SmsGetPropertiesProcMask;
    *callbacks = {};
    callbacks->register_client.callback = registerClient;
    callbacks->interact_request.callback = letInteract;
    callbacks->interact_done.callback = interactDone;
    callbacks->save_yourself_done.callback = saveDone;
    callbacks->close_connection.callback = closeConnection;
    callbacks->save_yourself_request.callback = [](SmsConn, SmPointer, int, Bool, int, Bool, Bool) {};
    callbacks->save_yourself_phase2_request.callback = [](SmsConn connection, SmPointer) {
        SmsSaveYourselfPhase2(connection);
    };
    callbacks->set_properties.callback = [](SmsConn, SmPointer, int count, SmProp** properties) {
        for (int i = 0; i < count; ++i)
            SmFreeProperty(properties[i]);
        std::free(properties);
    };
    callbacks->delete_properties.callback = [](SmsConn, SmPointer, int, char**) {};
    callbacks->get_properties.callback = [](SmsConn connection, SmPointer) {
        SmsReturnProperties(connection, 0, nullptr);
    };
    return True;
}

void obey(const std::string& command) {
    if (!client)
        return tell("no program");
    if (command == "end")
        return SmsDie(client);
    if (command == "stay")
        return SmsShutdownCancelled(client);
    isLoggingOut = true;
    SmsSaveYourself(client, SmSaveBoth, True, command == "force" ? SmInteractStyleNone : SmInteractStyleAny, False);
}

} // namespace

int main() {
    char error[256] = "";
    int count = 0;
    IceListenObj* listeners = nullptr;
    const auto letIn = [](char*) -> Bool { return True; };
    _IceTransNoListen("tcp");
    if (!SmsInitialize("Tonewright", "1", newClient, nullptr, letIn, sizeof error, error) ||
        !IceListenForConnections(&count, &listeners, sizeof error, error)) {
        std::fprintf(stderr, "%s\n", error);
        return 1;
    }
    for (int i = 0; i < count; ++i)
        IceSetHostBasedAuthProc(listeners[i], letIn);
    tell(IceComposeNetworkIdList(count, listeners));

    std::setvbuf(stdin, nullptr, _IONBF, 0); // poll() doesn't see lines that were read ahead
    while (true) {
        std::vector<pollfd> waiting{{isJoining ? -1 : STDIN_FILENO, POLLIN, 0}};
        for (int i = 0; i < count; ++i)
            waiting.push_back({IceGetListenConnectionNumber(listeners[i]), POLLIN, 0});
        const std::vector<IceConn> open = connections;
        for (IceConn const connection : open)
            waiting.push_back({IceConnectionNumber(connection), POLLIN, 0});
        if (poll(waiting.data(), waiting.size(), -1) < 0)
            return 1;

        for (std::size_t i = 0; i < open.size(); ++i)
            if (waiting[1 + count + i].revents)
                IceProcessMessages(open[i], nullptr, nullptr);
        for (int i = 0; i < count; ++i) {
            IceAcceptStatus status{};
            if (IceConn const connection =
                    waiting[1 + i].revents ? IceAcceptConnection(listeners[i], &status) : nullptr)
                connections.push_back(connection);
        }
        if (char line[100]; waiting[0].revents) {
            if (!std::fgets(line, sizeof line, stdin))
                return 0;
            obey(std::string(line, std::strcspn(line, "\n")));
        }
    }
}
