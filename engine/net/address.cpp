#include "engine/net/address.h"
#include "engine/data/text.h"

#include <cstring>

namespace engine {

static void AppendEscaped(std::string& out, unsigned char c) {
    static const char digits[] = "0123456789ABCDEF";
    out += {'%', digits[c >> 4], digits[c & 15]};
}

std::string Unescape(std::string_view text) {
    std::string out;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%' && i + 2 < text.size() && std::isxdigit(static_cast<unsigned char>(text[i + 1])) &&
            std::isxdigit(static_cast<unsigned char>(text[i + 2]))) {
            out += static_cast<char>(std::stoi(std::string(text.substr(i + 1, 2)), nullptr, 16));
            i += 2;
        } else {
            out += text[i];
        }
    }
    return out;
}

std::string EscapeAddress(std::string_view address) {
    size_t host = address.find("://");
    size_t path = address.find_first_of("/?#", host == std::string_view::npos ? 0 : host + 3);
    std::string out;
    for (size_t i = 0; i < address.size(); ++i) {
        auto c = static_cast<unsigned char>(address[i]);
        if (c <= 32 || c == 127 || (c > 127 && i >= path)) AppendEscaped(out, c);  // a host may be written in any letters
        else out += address[i];
    }
    return out;
}

std::string EscapeWord(std::string_view text) {
    std::string out;
    for (unsigned char c : text) {
        if ((c < 128 && std::isalnum(c)) || std::strchr("-._~", c ? c : ' ')) out += static_cast<char>(c);
        else AppendEscaped(out, c);
    }
    return out;
}

WebAddress ParseAddress(std::string_view address) {
    size_t host = address.find("://");
    if (host == std::string_view::npos) return {};
    WebAddress out;
    out.scheme = Lower(address.substr(0, host));
    host += 3;
    size_t path = std::min(address.find_first_of("/?#", host), address.size());
    auto server = address.substr(host, path - host);
    if (size_t user = server.rfind('@'); user != server.npos) server.remove_prefix(user + 1);
    out.port = out.scheme == "https" ? 443 : out.scheme == "http" ? 80 : 0;
    size_t colon = server.rfind(':');
    if (colon != server.npos && server.find(']', colon) == server.npos) {
        out.port = std::atoi(std::string(server.substr(colon + 1)).c_str());
        server = server.substr(0, colon);
    }
    if (server.starts_with('[') && server.ends_with(']')) server = server.substr(1, server.size() - 2);
    out.host = server;
    out.path = address.substr(path, address.find('#', path) - path);
    if (!out.path.starts_with('/')) out.path.insert(0, "/");
    return out;
}

}
