#pragma once
#include "engine/core/component.h"

namespace Dravo::Script {
using namespace engine;

// Fetches texts for the scripts, several at a time.
class Notice : public Component {
public:
    using Received = Callback<void(const std::string& text)>;
    struct UrlItem {
        std::string url;
        Received luaGetJsonCallback;
    };
    using Requests = std::map<int, UrlItem>;
    int requestIndex = 0;                                            // the last number given
    SharedRef<Requests> requestList = std::make_shared<Requests>();  // the downloads may outlive this

    void GetJson(const std::string& url, Received callback);
    Routine ReqGetJson(int index);

private:
    static Routine Fetch(SharedRef<Requests> requests, int index);
};

}
