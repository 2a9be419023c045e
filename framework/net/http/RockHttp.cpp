#include "framework/net/http/RockHttp.h"

#include "engine/core/clock.h"
#include "framework/net/http/CHttp.h"
#include "framework/util/StringEx.h"

#include <set>

using namespace engine;

DESCRIBE(Dravo::Base::RockHttp) {
    FIELDS(timeout, finish, callback)
    STATE(sendlist)
    ALIAS(Cache, _cache)
    METHOD(OnExcute, &Dravo::Base::SharedTask<Self>)
    METHODS(SetUrls, Start, CheckFinish, Send)
    METHOD(New, [] { return std::make_shared<Dravo::Base::RockHttp>(); })
}

namespace Dravo::Base {

static constexpr EMHTTP_METHOD methodList[] = {EMHTTP_METHOD_HTTPWEB, EMHTTP_METHOD_WWW};
static constexpr size_t SendsPerSecond = 8;

void RockHttp::SetUrls(const std::string& key, const List<std::string>& urls) {
    REPLACEABLE(SetUrls, key, urls);
    CCallbackResponse::Completion answered = [fetch = weak_from_this()](std::shared_ptr<CCallbackResponse> handler, bool success) {
        if (auto self = fetch.lock()) self->Answered(handler, success);
    };
    std::set<std::string> seen;
    for (auto& url : urls) {
        if (!seen.insert(url).second) continue;
        for (auto method : methodList) {
            auto handler = std::make_shared<CCallbackResponse>();
            handler->cMethod = method;
            handler->url = url;
            handler->callback = answered;
            handler->param = key;
            sendlist.push_back(handler);
        }
        _cache[key] = nullptr;
    }
}

void RockHttp::Start() {
    REPLACEABLE(Start);
    finish = false;
    RunableTaskExecutor::instance()->AddTask(*this);
}

Routine RockHttp::OnExcute() {
    REPLACEABLE_TASK();
    return Run(shared_from_this());
}

Routine RockHttp::Run(std::shared_ptr<RockHttp> self) {
    while (!self->finish) {
        for (size_t i = 0; i < SendsPerSecond && !self->sendlist.empty(); ++i) {
            self->Send(self->sendlist.Take(0));
        }
        double next = Time::realTime() + 1;
        do co_await NextFrame();
        while (Time::realTime() < next);
    }
    StringEx::print("Exist RockHttp");
}

void RockHttp::Send(const std::shared_ptr<CCallbackResponse>& pHandler) {
    REPLACEABLE(Send, pHandler);
    if (!pHandler) throw Error("There is nothing to send");
    CHttp::Instance().Request(pHandler->cMethod, pHandler->url, pHandler, timeout);
}

void RockHttp::Answered(const std::shared_ptr<CCallbackResponse>& handler, bool success) {
    if (success) {
        _cache[handler->param.text()] = handler;
        CheckFinish();
    }
    if (finish) return;
    ++failures;
    StringEx::PrintError("RockHttp:error:", handler->error(), handler->GetDesc());
    auto again = std::make_shared<CCallbackResponse>();
    again->cMethod = handler->cMethod;
    again->url = handler->url;
    again->callback = handler->callback;
    again->err_callback = handler->err_callback;
    again->param = handler->param;
    sendlist.push_back(again);
}

bool RockHttp::CheckFinish() {
    REPLACEABLE(CheckFinish);
    for (auto& [key, answer] : _cache)
        if (!answer) return false;
    finish = true;
    if (callback) {
        auto accept = callback;
        accept(shared_from_this());
        if (finish) callback = {};
    }
    return true;
}

}
