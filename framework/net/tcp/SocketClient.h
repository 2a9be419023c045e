#pragma once
// The two ends of a connection to a game server: the client that keeps it, and the sink that hears from it.
#include "framework/net/tcp/TcpPacker.h"

#include <string>

namespace Dravo::Base {

enum SOCKET_ERROR {
    SOCKET_ERROR_NON,
    SOCKET_ERROR_CONNECT_FAIL,
    SOCKET_ERROR_CONNECT_CLOSE,
    SOCKET_ERROR_CONNECT_ERROR,
    SOCKET_ERROR_NO_CONNECT,
    SOCKET_ERROR_SERVER_DISCONNECT,
    SOCKET_ERROR_CLIENT_DISCONNECT,
    SOCKET_ERROR_CLIENT_HANDSHAKE_TIMEOUT,
    SOCKET_ERROR_SERVER_HANDSHAKE_DISCONNECT,
    SOCKET_ERROR_MAX,
};

using MessageNode = ThreadQueue<NetData>::Node;

// Called on the client's threads, never on the main thread.
class ISocketSink {
public:
    virtual ~ISocketSink() = default;
    virtual void OnReceive(uint32_t nSocketID, const char* buffer, int nOffset, int size) = 0;  // one message; copy what is kept
    virtual bool IsFull() const { return false; }  // then nothing more is read for a while, and the server has to wait
    virtual void OnConnect(uint32_t nSocketID) = 0;
    virtual void OnClose(uint32_t nSocketID) = 0;                               // by the server
    virtual void OnConnectError(uint32_t nSocketID, SOCKET_ERROR eReason) = 0;  // SOCKET_ERROR_NON: the name is unknown
    virtual void OnReconnect(uint32_t nSocketID) = 0;
    virtual void OnFinishSendData(MessageNode node) = 0;  // written or not: to be used again
};

// The main thread's side.
class ISocketClient {
public:
    virtual ~ISocketClient() = default;
    virtual void CreateConnection(const std::string& serverAddress, int port) = 0;
    virtual void SetSink(ISocketSink* sink) = 0;
    virtual void SetSocketID(uint32_t nSocketID) = 0;
    virtual void Send(MessageNode node) = 0;  // never waits
    virtual void Mute() {}                    // no more news of the present attempt
    virtual void Disconnect() = 0;
    virtual void Close() = 0;           // no event comes after it
    virtual bool CanClose() const = 0;  // its threads have ended
    virtual void Update() = 0;          // each frame
};

}
