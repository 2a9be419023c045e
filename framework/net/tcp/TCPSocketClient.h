#pragma once
#include "framework/net/tcp/SocketClient.h"

#include <memory>
#include <vector>

namespace Dravo::Base {

// Connects without blocking; then one thread receives and one sends until the server, an error or the owner ends it.
class TCPSocketClient : public ISocketClient, public std::enable_shared_from_this<TCPSocketClient> {
public:
    ~TCPSocketClient() override { EndAttempts(); }

    void CreateConnection(const std::string& serverAddress, int port) override;
    void SetSink(ISocketSink* sink) override { m_socketSink = sink; }
    void SetSocketID(uint32_t nSocketID) override { m_nSocketID = nSocketID; }
    void Send(MessageNode node) override;
    void Mute() override;
    void Disconnect() override;
    void Close() override;
    bool CanClose() const override;
    void Update() override {}

private:
    struct Attempt;  // all that the threads of one connection share
    void EndAttempts();

    ISocketSink* m_socketSink = nullptr;
    uint32_t m_nSocketID = 0;
    std::vector<std::shared_ptr<Attempt>> m_attempts;  // the last one counts; the others are ending
};

}
