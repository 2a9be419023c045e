#include "engine/net/web.h"
#include "engine/net/certificates.h"
#include "engine/core/describe.h"
#include "engine/data/archive.h"
#include "engine/data/codec.h"
#include "engine/data/text.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <cstring>
#include <mutex>
#include <optional>
#include <random>
#include <thread>

#include <curl/curl.h>

namespace engine {

using Clock = std::chrono::steady_clock;

void CheckCertificates(void* curl) {
    curl_easy_setopt(curl, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(curl, CURLOPT_SSL_VERIFYHOST, 2L);
    if (const char* roots = std::getenv("SSL_CERT_FILE")) {
        curl_easy_setopt(curl, CURLOPT_CAINFO, roots);
        curl_easy_setopt(curl, CURLOPT_CAPATH, nullptr);
    }
}

namespace {

bool Same(std::string_view a, std::string_view b) { return Lower(a) == Lower(b); }
bool StartsWith(std::string_view text, std::string_view start) { return Same(text.substr(0, start.size()), start); }

bool HasControl(std::string_view text) {
    return std::any_of(text.begin(), text.end(), [](unsigned char c) { return (c < 32 && c != '\t') || c == 127; });
}

}

std::string WebReply::header(std::string_view name) const {
    for (auto& [key, value] : headers)
        if (Same(key, name)) return value;
    return "";
}

WebCall PostForm(std::string url, const WebFields& fields) {
    WebCall call{.url = std::move(url), .method = "POST", .headers = {{"Content-Type", "application/x-www-form-urlencoded"}}};
    for (auto& [name, value] : fields) {
        if (!call.body.empty()) call.body += '&';
        call.body += EscapeWord(name) + "=" + EscapeWord(value);
    }
    return call;
}

WebCall PostFile(std::string url, std::string_view field, std::string_view fileName, std::string_view bytes) {
    std::string mark = "----------------";  // must not occur in the bytes
    std::random_device random;
    do
        for (int i = 0; i < 24; ++i) mark += static_cast<char>('a' + random() % 26);
    while (bytes.find(mark) != std::string_view::npos);

    auto quoted = [](std::string_view text) {
        std::string out = "\"";
        for (char c : text) {
            if (c == '"') out += "%22";
            else if (c == '\r') out += "%0D";
            else if (c == '\n') out += "%0A";
            else out += c;
        }
        return out + "\"";
    };
    WebCall call{.url = std::move(url), .method = "POST", .headers = {{"Content-Type", "multipart/form-data; boundary=" + mark}}};
    call.body = "--" + mark + "\r\nContent-Disposition: form-data; name=" + quoted(field) + "; filename=" + quoted(fileName) +
                "\r\nContent-Type: application/octet-stream\r\n\r\n";
    call.body.append(bytes).append("\r\n--" + mark + "--\r\n");
    return call;
}

struct WebRequest::Transfer {
    WebCall call;
    WebReply reply;
    std::atomic<bool> started = false;
    std::atomic<bool> done = false;
    std::atomic<float> progress = -1, uploadProgress = -1;
    std::atomic<int64_t> received = 0;

    // Held while the web thread writes the reply or runs a callback; recursive, since a callback may abort its own request.
    std::recursive_mutex busy;
    std::atomic<bool> ended = false;  // the reply is final; set under `busy`
    bool headTold = false;

    CURL* curl = nullptr;  // all below: the web thread's own
    curl_slist *headers = nullptr, *commands = nullptr;
    std::string host;  // with its port
    size_t uploaded = 0;
    bool offersGzip = false, packed = false;
    bool asked = false;  // and not answered since
    std::optional<Gunzipper> unpacking;
    Clock::time_point lastByte = Clock::now();
    char message[CURL_ERROR_SIZE] = "";

    bool ftp() const { return StartsWith(call.url, "ftp://") || StartsWith(call.url, "ftps://"); }

    void End(bool failed, std::string error, bool timedOut = false) {
        {
            std::lock_guard lock(busy);
            if (ended) return;
            reply.networkError = failed;
            reply.timedOut = timedOut;
            reply.error = std::move(error);
            if (!failed) {
                TellHead();
                if (ended) return;
                progress = 1;
                if (!call.body.empty()) uploadProgress = 1;
            }
            ended = true;
            if (call.onDone) Guarded("a web request's end", [&] { call.onDone(reply); });
        }
        Finish();
    }

    // By the web thread, when it lets go: what the callbacks hold may own this request.
    void DropCallbacks() {
        auto head = std::exchange(call.onHead, nullptr);
        auto data = std::exchange(call.onData, nullptr);
        auto last = std::exchange(call.onDone, nullptr);
    }

    void Finish() {
        done = true;
        done.notify_all();
    }

    void TellHead() {
        if (std::exchange(headTold, true)) return;
        if (call.onHead) Guarded("a web request's head", [&] { call.onHead(reply); });
    }

    bool Data(std::string_view piece) {
        std::lock_guard lock(busy);
        lastByte = Clock::now();
        if (ended) return false;
        TellHead();
        if (ended) return false;
        const bool first = received.fetch_add(std::ssize(piece)) == 0;
        if (call.onData) {
            bool wanted = false;
            Guarded("a web request's data", [&] { wanted = call.onData(piece); });
            return wanted && !ended;
        }
        try {
            if (reply.bytes.size() + piece.size() > call.limit) throw std::bad_alloc();
            if (first && reply.length > 0) reply.bytes.reserve(std::min<int64_t>(reply.length, 64 << 20));
            reply.bytes.append(piece);
        } catch (const std::bad_alloc&) {
            reply.bytes = std::string();
            End(true, "the answer is too large");
        }
        return !ended;
    }

    // Unpacked here and not by curl, which takes an answer that is cut off for whole when its length isn't announced.
    bool Body(std::string_view bytes) {
        if (!packed) return Data(bytes);
        lastByte = Clock::now();
        try {
            if (!unpacking) unpacking.emplace();
            unpacking->Add(bytes, [this](std::string_view piece) {
                if (!Data(piece)) throw Error("stopped by the receiver");
            });
        } catch (const Error& e) {
            End(true, e.what());
        }
        return !ended;
    }

    // What acts on a name is sent as commands in the name's folder.
    void PlanFtpCommands() {
        if (call.method != "DELE" && call.method != "MKD" && call.method != "RENAME") return;
        const size_t start = call.url.rfind('/') + 1;
        const std::string name = Unescape(call.url.substr(start));
        call.url.resize(start);
        auto add = [&](const std::string& line) { commands = curl_slist_append(commands, line.c_str()); };
        if (call.method == "RENAME") {
            add("RNFR " + name);
            add("RNTO " + call.body);
        } else add(call.method + " " + name);
    }

    void HeaderLine(std::string_view line) {
        std::lock_guard lock(busy);
        lastByte = Clock::now();
        if (ended) return;
        line = Trim(line);
        if (line.starts_with("HTTP/")) {  // each redirect brings a head of its own
            asked = false;
            reply.headers.clear();
            reply.length = -1;
            packed = false;
            const char* scheme = nullptr;
            curl_easy_getinfo(curl, CURLINFO_SCHEME, &scheme);
            if (scheme && Same(scheme, "https")) curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "https");  // never back into the clear
            return;
        }
        size_t colon = line.find(':');
        if (colon != line.npos) reply.headers.emplace_back(line.substr(0, colon), Trim(line.substr(colon + 1)));
        if (!line.empty()) return;
        long status = 0;
        curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
        reply.status = static_cast<int>(status);
        if (status < 200 || (status / 100 == 3 && !reply.header("Location").empty())) return;
        if (auto length = reply.header("Content-Length"); !length.empty()) reply.length = std::atoll(length.c_str());
        packed = offersGzip && Same(reply.header("Content-Encoding"), "gzip");
        TellHead();
    }

    // Not after an abort, when the reply belongs to its reader.
    template<class T> void Note(T& field, std::type_identity_t<T> value) {
        std::lock_guard lock(busy);
        if (!ended) field = value;
    }

    // Files are read here and not by curl, which would take "?", "#" and "%" in a plain path for marks of an address.
    void ReadLocal() {
        try {
            if (!FileSize(call.url)) call.url = Unescape(call.url);
            if (auto size = FileSize(call.url)) Note(reply.length, int64_t(*size));
            ReadPieces(call.url, [this](std::string_view piece) {
                if (!Data(piece)) throw Error("stopped by the receiver");
            });
            Note(reply.status, 200);
            End(false, "");
        } catch (const Error& e) {
            End(true, Format("{}: {}", call.url, e.what()));
        }
    }
};

namespace {

using Transfer = WebRequest::Transfer;

size_t OnBody(char* data, size_t, size_t count, void* transfer) {
    return static_cast<Transfer*>(transfer)->Body({data, count}) ? count : count + 1;  // any other number ends the transfer
}

size_t OnHeader(char* data, size_t, size_t count, void* transfer) {
    static_cast<Transfer*>(transfer)->HeaderLine({data, count});
    return count;
}

size_t OnUpload(char* buffer, size_t, size_t room, void* transfer) {
    auto& t = *static_cast<Transfer*>(transfer);
    size_t count = std::min(room, t.call.body.size() - t.uploaded);
    std::memcpy(buffer, t.call.body.data() + t.uploaded, count);
    t.uploaded += count;
    return count;
}

// What a kept connection ends without an answer, curl sends again; after a redirect even a POST takes a kept one.
int OnRequest(void* transfer, char*, char*, int, int) {
    auto& t = *static_cast<Transfer*>(transfer);
    const char* method = nullptr;
    curl_easy_getinfo(t.curl, CURLINFO_EFFECTIVE_METHOD, &method);
    if (!std::exchange(t.asked, true) || !method || !Same(method, "POST")) return CURL_PREREQFUNC_OK;
    t.End(true, "the connection ended without an answer");  // curl itself would tell of a callback
    return CURL_PREREQFUNC_ABORT;
}

int OnProgress(void* transfer, curl_off_t total, curl_off_t now, curl_off_t upTotal, curl_off_t upNow) {
    auto& t = *static_cast<Transfer*>(transfer);
    if (total > 0) t.progress = std::min(static_cast<float>(now) / static_cast<float>(total), 0.999f);
    if (upTotal > 0) {
        float part = static_cast<float>(upNow) / static_cast<float>(upTotal);
        if (part != t.uploadProgress) t.lastByte = Clock::now();
        t.uploadProgress = part;
    } else if (long sent = 0; t.call.method == "POST" && t.call.body.empty()) {
        curl_easy_getinfo(t.curl, CURLINFO_REQUEST_SIZE, &sent);
        if (sent > 0) t.uploadProgress = 1;
    }
    return 0;
}

class WebThread {
public:
    WebThread() {
        curl_global_init(CURL_GLOBAL_ALL);
        std::signal(SIGPIPE, SIG_IGN);  // a TLS write to a closed connection would end the process
        multi = curl_multi_init();
        thread = std::thread([this] { Run(); });
    }

    void End() {
        {
            std::lock_guard lock(mutex);
            stop = true;
        }
        Wake();
        thread.join();
    }

    // False once the app ends.
    bool Add(const std::shared_ptr<Transfer>& transfer) {
        {
            std::lock_guard lock(mutex);
            if (stop) return false;
            fresh.push_back(transfer);
        }
        Wake();
        return true;
    }

    void Wake() { curl_multi_wakeup(multi); }

private:
    static constexpr int MostOfAHost = 32;  // at once

    void Run() {
        while (true) {
            {
                std::lock_guard lock(mutex);
                std::ranges::move(fresh, std::back_inserter(waiting));
                fresh.clear();
                if (stop) break;
            }
            // Their limits of time begin with their start.
            std::erase_if(waiting, [this](auto& transfer) {
                if (!transfer->done && std::ranges::count(running, transfer->host, &Transfer::host) >= MostOfAHost) return false;
                Start(transfer);
                if (transfer->done) transfer->DropCallbacks();
                return true;
            });

            const size_t busy = running.size();
            int count;
            curl_multi_perform(multi, &count);
            while (CURLMsg* message = curl_multi_info_read(multi, &count))
                if (message->msg == CURLMSG_DONE) Complete(message->easy_handle, message->data.result);

            bool watching = false;
            auto now = Clock::now();
            for (size_t i = running.size(); i-- > 0;) {
                auto transfer = running[i];
                if (transfer->done) {  // aborted
                    Remove(i);
                } else if (transfer->call.idle > 0) {
                    watching = true;
                    if (std::chrono::duration<float>(now - transfer->lastByte).count() <= transfer->call.idle) continue;
                    transfer->End(true, "no data for too long", true);
                    Remove(i);
                }
            }
            const bool hasRoom = !waiting.empty() && running.size() < busy;
            curl_multi_poll(multi, nullptr, 0, hasRoom ? 0 : watching ? 50 : 1000, nullptr);
        }
        while (!running.empty()) {
            running.back()->End(true, "the app ends");
            Remove(running.size() - 1);
        }
        for (auto& transfer : waiting) {
            transfer->End(true, "the app ends");
            transfer->DropCallbacks();
        }
    }

    void Start(const std::shared_ptr<Transfer>& transfer) {
        auto& t = *transfer;
        auto& call = t.call;
        if (t.done) return;
        t.started = true;
        t.lastByte = Clock::now();
        if (StartsWith(call.url, "file://") || StartsWith(call.url, "jar:file://")) return t.ReadLocal();

        const bool ftp = t.ftp();
        if (ftp && HasControl(Unescape(call.url) + (call.method == "RENAME" ? call.body : "")))
            return t.End(true, "a name holds control characters");
        bool range = false, type = false, control = false;
        for (auto& [name, value] : call.headers) {
            range |= Same(name, "Range");
            type |= Same(name, "Content-Type");
            control |= HasControl(name) || HasControl(value);
            t.headers = curl_slist_append(t.headers, (value.empty() ? name + ";" : name + ": " + value).c_str());
        }
        if (control) {
            curl_slist_free_all(t.headers);
            return t.End(true, "a header holds control characters");
        }
        t.headers = curl_slist_append(t.headers, "Expect:");  // many servers never answer "100-continue"
        if (!type && call.method == "POST") t.headers = curl_slist_append(t.headers, "Content-Type: application/octet-stream");

        t.offersGzip = call.compressed && !range && !ftp;
        if (t.offersGzip) t.headers = curl_slist_append(t.headers, "Accept-Encoding: gzip");

        if (ftp) t.PlanFtpCommands();

        CURL* curl = t.curl = curl_easy_init();
        auto set = [&](CURLoption option, auto value) { curl_easy_setopt(curl, option, value); };
        set(CURLOPT_URL, EscapeAddress(call.url).c_str());
        set(CURLOPT_PROTOCOLS_STR, "http,https,ftp,ftps");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");  // only https after an answer by it: see HeaderLine
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 50L);
        set(CURLOPT_HTTP_VERSION, call.http10 ? long(CURL_HTTP_VERSION_1_0) : long(CURL_HTTP_VERSION_1_1));
        set(CURLOPT_NOSIGNAL, 1L);
        set(CURLOPT_QUICK_EXIT, 1L);     // one that is given up leaves a silent name server behind, or all others would wait for it
        set(CURLOPT_MAXAGE_CONN, 3L);    // a phone changes its network, and servers close: an older one may be dead without a word
        set(CURLOPT_TCP_KEEPALIVE, 1L);  // or a request without limits would wait for ever for a network that is lost
        set(CURLOPT_TCP_KEEPINTVL, 10L);
        set(CURLOPT_PROXY, "");
        CheckCertificates(curl);
        set(CURLOPT_HTTPHEADER, t.headers);
        if (call.timeout > 0) set(CURLOPT_TIMEOUT_MS, std::max(1L, static_cast<long>(call.timeout * 1000)));
        if (call.connect > 0) set(CURLOPT_CONNECTTIMEOUT_MS, std::max(1L, static_cast<long>(call.connect * 1000)));
        if (!call.user.empty()) {
            set(CURLOPT_USERNAME, call.user.c_str());
            set(CURLOPT_PASSWORD, call.password.c_str());
        }
        if (call.method == "POST") {
            set(CURLOPT_POST, 1L);
            set(CURLOPT_FRESH_CONNECT, 1L);  // an order that came twice would be paid twice: see OnRequest
            set(CURLOPT_PREREQFUNCTION, OnRequest);
            set(CURLOPT_PREREQDATA, &t);
            set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(call.body.size()));
            set(CURLOPT_POSTFIELDS, call.body.data());
        } else if (call.method == "PUT") {
            set(CURLOPT_UPLOAD, 1L);
            set(CURLOPT_INFILESIZE_LARGE, static_cast<curl_off_t>(call.body.size()));
            set(CURLOPT_READFUNCTION, OnUpload);
            set(CURLOPT_READDATA, &t);
        } else if (call.method == "HEAD" || t.commands) {
            set(CURLOPT_NOBODY, 1L);
            set(CURLOPT_POSTQUOTE, t.commands);
        } else if (call.method != "GET") {
            set(CURLOPT_CUSTOMREQUEST, call.method.c_str());
        }
        set(CURLOPT_WRITEFUNCTION, OnBody);
        set(CURLOPT_WRITEDATA, &t);
        set(CURLOPT_HEADERFUNCTION, OnHeader);
        set(CURLOPT_HEADERDATA, &t);
        set(CURLOPT_NOPROGRESS, 0L);
        set(CURLOPT_XFERINFOFUNCTION, OnProgress);
        set(CURLOPT_XFERINFODATA, &t);
        set(CURLOPT_ERRORBUFFER, t.message);
        curl_multi_add_handle(multi, curl);
        running.push_back(transfer);
    }

    void Complete(CURL* curl, CURLcode result) {
        auto at = std::find_if(running.begin(), running.end(), [&](auto& t) { return t->curl == curl; });
        if (at == running.end()) return;
        auto transfer = *at;
        const bool ftp = transfer->ftp();
        if (curl_off_t length = -1; ftp && curl_easy_getinfo(curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length) == CURLE_OK)
            transfer->Note(transfer->reply.length, length);
        if (result == CURLE_OK && !ftp && !transfer->headTold) transfer->End(true, "the answer ends inside its head");
        else if (result == CURLE_OK && transfer->unpacking && !transfer->unpacking->ended()) transfer->End(true, "the answer is cut off");
        else if (result == CURLE_OK) transfer->End(false, "");
        else transfer->End(true, *transfer->message ? transfer->message : curl_easy_strerror(result), result == CURLE_OPERATION_TIMEDOUT);
        Remove(static_cast<size_t>(at - running.begin()));
    }

    void Remove(size_t index) {
        auto& t = *running[index];
        curl_multi_remove_handle(multi, t.curl);
        curl_easy_cleanup(t.curl);
        curl_slist_free_all(t.headers);
        curl_slist_free_all(t.commands);
        t.DropCallbacks();
        running.erase(running.begin() + static_cast<std::ptrdiff_t>(index));
    }

    CURLM* multi = nullptr;
    std::thread thread;
    std::mutex mutex;
    bool stop = false;                                        // under `mutex`
    std::vector<std::shared_ptr<Transfer>> fresh;             // the same
    std::vector<std::shared_ptr<Transfer>> waiting, running;  // the thread's own
};

WebThread& TheWebThread() {
    static WebThread& thread = *new WebThread;  // never destroyed: a worker may outlive the end of main
    static const int ends [[maybe_unused]] = std::atexit([] { thread.End(); });
    return thread;
}

}

WebRequest::WebRequest(WebCall call) : transfer(std::make_shared<Transfer>()) {
    transfer->call = std::move(call);
    const auto address = ParseAddress(transfer->call.url);
    transfer->host = Format("{}:{}", address.host, address.port);
    if (!TheWebThread().Add(transfer)) transfer->End(true, "the app ends");
}

WebRequest& WebRequest::operator=(WebRequest&& other) noexcept {
    if (this != &other) {
        Abort();
        transfer = std::move(other.transfer);
    }
    return *this;
}

void WebRequest::Abort() {
    if (!transfer || transfer->done) return;
    {
        std::lock_guard lock(transfer->busy);
        if (!transfer->ended) {
            transfer->ended = true;
            transfer->reply.networkError = true;
            transfer->reply.error = "aborted";
        }
    }
    transfer->Finish();
    TheWebThread().Wake();
}

void WebRequest::Wait() const {
    if (transfer) transfer->done.wait(false);
}

bool WebRequest::waits() const { return transfer && !transfer->started && !transfer->done; }
bool WebRequest::done() const { return transfer && transfer->done; }
float WebRequest::progress() const { return transfer ? transfer->progress.load() : -1; }
float WebRequest::uploadProgress() const { return transfer ? transfer->uploadProgress.load() : -1; }
int64_t WebRequest::received() const { return transfer ? transfer->received.load() : 0; }

const WebReply* WebRequest::operator->() const {
    static const WebReply none;
    return done() ? &transfer->reply : &none;
}

std::string WebRequest::Take() {
    if (!transfer) return "";
    std::lock_guard lock(transfer->busy);
    return std::exchange(transfer->reply.bytes, {});
}

}

DESCRIBE(engine::WebCall) { FIELDS(url, method, body, timeout, connect, idle) }
DESCRIBE(engine::WebReply) {
    FIELDS(status, networkError, timedOut, error, bytes)
    METHODS(httpError, ok)
    METHOD(header, [](const engine::WebReply& reply, const std::string& name) { return reply.header(name); })
}
