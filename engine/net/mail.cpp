#include "engine/net/mail.h"

#include "engine/core/clock.h"
#include "engine/data/codec.h"
#include "engine/data/text.h"
#include "engine/net/certificates.h"
#include "engine/net/web.h"

#include <algorithm>
#include <memory>

#include <curl/curl.h>

namespace engine {

// Words of a header that holds more than ASCII letters. Each piece is short, as lines must be, and ends between two characters.
static std::string Encoded(std::string_view text) {
    std::string out;
    while (!text.empty()) {
        size_t end = std::min<size_t>(text.size(), 42);
        while (end > 1 && end < text.size() && (text[end] & 0xC0) == 0x80) --end;
        out += (out.empty() ? "=?UTF-8?B?" : "\r\n =?UTF-8?B?") + Base64(text.substr(0, end)) + "?=";
        text.remove_prefix(end);
    }
    return out;
}

struct MailAddress {
    std::string name, address;  // <anna@example.com>

    explicit MailAddress(const std::string& text) : address(text) {
        size_t open = text.find('<');
        if (open != text.npos) {
            name = text.substr(0, open);
            while (name.ends_with(' ')) name.pop_back();
            address = text.substr(open + 1, text.find('>', open) - open - 1);
        }
        bool control = std::ranges::any_of(text, [](unsigned char c) { return c < ' ' || c == 127; });
        bool plain = address.find('@') != address.npos && address.find_first_of(" <>,") == address.npos;
        if (control || !plain) throw Error("not a mail address: " + text);
        address = "<" + address + ">";
    }
    std::string text() const { return name.empty() ? address : Encoded(name) + " " + address; }
};

static std::string Now() {
    static const char* months[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    auto now = Date::Utc(Time::wallMilliseconds());
    return Format("{} {} {} +0000", now.day, months[now.month - 1], now.Text("yyyy HH:mm:ss"));
}

static size_t Ignore(char*, size_t, size_t count, void*) { return count; }

void SendMail(const Mail& mail, float timeout) {
    std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), curl_easy_cleanup);
    std::unique_ptr<curl_mime, decltype(&curl_mime_free)> parts(curl_mime_init(curl.get()), curl_mime_free);
    using Lines = std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)>;
    Lines recipients(nullptr, curl_slist_free_all), headers(nullptr, curl_slist_free_all);
    auto add = [](Lines& lines, const std::string& line) { lines.reset(curl_slist_append(lines.release(), line.c_str())); };

    MailAddress from(mail.from);
    std::string to;
    for (auto& one : mail.to) {
        MailAddress recipient(one);
        add(recipients, recipient.address);
        to += (to.empty() ? "" : ",\r\n ") + recipient.text();
    }
    add(headers, "Date: " + Now());
    add(headers, "From: " + from.text());
    add(headers, "To: " + to);
    add(headers, "Subject: " + Encoded(mail.subject));

    auto part = [&](std::string_view text, const std::string& header) {
        auto* one = curl_mime_addpart(parts.get());
        curl_mime_data(one, text.data(), text.size());
        curl_mime_type(one, "text/plain; charset=utf-8");
        curl_mime_encoder(one, "base64");
        if (!header.empty()) curl_mime_headers(one, curl_slist_append(nullptr, header.c_str()), 1);
    };
    part(mail.text, "");
    for (auto& [name, text] : mail.attachments) part(text, "Content-Disposition: attachment; filename*=UTF-8''" + EscapeWord(name));

    auto set = [&](CURLoption option, auto value) { curl_easy_setopt(curl.get(), option, value); };
    char message[CURL_ERROR_SIZE] = "";
    set(CURLOPT_URL, ("smtp://" + mail.server).c_str());
    set(CURLOPT_PROTOCOLS_STR, "smtp");
    set(CURLOPT_PROXY, "");
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(timeout * 1000));
    set(CURLOPT_USE_SSL, long(CURLUSESSL_TRY));
    CheckCertificates(curl.get());
    if (!mail.user.empty()) {
        set(CURLOPT_USERNAME, mail.user.c_str());
        set(CURLOPT_PASSWORD, mail.password.c_str());
    }
    set(CURLOPT_MAIL_FROM, from.address.c_str());
    set(CURLOPT_MAIL_RCPT, recipients.get());
    set(CURLOPT_HTTPHEADER, headers.get());
    set(CURLOPT_MIMEPOST, parts.get());
    set(CURLOPT_WRITEFUNCTION, Ignore);
    set(CURLOPT_ERRORBUFFER, message);
    if (auto result = curl_easy_perform(curl.get()); result != CURLE_OK) throw Error(*message ? message : curl_easy_strerror(result));
}

}
