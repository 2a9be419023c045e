#pragma once
#include <string>
#include <string_view>

namespace engine {

// An address taken apart.
struct WebAddress {
    std::string scheme;  // lower case
    std::string host;
    int port = 0;      // the scheme's own when none is named
    std::string path;  // with the query, "/" at least; without a fragment
};
WebAddress ParseAddress(std::string_view address);  // an empty scheme or host: not an address

// Percent-encodes what may not stand in an address (blanks, control characters, bytes beyond ASCII) and leaves the rest.
std::string EscapeAddress(std::string_view address);
std::string EscapeWord(std::string_view text);  // everything but letters, digits and "-._~"
std::string Unescape(std::string_view text);

}
