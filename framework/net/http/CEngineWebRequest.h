#pragma once
#include "engine/net/web.h"
#include "framework/net/http/IRequest.h"
#include "framework/net/http/RunableTaskExecutor.h"

namespace Dravo::Base {

struct EngineWebRequestReceiveArgs {
    std::string data;
    int length = 0;
};

// Hands over what a web request brings, on the main thread and in pieces of bounded size.
class EngineWebDownloadHandler {
public:
    static constexpr int BUFFER_SIZE = 16'384;

    std::function<void()> CompleteEvent;
    std::function<void(int64_t length)> ReceiveDownloadLengthEvent;
    std::function<void(const EngineWebRequestReceiveArgs& args)> ReceiveDataEvent;

    bool ReceiveData(std::string_view data);  // false stops the download
    void ReceiveContentLength(int64_t contentLength) {
        if (ReceiveDownloadLengthEvent) ReceiveDownloadLengthEvent(contentLength);
    }
    void CompleteContent() {
        if (CompleteEvent) CompleteEvent();
    }
};

// Piece by piece, as the frames go. Ends when the whole takes too long, or when nothing has come for so long.
class CEngineWebRequest : public IRequest, public IRunnableTask, public std::enable_shared_from_this<CEngineWebRequest> {
public:
    static constexpr int REQUESTTIMEOUT = 30'000;  // ms

    explicit CEngineWebRequest(Ref<IRunnableTaskExecutor> executor) : m_pExecutor(std::move(executor)) {}

    bool Request(EMHTTP_METHOD RequestType, const std::string& strFileUrl, std::shared_ptr<HTTP_Response_Handler> handler,
                 int timeout) override;
    void Release() override;
    float GetProgress() const override;
    Routine OnExcute() override;
    bool CanCancel() const;
    void OnCanceled();
    void ReceiveByteData(const Value& sender, const EngineWebRequestReceiveArgs& args);

protected:
    // What tells the two kinds apart.
    virtual int DefaultTimeout() const { return REQUESTTIMEOUT; }
    virtual bool LimitsWhole() const { return true; }
    virtual std::string TimeoutText() const;  // logs it, too
    virtual std::string FailureText() const;
    virtual const char* Name() const { return "CEngineWebRequest"; }
    std::string ErrorText() const;
    float Progress() const { return Fraction(m_downloadedLenth, m_totalByteLength); }

    std::string m_strFileUrl;
    int m_nTimeoutMiliSec = 0;
    engine::WebRequest m_pWebRequest;

private:
    struct Head;
    static Routine Run(std::shared_ptr<CEngineWebRequest> self);
    void TakeArrived();
    void ReceiveDownloadLength(int64_t length);

    std::shared_ptr<HTTP_Response_Handler> m_pHandler;
    EngineWebDownloadHandler m_pDownloadHandler;
    std::shared_ptr<Head> m_head;  // filled by the web thread
    Ref<IRunnableTaskExecutor> m_pExecutor;
    int64_t m_totalByteLength = 0, m_downloadedLenth = 0;
    double m_nTimer = 0;      // when something last came; an absence doesn't count
    bool m_answered = false;  // or failed
};

// The same without a limit for the whole, for long downloads.
class CEngineWebRequestReadTimout : public CEngineWebRequest {
public:
    using CEngineWebRequest::CEngineWebRequest;
    float GetProgress() const override;  // of its own, so that a script that replaces one leaves the other alone

protected:
    int DefaultTimeout() const override { return 5000; }
    bool LimitsWhole() const override { return false; }
    std::string TimeoutText() const override;
    std::string FailureText() const override;
    const char* Name() const override { return "CEngineWebRequestTimeOut"; }
};

}
