#pragma once
// Requests to web servers, local files and the app's package. They run on one background thread; the main thread polls them.
#include "engine/net/address.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

using WebFields = std::vector<std::pair<std::string, std::string>>;

struct WebReply {
    int status = 0;             // 0 without an answer
    bool networkError = false;  // no answer, cut off, timed out, refused certificate
    bool timedOut = false;      // a network error because one of the call's limits was reached
    std::string error;          // what went wrong; "" also for an answer with an error status, whose body can be read
    int64_t length = -1;        // as announced, -1 when unknown
    WebFields headers;
    std::string bytes;

    bool httpError() const { return status >= 400; }
    bool ok() const { return !networkError && !httpError(); }
    std::string header(std::string_view name) const;  // without regard to case; "" when missing
};

// What to ask for. Schemes: http, https, file, jar:file (a file inside a package: "jar:file:///game.apk!/assets/name"), ftp.
struct WebCall {
    std::string url = {};
    // GET, HEAD, POST, PUT. For ftp: GET, PUT, HEAD (the file's `length`), LIST and NLST (of a folder, whose address ends in "/"),
    // DELE, MKD, and RENAME (to the name in `body`).
    std::string method = "GET";
    std::string body = {};
    WebFields headers = {};    // a "Range" among them keeps the answer as it lies on the server, never compressed
    float timeout = 0;         // seconds for the whole request, 0 = none
    float connect = 0;         // seconds until there is a connection, 0 = the library's own limit
    float idle = 0;            // seconds without a byte, 0 = none
    size_t limit = 256 << 20;  // bytes of the unpacked body that are kept in memory; more is a network error
    bool http10 = false;
    bool compressed = true;  // offer gzip; the body is unpacked on arrival
    std::string user = {}, password = {};

    // Called on the web thread: hand over, touch no object and no Lua there.
    std::function<void(const WebReply&)> onHead = {};   // status, headers and length are known
    std::function<bool(std::string_view)> onData = {};  // a piece of the body, which is then not kept; false ends the request
    std::function<void(const WebReply&)> onDone = {};   // the last call; none comes after Abort
};

// A request in flight: sent by its creation, ended by its destruction at the latest.
//
//     WebRequest request({.url = address, .timeout = 5});
//     while (!request.done()) co_await NextFrame();
//     if (request->ok()) Use(request->bytes);
//
// Addresses are escaped where needed; up to 50 redirects are followed, to http and https only, and never from https to http.
// Certificates are always checked (chain, dates, host name) against the system's roots, or those of the file that SSL_CERT_FILE
// names.
class WebRequest {
public:
    WebRequest() = default;  // none: never done, empty
    explicit WebRequest(WebCall call);
    WebRequest(WebRequest&&) noexcept = default;
    WebRequest& operator=(WebRequest&& other) noexcept;
    ~WebRequest() { Abort(); }

    explicit operator bool() const { return transfer != nullptr; }
    void Abort();       // done with a network error; waits for a callback that is running
    void Wait() const;  // blocks until done: for worker threads and local files

    bool done() const;
    bool waits() const;      // for others to the same host; its limits of time haven't begun
    float progress() const;  // -1 before anything is known, exactly 1 at a good end
    float uploadProgress() const;
    int64_t received() const;
    const WebReply* operator->() const;  // an empty reply until done
    const WebReply& operator*() const { return *operator->(); }
    std::string Take();  // what arrived since the last call, at any time: for bodies to be read in pieces

    struct Transfer;

private:
    std::shared_ptr<Transfer> transfer;
};

WebCall PostForm(std::string url, const WebFields& fields);                                                    // URL-encoded
WebCall PostFile(std::string url, std::string_view field, std::string_view fileName, std::string_view bytes);  // multipart

}
