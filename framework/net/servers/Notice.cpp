#include "framework/net/servers/Notice.h"

#include "engine/data/text.h"
#include "engine/net/web.h"
#include "framework/core/Routines.h"

using namespace engine;

DESCRIBE(Dravo::Script::Notice::UrlItem) { FIELDS(url, luaGetJsonCallback) }
DESCRIBE(Dravo::Script::Notice::Requests) {}
DESCRIBE(Dravo::Script::Notice, Component) {
    STATE(requestIndex, requestList)
    METHODS(GetJson)
    ROUTINES(ReqGetJson)
}

namespace Dravo::Script {

void Notice::GetJson(const std::string& url, Received callback) {
    REPLACEABLE(GetJson, url, callback);
    if (url.empty()) return LogError("url为空");
    requestList->emplace(++requestIndex, UrlItem{url, std::move(callback)});
    const Guest::Aside ofApp;  // it goes on in a game's pause, and without this component
    engine::StartRoutine(KeepingOwner(Ref(this), ReqGetJson(requestIndex)));
}

Routine Notice::ReqGetJson(int index) {
    REPLACEABLE_ROUTINE(ReqGetJson, index);
    co_await Fetch(requestList, index);
}

Routine Notice::Fetch(SharedRef<Requests> requests, int index) {
    if (!requests || !requests->contains(index)) co_return;
    WebRequest request({.url = requests->at(index).url, .idle = 30});  // a silent server ends it, too
    while (!request.done()) co_await NextFrame();
    if (auto item = requests->extract(index)) item.mapped().luaGetJsonCallback.Try(ValidUtf8(request->bytes));
}

}
