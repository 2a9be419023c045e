#pragma once
#include <string>

namespace Dravo::Base {

// How a download over a raw socket ended.
enum WEB_REQ_CODE {
    NotSupportRedirection = -10,
    Exception = -9,
    ThreadStop = -8,
    HttpError = -7,  // neither 200 nor 206
    TaskCanceled = -6,
    SystemError = -5,
    ConnectFailure = -4,
    HeadError = -3,
    NotSupportGzip = -2,
    NotSupportChunk = -1,
    Success = 0,
};

struct WEB_REQ_CODE_DESC {
    static std::string GetCodeDesc(int code);  // "" for what is none of them
};

}
